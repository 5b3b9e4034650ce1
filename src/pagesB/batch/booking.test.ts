/*
 * Books single entries from two queues in a simulated app. Both tests open the first row with a
 * shared helper, which also returns the length of the queue, and finally expect one entry fewer.
 * Before that they check what is refused and what a draft sends.
 */
import { expect, test } from 'vitest'
import { leaseApi } from '@/api/leaseApi'
import { leaseBaseApi } from '@/api/leaseBaseApi'
import { openApp } from '../../../tests/app'

const voucher = () => new File(['x'], 'voucher.png', { type: 'image/png' })
type App = Awaited<ReturnType<typeof openApp>>

/** Opens the first row of a queue and returns the number of rows. */
async function first({ screen, tap }: App) {
  const [, count] = /总共(\d+)条/.exec(screen())!
  // The title of a row is the line before its first label, with an optional mark for unpaid
  // entries in between.
  await tap(/\n([^\n]+)\n(?:未收款)?(?:科目名称|账单日期)/.exec(screen())![1]!)
  return Number(count)
}

test('a single receipt can be booked on its page with its date, account and voucher', async () => {
  const app = await openApp('pagesC/batch/finance/batchReceivePay')
  const count = await first(app)
  // Each attempt reports only the next missing item, so the calls below fix the order: date,
  // account, voucher.
  const refused = async (message: string) => {
    await app.tap('审 核')
    expect(app.screen()).toContain(message)
  }
  await refused('请选择收支日期')
  for (const text of ['收支日期', '确认']) await app.tap(text)
  await refused('请选择资金账户')
  await app.tap('选择资金账户')
  await app.tap('__')
  await refused('请上传凭证')
  await app.tap('添加图片')
  await app.choose(voucher())
  for (const text of ['审 核', '确定']) await app.tap(text)
  expect(app.request(leaseBaseApi.receiveRentOtherFlow)).toMatchObject({
    status: '3',
    cashDate: '2026-12-22',
    picPaths: expect.stringContaining('upload'),
    ids: [expect.any(String)],
  })
  expect(app.path).toBe('pagesC/batch/finance/batchReceivePay')
  expect(app.screen()).toContain(`总共${count - 1}条`)
})

test('a collection can be booked, or its booking saved as a draft', async () => {
  const app = await openApp('pagesB/batch/batchPayment', { code: '914' })
  const count = await first(app)
  // The row shows no id, so it is read from the request that opening the row has sent.
  const { reqId: id } = app.request(leaseApi.detailFlow)
  await app.open('pagesB/batch/batchPaymentAdd', { id })
  await app.tap('存为草稿')
  expect(app.screen()).toContain('请选择资金账户')
  for (const text of ['资金账户', '__', '存为草稿', '确定']) await app.tap(text)
  expect(app.request(leaseBaseApi.updateRentFlowAccount)).toMatchObject({ id, status: 1, flowHousingFormList: [{}] })

  // a company that was chosen stays when the service refuses
  const other = app.service.root
    .of(app.service.sample('team.main'))
    .need('RentCompany', app.service.sample('company.second'))
  for (const text of ['请选择资金账户', '__', '所属公司', other.name]) await app.tap(text)
  app.answer(leaseBaseApi.receiveRentFlow, { code: 500, msg: '系统繁忙' })
  for (const text of ['审 核', '确定']) await app.tap(text)
  // Lifts the failure before the second attempt. The company is compared after the refusal, when a
  // reloaded form would show the original one.
  app.answer(leaseBaseApi.receiveRentFlow)
  expect(app.screen()).toMatch(new RegExp(`所属公司\\s*${other.name}`))

  for (const text of ['资金账户', '__', '审 核', '确定']) await app.tap(text)
  expect(app.request(leaseBaseApi.receiveRentFlow)).toMatchObject({ status: '3', ids: [id], fkCompanyId: other.id })
  expect(app.screen()).toContain(`总共${count - 1}条`)
})
