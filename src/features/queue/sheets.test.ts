/*
 * Drives whole pages through `openApp` and compares the requests they send with what the user
 * tapped. A table covers the queues of sheets with one common scenario: load, tap without a tick,
 * tick, decide. The later tests cover what the table can't: large selections, search text,
 * corrected amounts, totals of partly loaded sheets, and refused or overtaken decisions.
 * `app.answer` prepares a reply of an endpoint, and `app.request` reads back what was sent to it.
 */
import { expect, test } from 'vitest'
import { leaseApi } from '@/api/leaseApi'
import { leaseBaseApi } from '@/api/leaseBaseApi'
import { newfunctionApi } from '@/api/newfunctionApi'
import { surfaces } from '@/shell/feedback'
import { openApp } from '../../../tests/app'

/**
 * Texts to tap in this order after the button of the queue, to approve or to reject.
 */
const audit = ['确认审核', '确定']
const reject = ['驳回', '确认提交', '确定']
const sheet = { collectList: [{ collectId: expect.any(String) }] }
/**
 * The status is expected twice, inside `objPayFlow` and beside it. `submitFlag` is a string here,
 * as it is passed on from the link unchanged.
 */
const flow = { objPayFlow: { status: '4' }, status: '4', submitFlag: '1' }

/**
 * page with its link, expected query, list endpoint, button, message without a tick, decision, endpoint of the
 * decision, expected body
 */
// prettier-ignore
const queues = [
  ['pagesB/batch/batchAudit?billType=2', { operaType: 3, dataType: 301 }, leaseApi.getPageListBatchOperaData, '批量审核', '请至少选择一项审核', audit, leaseApi.saveBatchSubmit, { operaType: 3, dataType: 301 }],
  ['pagesB/batch/batchAudit?billType=3&optStatus=2', { operaType: 3, dataType: 310 }, leaseApi.getPageListBatchCollectData, '批量审核', '请至少选择一项审核', audit, leaseApi.saveBatchCollect, { operaType: 3, dataType: 310 }],
  ['pagesD/gather/audit/index?queryType=50', { queryType: 50 }, leaseApi.getPageListAuditCollect, '批量审核', '请至少选择一项审核', audit, leaseApi.saveBatchBillAuditCollect, sheet],
  ['pagesD/gather/pay/index?queryType=65', { queryType: 65 }, leaseApi.getPageListAuditCollect, '审 核', '请至少选择一项审核', audit, leaseApi.saveBatchPayAuditCollect, sheet],
  ['pagesD/gather/pay/indexPay?billType=2', { queryType: 70, billType: 2 }, leaseApi.getPageListAuditCollect, '付 款', '请至少选择一项', reject, leaseApi.saveBatchPayAuditCollectFlow, { ...sheet, objPayFlow: { status: '4' }, status: '4' }],
  ['pagesD/auditPay/sysReceiveIndex?submitFlag=1', { submitFlag: '1' }, leaseBaseApi.getPageListRentAgreementBillPay, '收 款', '请至少选择一项', reject, leaseBaseApi.payBillAgreementNew, flow],
  ['pagesD/auditPay/sysBatchReceiveIndex?submitFlag=1', { submitFlag: '1' }, newfunctionApi.getcollectList, '收 款', '请至少选择一项', reject, newfunctionApi.payBillAgreementNew, flow],
] as const

test.each(queues)(
  'the queue %s sends the decision on the ticked sheet',
  async (link, asked, list, button, nothing, answer, endpoint, body) => {
    // Values from `URLSearchParams` are strings. The numbers expected in the table, such as 301
    // for `billType=2`, therefore also show that the page converts and maps them.
    const [path, query] = link.split('?')
    const app = await openApp(path!, Object.fromEntries(new URLSearchParams(query)))
    expect(app.request(list)).toMatchObject({ pageNo: 1, pageSize: 30, ...asked })
    // Nothing is ticked yet, so this tap must only bring up the message.
    await app.tap(button)
    expect(app.screen()).toContain(nothing)

    // The first element of a match is the whole text, such as 总共12条, not the digits in the group.
    // That is why it is compared with 总共0条, and why its absence at the end shows that the list has
    // a new count after the decision.
    const [count] = app.screen().match(/总共(\d+)条/)!
    expect(count).not.toBe('总共0条')
    await app.tap('林晓')
    await app.tap(button)
    for (const text of answer) await app.tap(text)
    const sent = app.request(endpoint)
    expect(sent).toMatchObject(body)
    // Some endpoints get `seen` at the top level, others within `objPayFlow`. Merging both finds
    // it in either place, and spreading a missing `objPayFlow` adds nothing. The array must have
    // exactly one entry, for the one ticked row.
    expect({ ...sent.objPayFlow, ...sent }.seen).toEqual([expect.any(String)])
    expect(app.screen()).not.toContain(count)
  },
)

test('hundreds of sheets can be ticked and totalled at once, and stay ticked when the service refuses', async () => {
  const app = await openApp('pages/index/index')
  const rows = Array.from({ length: 300 }, (_, index) => ({
    id: String(index + 1),
    name: `第${index + 1}批`,
    amount: 0.1,
  }))
  // The reply has to be prepared before the page opens, because opening it loads the list.
  app.answer(leaseApi.getPageListBatchOperaData, { data: { data300: rows } })
  await app.open('/pagesB/batch/batchAudit')
  await app.tap('全选')
  await app.tap('第2批')
  await app.back()
  // 300 sheets of 0.1 make 30.00. Opening one sheet and coming back must leave all ticks in place.
  // The slice limits the match to the start of the screen, and `[^]` also matches line breaks.
  expect(app.screen().slice(0, 200)).toMatch(/总共300条，已选择300条[^]*已选金额：￥30.00/)

  app.answer(leaseApi.saveBatchSubmit, { code: 500, msg: '汇总单已处理' })
  for (const text of ['批量审核', ...audit]) await app.tap(text)
  // Every id is expected in list order, so a selection cut off at a page size would fail. After
  // the refusal, the ticks and the decision's text must still be there for another try.
  expect(app.request(leaseApi.saveBatchSubmit).ids).toEqual(rows.map(({ id }) => id))
  expect(app.screen()).toMatch(/已选择300条[^]*确认审核/)
})

test('typed search text sends no query by itself, but applies to the next tab', async () => {
  const app = await openApp('pagesB/batch/batchPay')
  await app.type('请输入关键字搜索', '租金')
  // The latest list request still has no name, as typing alone must not search. Changing the tab
  // then sends the text along with the new `dataType`.
  expect(app.request(leaseApi.getPageListBatchOperaData).name).toBeUndefined()
  await app.tap('业主租金')
  const asked = { name: '租金', operaType: 4, dataType: 401, pageSize: 50 }
  expect(app.request(leaseApi.getPageListBatchOperaData)).toMatchObject(asked)
})

/** Opens a pending sheet from its queue. */
async function openSheet(path: string, query: object, name: string) {
  const app = await openApp(path, query)
  await app.tap(name)
  return app
}

test('a changed amount of one line is sent with the decision on its sheet', async () => {
  const app = await openSheet('pagesB/batch/batchAudit', { billType: 2 }, '租金第6批')
  const lines = app.request(leaseApi.getPageListRentCollectBill)
  expect(lines).toMatchObject({ pageSize: 50, operaType: 3, dataType: 301, fkCollectId: expect.any(String) })
  const [, total = ''] = app.screen().match(/总金额：￥([\d,.]+)/)!
  // Confirming an empty popup must ask for an amount, whereas 0 is accepted below. Blank and zero
  // are different: a line may be corrected to nothing.
  await app.tap('调整金额')
  await app.tap('确认调整')
  expect(app.screen()).toContain('请填写调整金额')
  await app.type('调整金额：', '0')
  await app.tap('确认调整')
  expect(app.screen()).toContain('调整金额：0.00')
  expect(app.screen()).not.toContain(`总金额：￥${total}`)

  for (const text of ['单一审核', ...audit]) await app.tap(text)
  // The corrected line must arrive with 0, not with its old amount, and with an empty memo as none
  // was typed. The second line was not corrected, so its own amount fills both `newAmount` and
  // `oldAmount`.
  const { childList, ...body } = app.request(leaseApi.saveSingleSubmit)
  expect(body).toMatchObject({ fkCollectId: lines.fkCollectId, operaType: 3, dataType: 301, status: 3 })
  expect(childList[0]).toMatchObject({ newAmount: 0, memo: '' })
  expect(childList[1].newAmount).toBe(childList[1].oldAmount)
  expect(app.path).toBe('pagesB/batch/batchAudit')
})

test('a sheet shows the total of all its lines, also of those not loaded yet', async () => {
  const app = await openApp('pages/index/index')
  const data = Array.from({ length: 50 }, (_, index) => ({ id: String(index), amount: 100, deptAuditAmount: 100 }))
  // Only 50 of 851 lines are delivered. Adding them up would give 5,000, so the total must come
  // from `recordAmount`. Correcting one line from 100 to 90 then lowers that total by 10, from
  // 85,100 to 85,090.
  app.answer(leaseApi.getPageListRentCollectBill, { data, recordCount: 851, recordAmount: 85_100 })
  await app.open('/pagesB/batch/batchAuditDetail', { id: '1' })
  expect(app.screen()).toMatch(/共851条记录，总金额：￥85,100.00/)
  await app.tap('调整金额')
  await app.type('调整金额：', '90')
  await app.tap('确认调整')
  expect(app.screen()).toMatch(/总金额：￥85,090.00/)
})

test('only ticked lines of a sheet are submitted', async () => {
  const app = await openSheet('pagesD/gather/send/index', {}, '待审核')
  await app.tap('审 核')
  expect(app.screen()).toContain('请至少选择一项')
  await app.tap('账单名称')
  for (const text of ['审 核', '确认提交', '确定']) await app.tap(text)
  const { collectList } = app.request(leaseApi.saveBatchBillAuditCollectLast)
  const [{ itemList }] = collectList
  // `toEqual` on an array also checks its length, so a second line that was not ticked would fail
  // here.
  expect(itemList).toEqual([
    { billId: expect.any(String), auditAmount: expect.any(Number), enableAmount: expect.any(Number) },
  ])
  expect(app.path).toBe('pagesD/gather/send/index')
})

test('a line submitted by a colleague is removed, and the others stay ticked for the next tap', async () => {
  const app = await openSheet('pagesD/gather/send/index', {}, '待审核')
  const { saveBatchBillAuditCollectLast: send } = leaseApi
  // A function, because it has to read the latest request anew at each call.
  const lines = () => app.request(send).collectList[0].itemList
  await app.tap('全选')
  // The first try is refused only to capture a complete request with all lines, from which the
  // colleague's request is built below.
  app.answer(send, { code: 500, msg: '系统繁忙' })
  for (const text of ['审 核', '确认提交', '确定']) await app.tap(text)
  app.answer(send)
  const { collectList, ...decision } = app.request(send)
  const [first, ...others] = lines()
  // Plays the colleague by calling the endpoint directly, past the screen, with just the first
  // line. The page doesn't learn of it until its next try.
  await send({ ...decision, seen: [], collectList: [{ ...collectList[0], itemList: [first] }] })

  // The dialog is still open, so the tries start at 确认提交. The first one reports the line that is
  // already taken; the second sends the remaining lines without ticking them again, and succeeds.
  for (const text of ['确认提交', '确定']) await app.tap(text)
  expect(surfaces.toast?.text).toContain('已被')
  for (const text of ['确认提交', '确定']) await app.tap(text)
  expect([surfaces.toast?.text, lines()]).toEqual(['审核成功', others])
})
