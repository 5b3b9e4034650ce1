/*
 * Follows a new lease from the form to a first, partial payment. The app enters and submits it,
 * lock then changes its state by a direct request, and the app registers the payment on the
 * lease's page. The amounts typed in the form come back in the bills.
 */
import { expect, test } from 'vitest'
import { leaseApi } from '@/api/leaseApi'
import type { BrowserApp } from '../browser'
import { openRoad } from './road'

/** Locks the lease of the open page, as a supervisor does. */
const lock = ({ page }: BrowserApp) =>
  page.evaluate(async (path) => {
    // Uses the app's own token and the id in the hash, so the lease's page must be open. The path
    // comes in as an argument, because this function runs in the browser, where imports of the
    // test don't exist.
    const { token } = JSON.parse(localStorage.mobileInfo)
    const ids = [new URLSearchParams(location.hash.split('?')[1]).get('id')]
    const body = JSON.stringify({ operaType: 1, dataType: 101, ids })
    const answer = await fetch(`/testapi${path}`, { method: 'POST', headers: { token }, body })
    return ((await answer.json()) as { code: number }).code
  }, leaseApi.saveBatchSubmit.path)

test('a lease is added, locked and its first rent collected', async () => {
  const app = await openRoad('pages/workbench/workbench', 'admin')
  await app.tap('出租合约')
  await app.tap('新增合约')

  await app.tap('出租方')
  await app.tap('上海恒居房屋租赁有限公司')
  await app.tap('租客方')
  await app.tap('上海朗月律师事务所')
  await app.tap('选择房源')
  await app.type('请输入关键字搜索', '1105')
  await app.tap('搜索')
  await app.tap('单元东城1105')
  await app.tap('确认选择')
  await app.tap('付租周期')
  await app.tap('季度付')
  await app.type('每月租金（元）', '3000')
  await app.type('押金（元）', '6000')
  await app.type('付租日天数', '5')
  await app.type('物业管理费', '2')
  await app.type('垃圾处理费', '30')
  await app.tap('下一步')
  await app.tap('租金账单')
  // Paid by the quarter, the rent is 3 × 3000 = 9000.
  expect(await app.screen()).toContain('￥9,000.00')

  await app.tap('提 交')
  await app.tap('确定')
  await app.at('pagesB/rentContarct/index')
  await app.tap('草稿')
  await app.type('请输入关键字搜索', '1105')
  await app.tap('搜索')
  await app.tap('1105')
  await app.at('pagesB/rentContarct/detail')
  expect(await lock(app)).toBe(200)
  // The lock did not go through the page, which shows it only after loading again.
  await app.page.reload()
  await app.tap('租金账单')
  await app.tap('收款登记')
  await app.tap('收款登记')
  await app.type('客户支付金额', '4000.50')
  await app.tap('部分收款')
  await app.tap('确认提交')
  await app.tap('确定')
  await app.at('pagesB/rentContarct/detail')
  expect(await app.screen()).toContain('发起金额：4,000.50')
  await app.tap('收款登记')
  // 9000 - 4000.50 = 4999.50 is still open.
  expect(await app.screen()).toMatch(/未发起金额\s+￥4,999.50/)
  expect(app.faults).toEqual([])
})
