import { leaseApi } from '@/api/leaseApi'
import { billTypes } from '@/records/billPlan'
import { contractStates, type ContractBill, type RentAgreement } from '@/records/contract'
import type { RentInvoiceApply } from '@/records/invoice'
import { addDays, addTermMonths } from '@/records/term'
import { getNowDate } from '@/utils/common'
import { decimal, type Amount } from '@/utils/money'
import { successfulAnswer } from '@/utils/successfulAnswer'

type Lease = Pick<RentAgreement, 'id' | 'begDate' | 'periodVal' | 'periodUnit' | 'fkTenantName'> & {
  houseNames?: string
}

const isNow = ({ billDate, payDateCreate, payStatus }: ContractBill) =>
  [billDate, payDateCreate].some((day) => day <= getNowDate()) || payStatus > 0

/**
 * The current rent period, or the last one of an ended lease, by its bill: the rent may have risen, or be less for free
 * days. Most tenants pay in advance, and ask for the invoice then. The property fee of the period has a bill of its own.
 */
function currentPeriod(bills: ContractBill[], endDate: string, isFirst: boolean) {
  const ofType = (wanted: number) =>
    bills.filter(({ type, billDate }) => Number(type) === wanted && billDate <= endDate)
  const rents = ofType(billTypes.rent).sort((a, b) => a.billDate.localeCompare(b.billDate))
  const at = Math.max(isFirst ? 0 : -1, rents.findLastIndex(isNow))
  const bill = rents[at]
  if (!bill) return
  const next = rents[at + 1]
  const until = next ? addDays(next.billDate, -1) : endDate
  let months = 1
  while (addTermMonths(bill.billDate, months) <= until) months++
  // precise enough for all months together to make the bill's amount
  const monthly = (amount?: Amount) => decimal(amount).div(months).round(6).toNumber()
  const fee = ofType(billTypes.property).find(({ billDate }) => billDate === bill.billDate)
  const propertyPrice = monthly(fee?.totalAmountReal)
  return {
    begDate: bill.billDate,
    endDate: until,
    rentPrice: monthly(bill.totalAmountReal),
    rentNum: months,
    propertyPrice,
    propertyNum: propertyPrice && months,
  }
}

/** The leases in one state of a tenant or of the named rooms. */
async function findLeases(name: string, status: number): Promise<Lease[]> {
  const rooms = name.split(/[、,，]/)
  const query = { pageNo: 1, pageSize: 30, status, name: rooms[0] }
  const answer = await successfulAnswer(leaseApi.listRentAgreementNew<{ rentAgreementBaseModels: Lease[] }[]>(query))
  return (answer?.data ?? [])
    .flatMap((group) => group.rentAgreementBaseModels)
    .filter(({ fkTenantName, houseNames = '' }) => {
      const leased = houseNames.split(',')
      return fkTenantName === name || rooms.every((room) => leased.includes(room))
    })
}

/**
 * The invoice fields from the lease of a tenant or of the named rooms, if it is paid by months and no other lease
 * matches, apart from its renewals. A buyer who has left gets their own former lease, not that of the next tenant.
 */
export async function leaseInvoiceFields(name = '', buyer = name): Promise<Partial<RentInvoiceApply> | undefined> {
  if (!name) return
  const ofBuyer = ({ fkTenantName }: Lease) => fkTenantName === buyer
  const running = await findLeases(name, contractStates.locked)
  const former = running.some(ofBuyer) ? [] : (await findLeases(name, contractStates.ended)).filter(ofBuyer)
  const leases = (former.length ? former : running).sort((a, b) => b.begDate.localeCompare(a.begDate))
  if (new Set(leases.map(({ fkTenantName, houseNames }) => `${fkTenantName} ${houseNames}`)).size > 1) return
  for (const lease of leases) {
    if (Number(lease.periodUnit) !== 1 || !(Number(lease.periodVal) > 0)) return
    const stored = await successfulAnswer(leaseApi.detailRentAgreement<RentAgreement>({ reqId: lease.id }))
    if (!stored) return
    const { billFormList = [], abortDate, endDate } = stored.data
    const period = currentPeriod(billFormList, abortDate || endDate, lease === leases.at(-1))
    if (period) return { fkHousingName: lease.houseNames, ...period }
  }
}
