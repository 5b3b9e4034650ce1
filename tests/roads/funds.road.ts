/*
 * Checks that amounts agree between screens. An invoice is followed from request to approval and
 * must raise the company's invoiced amount for the quarter by its total. Bank balances are entered
 * beside those of the system, one of them different, and must show up in the list and in the
 * entry. The last test looks at layout alone, and opens two statistics pages in a narrow window.
 */
import { expect, test } from 'vitest'
import { price } from '@/utils/money'
import { openRoad, tapAll, voucher } from './road'

test('an invoice is requested and approved, and then counts in the company’s quarter', async () => {
  const app = await openRoad('pages/workbench/workbench', 'admin')
  const { at, page, tap, type } = app
  const company = '上海恒居房屋租赁有限公司'
  await tapAll(app, '发票申请', '新增', '所属公司', company, '发票类型', '增值税专用发票')
  await tapAll(app, '开票对象名称', '上海启明会展服务有限公司（总部统一开票）', '添加房号', '产权证号')
  await type('单价(元)', '1234.5')
  await type('数量(月)', '2')
  await type('房屋详细地址', '云栖路88号')
  // The typed line alone makes 1234.5 × 2 = 2469; the total is read from the page because the room
  // adds to it.
  const total = Number(/总金额\s*([\d.]+)/.exec(await page.innerText('body'))![1]) // with the room's rent
  await tapAll(app, '保存提交', '确定')
  await at('pagesC/ticket/ticket')

  await tapAll(app, '返回', '发票审核', price(total))
  const used = async () => Number(await page.getByLabel('本季度已开票金额').inputValue())
  // Has to be read before the approval, as the total is counted from then on.
  const before = await used()
  page.once('filechooser', (chooser) => chooser.setFiles(voucher))
  await tapAll(app, '添加图片', '审 核', '确定')
  await at('pagesC/batch/ticket/batchAudit')

  await tapAll(app, '请选择所属公司', company)
  await tap('开票金额')
  expect(await used()).toBeCloseTo(before + total, 2)
  expect(app.faults).toEqual([])
})

test('two accounts are compared with the bank, one of them with a difference of 3 yuan', async () => {
  const app = await openRoad('pages/workbench/workbench', 'admin')
  const { at, page, screen, tap } = app
  await tapAll(app, '每日对账', '新增', '选择公司', '恒居商务空间运营（上海）有限公司')
  const balances = [...(await screen()).matchAll(/系统余额\s+￥([\d,.]+)/g)].map(([, text]) =>
    Number(text!.replaceAll(',', '')),
  )
  expect(balances).toHaveLength(2)
  // The first account agrees with the bank, the second has 3 less there.
  const shown = [balances[0]!, balances[1]! - 3]
  for (const [index, balance] of shown.entries()) {
    // Two fixed decimals cut off the digits that a subtraction of floating-point numbers can
    // leave.
    await page.getByLabel('银行余额').nth(index).fill(balance.toFixed(2))
    page.once('filechooser', (chooser) => chooser.setFiles(voucher))
    await tap('添加图片')
  }
  await tapAll(app, '保存提交', '确定')
  await at('pagesC/dayAccount/dayAccount')
  // Writes amounts as the page does, such as 1234.5 as "1,234.50".
  const text = (amount: number) => amount.toLocaleString('en', { minimumFractionDigits: 2, maximumFractionDigits: 2 })
  expect(await screen()).toContain(`对账金额：￥${text(shown[0]! + shown[1]!)}`)
  await tap(`￥${text(shown[1]!)}`)
  expect(await screen()).toMatch(new RegExp(`系统余额\\s+￥${text(balances[1]!)}\\s+银行余额\\s+￥${text(shown[1]!)}`))
  expect(app.faults).toEqual([])
})

test.each([
  ['营业收支统计', 'pagesD/statistics/incomeExpensesStatistics/index'],
  ['纳税统计', 'pagesC/statistics/ticket/taxIndex'],
])('on a small phone, %s shows its amounts whole', async (_, path) => {
  const { page } = await openRoad(path, 'admin')
  await page.setViewportSize({ width: 360, height: 780 })
  const table = page.locator('.data-table')
  // Makes sure that six-digit amounts are there, else a table without data would pass the check of
  // the width.
  expect(await table.innerText()).toMatch(/\d{3},\d{3}\.\d\d/)
  // Equal widths mean that nothing is left to scroll sideways.
  expect(await table.evaluate(({ scrollWidth, clientWidth }) => scrollWidth - clientWidth)).toBe(0)
})
