/*
 * Runs the request forms through the opened app: the tests tap texts and type into fields as a
 * user would, then check the screen, the path and the request that was sent. Answers of single
 * endpoints are replaced where a test needs a failure, a special record or a certain timing. They
 * cover validation, totals, corrections, drafts, deletion and the handling of a payee's account.
 * Within a test the steps build on each other, so their order can't be changed freely.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { leaseBaseApi } from '@/api/leaseBaseApi'
import { newfunctionApi } from '@/api/newfunctionApi'
import { surfaces } from '@/shell/feedback'
import { openApp } from '../../../tests/app'

/**
 * Tapped in turn: the field that opens the selection, then the company in it.
 */
const company = ['所属公司', '上海恒居房屋租赁有限公司']
const ids = /^\d{19}$/

test('each line of an income is checked field by field', async () => {
  const app = await openApp('pagesC/noHouseBill/receive/add')
  const { screen, tap, type } = app
  // Submits the form as it stands and expects the message; each call below therefore proves that
  // the faults before it are gone.
  const refused = async (message: string) => {
    await tap('保存提交')
    expect(screen()).toContain(message)
  }
  await refused('请选择所属公司')
  // The first removal is confirmed and leaves one line, so the second one must be refused.
  for (const text of ['增加', '移除', '确定', '移除']) await tap(text)
  expect(screen()).toContain('请至少保留一个项')
  for (const text of company) await tap(text)
  await refused('请选择明细1的对象')
  for (const text of ['账单对象', '其他', '刘师傅（木工）']) await tap(text)
  await refused('请选择明细1的科目')
  for (const text of ['账单科目', '停车费']) await tap(text)
  await refused('请正确填写明细1的收款金额，大于零')
  await type('收款金额', '100')
  await refused('请填写明细1的手续费')
  // A lone point is no number and must count as missing rather than as a fee of zero.
  await type('手续费', '.')
  await refused('请填写明细1的手续费')
  // One cent above the amount, the smallest excess that must be refused.
  await type('手续费', '100.01')
  await refused('填写明细1，手续费已大于收款金额')
  await type('手续费', '0.5')
  expect(screen()).toMatch(/总收款金额\s*100.00\s*总手续费\s*0.50\s*总到账金额\s*99.50/)
  await tap('保存提交')
  await tap('确定')
  // The destructuring also proves that the added and removed line isn't sent.
  const [line, ...more] = app.request(leaseBaseApi.addRentOtherBillNew).feeFormList
  expect(more).toEqual([])
  // Typed amounts are sent as the text that was entered, while the computed one is a number: 100 −
  // 0.5 = 99.5.
  expect(line).toMatchObject({ applyAmount: '100', otherAmount: '0.5', realAmount: 99.5, picPaths: '' })
  // The subject is stored twice, by itself and as the second level, with its parent as the first.
  expect(line).toMatchObject({ fkFeeItemId: line.fkFeeItemIdTwo, fkFeeItemNameOne: '其他收入', fkFeeItemType: 1 })
  expect(app.request(leaseBaseApi.addRentOtherBillNew)).toMatchObject({
    type: 1,
    status: 2,
    billType: 1,
    billTypeName: '其他账单',
    billDate: '2026-12-22',
    applyAmounts: '100.00',
    otherAmounts: '0.50',
    realAmounts: '99.50',
    fkCompanyId: expect.stringMatching(ids),
  })
})

test('a voucher that failed to upload goes with its line', async () => {
  const app = await openApp('pagesC/noHouseBill/pay/add')
  await app.tap('添加图片')
  // The failing answer has to be in place before a file is chosen, as that is what it is meant
  // for.
  app.answer({ method: 'POST', path: '/api/upload/uploadPic' }, { code: 500, msg: '上传失败' })
  await app.choose(new File(['x'], 'a.png', { type: 'image/png' }))
  for (const text of ['增加', '移除', '确定', '保存提交']) await app.tap(text)
  // The complaint is about the company, the first check of an untouched form, so the failed
  // picture no longer holds up the submission.
  expect(surfaces.toast?.text).toBe('请选择所属公司')
})

test('a rejected request can be corrected from its detail, and saving returns to the list', async () => {
  const app = await openApp('pagesC/noHouseBill/pay/index')
  for (const text of ['驳回', '2026-1', '修改']) await app.tap(text)
  expect(app.title).toBe('付款登记-修改')
  await app.type('付款金额', '12.5')
  await app.tap('账单对象')
  await app.tap('其他')
  await app.tap('刘师傅（木工）')
  // Choosing the person must also have asked for the account of the last bill.
  expect(app.request(newfunctionApi.getaccountByotherBill)).toMatchObject({ pageNo: 1, pageSize: 20 })
  await app.tap('保存提交')
  await app.tap('确定')
  // A payment's total is a number, unlike the text totals of income, and the single amount is
  // repeated in realAmount and applyAmounts.
  expect(app.request(leaseBaseApi.editRentOtherBill)).toMatchObject({
    status: 2,
    applyAmount: 12.5,
    realAmount: 12.5,
    applyAmounts: 12.5,
    objPersonName: '刘师傅（木工）',
    feeFormList: [],
  })
  expect(app.request(leaseBaseApi.editRentOtherBill)).not.toHaveProperty('type')
  expect(app.path).toBe('pagesC/noHouseBill/pay/index')
  expect(app.screen()).toMatch(/刘师傅（木工）[^]*12.50/) // among those that are not paid yet
})

test('a claim that is corrected can get further receipts', async () => {
  const app = await openApp('pagesC/noHouseBill/pay/index')
  for (const text of ['驳回', '2026-1']) await app.tap(text)
  const claim = { id: '1', type: 2, claimedAt: '2026-12-20 18:30:00', picPaths: 'receipt.png' }
  // Set after the detail is open and before the form is, so the form starts from a claim that
  // already has a receipt.
  app.answer(leaseBaseApi.getDetailRentOtherBill, { data: claim })
  await app.tap('修改')
  // This tap is the point of the test: the button for pictures must still be there beside the
  // first receipt.
  await app.tap('添加图片')
})

test('the subjects of decoration work are entered on a page of their own', async () => {
  const app = await openApp('pagesB/decoration/base/add')
  const { screen, tap, type } = app
  for (const text of ['装修对象', '其他', '刘师傅（木工）']) await tap(text)
  await tap('保存提交')
  expect(screen()).toContain('请选择装修科目')
  await tap('装修科目')
  await tap('增加')
  expect(screen()).toContain('请填写第1个科目名称')
  for (const text of ['科目名称', '拆除清运']) await tap(text)
  // Again a lone point, which the page must treat as no amount.
  await type('科目金额', '.')
  await tap('确定添加')
  expect(screen()).toContain('请填写第1个科目金额')
  await type('科目金额', '300.40')
  await tap('确定添加')
  expect(screen()).toMatch(/已选1个[^]*300.4/)
  // Submitting needs a company, but the draft saved next goes through without one and carries
  // status 1.
  await tap('保存提交')
  expect(screen()).toContain('请选择所属公司') // a draft needs none
  await tap('存为草稿')
  await tap('确定')
  // The line keeps the typed '300.40', while the total is the number 300.4.
  expect(app.request(leaseBaseApi.addRentNovationBill)).toMatchObject({
    status: 1,
    totalAmount: 300.4,
    showFreeNum: '已选1个',
    novationDate: '2026-12-22',
    feeFormList: [{ fkFeeItemName: '拆除清运', fkFeeItemType: 2, applyAmount: '300.40', billDate: '2026-12-22' }],
  })
})

test.each([
  ['pagesC/noHouseBill/pay/add', '账单对象'],
  ['pagesB/decoration/base/add', '装修对象'],
  ['pagesC/borrow/add', '借款对象'],
])('on %s, another payee doesn’t get the account of the former one', async (path, payee) => {
  const app = await openApp(path)
  // On the loan page the direction is chosen first and the account is typed after the payee; the
  // other pages type it before any payee is chosen.
  if (payee === '借款对象') await app.tap('借出')
  else await app.type('账户账号', '6214')
  for (const text of [payee, '员工', '林晓']) await app.tap(text)
  if (payee === '借款对象') await app.type('账户账号', '6214')
  expect(app.screen()).toMatch(/账户账号\s+6214/) // what was typed for the first payee stays
  for (const text of [payee, '其他', '沪东办公家具厂']) await app.tap(text)
  // The second payee's account starts with the same 6214 but has ten more digits, which tells a
  // loaded account from the typed one.
  if (payee !== '借款对象') expect(app.screen()).toMatch(/账户账号\s+6214\d{10}/) // from an earlier bill
  for (const text of [payee, '员工', '林晓']) await app.tap(text)
  // Back at the first payee, neither the typed account nor the loaded one may remain.
  expect(app.screen()).not.toContain('6214')
})

test('an account that is typed while the payee’s last one loads isn’t replaced', async () => {
  const app = await openApp('pagesC/noHouseBill/pay/add')
  // The answer itself does the typing, so the account changes while the request is pending.
  // pickPerson compares the line before and after the request and must then drop the 6214.
  app.answer(newfunctionApi.getaccountByotherBill, async () => {
    await flushPromises()
    void app.type('账户账号', '6222')
    return { data: { objPersonAccountNo: '6214' } }
  })
  for (const text of ['账单对象', '其他', '刘师傅（木工）']) await app.tap(text)
  expect(app.screen()).toMatch(/账户账号\s+6222/)
})

test('a rejected decoration bill can be deleted from its detail, which returns to the list', async () => {
  const app = await openApp('pagesB/decoration/base/index')
  for (const text of ['驳回', '装修对象', '修 改', '删除', '确定']) await app.tap(text)
  // Path and text are compared together, so a failure shows both at once.
  expect([app.path, app.screen()]).toEqual(['pagesB/decoration/base/index', expect.stringContaining('暂无数据')])
})

test('a list shows a new record at once, and its totals include it', async () => {
  const app = await openApp('pagesD/otherPayReceive/index')
  // Reads the first number after the label and drops its thousands separators, so '1,234.50'
  // becomes 1234.5.
  const unpaid = () => Number(/未支付\D*([\d,.]+)/.exec(app.screen())![1]!.replaceAll(',', ''))
  const before = unpaid()
  for (const text of ['记一笔', ...company, '账单对象', '其他', '刘师傅（木工）', '账单科目', '日常维修'])
    await app.tap(text)
  await app.type('支付金额', '1000')
  for (const text of ['保存提交', '确定']) await app.tap(text)
  // Comparing with the earlier total keeps the test independent of the records that the list
  // starts with.
  expect([app.path, unpaid()]).toEqual(['pagesD/otherPayReceive/index', before + 1000])
  expect(app.screen()).toMatch(/￥1,000.00\s*对象名称：刘师傅（木工）/)
})
