// @vitest-environment node
import { beforeEach, expect, test } from 'vitest'
import { appApi } from '../../../src/api/appApi'
import { extraBillApi } from '../../../src/api/extraBillApi'
import { leaseApi } from '../../../src/api/leaseApi'
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { workApi } from '../../../src/api/workApi'
import { workOvertimeApi } from '../../../src/api/workOvertimeApi'
import type { RentOtherBill } from '../../../src/records/otherBill'
import { minus, sum } from '../../../src/utils/money'
import { openService, type TestService } from '../../../tests/service'
import { flows } from '../../model/flows'
import { pendingWork } from '../../model/pending'

/**
 * These are replaced before each test, so the helpers below may use them only while a test runs.
 * In the tests, ask gives the data of a reply, and answer the whole reply with its code and msg,
 * which is what refusals are checked on.
 */
let service: TestService
let ask: TestService['ask']
let answer: TestService['answer']
beforeEach(async () => {
  service = await openService()
  ;({ ask, answer } = service)
})

const subject = (name: string) => service.w.by('RentFeeItem', 'name', name)[0]!
/**
 * Fields in more come last and replace the defaults, as when a test names another payee.
 */
const line = (applyAmount: unknown, more: object = {}) => ({
  objPersonId: service.w.all('RentPeople')[0]!.id,
  objPersonName: '张师傅',
  objPersonType: 10,
  fkFeeItemId: subject('日常维修').id,
  applyAmount,
  ...more,
})
/**
 * Status 1 saves a draft and 2 submits. Type 2 is a cost; tests that need an income set type 1
 * themselves.
 */
const head = (status: 1 | 2) => ({
  status,
  type: 2,
  billDate: '2026-12-22',
  novationDate: '2026-12-22',
  fkCompanyId: service.id('company.main'),
})
/**
 * Relies on the endpoint storing one bill for each line, in order, at the end of the list. Pass at
 * least one line: slice(-0) would return every bill.
 */
const add = (status: 1 | 2, ...feeFormList: object[]) => {
  ask(leaseBaseApi.addRentOtherBillNew, { ...head(status), feeFormList })
  return service.w.all('RentOtherBill').slice(-feeFormList.length) as unknown as RentOtherBill[]
}
const seen = (reqId: string) => ask(leaseBaseApi.getDetailRentOtherBill, { reqId }) as RentOtherBill
/**
 * Status 3 accepts, 4 refuses. Callers spread this first, so that a cashDate of their own replaces
 * the one here. It is a function because the account id is known only once the service is open.
 */
const book = () => ({
  status: '3',
  memo: '已转账',
  cashDate: '2026-12-22',
  fkAccountId: service.id('account.main'),
  picPaths: 'a.png',
})

// The 1000 is approved as 600 and then 300, both paid, and the last 100 is refused. What remains
// is a bill that can be corrected down to 900 but no further.
test('a bill approved in parts is paid in parts, and a refused rest can be submitted again', () => {
  const [bill] = add(2, line(1000))
  const { id } = bill!
  const part = (auditAmount: string) =>
    answer(extraBillApi.auditBillOtherNew, { status: '3', ids: [id], itemList: [{ billId: id, auditAmount }] })
  // Nothing, zero, a negative, one cent too much and a non-number are all refused. That none of
  // them left a trace shows below, where 600 approved leaves exactly 400.
  for (const wrong of ['', '0', '-1', '1000.01', 'abc']) expect(part(wrong), wrong).not.toMatchObject({ code: 200 })
  part('600')
  expect(seen(id)).toMatchObject({ status: 2, sendAmountOk: 600, sendAmountEnable: 400, cancelTag: 0 })

  // The lists also hold rows of the sample, so only those of this bill are compared.
  const mine = (endpoint: any, query: object) => ask(endpoint, query).filter((row: any) => row.fromBillId === id)
  const [flow] = mine(leaseBaseApi.getPageListRentOtherFlow, { queryType: 20 })
  // The same payment waits in two lists, under queryType 20 and under submitFlag 1, and booking it
  // through the one has to remove it from the other.
  expect(mine(extraBillApi.getPageListRentOtherBillPay, { submitFlag: 1, type: 2 })).toMatchObject([{ id: flow.id }])
  ask(leaseBaseApi.payRentOtherFlow, { ...book(), ids: [flow.id] })
  expect(mine(extraBillApi.getPageListRentOtherBillPay, { submitFlag: 1, type: 2 })).toEqual([])
  expect(ask(leaseBaseApi.getDetailRentOtherFlow, { reqId: flow.id })).toMatchObject({
    fkAccountName: service.w.need('RentAccount', service.id('account.main')).name,
    memo: '已转账',
    picPaths: 'a.png',
  })
  // With 600 booked the bill can no longer be withdrawn; the reply points to deleting the payment
  // first.
  expect(answer(newfunctionApi.otherBillCancel, { reqId: id })).toMatchObject({
    msg: expect.stringContaining('管理员删除流水'),
  })

  part('300')
  // Here ids holds the id of the bill, while the first part was paid by the id of its payment.
  // Both are accepted.
  ask(leaseBaseApi.payRentOtherFlow, { ...book(), ids: [id] })
  // In this report ordinary is the paid amount and monopolize the unpaid one. Refusing the last
  // 100 has to lower the unpaid amount by exactly 100 and leave the paid one alone.
  const report = () => ask(leaseBaseApi.getPageListRentOtherFeeTotal, { companyId: bill!.fkCompanyId, year: 2026 })[0]
  const { ordinary: paid, monopolize: unpaid } = report()
  ask(leaseBaseApi.auditRentOtherBill, { status: '4', ids: [id] })
  expect(report()).toMatchObject({ ordinary: paid, monopolize: minus(unpaid, 100) })
  const edit = (fields: object) => answer(leaseBaseApi.editRentOtherBill, { id, status: 2, ...fields }).msg
  // 600 and 300 are approved already, so 899 is one too little.
  expect(edit({ applyAmount: 899 })).toBe('金额不能小于已审金额（900元）')
  // Each of these alone would send the approved 900 to somebody else or to another account, so
  // each is refused although the amount would do.
  const redirected = [
    { objPersonId: service.w.all('RentPeople')[1]!.id },
    { objPersonAccountNo: '999' },
    { objPersonAccountName: '王五' },
  ]
  for (const fields of redirected)
    expect(edit({ ...fields, applyAmount: 900 })).toMatch(/^已有900元通过审核.*另行登记$/)
  ask(leaseBaseApi.editRentOtherBill, { id, applyAmount: 900, status: 2 })
  // At 900 nothing is left to approve, so the corrected bill goes straight to status 5 instead of
  // back to the audit.
  expect(seen(id)).toMatchObject({ status: 5, sendAmountOk: 900, sendAmountEnable: 0, cancelTag: 1 })
})

// Both bills have 400 approved and 600 refused, but only the second one's 400 is paid.
test('a refused request can be deleted with its approved part, until that is paid', () => {
  const ids = add(2, line(1000), line(1000)).map(({ id }) => id!)
  const itemList = ids.map((billId) => ({ billId, auditAmount: '400' }))
  ask(extraBillApi.auditBillOtherNew, { status: '3', ids, itemList })
  ask(leaseBaseApi.auditRentOtherBill, { status: '4', ids })
  ask(leaseBaseApi.payRentOtherFlow, { ...book(), ids: [ids[1]] })
  const redirect = { id: ids[0], applyAmount: 400, objPersonAccountNo: '999', status: 2 }
  // The first bill's 400 still waits for payment to the old account, so the account cannot change
  // until that payment is rejected.
  expect(answer(leaseBaseApi.editRentOtherBill, redirect).msg).toContain('请先驳回待收付的款项')
  const removed = ids.map((reqId) => answer(leaseBaseApi.deleteRentOtherBill, { reqId }).code === 200)
  expect(removed).toEqual([true, false])
  // Deleting the first bill takes its unpaid payment along, while the second keeps its bill and
  // its booked payment.
  expect(ids.map((id) => service.w.by('Payment', 'billId', id).length)).toEqual([0, 1])
})

test('a lower amount approved by one level is what the next level sees and what is paid', () => {
  // The added process has two levels, so one approval does not finish the bill. Direct writes to
  // the world are wrapped in does throughout these tests.
  service.does(() => service.w.add('RentProcess', { processId: 102, levels: [{ empIds: [] }, { empIds: [] }] }))
  const id = add(2, line(1000))[0]!.id!
  // The amount that the audit list asks for this bill, or undefined once the bill is not in the
  // list.
  const asked = () => {
    const rows = ask(extraBillApi.getPageListRentOtherBill, { queryType: 600 }) as RentOtherBill[]
    return rows.find((row) => row.id === id)?.sendAmountEnable
  }
  const itemList = [{ billId: id, auditAmount: '600' }]
  ask(extraBillApi.auditBillOtherNew, { status: '3', ids: [id], itemList })
  expect(asked()).toBe(600)
  // No itemList is sent, so the second level approves what it is asked for, 600 and not 1000. The
  // remaining 400 then starts over as the next amount to approve.
  ask(leaseBaseApi.auditRentOtherBill, { status: '3', ids: [id] })
  expect([seen(id).sendAmountOk, asked()]).toEqual([600, 400])
})

test('a rejected bill can be corrected and submitted again, and a withdrawn one is a draft', () => {
  const [bill, other] = add(2, line(500), line(70))
  ask(leaseBaseApi.auditRentOtherBill, { status: '4', memo: '缺发票', ids: [bill!.id] })
  // toMatchObject also compares the length of arrays, so the history holds exactly two entries,
  // and the refusal is the second.
  expect(seen(bill!.id)).toMatchObject({ status: 4, auditList: [{}, { curAuditStatus: 4, curAuditMemo: '缺发票' }] })
  // The form sends back everything it has read. The 999 shows that the approved amount is not
  // taken from the request, and the text 480 comes back as a number.
  ask(leaseBaseApi.editRentOtherBill, { ...seen(bill!.id), applyAmount: '480', status: 2, sendAmountOk: 999 })
  expect(seen(bill!.id)).toMatchObject({ status: 2, applyAmount: 480, sendAmountOk: 0 })
  // Submitted again, the bill is under audit and cannot be deleted.
  expect(answer(leaseBaseApi.deleteRentOtherBill, { reqId: bill!.id })).not.toMatchObject({ code: 200 })

  ask(leaseBaseApi.auditRentOtherBill, { status: 3, ids: [other!.id] })
  // The approval has not been paid yet, so the bill can still be withdrawn. That resets its
  // approved amount to 0 and makes it a draft, which may be deleted.
  ask(newfunctionApi.otherBillCancel, { reqId: other!.id })
  expect(seen(other!.id)).toMatchObject({ status: 1, sendAmountOk: 0 })
  ask(leaseBaseApi.deleteRentOtherBill, { reqId: other!.id })
})

test('requests and their payments are found by the names that they show', () => {
  const bill = add(2, line(70, { fkHousingId: service.id('room.vacant'), billMemo: '更换角阀' }))[0]!
  // Rows of payments name their bill in fromBillId, rows of bills have only their own id, so the
  // result is bill ids for either list.
  const found = (endpoint: any, query: object) => ask(endpoint, query).map((row: any) => row.fromBillId ?? row.id)
  // Neither name is part of the request above, which holds only the ids of the fee item and the
  // room.
  for (const name of ['日常维修', seen(bill.id).fkHousingName!])
    expect(found(leaseBaseApi.getPageListRentOtherBill, { queryType: 10, name }), name).toContain(bill.id)
  ask(leaseBaseApi.auditRentOtherBill, { status: 3, ids: [bill.id] })
  const [payment] = ask(leaseBaseApi.getPageListRentOtherFlow, { queryType: 20, name: '日常维修' })
  expect(payment.fromBillId).toBe(bill.id)
  // Until a payment is booked, its remark is the one of the bill.
  expect(ask(leaseBaseApi.getDetailRentOtherFlow, { reqId: payment.id }).memo).toBe('更换角阀')
})

test('a request whose payment was deleted shows who deleted it, and why', () => {
  const id = add(2, line(70))[0]!.id!
  ask(leaseBaseApi.auditRentOtherBill, { status: 3, ids: [id] })
  ask(leaseBaseApi.payRentOtherFlow, { ...book(), ids: [id] })
  const reqId = service.w.by('Payment', 'billId', id)[0]!.id
  ask(workOvertimeApi.delOhterFlow, { reqId, note: '付错账户' })
  const last = { curAuditStatus: 4, curAuditEmpName: service.w.member!.name, curAuditMemo: '删除流水：付错账户' }
  // The four entries are the submission, the approval, the booking and the deletion. With its only
  // payment gone, the bill counts as refused.
  expect(seen(id)).toMatchObject({ status: 4, auditList: [{}, {}, {}, last] })

  // The 70 is approved and paid as 30 and 40, and only the first payment is deleted. The bill then
  // goes back to status 2, and one more entry follows the deletion, so that is the last but one.
  const parts = add(2, line(70))[0]!.id!
  for (const auditAmount of ['30', '40']) {
    const itemList = [{ billId: parts, auditAmount }]
    ask(extraBillApi.auditBillOtherNew, { status: '3', ids: [parts], itemList })
    ask(leaseBaseApi.payRentOtherFlow, { ...book(), ids: [parts] })
  }
  ask(workOvertimeApi.delOhterFlow, { reqId: service.w.by('Payment', 'billId', parts)[0]!.id, note: '付错账户' })
  const { status, auditList } = seen(parts)
  expect([status, auditList!.at(-2)]).toEqual([2, expect.objectContaining(last)])
})

test('whoever pays reads that the money has left before, until as much is booked again', () => {
  const id = add(2, line(1000))[0]!.id!
  const approve = (auditAmount: number) =>
    ask(extraBillApi.auditBillOtherNew, { status: '3', ids: [id], itemList: [{ billId: id, auditAmount }] })
  const rows = () => ask(leaseBaseApi.getPageListRentOtherFlow, { queryType: 20 }) as Record<string, string>[]
  // One text for each payment of this bill that waits to be booked, empty where there is nothing
  // to tell.
  const news = () => rows().flatMap(({ fromBillId, accountNews }) => (fromBillId === id ? accountNews : []))
  const pay = () => ask(leaseBaseApi.payRentOtherFlow, { ...book(), ids: [id] })
  const again = (why: string) =>
    `已付款600.00元，${service.w.member!.name}${service.w.today}的记账被撤销：${why}。如确已转出，在此重新记账即可，勿重复付款`

  approve(600)
  expect(news()).toEqual([''])
  pay()
  const { id: paid } = service.w.by('Payment', 'billId', id)[0]!
  // A refusal in the review puts the payment back in the queue of those who pay, now with the
  // refuser, the day and the reason.
  ask(leaseBaseApi.reviewRentOtherFlow, { status: 4, memo: '日期应为12月21日', ids: [paid] })
  expect(news()).toEqual([again('日期应为12月21日')])
  const colleague = service.signIn('member') // who pays nothing
  expect(colleague.ask(leaseBaseApi.getDetailRentOtherFlow, { reqId: paid })).toMatchObject({ accountNews: '' })
  pay()
  approve(400)
  // The 600 is booked again and has left the queue, so the one text belongs to the 400.
  expect(news()).toEqual([''])
  ask(workOvertimeApi.delOhterFlow, { reqId: paid, note: '日期（收支）有误' })
  expect(news()).toEqual(['']) // the 400 have never left
  // Deleting the booked 600 made that amount available for approval again. The new payment of 600
  // matches the one that had left and gets the warning; the 400 next to it does not.
  approve(600)
  expect(news()).toEqual([again('日期（收支）有误'), ''])
})

test('whoever approves or pays a request reads that its payee has replaced the account that it names', () => {
  const { does, signIn, w } = service
  // Read anew on each call, so that change sends the owner as stored at that moment with nothing
  // but the account number replaced.
  const owner = () => w.all('RentOwner').find(({ bankNo }) => bankNo)!
  const { id: objPersonId, name: objPersonName, bankNo } = owner()
  const change = (no: string) => ask(leaseApi.updateOwner, { ...owner(), bankNo: no })
  const payee = { objPersonId, objPersonName, objPersonType: 5 }
  const [id] = add(2, line(1000, { ...payee, objPersonAccountNo: bankNo })).map((bill) => bill.id!)
  const [other] = add(2, line(1000, { ...payee, objPersonAccountNo: '999' })).map((bill) => bill.id!)
  // Bills are matched by their own id and payments by fromBillId, so one helper serves both lists.
  const news = (bill: string | undefined, endpoint = leaseBaseApi.getPageListRentOtherFlow, by = ask) => {
    const rows = by(endpoint, { queryType: 20 }) as Record<string, string>[]
    return rows.filter((row) => row.fromBillId === bill || row.id === bill).map(({ accountNews }) => accountNews)
  }
  const approve = (auditAmount: number) =>
    ask(extraBillApi.auditBillOtherNew, { status: '3', ids: [id], itemList: [{ billId: id, auditAmount }] })
  // The space before each number matters: without it, 22 would also match the end of 222.
  const changed = (when: string, from: string, to: string) =>
    expect.stringMatching(new RegExp(`^${objPersonName}的收款账户${when}有变更，请核实：.* ${from}”改为“.* ${to}”$`))

  expect(news(id, leaseBaseApi.getPageListRentOtherBill)).toEqual([''])
  change('22') // a typing error
  change('222')
  // Two changes were made, and only the last one is reported, from 22 to 222.
  expect(news(id, leaseBaseApi.getPageListRentOtherBill)).toEqual([changed('', '22', '222')])
  expect(news(other, leaseBaseApi.getPageListRentOtherBill)).toEqual(['']) // has never been on the card
  approve(600)
  expect(news(id)).toEqual([changed('', '22', '222')])
  change('333')
  expect(news(id, leaseBaseApi.getPageListRentOtherBill)).toEqual([changed('', '222', '333')]) // the rest
  approve(400)
  // The 600 was approved before the change to 333 and so says that the change came after the
  // audit; the 400 was approved later and does not. Sorting fixes the order of the two, as 在 sorts
  // before 有.
  expect(news(id).sort()).toEqual([changed('在审核后', '222', '333'), changed('', '222', '333')])

  // A colleague whose role covers only payment requests can open the payment but gets no word
  // about the account.
  const clerk = signIn('member')
  const role = does(() => w.add('Role', { name: '助理', status: 1, functionIds: ['付款申请'] }))
  does(() => w.put('EnterpriseEmp', clerk.w.member!.id, { roleIds: [role.id] }))
  expect(
    signIn('member').ask(leaseBaseApi.getDetailRentOtherFlow, { reqId: w.by('Payment', 'billId', id)[0]!.id }),
  ).toMatchObject({ accountNews: '' })
  // The card shows again the number that the request names, so there is nothing left to verify on
  // either payment.
  change(bankNo)
  expect(news(id)).toEqual(['', ''])
})

/**
 * The latest payment of a bill, which needs to have at least one.
 */
const paymentOn = (billId: string) => service.w.by('Payment', 'billId', billId).at(-1)!

test('a payment whose booking is refused proposes the day of that booking, and others none', () => {
  const [refused, fresh] = add(2, line(189.9), line(70)).map(({ id }) => id!)
  ask(leaseBaseApi.auditRentOtherBill, { status: 3, ids: [refused, fresh] })
  const days = () => {
    const rows = ask(leaseBaseApi.getPageListRentOtherFlow, { queryType: 20 }) as Record<string, string>[]
    return [refused, fresh].map((id) => rows.find(({ fromBillId }) => fromBillId === id)!.paidOn)
  }
  const { id } = paymentOn(refused!)
  // The second round shows that the latest refused booking counts: the proposed day moves from the
  // 17th to the 18th. The fresh payment stays without one throughout.
  for (const cashDate of ['2026-12-17', '2026-12-18']) {
    ask(leaseBaseApi.payRentOtherFlow, { ...book(), cashDate, ids: [id] })
    ask(leaseBaseApi.reviewRentOtherFlow, { status: 4, memo: '凭证缺失', ids: [id] })
    expect(days()).toEqual([cashDate, ''])
  }
  // paid together, each on its own day
  ask(leaseBaseApi.payRentOtherFlow, { ...book(), cashDate: '', ids: [refused, fresh].map((id) => paymentOn(id!).id) })
  // An empty cashDate lets each payment use its own proposal, and one without a proposal takes
  // today.
  expect([refused, fresh].map((id) => paymentOn(id!).cashDate)).toEqual(['2026-12-18', service.w.today])
})

// Each row gives the kind of bill, what happened to its flow, the type and the endpoint that books
// it.
test.each([
  ['cost', 'deleted', 2, leaseBaseApi.payRentOtherFlow],
  ['cost', 'refused', 2, leaseBaseApi.payRentOtherFlow],
  ['cost', 'refused and withdrawn', 2, leaseBaseApi.payRentOtherFlow],
  ['cost', 'booked by an earlier version, refused and withdrawn', 2, leaseBaseApi.payRentOtherFlow],
  ['income', 'deleted', 1, leaseBaseApi.receiveRentOtherFlow],
])('%s that is corrected after its flow was %s keeps the day of that flow', (_, end, type, move) => {
  const { id } = add(2, line(1000))[0]!
  service.does(() => service.w.put('RentOtherBill', id, { type }))
  // Approves the bill before it looks for the payment, so the bill has to be submitted each time
  // this is called. Costs wait under queryType 20, incomes under 30.
  const waiting = () => {
    ask(leaseBaseApi.auditRentOtherBill, { status: 3, ids: [id] })
    const rows = ask(leaseBaseApi.getPageListRentOtherFlow, { queryType: type === 2 ? 20 : 30 })
    return rows.find(({ fromBillId }: { fromBillId: string }) => fromBillId === id)
  }
  expect(waiting().paidOn).toBe('')
  ask(move, { ...book(), cashDate: '2026-11-20', ids: [id] })
  const { id: reqId } = paymentOn(id!)
  const refuse = (by: typeof move) => ask(by, { status: 4, memo: '', ids: [reqId] })
  // Without cashDate in the decisions on this payment, the day has to be found elsewhere.
  if (end.startsWith('booked by an earlier version'))
    for (const entry of service.w.by('Decision', 'paymentId', reqId))
      service.does(() => service.w.put('Decision', entry.id, { cashDate: undefined }))
  if (end === 'deleted') ask(workOvertimeApi.delOhterFlow, { reqId, note: '科目有误' })
  else refuse(leaseBaseApi.reviewRentOtherFlow)
  // The reviewer's refusal only returns the payment to those who book it; this second one refuses
  // it there too, which lets the bill be corrected.
  if (end === 'refused') refuse(move)
  // Matches two of the rows, the one with the earlier version included.
  if (end.endsWith('refused and withdrawn')) ask(newfunctionApi.otherBillCancel, { reqId: id })
  // The fee item and the amount both change, so the day cannot depend on either staying the same.
  ask(leaseBaseApi.editRentOtherBill, { ...seen(id), fkFeeItemId: subject('水费').id, applyAmount: 900, status: 2 })
  expect(waiting().paidOn).toBe('2026-11-20')
  ask(move, { ...book(), cashDate: '', ids: [id] }) // as one of several, each on its own day
  expect(paymentOn(id!).cashDate).toBe('2026-11-20')
})

test('the channel’s fee on an income does not count as received on the account', () => {
  const [bill] = add(2, line(100, { otherAmount: 0.6 }))
  service.does(() => service.w.put('RentOtherBill', bill!.id, { type: 1 }))
  ask(leaseBaseApi.auditRentOtherBill, { status: 3, ids: [bill!.id] })
  ask(leaseBaseApi.receiveRentOtherFlow, { ...book(), ids: [bill!.id] })
  // Of the 100, the channel keeps 0.6, and 99.4 reaches the account.
  expect(flows(service.w).find((flow) => flow.bill.doc.id === bill!.id)).toMatchObject({ direction: 1, amount: 99.4 })
  expect(seen(bill!.id)).toMatchObject({ status: 6, realAmount: 99.4 })
})

test('figures above a list equal the sums of its rows, and task counts equal their queues', () => {
  const rows = (endpoint: any, query: object): any[] => ask(endpoint, { queryType: 10, ...query })
  const others = [2, 5].flatMap((status) => rows(leaseBaseApi.getPageListRentOtherBill, { type: 2, status }))
  expect(ask(leaseBaseApi.getPageListRentOtherFee)).toEqual({
    treatFee: sum(others.map((row) => row.sendAmountEnable)),
    ceaseFee: sum(others.map((row) => row.sendAmountOk)),
  })
  const works = [2, 5].flatMap((status) => rows(leaseBaseApi.getPageListRentNovationBill, { status }))
  // The status and the name would narrow a list, yet the totals have to cover all bills under
  // audit or approved.
  const { staticAmountVal, financeAmount } = ask(appApi.costStatistics, { status: 4, name: '无' })
  expect(sum([staticAmountVal, financeAmount])).toBe(sum(works.map((row) => row.applyAmount)))

  const counted = ask(workApi.getListShowFunByTask) as { itemName: string; staticCount: number }[]
  // Pairs the name of each task with the query behind its queue. A name missing from the counts
  // fails the test as well.
  const queues = {
    其他账单审核: [leaseBaseApi.getPageListRentOtherBill, { queryType: 20 }],
    其他流水付款: [leaseBaseApi.getPageListRentOtherFlow, { queryType: 20 }],
    其他流水收款: [leaseBaseApi.getPageListRentOtherFlow, { queryType: 30 }],
    其他流水复核: [leaseBaseApi.getPageListRentOtherFlow, { queryType: 21 }],
    装修批量审核: [leaseBaseApi.getPageListRentNovationBill, { queryType: 20 }],
    装修支付审核: [extraBillApi.getPageListRentNovationBillPay, { submitFlag: 0 }],
    装修流水付款: [leaseBaseApi.getPageListRentNovationFlow, { queryType: 20 }],
    装修流水复核: [leaseBaseApi.getPageListRentNovationFlow, { queryType: 21 }],
  } as const
  for (const [name, [endpoint, query]] of Object.entries(queues))
    expect(ask(endpoint, query), name).toHaveLength(counted.find(({ itemName }) => itemName === name)!.staticCount)
})

test('a payment without a room can be divided over several rooms once, to the cent', () => {
  const { w } = service
  const [flow] = ask(leaseBaseApi.getPageListRentNovationFlow, { queryType: 30 })
  // The part of this payment that the flows of the three rooms carry together. It has to go from 0
  // to the full amount: 100 split into three times 33.33 would come to 99.99 and fail.
  const rooms = w.all('RentHousing').slice(0, 3).map(({ id }) => id) // prettier-ignore
  const spent = () => sum(rooms.flatMap((fkHousingId) => flows(w, { fkHousingId }).map(({ amount, id }) => (id === flow.id ? amount : 0)))) // prettier-ignore
  const split = () => answer(leaseBaseApi.splitRentNovationFlow, { id: flow.id, fkHousingIds: rooms })
  expect([spent(), split().code, spent()]).toEqual([0, 200, flow.amount])
  expect(ask(leaseBaseApi.getPageListRentNovationFlow, { queryType: 30 })).not.toContainEqual(expect.objectContaining({ id: flow.id })) // prettier-ignore
  expect(split().msg).toContain('已分解')
})

test('a bill without a company can be saved only as a draft', () => {
  // Neither the refused bill nor the draft may add to the pending work.
  const before = pendingWork(service.w).length
  const without = { ...head(2), fkCompanyId: '', feeFormList: [line(5)] }
  expect(answer(leaseBaseApi.addRentNovationBill, without)).toMatchObject({ msg: '请选择所属公司' })
  expect(answer(leaseBaseApi.addRentNovationBill, { ...without, status: 1 })).toMatchObject({ code: 200 })
  expect(pendingWork(service.w)).toHaveLength(before)
})

test('a new request proposes the payee’s last account, unless another one has replaced it on their card', () => {
  const { does, id, signIn, w } = service
  // An owner keeps the account in bankNo, a colleague in accountNo, and the supplier has no card
  // at all, only an id.
  const [owner, colleague, supplier] = [
    w.all('RentOwner')[0]!,
    w.need('EnterpriseEmp', id('staff.leasing')),
    { id: 's' },
  ]
  const payees = [owner, colleague, supplier]
  const propose = (by: Pick<TestService, 'ask'> = service) =>
    payees.map(({ id: reqId }) => by.ask(newfunctionApi.getaccountByotherBill, { reqId })?.objPersonAccountNo)
  // Drafts are enough for an account to count as the last one used.
  add(1, ...payees.map((payee) => line(1, { objPersonId: payee.id, objPersonAccountNo: '111' })))
  does(() => w.put('RentOwner', owner.id, { bankNo: '222' }))
  // The owner's card now says 222, which wins over the 111 of the draft. Nothing contradicts the
  // supplier's 111.
  expect(propose()).toEqual(['222', undefined, '111'])

  const role = does(() => w.add('Role', { name: '助理', status: 1, functionIds: ['付款申请'] }).id)
  does(() => w.put('EnterpriseEmp', signIn('member').w.member!.id, { roleIds: [role] }))
  const clerk = signIn('member')
  // The clerk is not shown the 222 on the owner's card, and the outdated 111 is not proposed
  // either.
  expect(propose(clerk)).toEqual([undefined, undefined, '111'])
  does(() => w.put('RentOwner', owner.id, { bankNo: '111' }))
  does(() => w.put('EnterpriseEmp', colleague.id, { accountNo: '111' }))
  // Once the cards hold the same number as the drafts, the clerk gets it for all three payees.
  expect(propose(clerk)).toEqual(['111', '111', '111'])

  // With no bank name on the card, the one typed into the last request has to be proposed along
  // with the number.
  does(() => w.put('RentOwner', owner.id, { bankName: '' }))
  add(2, line(1, { objPersonId: owner.id, objPersonAccountNo: '111', objPersonAccountMemo: '工商银行' }))
  const typed = { objPersonAccountNo: '111', objPersonAccountMemo: '工商银行' }
  expect(ask(newfunctionApi.getaccountByotherBill, { reqId: owner.id })).toMatchObject(typed)

  // many may read an income, and its form fills in the account without showing it
  ask(leaseBaseApi.addRentOtherBillNew, {
    ...head(1),
    type: 1,
    feeFormList: [line(1, { objPersonId: owner.id, objPersonAccountNo: '111' })],
  })
  // For an income the number is therefore not stored, although the request contained it.
  expect(w.all('RentOtherBill').at(-1)!.objPersonAccountNo).toBeUndefined()
})

test('a reviewer sees the voucher of a payment if wages were paid with the same remark shortly before', () => {
  const { does, signIn, w } = service
  const [{ id }] = add(2, line(100)) as [RentOtherBill]
  ask(leaseBaseApi.auditRentOtherBill, { status: 3, ids: [id] })
  const [wages] = ask(leaseBaseApi.getPageListRentWageBill, { queryType: 21 })
  // The wages are booked 30 seconds before the other payment, with the same remark but another
  // voucher. The reviewer, whose role covers only the review of other payments, still has to see
  // a.png.
  w.clock.set('2026-12-22 10:00:05')
  ask(leaseBaseApi.payRentWageFlow, { ...book(), picPaths: 'wages.png', ids: [wages.id] })
  w.clock.set('2026-12-22 10:00:35')
  ask(leaseBaseApi.payRentOtherFlow, { ...book(), ids: [id] })
  const role = does(() => w.add('Role', { name: '助理', status: 1, functionIds: ['其他流水复核'] }).id)
  does(() => w.put('EnterpriseEmp', signIn('member').w.member!.id, { roleIds: [role] }))
  const reqId = w.by('Payment', 'billId', id)[0]!.id
  const { memo, picPaths } = book()
  expect(signIn('member').ask(leaseBaseApi.getDetailRentOtherFlow, { reqId })).toMatchObject({ memo, picPaths })
})
