import { expect, test } from 'vitest'
import { phoneStorage } from '@/platform/storage'
import { surfaces } from '@/shell/feedback'
import { openApp } from '../../../../tests/app'
import { billsOf } from '../../../../service/model/contractBills'
import { correctPayment, decidePayments, registerPayment } from '../../../../service/model/payments'

test('a refused collection that never came can be withdrawn, unless a colleague has corrected it', async () => {
  const app = await openApp('pages/index/index')
  const w = app.service.world(phoneStorage.mobileInfo!.token)!
  const does = <T>(run: () => T) => w.store.transaction(run)
  const [corrected, mistaken] = does(() => {
    const bills = billsOf(w, 'lease', app.service.sample('lease.behind2')).slice(-2)
    const ids = bills.map(({ id }) => registerPayment(w, id, { payDate: w.today, planAmount: 12.34 }).id)
    return decidePayments(w, 'book', ids, { agree: false, memo: '账单选错了' })
  })
  await app.open('/pagesC/rentHouse/returnReceiveBill/returnReceiveBill')
  const listed = () => app.screen().split('12.34').length

  await app.open('./detail', { id: corrected!.id })
  does(() => correctPayment(w, corrected!.id, {}))
  for (const text of ['撤 回', '确定']) await app.tap(text)
  expect(surfaces.toast?.text).toContain('已被修改')
  expect(app.screen()).not.toContain('撤 回')
  await app.back()

  const before = listed()
  await app.open('./detail', { id: mistaken!.id })
  await app.tap('撤 回')
  expect(app.screen()).toMatch(/确认撤回租金账单 \d{4}-\d\d-\d\d ~ \d{4}-\d\d-\d\d的收款\?/)
  await app.tap('确定')
  expect([w.get('Payment', mistaken!.id), listed() < before]).toEqual([undefined, true])
})
