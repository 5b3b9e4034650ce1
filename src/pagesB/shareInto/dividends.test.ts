import { expect, test } from 'vitest'
import { leaseApi } from '@/api/leaseApi'
import { openApp } from '../../../tests/app'

test('a paid dividend shows the taxes that were withheld from it', async () => {
  const app = await openApp('pagesB/shareInto/detail', { id: '1' })
  app.answer(leaseApi.detailInvest, {
    code: 200,
    data: { rateAmount: 200, investRollFormList: [{ amount2: '7.2' }, {}, { amount2: '30' }] },
  })
  await app.tap('加载失败，点击重试')
  expect(app.screen()).toMatch(/已代扣\s+所得税￥200.00，纳税￥37.20/)
})
