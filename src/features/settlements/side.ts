import { leaseBaseApi } from '@/api/leaseBaseApi'
import { newfunctionApi } from '@/api/newfunctionApi'
import type { RentBillAbort } from '@/records/settlement'

const tenant = {
  of: 'lease',
  billType: '1',
  person: '租客名称',
  ways: { 1: '向租客收取', 2: '付给租客' },
  debts: { paid: '抵扣账单', off: '不再收取', left: '仍需收取' },
  read: leaseBaseApi.getDetailRentAgreementBill,
  correct: leaseBaseApi.editRentAgreementBillAbort,
  cash: leaseBaseApi.cashRentAgreementBill,
} as const
const owner = {
  of: 'owner',
  billType: '2',
  person: '业主名称',
  ways: { 1: '向业主收取', 2: '付给业主' },
  debts: { paid: '抵扣账单', off: '不再支付', left: '仍需支付' },
  read: newfunctionApi.getDetailRentContractBill,
  correct: newfunctionApi.editRentContractBillAbort,
  cash: newfunctionApi.cashRentContractBill,
} as const

/** Settlements of leases and of owners' contracts have endpoints of their own. Without a type it is a lease's. */
export const sideOf = (billType?: string) => (Number(billType || 1) === 1 ? tenant : owner)

/** Who pays whom with a settlement. */
export const wayOf = ({ ways }: ReturnType<typeof sideOf>, { direction, totalAmountReal }: RentBillAbort) =>
  Number(totalAmountReal) ? ways[Number(direction) === 2 ? 2 : 1] : '双方结清'

/** Lists tell the sides apart by another code: 10 is a lease's. */
export const billTypeOf = (queryType: unknown) => (Number(queryType) === 10 ? tenant : owner).billType
