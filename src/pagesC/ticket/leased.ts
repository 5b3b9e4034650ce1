import { leaseApi } from '@/api/leaseApi'
import { contractStates, type RentAgreement } from '@/records/contract'
import type { RentInvoiceApply } from '@/records/invoice'
import { addDays, addMonths } from '@/records/term'
import { getNowDate } from '@/utils/common'
import { amount } from '@/utils/money'
import { succeeded } from '@/utils/succeeded'

type Lease = Pick<RentAgreement, 'begDate' | 'endDate' | 'periodVal' | 'periodUnit' | 'priceIssue' | 'fkTenantName'> & {
  houseNames?: string
}

/** The part of a lease that is paid for at once, and in which today lies. */
function currentPeriod({ begDate, endDate }: Lease, months: number) {
  const today = getNowDate()
  let from = 0
  while (addMonths(begDate, from + months) <= today) from += months
  const until = addDays(addMonths(begDate, from + months), -1)
  return { begDate: addMonths(begDate, from), endDate: until < endDate ? until : endDate }
}

/** What the lease of a tenant or a room says of its invoice, where there is just one by that name and it is paid by months. */
export async function leasedBy(name: string): Promise<Partial<RentInvoiceApply>> {
  const query = { pageNo: 1, pageSize: 30, status: contractStates.locked, name }
  const answer = name && (await succeeded(leaseApi.listRentAgreementNew<{ rentAgreementBaseModels: Lease[] }[]>(query)))
  const leases = (answer ? answer.data : [])
    .flatMap((group) => group.rentAgreementBaseModels)
    .filter(({ fkTenantName, houseNames }) => fkTenantName === name || houseNames?.split(',').includes(name))
  const [lease] = leases
  const months = Number(lease?.periodVal)
  if (!lease || leases.length > 1 || Number(lease.periodUnit) !== 1 || !(months > 0) || lease.begDate > getNowDate())
    return {}
  return {
    fkHousingName: lease.houseNames,
    rentPrice: amount(lease.priceIssue),
    rentNum: months,
    ...currentPeriod(lease, months),
  }
}
