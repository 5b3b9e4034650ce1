// @vitest-environment node
import { expect, onTestFinished, test, vi } from 'vitest'
import { leaseApi } from '../../../src/api/leaseApi'
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { mobileApi } from '../../../src/api/mobileApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { workApi } from '../../../src/api/workApi'
import { workOvertimeApi } from '../../../src/api/workOvertimeApi'
import type { AuditStep } from '../../../src/records/auditStep'
import type { WorkTask } from '../../../src/records/work'
import { minus, sum } from '../../../src/utils/money'
import { openService, type TestService } from '../../../tests/service'
import { balance } from '../../model/balance'

const agree = { status: 3, memo: '' }
/**
 * The status is a string here and a number in agree, so the tests send both forms.
 */
const refusal = { status: '4', memo: '金额有误' }

/** Rents of one company that can be gathered, and the sheet made from the first of them. */
function gather({ ask, answer }: TestService, count: number, changes: Record<string, number> = {}) {
  // A function, so that tests can ask again after a sheet has taken some of the bills.
  const payable = () => ask(leaseApi.getPageListBatchOperaData, { operaType: 2, dataType: 201 }).data201 as any[]
  const all = payable()
  // Bills of other companies are left out because a sheet takes those of one company only. If that
  // company has fewer than count, the sheet is shorter.
  const rows = all.filter(({ fkCompanyId }) => fkCompanyId === all[0].fkCompanyId).slice(0, count)
  // Changes are keyed by position: { 0: 100 } sends 100 for the first bill and the full payAmount
  // for the others.
  const childList = rows.map(({ id, payAmount, memo }, index) => ({ id, newAmount: changes[index] ?? payAmount, memo }))
  const ids = rows.map(({ id }) => id)
  const body = { summaryName: '12月租金', dataType: 201, operaType: 2, status: 2, childList, ids }
  expect(answer(leaseApi.saveBatchSubmit, body).code).toBe(200)
  // The amount is the sum of what was sent, so a lowered bill counts with its lowered amount.
  return { rows, payable, amount: sum(childList.map(({ newAmount }) => newAmount)) }
}

test('a sheet of bills is approved, submitted, adjusted and paid, and waits in one queue at a time', async () => {
  const service = await openService()
  const { w, id, ask, answer } = service
  // The order matters: the arrays expected below have one place for each desk, in the order in
  // which the sheet reaches them.
  const desks = ['汇总单审核', '发起支付', '汇总支付审核', '租金记账', '系统流水复核']
  const waiting = () => {
    const tasks = ask(workApi.getListShowFunByTask) as WorkTask[]
    // A desk that is not among the member's tasks counts as 0.
    return desks.map((name) => Number(tasks.find(({ itemName }) => itemName === name)?.staticCount ?? 0))
  }
  // The sample data may already have work waiting, so the test compares differences from this
  // count.
  const before = waiting()
  const since = () => waiting().map((count, index) => count - before[index]!)
  const sheetAt = (queryType: number) =>
    (ask(leaseApi.getPageListAuditCollect, { queryType, billType: 2 }) as any[]).find(({ name }) => name === '12月租金')

  // Only 100 of the first bill goes on the sheet, which leaves a rest to be paid later.
  const { rows, payable, amount } = gather(service, 3, { 0: 100 })
  // The bill is still payable, and its name now says that this is the remainder.
  expect(payable().find(({ id }) => id === rows[0].id).billName).toBe(`${rows[0].billName}（余款）`)
  expect(since()).toEqual([1, 0, 0, 0, 0])
  const { id: collectId, ...pending } = sheetAt(50)
  expect(pending).toMatchObject({ amount, billNum: rows.length })

  expect(answer(leaseApi.saveBatchBillAuditCollect, { ...agree, collectList: [{ collectId }] }).code).toBe(200)
  expect(since()).toEqual([0, 1, 0, 0, 0])

  const lines = ask(leaseApi.getPageListRentCollectBill, { fkCollectId: collectId, queryType: 60 }) as any[]
  const itemList = lines.map((line) => ({
    billId: line.id,
    auditAmount: line.amount,
    enableAmount: line.flowAmountEnable,
  }))
  // The line of 100 is the one changed by gather. Cutting it to 80 lowers the whole sheet by 20,
  // which the later expectations take off the amount.
  itemList.find(({ auditAmount }) => auditAmount === 100)!.auditAmount = 80
  expect(
    answer(leaseApi.saveBatchBillAuditCollectLast, { ...agree, collectList: [{ collectId, itemList }] }).code,
  ).toBe(200)
  expect(since()).toEqual([0, 0, 1, 0, 0])
  expect(sheetAt(65).amount).toBe(minus(amount, 20))

  expect(answer(leaseApi.saveBatchPayAuditCollect, { ...agree, collectList: [{ collectId }] }).code).toBe(200)
  expect(since()).toEqual([0, 0, 0, 1, 0])

  const account = () => balance(w, w.need('RentAccount', id('account.main')))
  // Kept to show first that the payment takes the right sum, and at the end that deleting the
  // flows gives all of it back.
  const held = account()
  const objPayFlow = { ...agree, cashDate: '2026-12-22', fkAccountId: id('account.main'), picPaths: 'a.png' }
  const payment = { ...agree, objPayFlow, collectList: [{ collectId }] }
  expect(answer(leaseApi.saveBatchPayAuditCollectFlow, payment).code).toBe(200)
  // From here on the lines wait one by one: the last desk gains one entry for each bill, where the
  // earlier desks gained one for the sheet.
  expect(since()).toEqual([0, 0, 0, 0, rows.length])
  expect(minus(held, account())).toBe(minus(amount, 20))
  // The same payment sent twice must be turned down, or the account would be charged again.
  expect(answer(leaseApi.saveBatchPayAuditCollectFlow, payment).code).not.toBe(200)
  // The flag is 1 because no line of the sheet has the stage held.
  expect(sheetAt(0)).toMatchObject({ amountSend: minus(amount, 20), finalAuditFlag: 1 })

  // a deleted flow is named in its history; once all are deleted, the submitter finds it refused, with its bills
  const [first, ...others] = w.by('Payment', 'sheetId', collectId)
  const remove = ({ id }: { id: string }) => ask(workOvertimeApi.delOhterFlow, { reqId: id, note: '付错' })
  const stored = () => ask(leaseBaseApi.getDetailRentCollectNew, { reqId: collectId })
  remove(first!)
  const deletion = stored().objCollect.auditList.find(({ did }: AuditStep) => did === '删除流水')
  expect(deletion.curAuditMemo).toMatch(/租金账单：付错$/)
  others.forEach(remove)
  const { objCollect, listCollectBillPay } = stored()
  // The sheet keeps its lines after the last deletion, and the account is back at the balance it
  // had before the payment.
  expect([objCollect.status, listCollectBillPay.length, account()]).toEqual([4, rows.length, held])
})

test('a bill keeps its picture when a colleague submits its sheet, and the queue names the colleague', async () => {
  const { w, ask, signIn } = await openService()
  const colleague = signIn('operator')
  const [{ id, payAmount }] = ask(leaseApi.getPageListBatchOperaData, { operaType: 2, dataType: 201 }).data201
  // Looks the payment up at each call, so it sees what the latest save has stored.
  const line = () => w.by('Payment', 'billId', id).at(-1)!
  const sheet = { summaryName: '租金', billType: 2 }
  const child = { id, newAmount: payAmount }
  // Status 1 saves without submitting; the picture is sent this time only.
  ask(leaseApi.saveCollectProperty, { ...sheet, status: 1, childList: [{ ...child, img: 'a.png' }] })
  const fkCollectId = line().sheetId
  // The same sheet, named by fkCollectId, is saved without a picture and submitted by someone
  // else. The missing img must not wipe the stored one.
  colleague.ask(leaseApi.saveCollectProperty, { ...sheet, status: 2, childList: [child], fkCollectId })
  expect(line().picPaths).toBe('a.png')
  const waiting = ask(leaseApi.getPageListAuditCollect, { queryType: 50 }) as any[]
  // The sheet was created under the first member's name, but the row takes its name from the
  // submission.
  expect(waiting.find((row) => row.id === fkCollectId).createName).toBe(colleague.w.member!.name)
})

test('an opinion on a payment of a sheet stays readable after its approval, and drafts are not listed for one', async () => {
  const service = await openService()
  const { w, ask } = service
  gather(service, 1)
  // The first row is taken to be the sheet just gathered, since no other field is compared.
  const [{ id }] = ask(leaseApi.getPageListBatchOperaData, { operaType: 3, dataType: 301 }).data301
  const [line] = w.by('Payment', 'sheetId', id)
  const listed = () => ask(leaseApi.getPageListAuditBill, { fromBillType: 4 }).some((row: any) => row.id === line!.id)
  expect(listed()).toBe(true)
  // The opinion is given on the payment, not on the bill, so it goes by the line's id.
  const opinion = { fromBillPayId: line!.id, formType: 1, deptAuditAmount: 100, deptAuditMemo: '金额偏高' }
  ask(leaseApi.saveAuditBill, opinion)
  // The sheet is approved without a memo, which must not overwrite the opinion already given on
  // its line.
  ask(leaseApi.saveBatchSubmit, { ...agree, ids: [id], operaType: 3, dataType: 301 })
  expect(ask(leaseApi.getDetailRentContractBillPay, { reqId: line!.id }).deptAuditMemo).toBe('金额偏高')
  // Withdrawing takes the sheet out of review, and its line must leave the list with it.
  ask(newfunctionApi.collectPayCancel, { reqId: id })
  expect(listed()).toBe(false)
})

test('a bill keeps the day of its earlier payment on a sheet that is saved again, until a flow has another one', async () => {
  const { w, ask, id: sample } = await openService()
  const [{ id, payAmount }] = ask(leaseApi.getPageListBatchOperaData, { operaType: 2, dataType: 201 }).data201
  const child = { id, newAmount: payAmount }
  // This call is served by the same saveSheet as saveCollectProperty, so the rules for lines are
  // the same.
  const save = (form: object) =>
    ask(newfunctionApi.saveContractBillPayPart, { summaryName: '租金', billType: 2, ...form })
  // The day is typed in this first save; the next saves leave it out to show that it is carried
  // over.
  save({ status: 1, childList: [{ ...child, payDate: '2026-10-08' }] })
  const line = () => w.by('Payment', 'billId', id).at(-1)!
  const fkCollectId = line().sheetId
  // Saves the sheet again with status 2, which submits it, and then decides the first step.
  // Without typed fields the line is sent with no payDate.
  const decideOn = (decision: object, typed = {}) => {
    save({ status: 2, childList: [{ ...child, ...typed }], fkCollectId })
    ask(leaseApi.saveBatchSubmit, { ...decision, ids: [fkCollectId], operaType: 3, dataType: 301 })
  }
  // Takes the sheet through both steps, 3 and 4, so that it is ready to be paid.
  const approve = (typed?: object) => {
    decideOn(agree, typed)
    ask(leaseApi.saveBatchSubmit, { ...agree, ids: [fkCollectId], operaType: 4, dataType: 401 })
  }
  // One refused round comes before the approved one, so the day has to outlast a refusal and two
  // further saves.
  decideOn(refusal)
  approve()
  // The detail offers today as the day of payment, while the list for paying still proposes the
  // day typed at first.
  expect(ask(leaseApi.getDetailRentContractBillPay, { reqId: line().id }).payDate).toBe(w.today)
  const proposed = () => ask(leaseApi.getPageListRentCollectBillPay, { fkCollectId, operaType: 5 })[0].paidOn
  expect(proposed()).toBe('2026-10-08')
  const pay = (cashDate: string) => {
    const money = { cashDate, fkAccountId: sample('account.main'), picPaths: 'a.png' }
    ask(leaseApi.saveBatchPayAuditCollectFlow, { ...agree, ...money, collectList: [{ collectId: fkCollectId }] })
  }
  pay('2026-10-09')
  // Refuses the flow after it was paid on 9 October. That day now replaces the typed 8 October as
  // the proposal.
  ask(leaseBaseApi.updateRentFlowStatus, { ...refusal, ids: [line().id] })
  expect(proposed()).toBe('2026-10-09')
  // Round one types nothing and expects 10 October, the day of the deleted flow. Round two types 7
  // October, which wins over that flow although it was paid on the 10th as well.
  for (const typed of [undefined, { payDate: '2026-10-07' }]) {
    // After a refused flow the line can be paid at once, whereas after a deleted one the sheet
    // goes through approval again below.
    pay('2026-10-10')
    ask(workOvertimeApi.delOhterFlow, { reqId: line().id, note: '付错' })
    approve(typed)
    expect(proposed()).toBe(typed?.payDate ?? '2026-10-10')
  }
})

test('a property fee cannot be paid to a property company that has been deleted', async () => {
  const { ask, answer } = await openService()
  const [{ id, payAmount }] = ask(leaseApi.getPageListBatchOperaData, { operaType: 2, dataType: 201 }).data201
  const keeper = ask(leaseApi.addFiliale, { type: 2, name: '物业' })
  // The company is deleted while the form still holds its id, as when a page was opened earlier.
  ask(workOvertimeApi.companyDel, { reqId: keeper.id })
  const childList = [{ id, newAmount: payAmount, fkCompanyId: keeper.id }]
  // Without a refusal the line would be saved with no payeeId, and the choice of payee would be
  // lost unnoticed.
  const saved = answer(leaseApi.saveCollectProperty, { summaryName: '物业费', billType: 2, status: 2, childList })
  expect(saved.msg).toBe('收款对象已删除，请重新选择')
})

test('refused bills can be put on a sheet again, from a whole sheet or from single lines', async () => {
  const service = await openService()
  const { ask, answer } = service
  const { rows, payable } = gather(service, 3)
  // Counts the bills of this sheet that cannot be chosen for another one.
  const missing = () => rows.filter((row) => !payable().some(({ id }) => id === row.id)).length
  expect(missing()).toBe(3)

  const [sheet] = ask(leaseApi.getPageListBatchOperaData, { operaType: 3, dataType: 301 }).data301
  const lines = ask(leaseApi.getPageListRentCollectBill, { fkCollectId: sheet.id, operaType: 3 }) as any[]
  // A new amount of 0 refuses the first line alone; the other two keep their amounts and go on.
  const childList = lines.map((line, index) => ({ id: line.id, newAmount: index ? line.amount : 0, memo: '' }))
  const single = { ...agree, childList, fkCollectId: sheet.id, operaType: 3, dataType: 301 }
  expect(answer(leaseApi.saveSingleSubmit, single).code).toBe(200)
  // The refused line has released its bill, so two of the three are still bound.
  expect(missing()).toBe(2)

  // Refusing the whole sheet at the next step releases the remaining two.
  const decision = { ...refusal, ids: [sheet.id], operaType: 4, dataType: 401 }
  expect(answer(leaseApi.saveBatchSubmit, decision).code).toBe(200)
  expect(missing()).toBe(0)
  const { auditList } = ask(leaseBaseApi.getDetailRentCollectNew, { reqId: sheet.id }).objCollect
  expect(auditList.at(-1).curAuditMemo).toBe(refusal.memo)
})

test('the submitter of a sheet reads why an approver lowered an amount', async () => {
  const service = await openService()
  const { w, ask } = service
  gather(service, 3)
  const [{ id }] = ask(leaseApi.getPageListBatchOperaData, { operaType: 3, dataType: 301 }).data301
  // Changes go by the position of the line. A line without one keeps its amount and gets an empty
  // memo, and step 3 becomes dataType 301.
  const decideOn = (operaType: number, changes: { less?: number; memo?: string }[]) => {
    const lines = w.by('Payment', 'sheetId', id)
    const childList = lines.map((line, index) => {
      const { less = 0, memo = '' } = changes[index] ?? {}
      return { id: line.id, newAmount: line.planAmount - less, memo }
    })
    ask(leaseApi.saveSingleSubmit, { ...agree, childList, fkCollectId: id, operaType, dataType: operaType * 100 + 1 })
  }
  // Lowers the first line by 1 with a reason, and gives the second a memo without changing its
  // amount.
  decideOn(3, [{ less: 1, memo: '扣维修' }, { memo: '已核对' }])
  // Lowers the first line by 1 more, from its already lowered amount, with no reason given. The
  // empty memos of this step must not erase those of the step before.
  decideOn(4, [{ less: 1 }])
  const memos = ask(leaseBaseApi.getDetailRentCollectNew, { reqId: id }).listCollectBillPay.map(
    (line: any) => line.memo,
  )
  expect(memos).toEqual(['扣维修', '已核对', ''])
  // Only the lowered line leaves something of its bill open; a memo alone makes no difference.
  expect(w.by('Payment', 'sheetId', id).map(({ closes }) => closes)).toEqual([false, true, true])
})

test('a refused line offers the open amount of its bill now, unless somebody chose another one', async () => {
  const service = await openService()
  const { w, ask, does } = service
  const bill = gather(service, 1, { 0: 100 }).rows[0].id
  const rest = gather(service, 1).amount
  const other = gather(service, 1)
  // The three sheets just added, in the order in which they were gathered.
  const sheets = w.all('RentCollect').slice(-3)
  ask(leaseApi.saveBatchSubmit, { ...refusal, ids: sheets.map(({ id }) => id), operaType: 3, dataType: 301 })
  const raise = (id: string) =>
    does(() => w.put('RentContractBill', id, { totalAmountReal: w.need('RentContractBill', id).totalAmountReal + 5 }))
  // Both bills rise by 5 after the refusal, so a copied amount and a newly read one can be told
  // apart.
  for (const id of [bill, other.rows[0].id]) raise(id)
  const offered = sheets.map(({ id: reqId }) => ask(leaseBaseApi.getDetailRentCollectNew, { reqId }).objCollect.amount)
  // The first sheet keeps the 100 that was chosen for it. The third took its bill in full and
  // follows the raise, so it offers 5 more than before.
  expect(offered).toEqual([100, rest, sum([other.amount, 5])])
})

test('a submitted sheet can be withdrawn by its submitter or an administrator only', async () => {
  const service = await openService()
  // The session named admin is also the one that submits, since gather uses it; the colleague is
  // neither.
  const [colleague, admin] = [service.signIn('operator'), service]
  gather(service, 1)
  const { id: reqId } = service.w.all('RentCollect').at(-1)!
  const cancelTag = (one: Pick<TestService, 'ask'>) =>
    one.ask(leaseBaseApi.getDetailRentCollectNew, { reqId }).objCollect.cancelTag
  // The tag is 0 for the session that may withdraw and 1 for the other, and must agree with the
  // two answers below.
  expect([colleague, admin].map(cancelTag)).toEqual([1, 0])
  // The refused attempt comes first, because the sheet can be withdrawn only while it is still
  // submitted.
  expect(colleague.answer(newfunctionApi.collectPayCancel, { reqId }).msg).toBe('只有提交人或管理员可以撤回')
  expect(admin.answer(newfunctionApi.collectPayCancel, { reqId }).code).toBe(200)
})

test('a sheet under way is paid by the company to which its rooms were transferred', async () => {
  const service = await openService()
  const { w, id, ask } = service
  const contractOf = (bill: string) => w.need('RentContract', w.need('RentContractBill', bill).contractId)
  const { housingFormList, fkCompanyId } = contractOf(gather(service, 1).rows[0].id)
  // Picks whichever of the two sample companies does not hold the contract, so the transfer is a
  // real change for any first bill.
  const toFkCompanyId = id(fkCompanyId === id('company.main') ? 'company.second' : 'company.main')
  // All rooms of the contract move together.
  const ids = housingFormList.map(({ fkHousingId }) => fkHousingId)
  ask(mobileApi.saveBatchAdjustHouse, { ids, fromFkCompanyId: fkCompanyId, toFkCompanyId, adjustPic: 'a.png' })
  // The sheet was submitted before the transfer, and yet its company changes too.
  expect(w.all('RentCollect').at(-1)!.fkCompanyId).toBe(toFkCompanyId)
})

test('the submitter of a sheet is told once of each decision on it, and of single lines by their bills', async () => {
  // a decision on several lines is shown as one if they were decided within a second
  vi.useFakeTimers({ toFake: ['Date'] })
  // Runs even if an expectation fails, so the replaced Date does not reach other tests.
  onTestFinished(() => void vi.useRealTimers())
  const service = await openService()
  const { w, ask, signIn } = service
  gather(service, 3)
  // The decisions come from another member, so that the submitter is the one who is told.
  const colleague = signIn('operator')
  const messages = () => w.by('Message', 'toId', w.member!.id).map(({ message }) => message as string)
  const before = messages().length
  const [{ id }] = ask(leaseApi.getPageListBatchOperaData, { operaType: 3, dataType: 301 }).data301
  for (const operaType of [3, 4])
    colleague.ask(leaseApi.saveBatchSubmit, { ...agree, ids: [id], operaType, dataType: operaType * 100 + 1 })
  const agreed = `${colleague.w.member!.name}同意了您提交的12月租金`
  // The sheet has three lines, but each approval adds exactly one message. The second ends in
  // other words, as it approves the payment.
  expect(messages().slice(before)).toEqual([agreed, `${agreed}的付款`])

  gather(service, 3)
  const [{ id: other }] = ask(leaseApi.getPageListBatchOperaData, { operaType: 3, dataType: 301 }).data301
  colleague.ask(leaseApi.saveBatchBillAuditCollect, { ...agree, collectList: [{ collectId: other }] })
  // One line is refused by itself and the rest in a later call, to compare a partial decision with
  // one that finishes the sheet.
  const [line, ...rest] = w.by('Payment', 'sheetId', other)
  const refuseLines = (memo: string, lines: { id: string }[]) => {
    // The field billId carries the ids of payments here, not those of bills.
    const collectList = [{ collectId: other, itemList: lines.map(({ id: billId }) => ({ billId })) }]
    colleague.ask(leaseApi.saveBatchBillAuditCollectLast, { ...refusal, memo, collectList })
  }
  refuseLines('重复', [line!])
  // The message points to the bill itself, so it is compared with line.billId and not with the id
  // that was sent.
  const { fkBillId, money } = w.by('Message', 'toId', w.member!.id).at(-1)!
  expect({ fkBillId, money }).toEqual({ fkBillId: line!.billId, money: line!.planAmount })
  refuseLines('暂缓', rest)
  const { auditList } = ask(leaseBaseApi.getDetailRentCollectNew, { reqId: other }).objCollect
  const said = auditList.slice(-2).map(({ curAuditMemo }: AuditStep) => curAuditMemo)
  // The first entry names its bill, because other lines were still waiting. The second covers all
  // that was left and shows the memo alone.
  expect(said).toEqual([expect.stringMatching(/租金账单：重复$/), '暂缓'])
})

test('a sheet cannot hold bills of two companies', async () => {
  const { w, id, does, ask, answer } = await openService()
  const rows = ask(leaseApi.getPageListBatchOperaData, { operaType: 2, dataType: 201 }).data201 as any[]
  const contract = ({ id: bill }: { id: string }) => w.need('RentContractBill', bill).contractId
  // The second row comes from another contract, since the company is set on the contract and one
  // contract could not have two.
  const two = [rows[0], rows.find((row) => contract(row) !== contract(rows[0]))]
  for (const [index, company] of ['company.main', 'company.second'].entries())
    does(() => w.put('RentContract', contract(two[index]), { fkCompanyId: id(company) }))
  const childList = two.map((row) => ({ id: row.id, newAmount: row.payAmount }))
  const ids = childList.map((line) => line.id)
  // Status 1 asks for a draft only, and even that is refused.
  const body = { summaryName: '租金', dataType: 201, operaType: 2, status: 1, childList, ids }
  expect(answer(leaseApi.saveBatchSubmit, body)).toMatchObject({ msg: '请选择相同公司数据操作' })
})

test('whoever pays refunds reads which deposits they could pay instead, on a sheet with the sum', async () => {
  const { w, ask, does } = await openService()
  const refunds = () => ask(leaseApi.getPageListBatchOperaData, { operaType: 2, dataType: 220 }).data220 as any[]
  const news = () => refunds().map(({ accountNews }) => accountNews)
  const leaseOf = ({ id }: { id: string }) => w.need('RentAgreement', w.need('RentAgreementBill', id).contractId)
  // The function isDeposit is declared below, which works because depositOf is not called before
  // then.
  const depositOf = (contractId: string) => w.by('RentAgreementBill', 'contractId', contractId).find(isDeposit)!
  const isDeposit = ({ type }: { type: number }) => type === 1
  /** Renews a lease, with an open deposit. */
  const renew = ({ id: former, ...lease }: ReturnType<typeof leaseOf>, changes: object = {}) =>
    does(() => {
      // Copies the former lease without its id, clears its end and links the two by
      // reletAgreementId. The changes are spread last, so a test can make the copy unfit.
      const terms = { ...lease, status: 2, abortDate: undefined, reletAgreementId: former }
      const { id: contractId } = w.add('RentAgreement', { ...terms, ...changes })
      // The old id is dropped so that the copied deposit becomes a bill of its own under the new
      // lease.
      const { id: _, ...deposit } = depositOf(former)
      w.add('RentAgreementBill', { ...deposit, contractId, totalAmountReal: 2280 })
    })
  const could = (who: string, amount: string) => `${who}的下一份合约有${amount}元押金未收，请核实是否改用这笔退款抵扣`

  // None of the three sample refunds has a following lease yet.
  expect(news()).toEqual(['', '', ''])
  const [first, second] = refunds()
  renew(leaseOf(first))
  renew(leaseOf(second))
  // This lease has another tenant and the next one status 1. Neither may count, so the second
  // refund still names 2,280.00 and not a multiple of it.
  renew(leaseOf(second), { fkTenantId: w.all('RentTenant')[0]!.id, fkTenantName: '室友' })
  renew(leaseOf(second), { status: 1 })
  const [one, other] = [first, second].map(({ fkOwnerName }) => fkOwnerName)
  expect(news()).toEqual([could(one, '2,280.00'), could(other, '2,280.00'), ''])

  const [receipt] = w.by('Payment', 'billId', depositOf(leaseOf(second).id).id)
  // While the receipt of the former deposit is under review, its refund is barred; the other two
  // are untouched.
  does(() => w.put('Payment', receipt!.id, { stage: 'review' }))
  expect(refunds().map(({ barred }) => barred)).toEqual([undefined, expect.stringContaining('尚未复核'), undefined])
  // Puts the receipt back, so that the refund can go on a sheet.
  does(() => w.put('Payment', receipt!.id, { stage: 'done' }))

  const childList = [first, second].map(({ id, payAmount }) => ({ id, newAmount: payAmount }))
  const ids = childList.map(({ id }) => id)
  ask(leaseApi.saveBatchSubmit, { summaryName: '退租', dataType: 220, operaType: 2, status: 2, childList, ids })
  const [sheet] = ask(leaseApi.getPageListAuditCollect, { queryType: 50 }) as any[]
  // The sheet joins both names and adds the deposits: 2,280 and 2,280 make 4,560.
  expect(sheet.accountNews).toBe(could(`${one}、${other}`, '4,560.00'))
  // the refund is on its way, but has not been paid
  expect(ask(leaseBaseApi.getDetailRentAgreementBill, { reqId: ids[0] }).accountNews).toBe(could(one, '2,280.00'))
  // With a cash date the refund counts as paid, even under review, and the hint goes away because
  // nothing is left to set off.
  does(() => w.put('Payment', w.by('Payment', 'billId', ids[0])[0]!.id, { stage: 'review', cashDate: w.today }))
  expect(ask(leaseBaseApi.getDetailRentAgreementBill, { reqId: ids[0] }).accountNews).toBe('')
})

test('property fees for a sheet can be listed by building, and none is missing', async () => {
  const { ask, w } = await openService()
  const fees = (fkBuildingId: string): string[] =>
    ask(leaseBaseApi.getSelListRentContractBillPay, { fkBuildingId, billType: 3, billYear: 2026 }).flatMap(
      ({ retList }: { retList: { id: string }[] }) => retList.map(({ id }) => id),
    )
  // Without this the comparison below would also pass with two empty lists.
  expect(fees('').length).toBeGreaterThan(0)
  // Sorting makes the order of the buildings irrelevant. A fee missing from its building fails the
  // test, and so does one listed under two.
  expect(
    w
      .all('RentBuilding')
      .flatMap(({ id }) => fees(id))
      .toSorted(),
  ).toEqual(fees('').toSorted())
})
