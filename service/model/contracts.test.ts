// @vitest-environment node
import { beforeEach, expect, test } from 'vitest'
import { leaseApi } from '../../src/api/leaseApi'
import { newfunctionApi } from '../../src/api/newfunctionApi'
import type { ContractRoom } from '../../src/records/contract'
import { roomStates } from '../../src/records/room'
import { addDays } from '../../src/records/term'
import { openService, type TestService } from '../../tests/service'
import type { Doc } from '../kernel/store'
import { billsOf } from './contractBills'
import { adjustBill, deleteDraft, lockContract, storeContract, unlockContract } from './contracts'
import { endContract } from './endings'
import { logOf } from './log'
import { decidePayments, registerPayment } from './payments'
import { agreeWithTenant, selectRooms, shortName } from './rooms'

/**
 * Checks how contracts are drafted, locked, corrected, renewed, ended and deleted, and what
 * follows for their rooms, bills, reservations, payments and messages. A test usually takes the
 * form of a stored contract, changes some fields, stores it as a new draft and goes on from there.
 * Model functions run inside `does`, while `ask` and `service.answer` go through the API as a page
 * would; both work on the records in `w`. The clock stands at 2026-12-22 until a test sets it, and
 * the literal dates below count on that.
 */
let service: TestService
let w: TestService['w']
let ask: TestService['ask']
let does: TestService['does']
// The helpers below read these variables when they are called, so all of them have to be set again
// with each new service; one left over would still point to the records of the test before.
beforeEach(async () => {
  service = await openService()
  ;({ w, ask, does } = service)
})
/**
 * Reads the record at each call, so that a test sees the room's status after its latest change.
 * Only the first room of the lease is looked at.
 */
const room = (lease: Doc) => w.get('RentHousing', lease.housingFormList[0].fkHousingId)!

/** The form of a stored lease, as a page sends it back. */
const formOf = (id: string) => ask(leaseApi.detailRentAgreement, { reqId: id })
/** The form of the main lease, for a vacant room. */
function freeLease() {
  // Takes the first room that is vacant at the time of the call. Two forms made before either is
  // stored would name the same room.
  const [room] = selectRooms(w, { type: 2, agreementStatus: roomStates.vacant })
  const rooms = [{ id: room!.id, fkHousingId: room!.id, fkHousingName: room!.houseNo, fkHousingSize: 100 }]
  // The main lease may stem from a reservation or an earlier lease. Without clearing these links,
  // the copy would count as their successor.
  const first = { fkPredId: '', reletAgreementId: '', replaceAgreementId: '' }
  return { ...formOf(service.id('lease.main')), ...first, housingFormList: rooms }
}
/**
 * The form of a stored lease carries its id, and storing it with that id corrects the lease. The
 * empty id makes a new contract of it.
 */
const draftOf = (form: object) => does(() => storeContract(w, 'lease', { ...form, id: '' }))
/** The form of a renewal for one year. */
function following({ id }: Pick<Doc, 'id'>) {
  // The terms adjoin without sharing a day. Both ends count, so 364 days are added: after a lease
  // that ends on 2026-12-31, the renewal runs from 2027-01-01 to 2027-12-31.
  const old = formOf(id)
  const begDate = addDays(old.endDate, 1)
  return { ...old, begDate, endDate: addDays(begDate, 364), reletAgreementId: id, replaceAgreementId: '' }
}

test('a new lease and its bills get a signing date and payment dates when the form has none', () => {
  const form = freeLease()
  const billFormList = form.billFormList.map((bill: Doc) => ({ ...bill, payDateCreate: '' }))
  const lease = draftOf({ ...form, signDate: '', billFormList })
  // The day on which the service's clock stands, as the form gave none.
  expect(lease.signDate).toBe('2026-12-22')
  expect(w.by('RentAgreementBill', 'contractId', lease.id).filter((bill) => !bill.payDateCreate)).toEqual([])
})

test('a room has one lease; deleting the draft frees the room and reopens its reservation', () => {
  const form = formOf(service.id('lease.draft'))
  // The draft itself occupies these rooms. Sent without its id, the same form is a second contract
  // for the same days.
  expect(() => draftOf(form)).toThrow('已在其他合约中')
  const [kept, ...left] = form.housingFormList
  // Stored under its own id, the draft gives up all rooms but the first. It never began, so the
  // others must be vacant since their earlier date, not since today.
  does(() => storeContract(w, 'lease', { ...form, housingFormList: [kept] }))
  expect(w.get('RentHousing', left[0].fkHousingId)).toMatchObject({ agreementStatus: 0, vacantSince: '2025-03-02' }) // as before

  const housingIds = left.map((room: ContractRoom) => room.fkHousingId)
  const reservation = does(() => w.add('PredetermineHome', { status: 2, housingIds })).id
  const lease = draftOf({ ...form, housingFormList: left, fkPredId: reservation })
  // The pairs hold the room's status and the reservation's. With the lease they are 1 and 3, let
  // and used up; once it is deleted they are 2 and 2, reserved and open again.
  expect([room(lease).agreementStatus, w.get('PredetermineHome', reservation)?.status]).toEqual([1, 3])
  const renewal = draftOf(following(lease))
  expect(() => draftOf(following(lease))).toThrow('已在其他合约中')
  // Deleting the renewal must release neither the room nor the reservation, since the first lease
  // still holds both.
  does(() => deleteDraft(w, 'lease', renewal.id))
  expect([room(lease).agreementStatus, w.get('PredetermineHome', reservation)?.status]).toEqual([1, 3])
  does(() => deleteDraft(w, 'lease', lease.id))
  expect([room(lease).agreementStatus, w.get('PredetermineHome', reservation)?.status]).toEqual([2, 2])
})

test('a renewed lease can still be corrected, but not renewed twice', () => {
  const { id } = draftOf({ ...freeLease(), reletAgreementId: '' })
  const second = draftOf(following({ id }))
  const third = draftOf(following(second))
  // Each lease is checked against the others but not against itself, and as the three terms
  // adjoin, none of them is in the way of another.
  for (const each of [id, second.id, third.id]) does(() => storeContract(w, 'lease', formOf(each)))
  // A renewal is checked for the single day after the lease's end, which here is the first day of
  // the second lease.
  expect(formOf(id).renewalFault).toContain('已在其他合约中')
  expect(() => draftOf(following(second))).toThrow('已在其他合约中')
})

test('a room can be let again from the day after its lease ends, by plan or early', () => {
  const form = freeLease()
  const { id } = draftOf(form)
  does(() => lockContract(w, 'lease', id))
  // the form of a renewal still says when the lease before it ended
  const from = (begDate: string) => () =>
    draftOf({ ...form, begDate, endDate: addDays(begDate, 364), abortDate: addDays(begDate, -1) })
  // The last day still belongs to the old lease, so a term that begins on it shares one day with
  // it and is refused.
  expect(from(form.endDate)).toThrow('已在其他合约中')
  // One day later there is no overlap. The draft is deleted at once, or it would occupy the room
  // in the steps below.
  does(() => deleteDraft(w, 'lease', from(addDays(form.endDate, 1))().id))

  const offered = () =>
    selectRooms(w, { optionUseFlag: 1, fkCompanyId: form.fkCompanyId }).some(({ id }) => id === room(form).id)
  // A planned end alone doesn't put the room on offer, since the tenant may still renew. It takes
  // a tenant who won't, or an agreed end, as the next steps show.
  expect(offered()).toBe(false)
  const turn = (status: number) => does(() => agreeWithTenant(w, room(form).id, status, '测试'))
  turn(roomStates.ending) // its tenant will not renew
  expect(offered()).toBe(true)
  turn(roomStates.let)
  does(() => endContract(w, 'lease', id, { abortDate: '2027-01-31' }))
  // Until its last day the lease is ending (2) and its room still let (1), yet the room is already
  // on offer for the time after.
  expect([w.need('RentAgreement', id).status, room(form).agreementStatus, offered()]).toEqual([2, 1, true])
  // The message names the term in the way, so it has to show the agreed last day, not the planned
  // one.
  expect(from('2027-01-31')).toThrow('2027-01-31')
  const next = from('2027-02-01')()
  expect(offered()).toBe(false)
  // Moving the end by one day, from 2027-01-31 to 2027-02-01, would reach the first day of the
  // next lease. The check therefore also applies when an end is changed.
  expect(() => does(() => endContract(w, 'lease', id, { abortDate: '2027-02-01' }))).toThrow('已在其他合约中')
  does(() => deleteDraft(w, 'lease', next.id))
  // The day after the agreed end. The form is then fetched without using the result: the request
  // lets the service act on the new date, which ends the lease (3) and frees the room (0).
  w.clock.set('2027-02-01')
  formOf(id)
  expect([w.need('RentAgreement', id).status, room(form).agreementStatus]).toEqual([3, 0])
  // after a correction of the last day, the room is let again
  does(() => endContract(w, 'lease', id, { abortDate: '2027-02-28' }))
  expect([w.need('RentAgreement', id).status, room(form).agreementStatus]).toEqual([2, 1])
})

test('a room can be let for the days before a lease that begins later', () => {
  const form = freeLease()
  const { fkCompanyId } = form
  // Returns whether the room is on offer and whether it is booked ahead, both as the pages get
  // them from the API.
  const offered = () => {
    const rooms = ask(leaseApi.listOptionHouseList, { optionUseFlag: 1, fkCompanyId, pageSize: 1000 })
    const { isBookedAhead } = ask(leaseApi.detailHouse, { reqId: room(form).id })
    return [rooms.some(({ id }: Doc) => id === room(form).id), isBookedAhead]
  }
  const letFor = (begDate: string, endDate: string) => {
    const { id } = draftOf({ ...form, begDate, endDate })
    does(() => lockContract(w, 'lease', id))
    return offered()
  }
  // The lease begins two weeks from now. Until then the room can be let, but it has to be marked
  // as booked ahead.
  expect(letFor('2027-01-05', '2027-01-11')).toEqual([true, true])
  // Shares only 2027-01-05 with the stored lease. It is refused while being stored, so no draft is
  // left to disturb the next step.
  expect(() => letFor('2026-12-22', '2027-01-05')).toThrow('2027-01-05 ~ 2027-01-11')
  // Now the room is occupied from today, but 2027-01-01 to 2027-01-04 are still free, so it stays
  // on offer.
  expect(letFor('2026-12-22', '2026-12-31')).toEqual([true, false])
  // Fills that gap. From 2026-12-22 to 2027-01-11 no day is left between the leases.
  expect(letFor('2027-01-01', '2027-01-04')).toEqual([false, false])
  const { id } = w.by('RentAgreement', 'endDate', '2026-12-31').at(-1)!
  w.clock.set('2026-12-31')
  // Ends the first lease on the very day that was planned. This opens no gap, as the next lease
  // begins the day after, so the room must not come back on offer.
  does(() => endContract(w, 'lease', id, { abortDate: '2026-12-31' }))
  expect(offered()).toEqual([false, false])
})

// By date alone the ended leases would come as 01-20, 01-10, 01-01. The two of 乙 have to stay
// together, so 01-01 moves ahead of 01-10. For ending leases the order starts from the earliest
// date in the same way.
test.each([
  ['ended leases begin with the last to end', { status: 3 }, ['2027-01-20', '2027-01-01', '2027-01-10']],
  ['ending leases begin with the next', { status: 2, daysPre: 1 }, ['2027-01-01', '2027-01-20', '2027-01-10']],
])('%s, and those of one tenant stay together', (_, query, ends) => {
  // A new id for each copy, and a company of their own, so that the list holds just these three.
  // Without a tenant id, only the names tell whose leases they are.
  const { id: _id, ...terms } = w.need('RentAgreement', service.id('lease.main'))
  const lease = { ...terms, status: query.status, fkCompanyId: 'new', fkTenantId: '' }
  does(() => {
    w.add('RentAgreement', { ...lease, fkTenantName: '甲', endDate: '2027-01-10' })
    w.add('RentAgreement', { ...lease, fkTenantName: '乙', endDate: '2027-12-31', abortDate: '2027-01-01' })
    w.add('RentAgreement', { ...lease, fkTenantName: '乙', endDate: '2026-12-31', abortDate: '2027-01-20' })
  })
  // Pages hold cards, and a card holds the leases of one tenant. With two leases to a page, 乙
  // fills the first and 甲 is left for the second.
  const pages = [1, 2].map((pageNo) =>
    ask(leaseApi.listRentAgreementNew, { ...query, fkCompanyId: 'new', pageNo, pageSize: 2 }).map((card: Doc) =>
      card.rentAgreementBaseModels.map(({ abortDate, endDate }: Doc) => abortDate || endDate),
    ),
  )
  expect(pages).toEqual([[ends.slice(0, 2)], [ends.slice(2)]])
})

test('a lease that has ended cannot be renewed once its room belongs to another company', () => {
  const { id, housingFormList } = draftOf({ ...freeLease(), reletAgreementId: '' })
  does(() => lockContract(w, 'lease', id))
  does(() => endContract(w, 'lease', id, { abortDate: '2026-12-22' }))
  expect(formOf(id).renewalFault).toBeUndefined()
  // Nobody else has taken the room, so its new company is the only reason left to refuse a
  // renewal.
  does(() => w.put('RentHousing', housingFormList[0]!.fkHousingId, { fkCompanyId: 'another' }))
  expect(formOf(id).renewalFault).toContain('不属于出租方')
})

test('a room gets its former status back when a lease is deleted or ended, unless it was changed since', () => {
  const { let: rented, reserved, sublet, ending } = roomStates
  const form = freeLease()
  const roomId = form.housingFormList[0].fkHousingId
  const turn = (status: number) => does(() => agreeWithTenant(w, roomId, status, '测试'))
  const status = () => w.need('RentHousing', roomId).agreementStatus
  const remove = ({ id }: Doc) => does(() => deleteDraft(w, 'lease', id))

  const reserve = () => does(() => w.add('PredetermineHome', { status: 2, housingIds: [roomId] })).id

  const reservation = reserve()
  // The lease uses up the reservation. Deleting it must lead back to reserved, not to vacant.
  remove(draftOf({ ...form, fkPredId: reservation }))
  expect(status()).toBe(reserved)
  // Closes the reservation, since the next draft doesn't refer to it and would be refused as a
  // lease for somebody else.
  does(() => w.put('PredetermineHome', reservation, { status: 1 }))
  const lease = draftOf(form)
  does(() => lockContract(w, 'lease', lease.id))
  turn(sublet)
  does(() => unlockContract(w, 'lease', lease.id))
  // Correcting an unlocked lease must not turn its room back to plainly let; what was agreed with
  // the tenant stays.
  does(() => storeContract(w, 'lease', formOf(lease.id)))
  expect(status()).toBe(sublet)
  does(() => lockContract(w, 'lease', lease.id))
  turn(ending)
  // A renewal contradicts a tenant who is leaving, so the room counts as let again. Deleting the
  // renewal brings the former status back.
  const renewal = draftOf(following(lease))
  expect(status()).toBe(rented)
  remove(renewal)
  expect(status()).toBe(ending)
  // With an open reservation waiting, ending the lease today makes the room reserved instead of
  // vacant.
  reserve()
  does(() => endContract(w, 'lease', lease.id, { abortDate: '2026-12-22' }))
  expect(status()).toBe(reserved)
})

test('the user is reminded of unlocked contracts from their first day until all are locked', () => {
  // Sets the clock before asking, since the request is what brings the reminders up to date for
  // that day.
  const on = (day: string) => (w.clock.set(day), ask(newfunctionApi.getStaticAgreementBill))
  /** the messages that the user got about them */
  const told = () =>
    w
      .by('Message', 'toId', w.member!.id)
      .flatMap(({ message }) => /（(\S+)）(等.份合约)?已开始，锁定后才能收款/.exec(message)?.slice(1) ?? [])
  // Locks the drafts among the stored leases first, or they would be counted in the messages as
  // well.
  for (const { id } of w.by('RentAgreement', 'status', 1)) does(() => lockContract(w, 'lease', id))
  const term = { begDate: '2026-12-28', endDate: '2027-12-27' }
  // The order matters: the first draft has taken its room by the time the second form is made, so
  // that one gets another room.
  const [one, other] = [draftOf({ ...freeLease(), ...term }), draftOf({ ...freeLease(), ...term })]
  const [first, second] = [one, other].map(({ housingFormList }) => housingFormList[0]!.fkHousingName)
  on('2026-12-27')
  expect(told()).toEqual([])
  for (const day of ['2026-12-30', '2026-12-31']) on(day) // nobody used the app on the first day
  // One message gives two entries: the room it names and the number of contracts. Two requests on
  // different days must still leave a single message.
  expect(told()).toEqual([first, '等2份合约'])
  does(() => lockContract(w, 'lease', one.id))
  on('2027-01-01')
  // With one contract left, the message has no number, and the unmatched group of the pattern
  // yields undefined.
  expect(told()).toEqual([second, undefined])
  does(() => lockContract(w, 'lease', other.id))
  // Locking the last one removes the message at once, without another request. Unlocking it brings
  // the reminder back on the next day.
  expect(told()).toEqual([])
  does(() => unlockContract(w, 'lease', other.id))
  on('2027-01-02')
  expect(told()).toEqual([second, undefined])
})

// The period begins on 2027-02-19 and payment is planned for 2027-01-20. Seven days ahead would be
// 2027-02-12, after the planned day, so that day counts. Forty days ahead is 2027-01-10, which
// comes first.
test.each([
  ['on the planned day, if it would come later', '7', '2027-01-20'],
  ['on the agreed day before that', '40', '2027-01-10'],
])('the reminder of a rent that is due long before its period comes %s', (_, callConfigValDay, day) => {
  const id = service.id('contract.main')
  const rent = billsOf(w, 'owner', id).find(({ type, billDate }) => type === 2 && billDate > w.today)!
  does(() => {
    w.put('RentContract', id, { callConfigValDay })
    w.put('RentContractBill', rent.id, { billDate: '2027-02-19', payDateCreate: '2027-01-20' })
  })
  const told = (today: string) => {
    w.clock.set(today)
    ask(newfunctionApi.getStaticAgreementBill)
    return w.by('Message', 'fkBillId', rent.id).filter(({ header }) => header === '付租提醒').length
  }
  // Asks on the day before, the day itself and the day after, in this order as the clock moves on.
  // The last 1 shows that the reminder isn't repeated.
  expect([addDays(day, -1), day, addDays(day, 1)].map(told)).toEqual([0, 1, 1])
})

test('a contract takes the details of its parties from their records and is named after its tenant', () => {
  const form = freeLease()
  const [company, tenant] = [w.need('RentCompany', form.fkCompanyId), w.need('RentTenant', form.fkTenantId)]
  // Drops the details of both parties from the form but keeps their ids, so that whatever the
  // stored contract shows of them must come from their records.
  const named = Object.entries(form).filter(([key]) => !/^fk(Company|Tenant)/.test(key) || /Id$/.test(key))
  const { id } = ask(leaseApi.addRentAgreement, { ...Object.fromEntries(named), fkCompanyName: company.name })
  const parties = { fkCompanyTel: company.tel, fkCompanyBankNo: company.bankNo, fkTenantAddress: tenant.address }
  expect(formOf(id)).toMatchObject({ ...parties, name: `${tenant.name}的合约` })

  const other = does(() => w.add('RentTenant', { name: '贺小川', tel: '13916880001' }))
  // The new tenant has no address. The one of the former tenant must not stay on the contract.
  const next = { fkTenantId: other.id, fkTenantName: other.name, fkTenantTel: other.tel, fkTenantAddress: undefined }
  ask(newfunctionApi.editRentAgreement, { ...formOf(id), ...next })
  expect(formOf(id)).toMatchObject({ name: '贺小川的合约' })
  expect(formOf(id).fkTenantAddress).toBeUndefined()
})

test('a contract stores its rooms with their building and its bills in whole cents', () => {
  const form = freeLease()
  form.housingFormList[0].fkHousingName = '709'
  // The binary number nearest to 100.005 lies just below it, so `toFixed(2)` would give 100.00.
  // The expected 100.01 needs rounding in decimal.
  form.billFormList[0].totalAmountReal = 100.005
  const lease = draftOf(form)
  expect(lease.housingFormList[0]!.fkHousingName).toBe(shortName(w, room(lease)))
  const [bill] = billsOf(w, 'lease', lease.id)
  expect(bill!.totalAmountReal).toBe(100.01)
  does(() => adjustBill(w, 'lease', bill!.id, { totalAmountReal: '99.999' }))
  expect(w.get('RentAgreementBill', bill!.id)?.totalAmountReal).toBe(100)
})

test('a returned payment is deleted with its bill and its history when the terms of the lease change', () => {
  const { id } = does(() => lockContract(w, 'lease', service.id('lease.draft')))
  // Looks the bill up at each call, as storing changed terms may replace the bills.
  const first = () => billsOf(w, 'lease', id)[0]!.id
  const payment = does(() => registerPayment(w, first(), { planAmount: 1 }))
  // A payment under way keeps the contract locked. Once it is returned, the contract can be
  // unlocked, and changed terms then clear the payment away.
  expect(() => does(() => unlockContract(w, 'lease', id))).toThrow('已发起')
  does(() => decidePayments(w, 'book', [payment.id], { agree: false }))
  does(() => unlockContract(w, 'lease', id))
  does(() => storeContract(w, 'lease', { ...formOf(id), delayAmount: 5 }))
  expect([w.get('Payment', payment.id), w.by('Decision', 'docId', first())]).toEqual([undefined, []])
})

// The last row is within twenty years but exceeds the shorter limit for rent by the day, which
// `periodVal` 1 with `periodUnit` 2 stands for. A shifted first bill counts towards the length,
// also when it is given as text such as '1e9'.
test.each([
  [{ begDateAfterDayNum: -700000 }, '合约期限不能超过20年'],
  [{ begDateAfterDayNum: '1e9' }, '合约期限不能超过20年'],
  [{ endDate: '2046-01-02' }, '合约期限不能超过20年'],
  [{ endDate: 'abc' }, '结束日期不能小于开始日期'],
  [{ endDate: '甲1' }, '结束日期不能小于开始日期'],
  [{ endDate: ['甲', 1] }, '结束日期不能小于开始日期'],
  [{ begDate: '0001-01-01' }, '合约期限不能超过20年'],
  [{ endDate: '2036-12-31' }, '按日付租的合约期限不能超过5年'],
])('a bill plan is refused when its term is invalid or too long: %j', (odd, reason) => {
  const form = { begDate: '2026-01-01', endDate: '2026-12-31', periodVal: 1, periodUnit: 2, priceIssue: 100, ...odd }
  expect(service.answer(leaseApi.createAgreenPrevBill, form).msg).toBe(reason)
  // The same rule has to hold when a contract is stored, since a form can be sent without asking
  // for a plan first.
  expect(() => draftOf({ ...freeLease(), ...form })).toThrow(reason)
})

test('a lease may last twenty years, and a longer stored one can still be corrected', () => {
  const form = { ...freeLease(), begDate: '2026-01-01', endDate: '2045-12-31' }
  const { id } = draftOf(form)
  expect(() => draftOf({ ...formOf(id), endDate: '2056-12-31' })).toThrow('20年')
  // Writes past the checks to get a lease of more than thirty years. Its new end in 2055 is still
  // beyond the limit, but is accepted because it shortens the stored term.
  does(() => w.put('RentAgreement', id, { endDate: '2056-12-31' }))
  expect(does(() => storeContract(w, 'lease', { ...formOf(id), endDate: '2055-12-31' })).endDate).toBe('2055-12-31')
})

test('one-off amounts of a lease follow the amounts confirmed on their bills', () => {
  // Rent paid once and no other charges leave three bills: deposit, rent and commission. The loop
  // below sets them to 100, 200 and 300 in that order.
  const terms = { periodVal: 0, periodUnit: '0', priceIssue: '30000', deposit: '9800', commAmount: '500' }
  const form = { ...freeLease(), ...terms, propertyPrice: 0, garbagePrice: 0, otherAmount: 0 }
  const { id } = draftOf({ ...form, billFormList: ask(leaseApi.createAgreenPrevBill, form) })
  const named = () => (['deposit', 'priceIssue', 'commAmount'] as const).map((term) => formOf(id)[term])
  expect(named()).toEqual(['9800', '30000', '500'])
  for (const [index, bill] of billsOf(w, 'lease', id).entries())
    does(() => adjustBill(w, 'lease', bill.id, { totalAmountReal: `${index + 1}00` }))
  expect(named()).toEqual(['100', '200', '300'])
  // Storing the form unchanged must not bring back the amounts from before the adjustment.
  does(() => storeContract(w, 'lease', formOf(id)))
  expect(named()).toEqual(['100', '200', '300'])
})

test('a lowered deposit can be set back, its note survives other changes, and lost amounts are named', () => {
  const form = { ...freeLease(), deposit: '6000' }
  const { id } = draftOf({ ...form, billFormList: ask(leaseApi.createAgreenPrevBill, form) })
  const deposit = () => billsOf(w, 'lease', id).find(({ type }) => type === 1)!
  const rent = () => billsOf(w, 'lease', id).find(({ type }) => type === 2)!
  // Does what a page does: asks for a new plan with the changed terms, then stores the contract
  // with the planned bills. Returns the notice that came with the plan.
  const change = (terms: object) => {
    const changed = { ...formOf(id), ...terms }
    const { data: billFormList, notice } = service.answer(leaseApi.createAgreenPrevBill, changed)
    does(() => storeContract(w, 'lease', { ...changed, billFormList }))
    return notice
  }
  does(() => adjustBill(w, 'lease', deposit().id, { totalAmountReal: '5000', totalMemo: '老客户' }))
  // Twice, since an adjustment could survive the first new plan and be lost with the second.
  for (const garbagePrice of ['1', '2']) {
    expect(change({ garbagePrice })).toBe('')
    expect(deposit()).toMatchObject({ totalAmountReal: 5000, totalMemo: '老客户' })
  }
  does(() => adjustBill(w, 'lease', rent().id, { totalAmountReal: '1' }))
  // Setting the deposit in the terms replaces its adjusted 5000, while the rent keeps its adjusted
  // 1 and the notice says so. A new rent, as below, voids that adjustment, and the notice has to
  // name the lost amount.
  expect(change({ deposit: '6000' })).toBe('已调整的账单按调整后的金额保存')
  expect([formOf(id).deposit, deposit().totalAmountReal, rent().totalAmountReal]).toEqual(['6000', 6000, 1])
  expect(change({ priceIssue: '5100' })).toBe(
    `条款变更后，部分账单的调整金额已失效，请核对，需要时在提交后重新调整：${rent().billDate}租金账单1.00元`,
  )
})

test('the bill plan warns of an owner’s contract that ends first, and names money paid before', () => {
  const room = w
    .by('RentHousing', 'type', 2)
    .find(({ sizesFormList = [] }) => sizesFormList.some(({ ownerHousingId }) => ownerHousingId))!
  const owned = room.sizesFormList![0]!.ownerHousingId
  // Gives every contract for the owner's room the same end, so that the expected date doesn't
  // depend on which of them is looked at.
  for (const { id, housingFormList } of w.all('RentContract'))
    if (housingFormList.some(({ fkHousingId }) => fkHousingId === owned))
      does(() => w.put('RentContract', id, { endDate: '2027-03-01' }))
  const [reservation] = w.by('PredetermineHome', 'status', 2)
  does(() => w.put('PredetermineHome', reservation!.id, { collectionMoney: '1000' }))
  const form = ask(leaseApi.detailRentAgreement, { reqId: service.id('lease.main') })
  const plan = (endDate: string, reletAgreementId = '') => {
    const terms = {
      begDate: '2027-01-01',
      endDate,
      fkPredId: reservation!.id,
      reletAgreementId,
      housingFormList: [{ fkHousingId: room.id }],
    }
    return service.answer(leaseApi.createAgreenPrevBill, { ...form, ...terms, id: '' })
  }
  // A lease until 2027-12-31 outlasts the owner's contract, which ends on 2027-03-01; one until
  // 2027-02-28 does not and gets no warning.
  expect(plan('2027-12-31').notice).toContain('2027-03-01到期')
  expect(plan('2027-02-28').notice).toBe('')
  expect(plan('2027-02-28').data[0]).toMatchObject({ type: 1, billMemo: expect.stringContaining('已收定金 1,000.00') })
  // The pattern allows one remark before the former deposit. That deposit can be set off only
  // after the earlier contract is settled.
  expect(plan('2027-02-28', form.id).data[0].billMemo).toMatch(/^[^，]+，上一份合约押金 [\d,.]+ 结算后可抵扣$/)

  const owner = ask(leaseApi.detailRentContract, { reqId: service.id('contract.main') })
  const [deposit] = ask(leaseApi.createPrevBill, { ...owner, id: '', reletContractId: owner.id })
  expect(deposit.billMemo).toMatch(/，上一份合约押金 [\d,.]+ 结算时收回$/)
})

test('a room belongs to the owner of its newest locked contract, unless that is over', () => {
  const [room] = selectRooms(w, { optionUseFlag: 2 })
  const { id: _, ...old } = ask(leaseApi.detailRentContract, { reqId: service.id('contract.main') })
  const owner = () => w.need('RentHousing', room!.id).tenantOwnerId
  const sign = (fkOwnerId: string, begDate: string, endDate: string) => {
    const terms = { fkOwnerId, begDate, endDate, housingFormList: [{ fkHousingId: room!.id, fkHousingSize: 50 }] }
    const { id } = does(() => storeContract(w, 'owner', { ...old, ...terms }))
    does(() => lockContract(w, 'owner', id))
    return id
  }
  const seller = sign('seller', '2026-01-01', '2026-12-31')
  expect(owner()).toBe('seller')
  // Unlocks and locks a contract again and returns the room's owner after each step.
  const turn = (id: string) =>
    [unlockContract, lockContract].map((change) => does(() => change(w, 'owner', id)) && owner())
  const buyer = sign('buyer', '2027-01-01', '2027-12-31')
  // The buyer owns the room from the locking on, although the term begins later. Unlocking hands
  // the room back to the seller.
  expect([owner(), ...turn(buyer)]).toEqual(['buyer', 'seller', 'buyer'])
  sign('former', '2025-01-01', '2025-12-31') // entered late
  // Neither a contract that is over nor locking the seller's again may take the room from the
  // buyer, whose locked contract begins later.
  expect([owner(), ...turn(seller)]).toEqual(['buyer', 'buyer', 'buyer'])
  const [{ id: ownerId, name }, other] = w.all('RentOwner') as [Doc, Doc]
  ask(newfunctionApi.transferOwner, { contractId: seller, ownerId })
  expect(owner()).toBe('buyer')
  ask(newfunctionApi.transferOwner, { contractId: buyer, ownerId })
  // After the transfer, unlocking no longer leads back to the seller.
  expect([owner(), ...turn(buyer)]).toEqual([ownerId, ownerId, ownerId])
  ask(newfunctionApi.transferOwner, { contractId: buyer, ownerId: other.id })
  const changes = logOf(w, 'room', room!.id).map(({ notes }) => notes)
  // The latest change comes first. The second one starts from 无 because 'buyer' is a made-up id
  // without an owner's record.
  expect(changes.slice(0, 2)).toEqual([`更换业主：${name} → ${other.name}`, `更换业主：无 → ${name}`])
})

test('when rooms are sold, renewals pass to the new owner, unless they ended or name somebody else', () => {
  const { id: first, ...terms } = w.need('RentContract', service.id('contract.main'))
  const renew = (reletContractId: string, changes: object) =>
    does(() => w.add('RentContract', { ...terms, reletContractId, ...changes })).id
  const signed = renew(first, {})
  const names = [
    signed,
    renew(signed, { status: 1 }),
    renew(first, { status: 3 }),
    renew(first, { fkOwnerId: 'other' }),
  ]
  const { id: ownerId } = w.all('RentOwner').find(({ id }) => id !== terms.fkOwnerId)!
  ask(newfunctionApi.transferOwner, { contractId: first, ownerId })
  const now = names.map((id) => w.need('RentContract', id))
  // The new owner reaches the renewal and the draft that renews it in turn. The ended contract and
  // the one with another owner keep theirs.
  expect(now.map(({ fkOwnerId }) => fkOwnerId)).toEqual([ownerId, ownerId, terms.fkOwnerId, 'other'])
  // Only the signed renewal gets a record of the change; in the draft the owner is simply
  // replaced.
  const changes = names.map((id) => w.by('OwnerChange', 'contractId', id).length)
  expect(changes).toEqual([1, 0, 0, 0])
})

test('the next contract for an owner’s room can be signed once the end of the present one is fixed', () => {
  const { id, housingFormList } = w.need('RentContract', service.id('contract.main'))
  const room = w.need('RentHousing', housingFormList[0]!.fkHousingId)
  const isOffered = () => selectRooms(w, { optionUseFlag: 2 }).some((one) => one.id === room.id)
  expect(isOffered()).toBe(false)
  does(() => endContract(w, 'owner', id, { abortDate: '2027-01-31' }))
  expect(isOffered()).toBe(true)

  const buyer = w.all('RentOwner').find((owner) => owner.id !== room.tenantOwnerId)!
  // Plans a contract from the day after the agreed end, so only the choice of owner can cause a
  // notice.
  const plan = (fkOwnerId: unknown) => {
    const next = {
      begDate: '2027-02-01',
      endDate: '2028-01-31',
      fkOwnerId,
      housingFormList: housingFormList.slice(0, 1),
    }
    return service.answer(leaseApi.createPrevBill, {
      ...ask(leaseApi.detailRentContract, { reqId: id }),
      ...next,
      id: '',
    })
  }
  const { name } = w.need('RentOwner', room.tenantOwnerId)
  expect(plan(buyer.id).notice).toBe(`${shortName(w, room)}的业主是${name}，锁定后改为本合约的出租方`)
  expect(plan(room.tenantOwnerId).notice).toBe('')
})

test('the bill plan says that drafts must be locked until the team has locked its first contract', () => {
  const form = { ...ask(leaseApi.detailRentContract, { reqId: service.id('contract.main') }), id: '' }
  const notice = () => service.answer(leaseApi.createPrevBill, form).notice
  const drafts = (kind: string) => w.all(kind).forEach(({ id }) => w.put(kind, id, { status: 1 }))
  // Leases are still locked at this point, so the team has locked contracts before and needs no
  // hint. Only when both kinds are drafts does it appear.
  does(() => drafts('RentContract'))
  expect(notice()).not.toContain('锁定后才能收付款')
  does(() => drafts('RentAgreement'))
  expect(notice()).toContain('提交后为草稿，锁定后才能收付款')
})

// Periods of three months from 2026-01-01 begin on 2026-10-01, which is 273 days later. 292 days
// lead to 2026-10-20, within a period, and 365 to 2027-01-01, a day after the contract's end.
test.each([
  ['0', ''],
  ['273', ''],
  ['292', '账单起始日2026-10-20不是某期的开始日期，以后各期将从这天重新计算，如按原周期请改为2026-10-01'],
  ['365', '账单起始日晚于合约结束日期，不会生成租金账单'],
])(
  'the bill plan of a running lease warns if its first bill begins on an unsuitable day: %s days later',
  (begDateAfterDayNum, notice) => {
    const terms = { begDate: '2026-01-01', endDate: '2026-12-31', periodUnit: '1', periodVal: 3, reletAgreementId: '' }
    const form = ask(leaseApi.detailRentAgreement, { reqId: service.id('lease.main') })
    // Without rooms, no warning about an owner's contract can mix with the expected notice.
    const sent = { ...form, ...terms, begDateAfterDayNum, id: '', housingFormList: [] }
    expect(service.answer(leaseApi.createAgreenPrevBill, sent).notice).toBe(notice)
  },
)
