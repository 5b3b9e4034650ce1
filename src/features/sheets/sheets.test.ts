/*
 * Drives the pages on which owners' bills and tenants' settlements are gathered into sheets, from
 * ticking rows to saving, submitting, withdrawing, paying and deleting. Each test opens its own
 * app and works by the visible texts, then compares the request that was sent, or the screen, with
 * what is expected. `app.answer` with a reply replaces an endpoint's answer, and without one gives
 * the endpoint its own answer back. Later steps often rely on a sheet's name typed earlier, since
 * that is how its row is found.
 */
import { expect, test } from 'vitest'
import { leaseApi } from '@/api/leaseApi'
import { leaseBaseApi } from '@/api/leaseBaseApi'
import { newfunctionApi } from '@/api/newfunctionApi'
import { surfaces } from '@/shell/feedback'
import { showAmount } from '@/utils/money'
import { openApp } from '../../../tests/app'

const company = '恒居商务空间运营（上海）有限公司'

test('rents and deposits ticked on the board are saved as sheets', async () => {
  const app = await openApp('pagesD/bill/payBill/batchPayBill', { timeFlag: 1 })
  await app.tap('批量付款')
  await app.tap('确认付款')
  expect(surfaces.toast?.text).toBe('请至少选择一项付款')
  await app.tap('全选')
  await app.tap('确认付款')
  await app.tap('保存提交')
  expect(surfaces.toast?.text).toBe('输入汇总表名称')
  await app.type('汇总表名称：', '十二月租金')
  await app.tap('存为草稿')
  await app.tap('确定')

  // The bills depend on the sample data and are checked apart, so that the rest of the request can
  // be compared as a whole and an extra field would fail the test.
  const { childList, ids, ...sheet } = app.request(newfunctionApi.saveContractBillPayPart)
  expect(sheet).toEqual({
    summaryName: '十二月租金',
    dataType: 210,
    operaType: 2,
    saveType: 1,
    billType: 2,
    status: 1,
    objPersonType: 5,
    fkCompanyId: '',
    fkCompanyName: company,
  })
  expect(ids).toEqual(childList.map(({ id }: { id: string }) => id))
  // `newAmount` serves as the measure for the other two: without an adjustment the confirmed
  // amount falls back to `payAmount`, so all three must be equal.
  const { id: _, newAmount, ...child } = childList[0]
  expect(child).toEqual({
    oldAmount: newAmount,
    payAmount: newAmount,
    memo: '',
    fkCompanyId: '',
    fkCompanyName: company,
  })
  expect(app.screen()).toContain('暂无数据') // all are on the sheet now

  await app.tap('押金')
  for (const text of ['全选', '确认付款']) await app.tap(text)
  await app.type('汇总表名称：', '十二月押金')
  for (const text of ['保存提交', '确定', '汇总记录']) await app.tap(text)
  expect(app.screen()).toContain('十二月押金')

  await app.open('/pagesC/bill/rentBill/rentBill')
  const searches = () => app.sent.filter(({ name }) => name === 'getSelListRentContractBillPayOther').length
  for (const text of ['徐', '徐']) {
    // Counted anew in each round, because the second search has the same text as the first and
    // must still send one more request.
    const before = searches()
    await app.type('请输入关键字搜索', `${text}\n`)
    expect(searches()).toBe(before + 1) // also for the same text
  }
  for (const text of ['交押金', '汇总记录']) await app.tap(text)
  expect(app.request(leaseBaseApi.getPageListRentCollect).billType).toBe('1')
})

test('payable bills are ticked by their own id, and must belong to one company', async () => {
  const item = (fkContractBillPayId: string) => ({ fkContractBillPayId, billName: `${fkContractBillPayId}租金` })
  const app = await openApp('pagesD/bill/payBill/batchPayBill', { timeFlag: 1 })
  const period = (fkCompanyName: string, ...ids: string[]) => {
    // All bills get the same `id`, which comes after the spread, so only `fkContractBillPayId`
    // tells them apart. Ticks kept by `id` would mix up January and February.
    const itemList = ids.map((id) => ({ ...item(id), id: 'bill', typeDesc: `${id}租金`, totalAmountSurplus: 100 }))
    return { fkCompanyName, houseNames: fkCompanyName, itemList }
  }
  const dataList = [period('东城公司', '一月', '二月'), period('西城公司', '三月')]
  app.answer(newfunctionApi.getSelListRentContractBillPayOther, { data: { dataList }, recordCount: 2 })
  await app.tap('租金')
  await app.tap('批量付款')
  await app.tap('二月租金')
  await app.tap('三月租金')
  await app.tap('确认付款')
  // February belongs to one company and March to the other, so the two can't share a sheet. Once
  // March is unticked, the request must have February alone, with its company's name.
  expect(surfaces.toast?.text).toBe('请选择相同公司数据操作')
  await app.tap('三月租金')
  await app.tap('确认付款')
  await app.type('汇总表名称：', '租金')
  await app.tap('存为草稿')
  await app.tap('确定')
  const sent = { ids: ['二月'], fkCompanyName: '东城公司' }
  expect(app.request(newfunctionApi.saveContractBillPayPart)).toMatchObject(sent)

  // This endpoint groups its bills by month, and here they have no `id` at all. One tap must still
  // count as one ticked bill.
  app.answer(leaseApi.getSelListRentContractBillPayOther, {
    data: [{ time: '12月', list: [item('一月'), item('二月')] }],
  })
  await app.open('/pagesC/bill/rentBill/billOptionList')
  await app.tap('二月租金')
  expect(app.screen()).toContain('已选择1条')
})

test('bills that a colleague has gathered meanwhile, even in part, lose their ticks, and the others can be saved', async () => {
  const app = await openApp('pagesD/bill/payBill/batchPayBill', { timeFlag: 1 })
  for (const text of ['批量付款', '全选', '确认付款']) await app.tap(text)
  await app.type('汇总表名称：', '十二月租金')
  // The failed save stores nothing, but its request shows which bills the page would send. The
  // form stays open with its name, so the same buttons can be tapped again below.
  app.answer(newfunctionApi.saveContractBillPayPart, { code: 500, msg: '系统繁忙' })
  for (const text of ['存为草稿', '确定']) await app.tap(text)
  app.answer(newfunctionApi.saveContractBillPayPart)
  const { childList, ...sheet } = app.request(newfunctionApi.saveContractBillPayPart)
  const [mine, divided, ...gone] = childList
  // Plays the colleague, past the page: the second bill is gathered with an amount of only 1, the
  // third and later ones in full, and the first is left out. The page still has its old ticks at
  // this point.
  await newfunctionApi.saveContractBillPayPart({ ...sheet, childList: [{ ...divided, newAmount: 1 }, ...gone] })
  for (const text of ['存为草稿', '确定']) await app.tap(text)
  expect(surfaces.toast?.text).toContain('超过未发起金额')
  // The refused save has removed the ticks of the bills that no longer fit, including the one
  // gathered only in part. The same two taps now send just the first bill, unchanged.
  for (const text of ['存为草稿', '确定']) await app.tap(text)
  expect(app.request(newfunctionApi.saveContractBillPayPart).childList).toEqual([mine])
})

test('a sheet can be made of chosen bills, opened again, changed and submitted', async () => {
  const app = await openApp('pagesC/bill/rentBill/rentBillRecord')
  await app.open('/pagesC/bill/rentBill/prevAddList')
  await app.tap('添加账单')
  expect(surfaces.toast?.text).toBe('请先选择所属公司')
  await app.tap('所属公司')
  await app.tap(company)
  await app.tap('添加账单')
  await app.tap('全选')
  await app.tap('确认选择')
  // Each chosen bill shows this label once, so the matches give the number of bills. The saved
  // sheet must have one fewer after the deletion further down.
  const picked = app.screen().match(/账单名称/g)!.length
  await app.tap('调整金额')
  await app.type('调整金额：', '')
  await app.tap('确认调整')
  expect(surfaces.toast?.text).toBe('请填写调整金额')
  await app.type('调整金额：', '100.5')
  await app.type('备注：', '扣维修费')
  await app.tap('确认调整')
  await app.tap('确认汇总')
  await app.type('汇总表名称：', '年底租金')
  await app.tap('存为草稿')
  await app.tap('确定')
  expect(app.request(leaseApi.saveCollectProperty).childList[0]).toMatchObject({ newAmount: 100.5, memo: '扣维修费' })

  // the list below has loaded anew
  await app.tap('年底租金')
  expect(app.screen()).toMatch(/确认金额：￥100.50\s+备 注 ：扣维修费/)
  await app.tap('删除梧桐')
  await app.tap('确定')
  await app.tap('调整金额')
  await app.type('调整金额：', '90.25')
  await app.type('备注：', '漏水')
  await app.tap('确认调整')
  await app.tap('确认汇总')
  await app.tap('保存提交')
  await app.tap('确定')
  const saved = app.request(leaseApi.saveCollectProperty)
  // `ids` names only newly added bills. Those of a stored sheet travel in `childList` alone, so
  // here `ids` is empty although `childList` has `picked - 1` entries. `saveType` is 2 because the
  // sheet already has an id.
  expect(saved).toMatchObject({ summaryName: '年底租金', saveType: 2, status: 2, ids: [] })
  expect([saved.childList.length, saved.childList[0].newAmount]).toEqual([picked - 1, 90.25])
  expect(app.screen()).toContain('年底租金') // the list shows the tab with the sheet

  // whoever approves or pays reads why the amount is lower
  const [{ id }] = (await leaseBaseApi.getPageListRentCollect({ collectQueryStatus: 2, billType: 2 })).data
  for (const page of [
    'B/batch/batchAuditDetail',
    'B/batch/batchPayDetail',
    'D/gather/audit/singleGather',
    'D/gather/pay/launchPay',
  ]) {
    await app.open(`/pages${page}`, { id })
    // The pattern takes the amount with or without the currency sign, so one check does for all
    // four pages. The memo has to follow the amount directly.
    expect(app.screen()).toMatch(/发起金额：￥?90.25\s+备注：漏水/)
  }
})

test('a sheet of property fees can be submitted, withdrawn, adjusted and paid', async () => {
  const app = await openApp('pagesC/bill/propertyBill/index')
  await app.tap('记一笔')
  await app.tap('请选择所属公司')
  await app.tap(company)
  await app.tap('添加物业账单')
  await app.tap('东城国际广场')
  await app.tap('梧桐里')
  // Three taps, for `quarter` 1, 2 and 3, lead to the period in which December can be chosen.
  for (let quarter = 1; quarter < 4; quarter++) await app.tap('下一个')
  await app.tap('请选择月份')
  await app.tap('12月')
  expect(app.screen()).toMatch(/共 [1-9]\d* 条，已选 0 条/)
  await app.tap('全部账单')
  await app.tap('确认选择')
  expect(app.screen()).toMatch(/物业[^]*￥[\d,.]+\s+2026-12-\d\d ~ /)
  // Must be set before the next tap, which opens the form that loads the companies. The list is
  // then missing at first, and the form has to recover without being opened again.
  app.answer(leaseApi.listFiliale, { code: 500, msg: '系统繁忙' })
  await app.tap('确认汇总')
  app.answer(leaseApi.listFiliale) // a tap loads the companies again
  await app.type('汇总表名称：', '十二月物业费')
  await app.tap('保存提交')
  expect(surfaces.toast?.text).toBe('请选择物业公司')
  await app.tap('物业公司')
  await app.tap('上海东城物业服务有限公司')
  await app.tap('保存提交')
  await app.tap('确定')
  const { objPersonType, billType, childList } = app.request(leaseApi.saveCollectProperty)
  // The property company is chosen once for the whole sheet, yet each bill carries it as its
  // payee. 9 is the payee type for property companies and 3 the bill type for property fees.
  expect([objPersonType, billType, childList[0].fkCompanyName]).toEqual([9, 3, '上海东城物业服务有限公司'])

  await app.tap('十二月物业费')
  expect(app.screen()).toMatch(/未支付[^]*收款对象：上海东城物业服务有限公司/)
  // A submitted sheet can't be changed. It has to be withdrawn first, and is then found among the
  // drafts.
  await app.tap('撤回')
  await app.tap('确定')
  await app.tap('草稿')
  await app.tap('十二月物业费')
  await app.tap('调整金额')
  await app.type('调整金额：', '0')
  await app.tap('确认调整')
  expect(app.screen()).toMatch(/账单金额：(￥[\d,.]+)\s+确认金额：\1\s/) // 0 takes an adjustment back
  await app.tap('调整金额')
  await app.type('调整金额：', '100.05')
  await app.tap('确认调整')
  await app.tap('确认汇总')
  // Changes the payee from the property company to the owners. The last check of this test relies
  // on it: the company's name must be gone from the stored bills too.
  await app.tap('业主')
  await app.tap('保存提交')
  await app.tap('确定')

  // approved and paid on other pages
  const [{ id, amount }] = (await leaseBaseApi.getPageListRentCollect({ collectQueryStatus: 2, billType: 3 })).data
  const agree = { status: '3', memo: '', ids: [id] }
  // The sheet has to pass both operations, 3 and then 4, before the payment below. `amount` was
  // read before that, so the page must later show exactly this sum as paid.
  for (const operaType of [3, 4]) await leaseApi.saveBatchSubmit({ ...agree, operaType, dataType: 210 })
  const cash = { cashDate: '2026-12-22', fkAccountId: app.service.sample('account.second'), picPaths: 'a.png' }
  await leaseApi.saveBatchPayAuditCollectFlow({ ...agree, ...cash, collectList: [{ collectId: id }] })
  await app.tap('已付完')
  await app.tap('十二月物业费')
  expect(app.screen()).toMatch(new RegExp(`已付金额\\s+￥${showAmount(amount)}[^]*已支付[^]*确认金额：￥100.05`))
  expect(app.screen()).not.toContain('上海东城物业服务有限公司')
})

test('a sheet of tenants’ settlements can be submitted and withdrawn on the page of sheets', async () => {
  const app = await openApp('pagesB/batch/batchGather', { dataType: 220 })
  await app.tap('全选')
  await app.tap('批量汇总')
  await app.type('汇总表名称：', '退租结算')
  await app.tap('存为草稿')
  await app.tap('确定')

  await app.open('/pagesC/bill/rentBill/rentBillRecord', { billType: 4, objPersonType: 6 })
  await app.tap('退租结算')
  expect(app.screen()).toContain('租客结算汇总')
  await app.tap('确认汇总')
  await app.tap('保存提交')
  await app.tap('确定')
  // Asks the service directly how many sheets of this name wait for a decision: 1 after submitting
  // and 0 after withdrawing. The screen alone would only show that the sheet changed tabs.
  const waiting = async () => {
    const { data } = await leaseApi.getPageListBatchOperaData({ operaType: 3, dataType: 320 })
    return (data as { data320: { name: string }[] }).data320.filter(({ name }) => name === '退租结算').length
  }
  expect(await waiting()).toBe(1)
  await app.tap('未付完')
  await app.tap('退租结算')
  await app.tap('撤回')
  await app.tap('确定')
  await app.tap('草稿')
  expect([app.screen().includes('退租结算'), await waiting()]).toEqual([true, 0])
})

test('a refund that cannot be paid yet says so before it is put on a sheet', async () => {
  const app = await openApp('pagesB/batch/batchGather', { dataType: 220 })
  const { root, sample } = app.service
  const w = root.of(sample('team.main'))
  const { contractId } = w.need('RentAgreementBill', sample('settlement.lease.agreed'))
  const { id } = w.by('Payment', 'masterId', contractId).find(({ payAmount }) => payAmount > 0)!
  // Puts a payment of the agreed settlement back into review in the service's own store. The page
  // knows nothing of this, so it is pulled down to load the rows again.
  root.store.transaction(() => w.put('Payment', id, { stage: 'review' }))
  await app.pullDown()
  expect(app.screen()).toContain('复核后才能结算')
})

test('deleting a draft sheet frees all its bills', async () => {
  const app = await openApp('pagesC/bill/propertyBill/index')
  await app.tap('梧桐里春季物业费第5批')
  await app.tap('删除')
  await app.tap('确定')
  // A removal sends no bills, only the sheet's id and revision, and both `operaType` and
  // `saveType` are 3. `status` 1 says that the sheet was a draft.
  expect(app.request(leaseApi.saveCollectProperty)).toEqual({
    fkCollectId: app.service.sample('sheet.3.draft'),
    revision: expect.any(String),
    dataType: 210,
    operaType: 3,
    childList: [],
    ids: [],
    saveType: 3,
    status: 1,
    billType: 3,
  })
  expect(app.screen()).not.toContain('梧桐里春季物业费第5批')
})

test('a sheet that fails to load cannot be saved without its bills', async () => {
  const app = await openApp('pagesC/bill/rentBill/rentBillRecord')
  const id = app.service.sample('sheet.2.draft')
  app.answer(leaseBaseApi.getDetailRentCollectNew, { code: 500, msg: '系统繁忙' })
  await app.open('/pagesC/bill/rentBill/prevAddList', { id, name: '租金' })
  expect(app.screen()).toContain('加载失败，点击重试')
  // Without its loaded bills the sheet would be saved with an empty `childList`. So neither button
  // may appear until loading succeeds.
  for (const button of ['添加账单', '确认汇总']) expect(app.screen()).not.toContain(button)
})

test('property fees chosen on the board stay chosen after a look at another tab', async () => {
  const app = await openApp('pagesD/bill/payBill/batchPayBill', { timeFlag: 1 })
  await app.tap('请选择所属公司')
  await app.tap(company)
  await app.tap('物业费')
  await app.tap('添加物业账单')
  await app.tap('东城国际广场')
  await app.tap('梧桐里')
  for (let quarter = 1; quarter < 4; quarter++) await app.tap('下一个')
  await app.tap('全部账单')
  await app.tap('确认选择')
  // This button stands for the choice, as it shows while bills are chosen. Its absence on the
  // deposits tab proves that it belongs to the property fees and isn't simply there on every tab.
  const picked = '确认汇总'
  expect(app.screen()).toContain(picked)
  await app.tap('押金')
  expect(app.screen()).not.toContain(picked)
  await app.tap('物业费')
  expect(app.screen()).toContain(picked)
})
