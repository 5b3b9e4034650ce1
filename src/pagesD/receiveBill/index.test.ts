import { expect, test } from 'vitest'
import { leaseApi } from '@/api/leaseApi'
import { leaseBaseApi } from '@/api/leaseBaseApi'
import { newfunctionApi } from '@/api/newfunctionApi'
import { surfaces } from '@/shell/feedback'
import { openApp } from '../../../tests/app'

test('a lease ends with the amounts of its handover', async () => {
  const app = await openApp('pages/workbench/workbench')
  const id = app.service.sample('lease.behind1')
  app.answer(newfunctionApi.defaultItem, { code: 500 })
  await app.open('/pagesD/receiveBill/index', { id })
  const deposit = Number(app.screen().match(/押金\s+(\d+)/)![1])
  const shown = () =>
    app
      .screen()
      .match(/违约金\s+([\d.]+)[^]*结算总金额\s+(-?[\d.]+)/)!
      .slice(1)
      .map(Number)
  expect(shown()).toEqual([deposit, 0])
  await app.type('退押金支出', '1500')
  expect(shown()).toEqual([deposit - 1500, -1500])
  const amounts = [...document.querySelectorAll<HTMLInputElement>('input')].filter((field) =>
    field.closest('.van-cell')?.textContent?.startsWith('金额'),
  )
  for (const [index, value] of ['30', '50', '100'].entries()) {
    amounts[index]!.value = value
    amounts[index]!.dispatchEvent(new Event('input', { bubbles: true }))
  }
  await app.settle()
  expect(shown()[1]).toBe(-1620)

  await app.tap('提 交')
  expect(app.screen()).not.toContain('是否确认提交')
  app.answer(newfunctionApi.defaultItem)
  for (const text of ['提 交', '提 交']) await app.tap(text)
  expect(app.screen()).toMatch(/未收账单[\d,.]+元从扣留的押金中抵扣，不足部分仍需收取。/)
  await app.tap('确定')
  const { handoverFormList, ...sent } = app.request(leaseApi.abortRentContract)
  expect(sent).toMatchObject({ id, depositAmount: '1500', realAmount: -1620, damagesInAmount: `${deposit - 1500}.00` })
  expect(handoverFormList.map(({ type, amount }: any) => [type, amount])).toEqual([[2, 30], [3, 50], [4, 100]]) // prettier-ignore
  const { data: lease } = await leaseApi.detailRentAgreement({ reqId: id })
  const settlement = lease.billFormList.find(({ type }: { type: number }) => type === 4)
  const { data } = await leaseBaseApi.getDetailRentAgreementBill({ reqId: settlement.id })
  expect([data.fkFeeItemTypeDesc, data.totalAmountReal, data.paidDebts]).toEqual(['支出', 1620, deposit - 1500])
})

test('a lease can end without any amounts entered', async () => {
  const app = await openApp('pages/workbench/workbench')
  await app.open('/pagesD/receiveBill/index', { id: app.service.sample('lease.behind1') })
  await app.tap('提 交')
  await app.tap('确定')
  expect([surfaces.toast?.text, app.path]).toEqual(['操作成功', 'pages/workbench/workbench'])
})

test('a refund of more than the tenant has paid ahead is shown before submitting', async () => {
  const app = await openApp('pages/workbench/workbench')
  await app.open('/pagesD/receiveBill/index', { id: app.service.sample('lease.behind1') })
  await app.type('退押金支出', app.screen().match(/押金\s+(\d+)/)![1]!)
  await app.type('退租金支出', '100')
  await app.tap('提 交')
  expect(app.screen()).toMatch(/未收账单[\d,.]+元仍需收取。退租金支出比预收款多100.00元。/)
})
