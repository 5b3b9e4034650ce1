/*
 * Drives the queue pages through the app and checks what they send and which ticks, typed amounts
 * and payment fields survive. A table covers the plain path of thirteen queues, from the message
 * without a tick to the row leaving the list. The other tests disturb that path between ticking
 * and deciding, either by replacing an endpoint's answer with app.answer or by changing the
 * service's data behind the page. They then read the screen, the toast or the last request to an
 * endpoint.
 */
import { expect, test } from 'vitest'
import { extraBillApi } from '@/api/extraBillApi'
import { leaseApi } from '@/api/leaseApi'
import { leaseBaseApi } from '@/api/leaseBaseApi'
import { newfunctionApi } from '@/api/newfunctionApi'
import { phoneStorage } from '@/platform/storage'
import { billTypes, type Side } from '@/records/billPlan'
import { surfaces } from '@/shell/feedback'
import { openApp } from '../../../tests/app'
import { billsOf } from '../../../service/model/contractBills'
import { decidePayments, registerPayment } from '../../../service/model/payments'

/**
 * Two taps in this order: the first opens the choice of company, the second picks one.
 */
const company = ['所属公司', '上海恒居房屋租赁有限公司']
const audit = ['确认审核', '确定']
/**
 * The first tap makes the choice, the second submits the dialog and the third confirms. Rejecting
 * gets by without the account and picture that an agreed payment fills in further down.
 */
const reject = ['驳回', '确认提交', '确定']
/**
 * The level endpoints for payments receive the status twice, inside objPayFlow and beside it.
 */
const flow = { objPayFlow: { status: '4' }, status: '4' }

/**
 * page with its link, expected query, list endpoint, button, message without a tick, decision, endpoint of the
 * decision, expected body
 */
// prettier-ignore
const queues = [
  ['pagesC/batch/finance/batchAudit', { queryType: 20 }, leaseBaseApi.getPageListRentOtherBill, '批量审核', '请至少选择一项审核', audit, leaseBaseApi.auditRentOtherBill, { status: 3 }],
  ['pagesC/batch/finance/batchPay', { queryType: 20 }, leaseBaseApi.getPageListRentOtherFlow, '批量付款', '请选择所属公司', reject, leaseBaseApi.payRentOtherFlow, { status: '4' }],
  ['pagesC/batch/finance/batchReceivePay', { queryType: 30 }, leaseBaseApi.getPageListRentOtherFlow, '批量收款', '请选择所属公司', reject, leaseBaseApi.receiveRentOtherFlow, { status: '4' }],
  ['pagesC/batch/finance/batchReview', { queryType: 21 }, leaseBaseApi.getPageListRentOtherFlow, '批量审核', '请至少选择一项', ['确认审核'], leaseBaseApi.reviewRentOtherFlow, {}],
  ['pagesB/batch/decoration/batchAudit', { queryType: 20 }, leaseBaseApi.getPageListRentNovationBill, '批量审核', '请至少选择一项', ['确认审核'], leaseBaseApi.auditRentNovationBill, { itemList: [{ billId: expect.any(String), auditAmount: expect.any(Number), enableAmount: expect.any(Number) }] }],
  ['pagesB/batch/decoration/batchPay', { queryType: 20 }, leaseBaseApi.getPageListRentNovationFlow, '批量付款', '请选择所属公司', reject, leaseBaseApi.payRentNovationFlow, { status: '4' }],
  ['pagesB/batch/decoration/batchReview', { queryType: 21 }, leaseBaseApi.getPageListRentNovationFlow, '批量审核', '请至少选择一项', ['确认审核'], leaseBaseApi.reviewRentNovationFlow, {}],
  ['pagesD/auditBill/index?queryType=600&type=x&submitFlag=no', { queryType: '600', submitFlag: 0 }, extraBillApi.getPageListRentNovationBill, '批量审核', '请至少选择一项', ['确认审核', '确定'], extraBillApi.auditBillNovationNew, { submitFlag: 0 }],
  ['pagesD/auditBill/otherIndex?type=2', { queryType: 600, type: '2' }, extraBillApi.getPageListRentOtherBill, '审 核', '请至少选择一项', audit, extraBillApi.auditBillOtherNew, { submitFlag: 0, itemList: [{ billId: expect.any(String) }] }],
  ['pagesD/auditPay/index?submitFlag=1', { queryType: 700, submitFlag: '1' }, extraBillApi.getPageListRentNovationBillPay, '批量付款', '请选择所属公司', reject, extraBillApi.payBillNovationNew, { ...flow, submitFlag: '1' }],
  ['pagesD/auditPay/otherIndex?submitFlag=1&type=1', { queryType: 700, type: '1' }, extraBillApi.getPageListRentOtherBillPay, '收 款', '请至少选择一项', reject, extraBillApi.payBillOtherNew, { ...flow, itemList: [{ enableAmount: expect.any(Number) }] }],
  ['pagesB/batch/batchPayment?code=914', { code: '914' }, leaseBaseApi.getPageListFlow, '批量收款', '请选择所属公司', reject, leaseBaseApi.receiveRentFlow, { status: '4' }],
  ['pagesB/batch/batchPayment?code=920', { code: '920' }, leaseBaseApi.getPageListFlow, '批量复核', '请至少选择一项复核', ['不同意', '确定'], leaseBaseApi.updateRentFlowStatus, { status: 4 }],
] as const

test.each(queues)(
  'the queue %s sends the decision on the ticked row',
  async (link, asked, list, button, nothing, answer, endpoint, body) => {
    const [path, query] = link.split('?')
    // Values from a link stay strings, hence '914' or '1' in the expected queries. Without a
    // question mark the query is undefined and gives an empty object.
    const app = await openApp(path!, Object.fromEntries(new URLSearchParams(query)))
    expect(app.request(list)).toMatchObject({ pageNo: 1, pageSize: 30, ...asked })
    // Nothing is ticked yet, so this tap must bring up the message instead of the dialog. Queues
    // that pay for a chosen company ask for that company first, and it is then picked below.
    await app.tap(button)
    expect(app.screen()).toContain(nothing)
    if (nothing === '请选择所属公司') for (const text of company) await app.tap(text)

    // Takes the whole match, such as 总共12条, not just the digits. The check against zero makes sure
    // that there is a row to decide.
    const [first] = app.screen().match(/总共(\d+)条/)!
    expect(first).not.toBe('总共0条')
    // The label stands on the cards, so tapping it ticks a row; the length of ids below proves
    // that it was exactly one.
    await app.tap('账单金额')
    await app.tap(button)
    for (const text of answer) await app.tap(text)
    const sent = app.request(endpoint)
    expect(sent).toMatchObject(body)
    expect(sent.ids).toHaveLength(1)
    // The marks of the ticked rows lie either inside objPayFlow or at the top level. Merging both
    // finds them in either place, one string per row.
    expect({ ...sent.objPayFlow, ...sent }.seen).toEqual([expect.any(String)])
    // The old count must be gone, as the decided row has left the list.
    expect(app.screen()).not.toContain(first)
  },
)

test('a queue loads all its pages, and 全选 ticks all loaded rows', async () => {
  const app = await openApp('pagesC/batch/finance/batchAudit')
  const rows = Array.from({ length: 40 }, (_, index) => ({
    id: String(index),
    objPersonName: `第${index}位`,
    amount: 1,
  }))
  // With 30 rows a page, the first request gets rows 0 to 29 and the second rows 30 to 39, while
  // recordCount announces 40 from the start.
  app.answer(leaseBaseApi.getPageListRentOtherBill, ({ pageNo, pageSize }) => ({
    data: rows.slice((pageNo - 1) * pageSize, pageNo * pageSize),
    recordCount: rows.length,
  }))
  // The page has already loaded the service's rows, so it must be refreshed to get the replaced
  // answer. Reaching the bottom then fetches the second page.
  await app.pullDown()
  await app.bottom()
  await app.tap('全选')
  expect(app.screen()).toMatch(/已选择40条[^]*第39位[^]*没有更多了/)
})

test('opening a detail keeps the ticks and typed amounts, also after a refused decision', async () => {
  const app = await openApp('pagesD/auditBill/otherIndex', { type: '2' })
  // One decision goes through first, so the ticks under test are made on a list that has already
  // changed once.
  for (const text of ['账单金额', '审 核', '确认审核', '确定']) await app.tap(text)
  await app.tap('账单金额')
  await app.type('请输入', '12')
  // From here on the endpoint refuses, so the row stays undecided and its tick and amount have to
  // remain.
  app.answer(extraBillApi.auditBillOtherNew, { code: 500, msg: '单据已被处理，请刷新查看' })
  for (const text of ['审 核', '确认审核', '确定']) await app.tap(text)
  await app.back() // from the dialog
  // Looks for the first text with a part in parentheses, which is in a card's title, and taps it
  // to open the detail.
  await app.tap(/\S+\([^)]+\)/.exec(app.screen())![0])
  expect(app.title).toBe('详情')
  await app.back()
  expect(app.screen()).toMatch(/已选择1条[^]*已选金额：￥12.00/)
})

test('a bill decided by a colleague is named and removed, and the other ticks and amounts stay', async () => {
  const app = await openApp('pagesD/auditBill/otherIndex', { type: '2' })
  await app.tap('全选')
  await app.type('请输入', '12')
  const count = Number(/已选择(\d+)条/.exec(app.screen())![1])
  // Repeats the page's own last query, so data holds the same rows in the same order as the
  // screen.
  const { data } = await extraBillApi.getPageListRentOtherBill(app.request(extraBillApi.getPageListRentOtherBill))
  // Takes the last row, because the amount of 12 was typed into another one, which must stay.
  const { id, objPersonName } = data.at(-1)
  // Decides past the page, which therefore still shows the bill as open and ticked.
  await extraBillApi.auditBillOtherNew({ ids: [id], status: 4 })

  for (const text of ['审 核', ...audit]) await app.tap(text)
  expect(surfaces.toast?.text).toMatch(new RegExp(`${objPersonName}.*已被处理，请核对后重试`))
  // Reads the sum left after the removal, to compare it with the one in the dialog. With 5 rows
  // ticked before, both must now speak of 4.
  const [, left] = app.screen().match(new RegExp(`已选择${count - 1}条[^]*已选金额：(￥\\S+)`))!
  expect(app.screen()).toMatch(new RegExp(`审 核\\s+已选择${count - 1}条，已选金额：${left}`)) // in the dialog, which covers the list
  await app.back() // from the dialog
  expect(app.screen()).toMatch(new RegExp(`已选择${count - 1}条`))
  expect(app.screen()).toMatch(/本次审核：\s*12\s/)
})

test('a bill changed since it was ticked is not approved, but shown with its new amount', async () => {
  const app = await openApp('pagesC/batch/finance/batchAudit')
  await app.tap('账单金额')
  const [bill] = (await leaseBaseApi.getPageListRentOtherBill(app.request(leaseBaseApi.getPageListRentOtherBill))).data
  await newfunctionApi.otherBillCancel({ reqId: bill.id })
  // The bill was read before it was cancelled, so the revision it carries is blanked instead of
  // being sent along.
  await leaseBaseApi.editRentOtherBill({ ...bill, applyAmount: 8605, status: 2, revision: undefined })

  for (const text of ['批量审核', ...audit]) await app.tap(text)
  expect(surfaces.toast?.text).toMatch(new RegExp(`${bill.objPersonName}.*已被修改，请核对后重试`))
  // The tick is gone although the row is still there, now with the amount of 8605 just saved.
  expect(app.screen()).toMatch(/已选择0条[^]*￥8,605.00/)
  expect(app.screen()).not.toContain('确认审核') // the dialog has closed, as its only row was changed and lost its tick
})

test('a decision whose answer was lost succeeds at the next tap', async () => {
  const app = await openApp('pagesC/batch/finance/batchAudit')
  const { auditRentOtherBill: decide } = leaseBaseApi
  const [count] = app.screen().match(/总共(\d+)条/)!
  await app.tap('账单金额')
  // The replacement first removes itself, as the call to decide would otherwise end up here again.
  // The service then carries out the decision, and the error thrown afterwards loses nothing but
  // the answer.
  app.answer(decide, async (body) => {
    app.answer(decide)
    await decide(body)
    throw new TypeError('the line was lost')
  })
  for (const text of ['批量审核', ...audit]) await app.tap(text)
  expect(surfaces.toast?.text).toContain('连接超时')
  // The dialog is still open after the timeout, so the button of the list is not tapped again.
  for (const text of audit) await app.tap(text)
  expect(surfaces.toast?.text).toBe('审核成功')
  // The count falls by exactly one: the repeated decision succeeds without taking a second row.
  // From 总共12条 it would go to 总共11条.
  expect(app.screen()).toContain(`总共${Number(/\d+/.exec(count)) - 1}条`)
})

test('a bill approved in part stays with its rest, unticked, and ticks made meanwhile stay', async () => {
  const app = await openApp('pagesD/auditBill/otherIndex', { type: '2' })
  const { getPageListRentOtherBill: list } = extraBillApi
  // The open amount of the first card, noted before a part of it is approved.
  const open = Number(/本次审核：\s*(\S+)/.exec(app.screen())![1])
  await app.tap('账单金额')
  await app.type('请输入', '1')
  // Waits for the reload that follows the decision. It restores the real answer, ticks the second
  // card while the request is under way and only then fetches the rows.
  app.answer(list, (query) => {
    app.answer(list)
    document.querySelectorAll<HTMLElement>('.paged-list .card')[1]!.click()
    return list(query)
  })
  for (const text of ['审 核', ...audit]) await app.tap(text)
  // The one tick left is that of the second card. The first shows its rest: with 500 open and 1
  // approved, that is 499.
  expect(app.screen()).toMatch(new RegExp(`已选择1条[^]*本次审核：\\s*${open - 1}\\s`))
  expect(app.screen()).not.toContain('已选金额：￥1.00')
})

test('the fields of a payment are kept for the same row when it has changed, and for no other row', async () => {
  const app = await openApp('pagesC/batch/finance/batchPay')
  const { root, sample } = app.service
  for (const text of company) await app.tap(text)
  const fill = async () => {
    await app.tap('账单金额')
    await app.tap('批量付款')
  }
  await fill()
  await app.tap('驳回')
  await app.type('备注', '缺发票')
  const { data } = await leaseBaseApi.getPageListRentOtherFlow(app.request(leaseBaseApi.getPageListRentOtherFlow))
  const w = root.of(sample('team.main'))
  // Changes the payment in the store behind the page, so that the tick no longer matches the row
  // when the decision arrives.
  root.store.transaction(() => w.put('Payment', data[0].id, { planAmount: 1, payAmount: 1 }))
  for (const text of ['确认提交', '确定']) await app.tap(text)
  expect(surfaces.toast?.text).toContain('已被修改')
  expect(app.screen()).toMatch(/已选择0条/)

  // Ticks more than the one row, so the dialog stands for another selection and must not show the
  // remark.
  await app.tap('全选')
  await app.tap('批量付款')
  expect(app.screen()).not.toContain('缺发票')
  await app.back()
  // The second tap on 全选 clears the ticks. Without it, fill would untick the row instead of
  // ticking it alone.
  await app.tap('全选')
  await fill()
  expect(app.screen()).toContain('缺发票')
})

test('a payment whose booking was refused meanwhile is not made again, but warns and proposes its day', async () => {
  const app = await openApp('pagesC/batch/finance/batchPay')
  const { sample, world } = app.service
  const w = world(phoneStorage.mobileInfo!.token)!
  for (const text of [...company, '账单金额', '批量付款', '资金账户', '恒居租赁基本户', '添加图片']) await app.tap(text)
  await app.choose(new File(['x'], 'voucher.png', { type: 'image/png' }))
  const { data } = await leaseBaseApi.getPageListRentOtherFlow(app.request(leaseBaseApi.getPageListRentOtherFlow))
  // Books the payment and then refuses the booking in review. The payment can be paid again, but
  // it is no longer in the state that was ticked and it keeps its cashDate.
  w.store.transaction(() => {
    const booking = { agree: true, cashDate: '2026-12-18', fkAccountId: sample('account.main') }
    decidePayments(w, 'book', [data[0].id], booking)
    decidePayments(w, 'review', [data[0].id], { agree: false })
  })
  for (const text of ['确认提交', '确定']) await app.tap(text)
  expect(surfaces.toast?.text).toContain('已被修改，请核对后重试')
  // The tick is dropped and the card warns of the money already paid, so that nobody pays twice by
  // simply confirming again.
  expect(app.screen()).toMatch(/已选择0条[^]*已付款\S+元[^]*勿重复付款/)
  for (const text of ['账单金额', '批量付款']) await app.tap(text)
  expect(app.screen()).toMatch(/收支日期\s*2026-12-18/)
})

test('a team with one company pays without choosing it, also after a refresh', async () => {
  const app = await openApp('pages/index/index')
  const { root, sample } = app.service
  const w = root.of(sample('team.main'))
  // The companies of type 1 besides the main one. Giving them type 2 leaves a single company to
  // choose from.
  const others = w.by('RentCompany', 'type', 1).filter(({ id }) => id !== sample('company.main'))
  const change = (fields: object) =>
    root.store.transaction(() => others.forEach(({ id }) => w.put('RentCompany', id, fields)))
  change({ type: 2 })
  await app.open('/pagesC/batch/finance/batchPay')
  await app.pullDown()
  expect(app.screen()).toContain('上海恒居房屋租赁有限公司')
  // No company is tapped before this, so reaching the submit button proves that it was preset,
  // even after the refresh.
  await app.tap('全选')
  await app.tap('批量付款')
  expect(app.screen()).toContain('确认提交')

  // queues still list the payments of deactivated companies, so all are shown there; forms preset the only active one
  change({ type: 1, status: 0 })
  await app.open('/pagesC/batch/finance/batchPay')
  expect(app.request(leaseBaseApi.getPageListRentOtherFlow).fkCompanyId).toBeNull()
  // A link that names a deactivated company must keep it; the preset may not replace it with the
  // active one.
  const stopped = { fkCompanyId: others[0]!.id, fkCompanyName: others[0]!.name }
  await app.open('/pagesC/bill/rentBill/rentBill', stopped)
  expect(app.request(leaseApi.getSelListRentContractBillPayOther)).toMatchObject(stopped)
  const forms = ['pagesD/rentHouse/addOwnerHouse', 'pagesC/noHouseBill/pay/add', 'pagesB/tranDeposit/add']
  forms.push(
    'pagesB/manager/fundAccountManager/add',
    'pagesC/ticket/add',
    'pagesC/dayAccount/add',
    'pagesB/shareInto/add',
  )
  for (const form of forms) {
    await app.open(`/${form}`)
    // The second argument of expect names the form in a failure, as the loop runs through seven of
    // them.
    expect(app.screen(), form).toMatch(/公司\s*上海恒居房屋租赁有限公司/)
  }
})

test('rows ticked before a company is chosen stay ticked', async () => {
  const app = await openApp('pagesB/batch/decoration/batchPay')
  await app.tap('账单金额')
  // Without a company this tap only prompts for one, and choosing it reloads the list under the
  // tick.
  await app.tap('批量付款')
  for (const text of company) await app.tap(text)
  expect(app.screen()).toContain('已选择1条')
})

test('choosing a company drops the ticks of rows with typed amounts', async () => {
  const app = await openApp('pagesB/batch/decoration/batchAudit')
  await app.tap('账单金额')
  await app.type('请输入', '1')
  for (const text of company) await app.tap(text)
  expect(app.screen()).toContain('已选择0条')
})

test('choosing a company drops the tick of a row that a colleague has changed', async () => {
  const app = await openApp('pagesB/batch/decoration/batchPay')
  const { root, sample } = app.service
  await app.tap('账单金额')
  const list = leaseBaseApi.getPageListRentNovationFlow
  const { data } = await list(app.request(list))
  const w = root.of(sample('team.main'))
  root.store.transaction(() => w.put('Payment', data[0].id, { planAmount: 1, payAmount: 1 }))
  for (const text of company) await app.tap(text)
  // Shows the new amount of 1 without a tick, so nobody pays a sum they have not seen.
  expect(app.screen()).toMatch(/已选择0条[^]*￥1.00/)
})

test('a decision on room applications starts with the user’s last choice', async () => {
  const app = await openApp('pagesC/batch/houseState/batchAudit')
  // Chooses the rejection but leaves the dialog without sending. The next round taps no choice, so
  // the status '4' can only come from the remembered one.
  for (const text of ['操作类型', '批量审核', '驳回']) await app.tap(text)
  await app.back()
  for (const text of ['批量审核', '确认审核', '确定']) await app.tap(text)
  expect(app.request(leaseBaseApi.auditRentHousingBill)).toMatchObject({ status: '4', memo: '' })
})

test('payments for two months of one contract can be told apart wherever somebody decides on them', async () => {
  const app = await openApp('pages/index/index')
  const { sample, world } = app.service
  const w = world(phoneStorage.mobileInfo!.token)!
  // Registers a payment for each of the last two rent bills of a contract and returns their ids.
  // The same date and amount leave the month as the thing that must tell them apart.
  const register = (side: Side, contract: string) =>
    w.store.transaction(() =>
      billsOf(w, side, sample(contract))
        .filter(({ type }) => type === billTypes.rent)
        .slice(-2)
        .map(({ id }) => registerPayment(w, id, { payDate: w.today, planAmount: 12.34 }).id),
    )
  const book = (ids: string[]) =>
    w.store.transaction(() => decidePayments(w, 'book', ids, { agree: true, fkAccountId: sample('account.main') }))
  const differ = async (path: string, query: object, ...tabs: string[]) => {
    await app.open(path, query)
    for (const tab of tabs) await app.tap(tab)
    // The odd amount of 12.34 serves as a marker to pick the cards of the two payments out of the
    // list.
    const cards = [...document.querySelectorAll('.paged-list .card')].flatMap(({ textContent: text }) =>
      text!.includes('12.34') ? text! : [],
    )
    // Two cards with two different texts: the set would shrink to one if they read the same.
    expect([cards.length, new Set(cards).size], path).toEqual([2, 2])
    await app.back()
  }

  const rents = register('lease', 'lease.behind2')
  await differ('/pagesD/sysBill/receiveCharge', { status: 0 })
  await differ('/pagesB/batch/batchPayment', { code: 914 })
  await differ('/pagesB/allBill/allBill', {}, '未审')
  // Booking moves the payments on, so the pages for the earlier state must be checked before this.
  book(rents)
  await differ('/pagesD/sysBill/receiveCharge', { status: 1 })

  const owed = register('owner', 'contract.main')
  await differ('/pagesB/batch/batchPayment', { code: 913 })
  book(owed)
  await differ('/pagesB/batch/batchPayment', { code: 920 })
})

/**
 * The last column lists the taps that lead from the opened page to the payment dialog.
 */
const payments = [
  ['sheets', 'RentContractBill', 'pagesD/gather/pay/indexPay', { billType: 2 }, ['全选', '付 款']],
  ['a sheet', 'RentContractBill', 'pagesD/gather/pay/indexPay', { billType: 2 }, ['租金第3批', '提 交']],
  ['wages', 'RentWageBillEmp', 'pagesC/batch/salary/batchPay', {}, ['2026-09', '审 核']],
] as const

test.each(payments)(
  'the payment dialog for %s proposes the day of their refused bookings, or each its own if they differ',
  async (_, kind, path, query, taps) => {
    const app = await openApp('pages/index/index')
    const { sample, world } = app.service
    const w = world(phoneStorage.mobileInfo!.token)!
    // Payments still to be booked whose bill is of the kind under test, as the store holds those
    // of other bills too.
    const waiting = w.by('Payment', 'stage', 'book').filter(({ billId }) => w.find(billId)!.kind === kind)
    const [first, ...others] = waiting.map(({ id }) => id)
    // Books the payments on the given day and refuses them in review, which puts them back to be
    // booked with that day remembered. This is why the first one can be refused twice below.
    const refuse = (some: string[], cashDate: string) =>
      w.store.transaction(() => {
        decidePayments(w, 'book', some, { agree: true, cashDate, fkAccountId: sample('account.main') })
        decidePayments(w, 'review', some, { agree: false })
      })
    const proposed = async () => {
      await app.open(`/${path}`, query)
      for (const text of taps) await app.tap(text)
      return /收支日期\s*(\S+)/.exec(app.screen())![1]
    }
    refuse(others, '2026-12-18')
    expect(await proposed()).toBe('各笔登记的日期，其余今天') // the first one is new
    // Now the payments share one day, so the dialog can propose it. Moving the first to the 17th
    // afterwards makes them differ again, this time with none left that is new.
    refuse([first!], '2026-12-18')
    expect(await proposed()).toBe('2026-12-18')
    refuse([first!], '2026-12-17')
    expect(await proposed()).toBe('各笔登记的日期')
  },
)
