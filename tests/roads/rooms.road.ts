/*
 * Follows records through the workbench as an administrator would: a building with its rooms up to
 * a lease, and a repair up to its cost. Each step needs what the previous one saved, so the order
 * of the taps matters. The counts on the lists serve as checks, and both tests end by making sure
 * that the app reported no faults.
 */
import { expect, test } from 'vitest'
import type { BrowserApp } from '../browser'
import { openRoad } from './road'

/**
 * Taps one text after the other, as the next may appear only once the previous tap has taken
 * effect.
 */
const tapAll = async ({ tap }: BrowserApp, ...texts: string[]) => {
  for (const text of texts) await tap(text)
}

test('a building is added with its rooms, one of which is reserved and let', async () => {
  const app = await openRoad('pages/workbench/workbench', 'admin')
  const { at, screen, tap, type } = app
  await tapAll(app, '楼盘管理', '新增')
  await type('名 称', '山海大厦')
  await type('简 称', '山海')
  await type('详细地址', '山海路1号')
  // 上海市 is tapped twice because it is both the province and the city.
  await tapAll(app, '所在地区', '上海市', '上海市', '浦东新区', '提 交', '确定')
  await at('pagesB/buildManager/buildManager')
  await tapAll(app, '返回', '出租房源', '新增房源')

  await tapAll(app, '自营', '所属楼盘', '山海大厦', '所属公司', '上海恒居房屋租赁有限公司', '楼栋单元', '确认')
  // Each choice replaces the one before: 3 floors become 5, and 3 rooms per floor become 5 and
  // then 6. That makes 5 × 6 = 30 rooms, the number of vacant ones expected below.
  await tapAll(app, '批量添加', '房间信息', '共3楼', '共5楼', '每楼3间', '每楼5间', '每楼6间', '确认')
  await tapAll(app, '选择房间', '全选', '确认选择')
  await type('房源面积(㎡)', '80')
  await type('参考租金(元)', '5000')
  await tapAll(app, '朝向', '正南', '提 交', '确定')
  await at('pagesB/manager/rentHouseManager/index')
  await type('请输入房源关键词', '山海')
  await tap('搜索')
  expect(await screen()).toMatch(/30\s+空置/)

  await tapAll(app, '山海102', '预定')
  await type('姓 名', '沈嘉禾')
  await type('电 话', '13916880000')
  await type('证件号码', '310115199003124001')
  await tapAll(app, '证件类型', '身份证', '付款方式', '押一付三')
  await type('租 金', '5000')
  await type('定 金', '2000')
  await tapAll(app, '收款日期', '确认', '最晚签约日期', '确认', '提 交', '确定')
  await at('pagesB/rentHouse/rentHouseDetail')
  expect(await screen()).toContain('预定信息')

  await tap('入住')
  // taken from the reservation
  expect(await screen()).toMatch(/付租周期\s+季度付/)
  await type('付租日天数', '5')
  await type('物业管理费', '2')
  await type('垃圾处理费', '30')
  await tapAll(app, '下一步', '提 交', '确定')
  await at('pagesB/rentHouse/rentHouseDetail')
  // [^] also matches line breaks, which a dot would not.
  expect(await screen()).toMatch(/租客信息[^]*沈嘉禾/)
  await tap('返回')
  // Of the 30 rooms one is let now, so 29 remain vacant.
  expect(await screen()).toMatch(/29\s+空置[^]*1\s+出租/)
  expect(app.faults).toEqual([])
})

test('a repair is reported, assigned and closed with its cost', async () => {
  const app = await openRoad('pages/workbench/workbench', 'admin')
  const { at, screen, tap, type } = app
  await tapAll(app, '我的报修', '添加报修', '报修房源', '东城101')
  await type('请描述您遇到的问题，建议上传图片', '电梯异响')
  await tapAll(app, '提 交', '确定')
  await at('pagesA/handleRepaire/myRepaire')
  await tapAll(app, '返回', '报事报修', '电梯异响')
  await type('维修联系人', '葛师傅')
  await tapAll(app, '提 交', '确定')
  await at('pagesA/handleRepaire/index')
  // The numbers in the tabs count the sample records together with this repair, so they change
  // whenever the sample data does.
  await tapAll(app, '处理中(4)', '电梯异响')
  await type('报修金额', '80')
  await tapAll(app, '提 交', '确定')
  await at('pagesA/handleRepaire/index')
  await tap('已处理(9)')
  expect(await screen()).toMatch(/￥1,540.00[^]*电梯异响/)
  expect(app.faults).toEqual([])
})
