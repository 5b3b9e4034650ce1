// @vitest-environment node
import { tmpdir } from 'node:os'
import { beforeEach, expect, test } from 'vitest'
import { loginApi } from '../../src/api/loginApi'
import { createService, type Service } from '../kernel/app'
import { sampleImage } from '../../tests/sample'
import { sampleLogins, samplePassword } from '../kernel/sample'
import { address } from '../kernel/serve'
import type { World } from '../kernel/world'
import { decide, document, submit, timeline } from './approvals'
import { amounts, billKind, billOf } from './bills'
import { cancel, flows, move, raise } from './payments'

const person = { type: 6, id: '', name: '租客' }
// Amount and direction come straight from the record, so a test sets up a bill with `real` alone.
// All these bills share the `masterId` "contract", by which a test below moves a payment.
billKind('TestBill', ({ real, direction }) => ({
  ...{ direction: direction ?? 1, real, due: '2026-12-01', masterId: 'contract', companyId: '', person, rooms: [] },
  counts: true,
}))
// Process 102 is the one whose levels the last test defines. `agreed` writes the amount to the
// record, where that test reads it.
document('TestDocument', { process: () => 102, agreed: (doc, w, amount) => w.put('TestDocument', doc.id, { amount }) })

let service: Service
let w: World
let bill: string
let account: string
/**
 * A function, since `account` gets its value only in `beforeEach`; a constant would keep it
 * undefined.
 */
const booked = () => ({ agree: true, cashDate: '2026-12-10', fkAccountId: account })
const state = (id = bill) => amounts(w, billOf(w, id))

/**
 * Signs in through the login interface and builds the world from the token, so that rights are
 * checked for a real member of the sample team.
 */
async function worldOf(person: keyof typeof sampleLogins) {
  const login = service.answer(address(loginApi.appLogin), {
    phone: sampleLogins[person].phone,
    passWord: samplePassword,
  })
  return service.world((login as { data: { token: string } }).data.token)!
}

// Each test gets a service, a bill of 1000 and an account of its own. Today is fixed, so the
// booking date of 2026-12-10 stays in the past.
beforeEach(async () => {
  service = await createService({ db: await sampleImage('2026-12-22'), files: tmpdir(), today: '2026-12-22' })
  w = await worldOf('admin')
  service.root.store.transaction(() => {
    bill = w.add('TestBill', { real: 1000 }).id
    account = w.add('RentAccount', { name: '基本户' }).id
  })
})
/** as one request */
const does = <T>(run: () => T) => service.root.store.transaction(run)

test('nothing is collected twice or beyond what is open', () => {
  // Leaves 1000 - 600.10 = 399.90 open, so 400 is refused below, while 399.9 fits exactly.
  does(() => raise(w, bill, { planAmount: '600.10', commission: '0.1' }))
  expect(() => does(() => raise(w, bill, { planAmount: 400 }))).toThrow('超过未发起金额')
  for (const planAmount of [0, -5, '', 'abc']) expect(() => does(() => raise(w, bill, { planAmount }))).toThrow()
  does(() => raise(w, bill, { planAmount: 399.9 }))
  expect(state()).toEqual({ raised: 1000, open: 0, paid: 0, payStatus: 2 })
})

test('money counts from the day it is booked; a failed check takes it back to booking, a rejection frees it', () => {
  const { id } = does(() => raise(w, bill, { planAmount: 1000 }))
  const flowing = () => flows(w).filter((payment) => payment.id === id).length
  does(() => move(w, 'book', [bill], booked()))
  // The money counts as paid once booked, although the review is still to come.
  expect([state().paid, flowing()]).toEqual([1000, 1])
  expect(() => does(() => cancel(w, id))).toThrow('已入账')
  does(() => move(w, 'review', [id], { agree: false, memo: '金额不符' }))
  // After the failed review nothing is paid, but the 1000 stay raised, since the payment waits for
  // booking again.
  expect([state(), flowing()]).toMatchObject([{ raised: 1000, paid: 0 }, 0])
  // Finds the payment by the bill's `masterId` instead of its own id. Refusing at this stage opens
  // the whole 1000 again.
  does(() => move(w, 'book', ['contract'], { agree: false }))
  expect(state()).toEqual({ raised: 0, open: 1000, paid: 0, payStatus: 0 })
  // Both refusals stay in the history, as the two 4s at its end.
  expect(timeline(w, 'paymentId', id).map((step) => step.curAuditStatus)).toEqual([3, 3, 4, 4])
})

test('one payment that is not at the stage refuses the whole request', () => {
  const first = does(() => raise(w, bill, { planAmount: 100 }))
  const second = does(() => raise(w, bill, { planAmount: 100 }))
  does(() => move(w, 'book', [first.id], booked()))
  // The payment that could be booked comes first, so it would show if a part of the request were
  // kept.
  expect(() => does(() => move(w, 'book', [second.id, first.id], booked()))).toThrow('已被处理')
  expect(w.get('Payment', second.id)?.stage).toBe('book')
})

test('lines of a sheet wait until it is put forward, and are then always audited', () => {
  const { id } = does(() => raise(w, bill, { planAmount: 100, sheetId: 'sheet' }))
  const stages = ['held', 'audit', 'book', 'review'] as const
  // A move is refused for a payment at another stage, so passing the loop proves this order.
  // Without a sheet, a payment like this starts at "book", as the test above shows.
  for (const stage of stages) does(() => move(w, stage, ['sheet'], booked()))
  expect(w.get('Payment', id)?.stage).toBe('done')
})

test('a deduction pays one bill and uses up the settlement that gives it', () => {
  const settlement = does(() => w.add('TestBill', { real: 300, direction: 2 })).id
  const take = (deductionAmount: number) =>
    does(() => raise(w, bill, { planAmount: 500, deductionAmount, deductionBillId: settlement }))
  // One more than the settlement's 300. The refused attempt must leave nothing behind, or the
  // amounts below would not add up.
  expect(() => take(301)).toThrow('剩余抵扣金额不足')
  take(200)
  // The bill loses 500 paid and 200 deducted, which leaves 300; the settlement loses only the 200.
  expect([state().open, state(settlement).open]).toEqual([300, 100])
})

test('a process of its own: who audits before money moves, and documents keep the levels they began with', async () => {
  const member = await worldOf('member')
  const version = (levels: object[]) => does(() => w.add('RentProcess', { processId: 109, levels }))
  version([{ empIds: [member.member!.id] }, { empIds: [], flowFlag: 1 }, { empIds: [] }])
  const { id } = does(() => raise(w, bill, { planAmount: 100 }))
  // A newer version without levels, added while the payment is under way; it must not spare the
  // payment its audit.
  version([])
  expect(() => does(() => move(w, 'audit', [id], { agree: true }))).toThrow('没有处理该单据的权限')
  does(() => move(member, 'audit', [id], { agree: true }))
  // One agreement is enough to reach booking, so the level with `flowFlag` and the one after it
  // don't hold the payment up before that.
  expect(w.get('Payment', id)?.stage).toBe('book')
})

test('a document passes its levels once each, and the last may agree to less', () => {
  does(() => w.add('RentProcess', { processId: 102, levels: [{ empIds: [] }, { empIds: [] }] }))
  const { id } = does(() => w.add('TestDocument', { status: 1 }))
  does(() => submit(w, 'TestDocument', id))
  expect(() => does(() => submit(w, 'TestDocument', id))).toThrow('已提交')
  does(() => decide(w, 'TestDocument', id, { agree: true }))
  // The second of two levels completes the document, and its amount of 80 reaches the record
  // through `agreed`.
  expect(does(() => decide(w, 'TestDocument', id, { agree: true, amount: 80 }))).toMatchObject({
    status: 3,
    amount: 80,
  })
  expect(() => does(() => decide(w, 'TestDocument', id, { agree: true }))).toThrow('已处理')
})
