/*
 * Checks that the page of an owner's room offers no editing, and adds up its goods without
 * rounding errors.
 */
import { expect, test } from 'vitest'
import { leaseApi } from '@/api/leaseApi'
import { openApp } from '../../../tests/app'

test('an owner’s room shows the value of its goods, to the cent', async () => {
  const app = await openApp('pagesB/rentHouse/selectOwner')
  // In floating point 0.1 + 2 × 0.1 gives 0.30000000000000004, which must show as 0.3. The 80 of
  // the goods without a number stays out of the total.
  const goods = [
    { fkGoodsId: '1', fkGoodsName: '挂钩', fkGoodsNum: '1', fkGoodsPrice: '0.1' },
    { fkGoodsId: '2', fkGoodsName: '螺丝', fkGoodsNum: '2', fkGoodsPrice: '0.1' },
    { fkGoodsId: '3', fkGoodsName: '窗帘', fkGoodsPrice: '80' },
  ]
  app.answer(leaseApi.detailHouse, { data: { id: '7', goodsFormList: goods } })
  await app.open('./detail', { id: '7' })
  expect(app.screen()).not.toMatch(/编辑|添加合约/)
  await app.tap('配置清单')
  expect(app.screen()).toMatch(/总价值0.3元[^]*螺丝\s*x2\s*0.1\s*0.2[^]*窗帘\s*80/)
})
