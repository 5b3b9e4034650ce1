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

/** The endpoints and texts for settlements of leases (1, the default) or of owners' contracts. */
export const sideOf = (billType?: string) => (Number(billType || 1) === 1 ? tenant : owner)

/** The direction of a settlement's payment. */
export const directionText = ({ ways }: ReturnType<typeof sideOf>, { direction, totalAmountReal }: RentBillAbort) =>
  Number(totalAmountReal) ? ways[Number(direction) === 2 ? 2 : 1] : '双方结清'

/** The bill type for the `queryType` of a list, where 10 means leases. */
export const billTypeOf = (queryType: unknown) => (Number(queryType) === 10 ? tenant : owner).billType
