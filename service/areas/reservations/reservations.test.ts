// @vitest-environment node
import { beforeEach, expect, test } from 'vitest'
import { appApi } from '../../../src/api/appApi'
import { leaseApi } from '../../../src/api/leaseApi'
import { mobileApi } from '../../../src/api/mobileApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { openService, type TestService } from '../../../tests/service'
import { sharesOf, unendedContracts } from '../../model/rooms'

/**
 * Opened anew before each test, because the tests reserve, sell and delete the same sample rooms
 * and would otherwise meet each other's changes.
 */
let service: TestService
beforeEach(async () => (service = await openService()))

/**
 * Builds a complete form for a new reservation, hence the empty `id`. Tests spread it and override
 * single fields, so two forms share name, phone and identity number unless a test changes them,
 * and that decides which tenant record a reservation gets.
 */
const form = (...housingIds: string[]) => ({
  id: '',
  housingIds,
  predetermineName: '沈嘉禾',
  phone: '13916880000',
  ccName: '身份证',
  ccCode: '310115199003124001',
  collectionCycle: '年付',
  moonRent: '9800',
  deposit: '5000',
  collectionMoney: '5000',
  collectionTime: '2026-12-22',
  lastSettleInTime: '2026-12-30',
})
/**
 * Reads the status through the API, as a page would. The values met in these tests are 0 vacant, 1
 * let, 2 reserved, 3 sublet and 4 not renewing.
 */
const state = (id: string) => service.ask(leaseApi.detailHouse, { reqId: id }).agreementStatus

test('a reservation keeps its rooms, and returns them to their former status when cancelled or moved', () => {
  const { answer, ask, id } = service
  const [vacant, ending] = [id('room.vacant'), id('room.notRenewing')]
  const reservation = ask(appApi.addPredetermineHome, form(vacant, ending)).id
  // Both rooms show 2 although one was vacant and the other not renewing, so their former statuses
  // must be remembered elsewhere to be given back below.
  expect([state(vacant), state(ending)]).toEqual([2, 2])
  expect(answer(appApi.addPredetermineHome, form(vacant)).msg).toBe('房源东城1210已被预定，请选择其他房源')
  expect(answer(appApi.addPredetermineHome, form(id('room.let'))).msg).toContain('已出租，请选择其他房源')
  expect(ask(appApi.selectPredetermineDetails, { id: reservation })).toMatchObject({ canCheckInTag: 0, cancelTag: 0 })

  // The update names just `ending`, which drops the vacant room from the reservation: that room
  // goes back to 0 while the one still listed stays at 2.
  ask(appApi.updatePredetermine, { ...form(ending), id: reservation })
  expect([state(vacant), state(ending)]).toEqual([0, 2])
  ask(appApi.cancelPredetermine, { id: reservation, status: 0 })
  // The room returns to 4, not to 0: ending a reservation restores what was there before and
  // doesn't simply make the room vacant.
  expect(state(ending)).toBe(4)
  expect(answer(appApi.cancelPredetermine, { id: reservation }).msg).toBe('该预定已失效，请返回列表查看')
})

test('a correction in a reservation also corrects the record of its tenant', () => {
  const { ask, id } = service
  const rooms = form(id('room.vacant'))
  const reservation = { ...rooms, id: ask(appApi.addPredetermineHome, rooms).id }
  // Asks again on each call, so comparing two results tells whether the reservation still points
  // to the same tenant record.
  const tenant = () => ask(appApi.selectPredetermineDetails, reservation).fkTenantId
  // The name stays and both phone and identity number change, which counts as a correction of the
  // same person.
  const [first, right] = [tenant(), { ...reservation, phone: '13916880009', ccCode: '310115199003124009' }]
  ask(appApi.updatePredetermine, right)
  // The id is unchanged and the record behind it has the new phone and number, so the update wrote
  // to the record and made no second one.
  expect([tenant(), ask(leaseApi.detailRenter, { reqId: first })]).toEqual([
    first,
    expect.objectContaining({ name: '沈嘉禾', tel: right.phone, idno: right.ccCode }),
  ])
  // With another name and another phone it is a different person, and the reservation must point
  // to a different record.
  ask(appApi.updatePredetermine, { ...right, predetermineName: '贺小川', phone: '13916880001' })
  expect(tenant()).not.toBe(first)
})

test('another name in a reservation leaves the record of a tenant with a lease as it is', () => {
  const { ask, id, w } = service
  const tenant = w.need('RentTenant', id('tenant.main'))
  // The record and the form name the same four values differently. Copying them all makes the form
  // match this tenant exactly, so the reservation reuses the record, as the check of `fkTenantId`
  // confirms.
  const { name: predetermineName, tel: phone, idname: ccName, idno: ccCode } = tenant
  const rooms = { ...form(id('room.vacant')), predetermineName, phone, ccName, ccCode }
  const { id: reservation, fkTenantId } = ask(appApi.addPredetermineHome, rooms)
  expect(fkTenantId).toBe(tenant.id)
  // Phone and kind of paper stay the tenant's, while name and identity number change. Correcting
  // the record in place, as in the test above, would rename the tenant of a running lease.
  const partner = { ...rooms, id: reservation, predetermineName: '贺小川', ccCode: '310115199003124009' }
  ask(appApi.updatePredetermine, partner)
  const own = ask(leaseApi.detailRenter, { reqId: ask(appApi.selectPredetermineDetails, partner).fkTenantId })
  expect(own).toMatchObject({ name: '贺小川', tel: phone, idno: partner.ccCode })
  // Compares the whole document, so a change to any field of the leaseholder's record fails the
  // test, not just one to the name.
  expect(w.need('RentTenant', tenant.id)).toEqual(tenant)
})

test('a reservation for a known client adds their identity number to the client’s record', () => {
  const { ask, id } = service
  // The client is entered with name and phone alone. The reservation below repeats both, which is
  // how it finds this record and can fill in the number.
  const { id: reqId } = ask(leaseApi.addRenter, { name: '贺小川', tel: '13916880001' })
  const reservation = { ...form(id('room.vacant')), predetermineName: '贺小川', phone: '13916880001' }
  ask(appApi.addPredetermineHome, reservation)
  expect(ask(leaseApi.detailRenter, { reqId }).idno).toBe(reservation.ccCode)
})

test('a passport’s number in a reservation leaves the kind of paper open in the client’s record', () => {
  const { ask, id } = service
  // `ccName` still says identity card, since `form` sets it, but the number doesn't have the form
  // of one. The record therefore keeps the number and leaves `idname` empty.
  const reservation = { ...form(id('room.vacant')), predetermineName: '金敏秀', ccCode: '20AB98765' }
  const { fkTenantId: reqId } = ask(appApi.addPredetermineHome, reservation)
  // later with an identity card
  const again = { ...form(id('room.notRenewing')), predetermineName: reservation.predetermineName }
  // Name and phone match the first reservation, so the same record is found. The identity card's
  // number sent this time doesn't replace the number already there.
  expect(ask(appApi.addPredetermineHome, again).fkTenantId).toBe(reqId)
  expect(ask(leaseApi.detailRenter, { reqId })).toMatchObject({ idname: '', idno: '20AB98765' })
})

test('a client with a reservation cannot be deleted, and a later one of that name gets a new record', () => {
  const { answer, ask, id } = service
  const rooms = { ...form(id('room.vacant')), predetermineName: '杜一诺' }
  // Runs once before the deletion and once after it with identical data, so a different outcome
  // can come only from the state of the client's record.
  const reserve = () => {
    const reservation = ask(appApi.addPredetermineHome, rooms)
    return { id: reservation.id, tenant: ask(leaseApi.detailRenter, { reqId: reservation.fkTenantId }) }
  }
  const first = reserve()
  // Deletion is an update that sets `status` to 0. It is tried before and after the reservation is
  // cancelled.
  const remove = () => answer(leaseApi.updateRenter, { ...first.tenant, status: 0 }).msg
  expect(remove()).toBe('已预定房源，取消预定后才能删除')
  ask(appApi.cancelPredetermine, first)
  expect(remove()).toBe('操作成功')
  const lease = ask(leaseApi.detailRentAgreement, { reqId: id('lease.draft') })
  // The draft lease stands for a form opened earlier that still offers the deleted client; signing
  // must refuse it by name.
  const signed = answer(newfunctionApi.editRentAgreement, { ...lease, fkTenantId: first.tenant.id })
  expect(signed.msg).toBe('杜一诺已删除，请重新选择')
  // Name, phone and number equal those of the deleted record, yet the tenant returned has status
  // 1, so the reservation isn't tied to a deleted client.
  expect(reserve().tenant).toMatchObject({ status: 1, idno: rooms.ccCode })
})

test('a reservation past its last day can end only by default, with a refund of at most the paid amount', () => {
  const { answer, ask, id } = service
  const late = { id: id('reservation.late'), cashDate: '2026-12-22' }
  expect(answer(appApi.cancelPredetermine, late).code).toBe(500)
  // One amount lies below zero, the other above what was paid. Both refusals must leave the
  // reservation open, or the valid refund of 100 after them would fail too.
  for (const amount of ['-1', '4900.01'])
    expect(answer(newfunctionApi.defaultPredetermineHome, { ...late, amount }).code).toBe(500)
  expect(answer(newfunctionApi.defaultPredetermineHome, { ...late, amount: '100' }).code).toBe(200)
  expect(ask(appApi.selectPredetermineDetails, late).status).toBe(1)
})

test('a forfeited deposit becomes income of the rooms, for the company that has each room now', () => {
  const { ask, id, w } = service
  // Takes vacant rooms for letting for which `sharesOf` gives nothing, so that one bill per room
  // can be expected below.
  const rooms = w.by('RentHousing', 'type', 2).filter((room) => room.agreementStatus === 0 && !sharesOf(room).length)
  const [first, next] = rooms.filter(({ fkCompanyId }) => fkCompanyId === id('company.main')).map((room) => room.id)
  // An amount that two rooms can't share evenly to the cent, to show where the odd cent goes.
  const reserve = () => ask(appApi.addPredetermineHome, { ...form(first!, next!), collectionMoney: '1000.01' })
  // Runs `end` and returns the bills it added, by skipping as many as existed before. This relies
  // on the store listing new documents last.
  const claimed = (end: () => void) => {
    const before = w.all('RentOtherBill').length
    end()
    return w
      .all('RentOtherBill')
      .slice(before)
      .map((bill) => [bill.fkHousingId, bill.fkCompanyId, bill.objPersonId, bill.type, bill.status, bill.applyAmount])
  }
  const end = (amount: string) => (reservation: { id: string }) =>
    ask(newfunctionApi.defaultPredetermineHome, { id: reservation.id, amount })

  // A cancellation forfeits nothing, and neither does a default with the full 1000.01 refunded, so
  // no bill arises in either case.
  expect(claimed(() => ask(appApi.cancelPredetermine, { id: reserve().id }))).toEqual([])
  expect(claimed(() => end('1000.01')(reserve()))).toEqual([])
  const reservation = reserve()
  const sale = { fromFkCompanyId: id('company.main'), toFkCompanyId: id('company.second'), adjustPic: 'a.png' }
  // The second room is sold while reserved. Its part of the forfeited money must go to the company
  // that has it when the reservation ends, not to the one that took the deposit.
  ask(mobileApi.saveBatchAdjustHouse, { ids: [next], ...sale })
  // Of 1000.01 paid, 400 is refunded, which leaves 600.01. The first room gets 300 and the last
  // takes the remainder, 300.01, so the parts add up exactly.
  expect(claimed(() => end('400')(reservation))).toEqual([
    [first, id('company.main'), reservation.fkTenantId, 1, 2, 300],
    [next, id('company.second'), reservation.fkTenantId, 1, 2, 300.01],
  ])
  expect(w.all('RentOtherBill').at(-1)!.billMemo).toContain('收款日期2026-12-22')
})

test('rooms of two companies cannot be in one lease', () => {
  const { answer, id, w } = service
  const vacant = w.need('RentHousing', id('room.vacant'))
  const lease = service.ask(leaseApi.detailRentAgreement, { reqId: id('lease.draft') })
  // The order of the calls matters. The first is refused because the room is in a lease; the
  // second moves the vacant room to the second company, and only then do the last two mix rooms of
  // different companies.
  const refusals = [
    answer(leaseApi.updateHouse, { id: lease.housingFormList[0].fkHousingId, fkCompanyId: id('company.second') }),
    answer(leaseApi.updateHouse, { id: vacant.id, fkCompanyId: id('company.second') }),
    answer(appApi.addPredetermineHome, form(vacant.id, id('room.notRenewing'))),
    answer(newfunctionApi.editRentAgreement, { ...lease, housingFormList: [{ fkHousingId: vacant.id }] }),
  ]
  expect(refusals.map(({ msg }) => msg)).toEqual([
    '房源已签出租合约，请用“转让房源”更换所属公司',
    '操作成功',
    '请选择同一公司的房源',
    '房源东城1210不属于出租方',
  ])
})

test('a reserved room can be let only through its reservation, also not renewed by its present tenant', () => {
  const { answer, ask, id, w } = service
  const room = id('room.notRenewing')
  // The present tenant's contract, the last of the room's unended ones; its terms serve as the
  // basis for the new lease.
  const { id: old } = unendedContracts(w, 'RentAgreement', room).at(-1)!
  const lease = ask(leaseApi.detailRentAgreement, { reqId: old })
  const [{ fkHousingName: name }] = lease.housingFormList
  const { id: reservation } = ask(appApi.addPredetermineHome, form(room))
  const next = { ...lease, id: '', begDate: '2028-01-01', endDate: '2028-12-31' }
  // Previews the bills of a lease. `sign` sends the previewed bills along with the same terms, as
  // the form does when it is submitted.
  const plan = (terms: object) => answer(leaseApi.createAgreenPrevBill, { ...next, ...terms })
  const sign = (terms: object) =>
    answer(leaseApi.addRentAgreement, { ...next, ...terms, billFormList: plan(terms).data }).msg
  const fault = `房源${name}已由沈嘉禾预定，请从该预定转入住，或先取消预定`

  expect(ask(leaseApi.detailRentAgreement, { reqId: old }).renewalFault).toBe(fault)
  // The preview merely warns with the same text, so that the user learns of the obstacle before
  // signing.
  expect(plan({}).notice).toContain(fault)
  // Refused both without any reservation and as a renewal that names the reservation: the present
  // tenant can't use someone else's reservation to renew.
  expect([sign({}), sign({ reletAgreementId: old, fkPredId: reservation })]).toEqual([fault, fault])
  // The same terms pass once the lease names the reservation and no lease that it renews.
  expect(sign({ reletAgreementId: '', fkPredId: reservation })).toBe('操作成功')
})
