/*
 * Checks the forms that create and change a room: the two steps for a batch of rooms, the list of
 * further fees, and the choice of equipment. The first test runs into the checks of the form on
 * purpose, and the final request shows that entries survive the way back and forth between the
 * steps.
 */
import { expect, test } from 'vitest'
import { leaseApi } from '@/api/leaseApi'
import { phoneStorage } from '@/platform/storage'
import { openApp } from '../../../tests/app'

type App = Awaited<ReturnType<typeof openApp>>
/**
 * Taps one after the other, as a tap can bring up the list that holds the next text.
 */
const tapAll = async (app: App, ...texts: string[]) => {
  for (const text of texts) await app.tap(text)
}

test('both steps of the form fill in one room, which is sent as the last step shows it', async () => {
  const app = await openApp('pagesB/rentHouse/addRentHouse')
  await tapAll(app, '自营', '所属楼盘', '梧桐里', '所属公司', '上海恒居房屋租赁有限公司', '楼栋单元', '确认')
  // Three floors are all in use at first, so the tap on 2 takes the second one out. 已选2楼 is a
  // count: floors 1 and 3 remain.
  await tapAll(app, '批量添加', '楼层信息', '共3楼', '每楼3间', '确认', '所用楼层', '2', '确认选择')
  expect(app.screen()).toContain('已选2楼')
  // 全部选择 clears the rooms here, which is why submitting is refused below.
  await tapAll(app, '确认房源', '全部选择', '确认选择', '下一步')
  await app.type('面积(㎡)', '66')
  await tapAll(app, '格局', '确认', '提 交')
  expect(app.screen()).toContain('请先选择批量新增的房源')

  // Choosing the third floor takes 301 to 303, so housingNum is 3 and floor 1 is sent with an
  // empty list.
  await tapAll(app, '上一步', '确认房源', '第3楼', '确认选择', '下一步')
  expect(app.screen()).toMatch(/面积\(㎡\)\s*66/)
  await tapAll(app, '清水房', '添加配置项', '沙发', '确认选择', '提 交') // was chosen, and stays
  expect(app.screen()).toContain('请输入沙发的数量')
  await app.type('沙发的数量', '2')
  // A price of 0 is valid, whereas a missing number was refused.
  await app.type('沙发的单价', '0')
  await tapAll(app, '住宅', '提 交')
  expect(app.screen()).toContain('请选择房源格局')
  // The layout confirmed earlier no longer counts, so it has to be confirmed once more.
  await tapAll(app, '格局', '确认', '提 交', '确定')
  expect(app.request(leaseApi.addRentHouse)).toMatchObject({
    housingNum: 3,
    purpose: '2',
    decoration: '0',
    houseHxType: '1室1厅1卫',
    layerFormList: [
      { layerNo: '1楼', houseNoList: [] },
      { layerNo: '3楼', houseNoList: ['301', '302', '303'] },
    ],
    goodsFormList: [{ fkGoodsName: '沙发', fkGoodsNum: '2', fkGoodsPrice: '0' }],
  })
})

test('further fees of a room can be edited as one list', async () => {
  const { service } = await openApp('pages/index/index')
  const id = service.sample('room.owner')
  // The edit page gets the room's revision in its query, so it is read from the store beforehand.
  const { revision } = service.world(phoneStorage.mobileInfo!.token)!.get('RentHousing', id)!
  const app = await openApp('pagesB/rentHouse/updateRentHouse', { id })
  await app.open('pagesB/rentHouse/updateBaseInfo', { updateState: 2, houseId: id, revision, str: '[]' })
  await tapAll(app, '其他费用', '添加')
  expect(app.screen()).toContain('请填写费用名称')
  await app.type('费用名称', '停车费')
  await app.type('费用金额', '300')
  await app.tap('保 存')
  expect(app.screen()).toMatch(/停车费\s*300元/)
})

test('chosen equipment stays ticked when an own entry is added', async () => {
  const app = await openApp('pagesB/rentHouse/addHouseConfig')
  for (const text of ['办公椅', '添加自定义配置']) await app.tap(text)
  await app.type('配置名', '鞋柜')
  for (const text of ['确定', '鞋柜']) await app.tap(text)
  // The two ticks are 办公椅, chosen before the list grew, and the new 鞋柜.
  expect(document.querySelectorAll('[aria-checked=true]')).toHaveLength(2)
})
