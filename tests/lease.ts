/*
 * Prepares a lease for other tests purely through the calls of `leaseApi`. The first active
 * company and tenant and a vacant room go into a form, one call works out its bills, and the next
 * stores form and bills together. The lease is read back at the very end, so that the result
 * reflects the submission too.
 */
import { leaseApi } from '@/api/leaseApi'
import type { RentAgreement } from '@/records/contract'

/**
 * Signs a lease of a vacant room for the year of the tests, with a rent of 3000 a month, paid quarterly. Locks it
 * unless `draft` is set.
 */
export async function signLease({ draft = false, ...terms }: Partial<RentAgreement> & { draft?: boolean } = {}) {
  const { data: companies } = await leaseApi.listFiliale({ type: 1, status: 1 })
  const { data: tenants } = await leaseApi.listRenter({ status: 1, pageNo: 1, pageSize: 1 })
  const [company, tenant] = [companies[0], tenants[0]]
  const { data: rooms } = await leaseApi.listOptionHouseList({ optionUseFlag: 1, fkCompanyId: company.id })
  const room = rooms.find(({ agreementStatus }: { agreementStatus: number }) => agreementStatus === 0)
  // `terms` comes last, so a test's own values replace these and also shape the bills worked out
  // below. The room is already picked by then: another `fkCompanyId` in `terms` doesn't change it.
  const lease = {
    begDate: '2026-01-01',
    endDate: '2026-12-31',
    signDate: '2026-01-01',
    deposit: '6000',
    periodVal: 3,
    periodUnit: '1',
    priceIssue: '3000',
    payConfigType: '1',
    configDelayDay: '7',
    propertyPrice: '0',
    garbagePrice: '0',
    payConfigValDayType: '1',
    payConfigValDay: '5',
    fkCompanyId: company.id,
    fkCompanyName: company.name,
    fkTenantId: tenant.id,
    fkTenantName: tenant.name,
    housingFormList: [
      { fkHousingId: room.id, id: room.id, fkHousingName: room.houseNo, fkHousingSize: room.houseSize },
    ],
    ...terms,
  }
  const { data: billFormList } = await leaseApi.createAgreenPrevBill(lease)
  const { data } = await leaseApi.addRentAgreement({ ...lease, billFormList })
  if (!draft) await leaseApi.saveBatchSubmit({ operaType: 1, dataType: 101, ids: [data.id] })
  const stored = await leaseApi.detailRentAgreement<RentAgreement & { id: string }>({ reqId: data.id })
  return stored.data
}
