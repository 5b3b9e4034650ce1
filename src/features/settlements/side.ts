import { leaseBaseApi } from '@/api/leaseBaseApi'
import { newfunctionApi } from '@/api/newfunctionApi'

const tenant = {
  of: 'lease',
  billType: '1',
  person: '租客名称',
  read: leaseBaseApi.getDetailRentAgreementBill,
  correct: leaseBaseApi.editRentAgreementBillAbort,
  cash: leaseBaseApi.cashRentAgreementBill,
} as const
const owner = {
  of: 'owner',
  billType: '2',
  person: '业主名称',
  read: newfunctionApi.getDetailRentContractBill,
  correct: newfunctionApi.editRentContractBillAbort,
  cash: newfunctionApi.cashRentContractBill,
} as const

/** Settlements of leases and of owners' contracts have endpoints of their own. Without a type it is a lease's. */
export const sideOf = (billType?: string) => (Number(billType || 1) === 1 ? tenant : owner)

/** Lists tell the sides apart by another code: 10 is a lease's. */
export const billTypeOf = (queryType: unknown) => (Number(queryType) === 10 ? tenant : owner).billType
