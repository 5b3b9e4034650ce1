import { leaseApi } from '@/api/leaseApi'
import { billTypes } from '@/records/billPlan'
import { contractStates, type ContractBill, type RentAgreement } from '@/records/contract'
import type { RentInvoiceApply } from '@/records/invoice'
import { addDays, addTermMonths } from '@/records/term'
import { getNowDate } from '@/utils/common'
import { decimal } from '@/utils/money'
import { succeeded } from '@/utils/succeeded'

type Lease = Pick<RentAgreement, 'id' | 'begDate' | 'periodVal' | 'periodUnit' | 'fkTenantName'> & {
  houseNames?: string
}

const isNow = ({ billDate, payDateCreate, payStatus }: ContractBill) =>
  [billDate, payDateCreate].some((day) => day <= getNowDate()) || payStatus > 0

/**
 * The current rent period, by its bill: the rent may have risen, or be less for free days. Most tenants pay in advance,
 * and ask for the invoice then.
 */
function currentPeriod(bills: ContractBill[], endDate: string, isFirst: boolean) {
  const rents = bills
    .filter(({ type }) => Number(type) === billTypes.rent)
    .sort((a, b) => a.billDate.localeCompare(b.billDate))
  const at = Math.max(isFirst ? 0 : -1, rents.findLastIndex(isNow))
  const bill = rents[at]
  if (!bill) return
  const next = rents[at + 1]
  const until = next ? addDays(next.billDate, -1) : endDate
  let months = 1
  while (addTermMonths(bill.billDate, months) <= until) months++
  // precise enough for all months together to make the bill's amount
  const rentPrice = decimal(bill.totalAmountReal).div(months).round(6).toNumber()
  return { begDate: bill.billDate, endDate: until, rentPrice, rentNum: months }
}

/**
 * The invoice fields from the lease of a tenant or of the named rooms, if it is paid by months and no other lease
 * matches, apart from its renewals.
 */
export async function leasedBy(name = ''): Promise<Partial<RentInvoiceApply> | undefined> {
  const rooms = name.split(/[、,，]/)
  const query = { pageNo: 1, pageSize: 30, status: contractStates.locked, name: rooms[0] }
  const answer = name && (await succeeded(leaseApi.listRentAgreementNew<{ rentAgreementBaseModels: Lease[] }[]>(query)))
  const leases = (answer ? answer.data : [])
    .flatMap((group) => group.rentAgreementBaseModels)
    .filter(({ fkTenantName, houseNames = '' }) => {
      const leased = houseNames.split(',')
      return fkTenantName === name || rooms.every((room) => leased.includes(room))
    })
    .sort((a, b) => b.begDate.localeCompare(a.begDate))
  if (new Set(leases.map(({ fkTenantName, houseNames }) => `${fkTenantName} ${houseNames}`)).size > 1) return
  for (const lease of leases) {
    if (Number(lease.periodUnit) !== 1 || !(Number(lease.periodVal) > 0)) return
    const stored = await succeeded(leaseApi.detailRentAgreement<RentAgreement>({ reqId: lease.id }))
    if (!stored) return
    const { billFormList = [], abortDate, endDate } = stored.data
    const period = currentPeriod(billFormList, abortDate || endDate, lease === leases.at(-1))
    if (period) return { fkHousingName: lease.houseNames, ...period }
  }
}
