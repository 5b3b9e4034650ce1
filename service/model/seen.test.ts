/*
 * Checks that decisions on bills, payments and drafts are refused when they rest on outdated data.
 * A list row carries a `seen` value, which the page sends back with its decision. Most tests load
 * a row, change something behind it and then decide with the old row: a change that matters must
 * lead to a refusal, an unrelated one must not. The order of loading and changing is therefore
 * what is tested, and reloading a row too late would make a test pointless. Two tests differ: one
 * sends the same bill twice without `seen`, the other checks how a bill with many rooms is named.
 */
import { expect, test } from 'vitest'
import { leaseApi } from '@/api/leaseApi'
import { leaseBaseApi } from '@/api/leaseBaseApi'
import { newfunctionApi } from '@/api/newfunctionApi'
import { openService } from '../../tests/service'
import { documentName } from './documents'

test('an approval based on an outdated bill is refused, with all others in the same request', async () => {
  const { w, ask, answer, signIn } = await openService()
  const rows = ask(leaseBaseApi.getPageListRentNovationBill, { status: 1, queryType: 20 })
  const [bill, other] = rows
  const part = { billId: bill.id, auditAmount: 1 }
  // The first approval covers an amount of 1 and succeeds. It changes the bill itself, so the same
  // `seen` is outdated for the requests below.
  const agree = { status: 3, ids: [bill.id], itemList: [part], seen: [bill.seen] }
  expect(answer(leaseBaseApi.auditRentNovationBill, agree).code).toBe(200)

  // The unchanged bill goes first, so a service that handled the ids one by one without undoing
  // would already have approved it when it reached the outdated one.
  const both = { ...agree, ids: [other.id, bill.id], seen: [other.seen, bill.seen] }
  // Signing in as another user must not get round the check. The pattern allows no `、` in the
  // message, so it can't list the other bill beside the outdated one.
  for (const send of [answer, signIn('admin').answer])
    for (const body of [agree, both])
      expect(send(leaseBaseApi.auditRentNovationBill, body).msg).toMatch(
        new RegExp(`^[^、]*${bill.objPersonName}[^、]*已被修改，请核对后重试$`),
      )
  // Only the first approval left a payment; the refused requests added none.
  expect(w.by('Payment', 'billId', bill.id).map(({ planAmount }) => planAmount)).toEqual([1])
})

test('a bill that another user has just put on a sheet is reported as changed', async () => {
  const { ask, answer } = await openService()
  const batch = { operaType: 2, dataType: 201 }
  const [bill] = ask(leaseApi.getPageListBatchOperaData, batch).data201
  const childList = [{ id: bill.id, newAmount: 100, oldAmount: bill.payAmount }]
  const gather = () =>
    answer(leaseApi.saveBatchSubmit, { ...batch, summaryName: '租金', childList, ids: [bill.id], status: 1 })
  // Array elements are evaluated in order, so the code belongs to the first call and the message
  // to the second, which sends the same bill again.
  expect([gather().code, gather().msg]).toEqual([200, expect.stringContaining('刚有变动')])
})

test('a refusal names the first of many rooms', async () => {
  const { w, id } = await openService()
  const housingFormList = w
    .all('RentHousing')
    .map(({ id }) => ({ id, fkHousingId: id, fkHousingName: '', fkHousingSize: 0 }))
  w.store.transaction(() => w.put('RentContract', id('contract.main'), { housingFormList }))
  const [bill] = w.by('RentContractBill', 'contractId', id('contract.main'))
  // The name stays between 20 and 40 characters before the count, however many rooms the contract
  // has, so that a message remains readable.
  expect(documentName(w, bill!.id)).toMatch(new RegExp(`^.{20,40}等${housingFormList.length}间-.+账单$`))
})

test('a decision is accepted when only unrelated data has changed since the page was loaded', async () => {
  const { w, id, ask, answer } = await openService()
  const money = { status: 3, cashDate: '2026-12-22', fkAccountId: id('account.main') }
  const send = (endpoint: Parameters<typeof ask>[0], { id, seen }: { id: string; seen: string }, more = {}) =>
    answer(endpoint, { ...money, ids: [id], seen: [seen], ...more }).msg

  const [flow] = ask(leaseBaseApi.getPageListFlow, { code: 913 })
  // This request and the next concern the same flow but come after its row was loaded. Paying it
  // with the old `seen` must still work.
  ask(leaseApi.saveAuditBill, { fromBillPayId: flow.id, formType: 1, deptAuditAmount: 5 })
  ask(leaseBaseApi.updateRentFlowAccount, { id: flow.id, fkAccountId: money.fkAccountId, status: 1 })
  expect(send(leaseBaseApi.payRentFlow, flow)).toBe('操作成功')

  const rooms = [w.all('RentHousing')[0]!.id]
  const [{ id: roomless }] = ask(leaseBaseApi.getPageListRentNovationFlow, { queryType: 30 })
  // Loaded before the split gives the flow its room, so `one` below still carries the earlier
  // `seen`.
  const checked = ask(leaseBaseApi.getPageListRentNovationFlow, { queryType: 21 })
  ask(leaseBaseApi.splitRentNovationFlow, { id: roomless, fkHousingIds: rooms })
  const one = checked.find((row: { id: string }) => row.id === roomless)
  expect(send(leaseBaseApi.reviewRentNovationFlow, one)).toBe('操作成功')

  const bills = () => ask(leaseBaseApi.getPageListRentNovationBill, { status: 1, queryType: 20 })
  const { id: billId } = bills()[0]
  const part = { itemList: [{ billId, auditAmount: 1 }] }
  // Reloads the bill's row, since each partial approval changes the bill and outdates the `seen`
  // from before it.
  const rest = () => bills().find((row: { id: string }) => row.id === billId)
  send(leaseBaseApi.auditRentNovationBill, rest(), part)
  const before = rest()
  // Pays the part approved above after `before` was read. Paying an earlier part doesn't stand in
  // the way of approving the next one.
  ask(leaseBaseApi.payRentNovationFlow, { ...money, ids: [w.by('Payment', 'billId', billId)[0]!.id] })
  expect(send(leaseBaseApi.auditRentNovationBill, before, part)).toBe('操作成功')
})

test('a draft cannot be locked when its bills have changed since the page was loaded', async () => {
  const { w, ask, answer } = await openService()
  const batch = { operaType: 1, dataType: 101 }
  const [{ id, seen }] = ask(leaseApi.getPageListBatchOperaData, batch).data101
  // The page sends only the draft's id, yet a changed amount on one of its bills must block the
  // locking, so the draft's `seen` has to cover its bills.
  const bill = w.by('RentAgreementBill', 'contractId', id).find(({ type }) => type === 2)!
  w.put('RentAgreementBill', bill.id, { totalAmountReal: 1 })
  expect(answer(leaseApi.saveBatchSubmit, { ...batch, ids: [id], seen: [seen] }).msg).toContain('已被修改')
})

test('a decision is refused when the account or the stage of the money has changed since it was seen', async () => {
  const { w, id, ask, answer, does } = await openService()
  const money = { status: 3, cashDate: '2026-12-22', fkAccountId: id('account.main') }
  const decide = (endpoint: Parameters<typeof ask>[0], { id, seen }: { id: string; seen: string }) =>
    answer(endpoint, { ...money, ids: [id], seen: [seen] }).msg

  const [flow] = ask(leaseBaseApi.getPageListFlow, { code: 913 })
  // The bank account is stored with the owner, not the flow. Without this check, money could go to
  // an account that the person deciding never saw.
  does(() => w.put('RentOwner', flow.objPersonId, { bankNo: '6217001' }))
  expect(decide(leaseBaseApi.payRentFlow, flow)).toContain('已被修改')

  const [moved] = ask(leaseBaseApi.getPageListFlow, { code: 920 })
  // The flow changes its status and is then paid with another date, so `moved` describes an
  // earlier stage when it is sent below.
  ask(leaseBaseApi.updateRentFlowStatus, { ids: [moved.id], status: 4 })
  ask(leaseBaseApi.payRentFlow, { ...money, ids: [moved.id], cashDate: '2026-12-21' })
  expect(decide(leaseBaseApi.updateRentFlowStatus, moved)).toContain('已被修改')

  const [settlement] = ask(leaseBaseApi.getPageListRentBillAbort, { code: 72, queryType: 10 })
  const { contractId } = w.need('RentAgreementBill', settlement.id)
  // The settlement's own record stays the same; only the company of its contract changes, and that
  // alone must lead to a refusal.
  does(() => w.put('RentAgreement', contractId, { fkCompanyId: id('company.second') }))
  expect(decide(leaseBaseApi.cashRentAgreementBill, settlement)).toContain('已被修改')
})

test('a refund cannot be paid again from a page that was opened before its booking was refused', async () => {
  const { w, id, ask, answer } = await openService()
  const [row] = ask(leaseBaseApi.getPageListRentBillAbort, { code: 72, queryType: 10 }).filter(
    ({ direction }: { direction: number }) => direction === 2,
  )
  const money = { status: 3, cashDate: '2026-12-22', fkAccountId: id('account.main'), ids: [row.id] }
  ask(leaseBaseApi.cashRentAgreementBill, money)
  const [payment] = w.by('Payment', 'billId', row.id)
  ask(newfunctionApi.updateRentFlowStatusByTypeFour, { status: 4, ids: [payment!.id] })
  // `row` was read before the payment and its refusal. Accepting its `seen` would let a page that
  // knows of neither book the refund a second time.
  expect(answer(leaseBaseApi.cashRentAgreementBill, { ...money, seen: [row.seen] }).msg).toContain('已被修改')
})
