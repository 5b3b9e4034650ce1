// @vitest-environment node
import { expect, test } from 'vitest'
import { appApi } from '../../src/api/appApi'
import { leaseApi } from '../../src/api/leaseApi'
import { leaseBaseApi } from '../../src/api/leaseBaseApi'
import { roomStates } from '../../src/records/room'
import { addDays } from '../../src/records/term'
import { openService } from '../../tests/service'
import { deleteDraft, lockContract, storeContract, unlockContract } from './contracts'
import { endContract, revokeEnd } from './endings'
import { lettingStatus, selectRooms } from './rooms'

/**
 * `let` is a reserved word, so the state has to be renamed to be used as a variable.
 */
const { vacant, let: rented, reserved, ending } = roomStates

/** What people do with a room whose tenant has a running lease. */
async function openRoom() {
  const { w, ask, answer, does, id } = await openService()
  const free = selectRooms(w, { type: 2, agreementStatus: vacant, fkCompanyId: id('company.main') })
  // The second room takes part only in `reserve with another room`, but its status is compared
  // after each step as well.
  const [room, other] = free.map((one) => ({ id: one.id, fkHousingId: one.id, fkHousingName: one.houseNo }))
  const model = { ...ask(leaseApi.detailRentAgreement, { reqId: id('lease.main') }), id: '', reletAgreementId: '' }
  // `terms` is spread last and overrides the model, so `sign({})` keeps the model's dates and
  // tenant while `sign(another)` replaces both.
  const sign = (terms: object) =>
    does(() => storeContract(w, 'lease', { ...model, housingFormList: [room], ...terms })).id
  const lease = sign({})
  does(() => lockContract(w, 'lease', lease))
  // The next lease starts one day after the first ends. Sorted by beginning it therefore comes
  // last, which is the lease that `lettingStatus` goes by.
  const after = { begDate: addDays(model.endDate, 1), endDate: addDays(model.endDate, 365) }
  const another = { ...after, fkTenantId: id('tenant.firm') }
  // Steps share `next` and `reservation`: `renew`, `let to another` or `move in` must come before
  // a step on the next lease, and a reservation before `move in` or `cancel`.
  let next = ''
  let reservation = ''
  const reserve = (...housingIds: string[]) => {
    const person = { predetermineName: '沈嘉禾', phone: '13916880000', ccName: '身份证', ccCode: '310115199003124001' }
    const money = { collectionCycle: '年付', moonRent: 1, deposit: 1, collectionMoney: 1 }
    const days = { collectionTime: w.today, lastSettleInTime: '2026-12-30' }
    reservation = ask(appApi.addPredetermineHome, { ...person, ...money, ...days, housingIds }).id
  }
  const steps = {
    notice: () =>
      void answer(leaseBaseApi.addRentHousingBill, { fkHousingId: room!.id, applyAgreementStatus: ending, status: 2 }),
    agree() {
      // Takes the first row without looking at its room, so the request made by `notice` has to
      // head this list.
      const [{ id: bill }] = ask(leaseBaseApi.getPageListRentHousingBill, { status: 1, queryType: 20 })
      return answer(leaseBaseApi.auditRentHousingBill, { status: 3, ids: [bill] }).msg
    },
    end: () => void does(() => endContract(w, 'lease', lease, { abortDate: w.today })),
    'go on': () => void does(() => revokeEnd(w, 'lease', lease)),
    // Same tenant, and linked to the first lease, so `residentLeases` counts it as the resident's
    // own. `let to another` has neither trait, which is why `leave` is refused after it.
    renew: () => void (next = sign({ ...after, reletAgreementId: lease })),
    'let to another': () => void (next = sign(another)),
    lock: () => void does(() => lockContract(w, 'lease', next)),
    'end the next': () => void does(() => endContract(w, 'lease', next, { abortDate: w.today })),
    'delete the next': () => void does(() => deleteDraft(w, 'lease', next)),
    reserve: () => reserve(room!.id),
    'reserve with another room': () => reserve(room!.id, other!.id),
    'move in': () => void (next = sign({ ...another, fkPredId: reservation })),
    cancel: () => void ask(appApi.cancelPredetermine, { id: reservation }),
    leave: () => answer(leaseApi.setAgreementStatusRentHousing, { reqId: room!.id }).msg,
    'hand the lease over'() {
      does(() => unlockContract(w, 'lease', lease))
      // The draft is read after unlocking and keeps its id, so storing it gives the same lease a
      // new tenant instead of adding a second lease.
      const draft = ask(leaseApi.detailRentAgreement, { reqId: lease })
      does(() => storeContract(w, 'lease', { ...draft, fkTenantId: another.fkTenantId }))
    },
    stay: () => answer(leaseApi.editAgreementStatus, { houseId: room!.id }).msg,
  }
  const status = () => [room, other].map((one) => w.need('RentHousing', one!.id).agreementStatus)
  // Works the status out afresh from leases and reservations, whereas `status` reads what is
  // stored on the rooms.
  const right = () => [room, other].map((one) => lettingStatus(w, one!.id))
  const hasLeft = () => room!.id in (w.need('RentAgreement', lease).vacated ?? {})
  return { steps, status, right, hasLeft }
}
/**
 * Derived from the steps themselves, so a misspelt name in the table is a type error.
 */
type Step = keyof Awaited<ReturnType<typeof openRoom>>['steps']

const signedAhead = '房源已签给下一位租客，请终止当前合约'
const notBegun = '合约未锁定或未开始，不需退租，可直接删除或终止'
const overtaken = expect.stringContaining('的状态已变化，只能驳回')
const ok = '操作成功'

// Each row gives the steps, the first room's final status and the messages told. With `notice`,
// `renew`, `agree`, the renewal is the last lease and nothing was agreed on it, so the room counts
// as let and the approval is refused. If the renewal is deleted before `agree`, the first lease is
// the last again and the room becomes `ending`.
test.each<[steps: Step[], now: number, told?: unknown[]]>([
  [['notice', 'agree', 'let to another', 'lock', 'end the next'], ending, [ok]],
  [['notice', 'renew', 'delete the next', 'agree'], ending, [ok]],
  [['renew', 'notice', 'agree', 'delete the next'], ending, [ok]],
  [['end', 'let to another', 'go on', 'delete the next'], rented],
  [['notice', 'agree', 'reserve', 'end', 'cancel', 'go on'], ending, [ok]],
  [['notice', 'end', 'let to another', 'agree'], rented, [overtaken]],
  [['notice', 'renew', 'agree'], rented, [overtaken]],
  [['end', 'reserve', 'move in', 'leave', 'delete the next'], reserved, [notBegun]],
  [['end', 'reserve with another room', 'move in', 'delete the next', 'cancel'], vacant],
  [['let to another', 'leave'], rented, [signedAhead]],
  [['renew', 'leave', 'delete the next'], vacant, [ok]],
  [['leave', 'end', 'go on', 'stay'], rented, [ok, ok]],
  [['leave', 'hand the lease over'], rented, [ok]],
])('after %j a room’s status is %i', async (names, now, told = []) => {
  const { steps, status, right, hasLeft } = await openRoom()
  // Steps that return nothing add no entry, so `told` lists only the replies of `agree`, `leave`
  // and `stay`: two for `leave`, `end`, `go on`, `stay`.
  const answers = names.flatMap((name) => {
    const message = steps[name]()
    // Compared after each step, not just at the end, because a later step could hide a stale
    // status. The name is included so that a failure shows which step caused it.
    expect([name, ...status()]).toEqual([name, ...right()])
    return message ?? []
  })
  expect([answers, status()[0]]).toEqual([told, now])
  // else the tenant couldn't open the door
  if (now === rented) expect(hasLeft()).toBe(false)
})
