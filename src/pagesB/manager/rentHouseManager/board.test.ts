/*
 * Checks the board of rooms and the lists behind the figures, mostly by the query that goes out.
 * `asked` reads the latest listHouse request, so it has to be called after the tap whose effect is
 * wanted. For the paging of a floor the service is replaced by a function that answers according
 * to the request.
 */
import { expect, test } from 'vitest'
import { leaseApi } from '@/api/leaseApi'
import { openApp } from '../../../../tests/app'

/**
 * A tile has three spans as direct children, hence the division.
 */
const tiles = () => document.querySelectorAll('.tile > span').length / 3
const room = (id: number) => ({ id: String(id), noPrefix: 'A', houseNo: String(id), agreementStatus: 1 })
const rooms = (from: number, to: number) => Array.from({ length: to - from + 1 }, (_, at) => room(from + at))

test('rooms can be filtered by status, type, grouping and company together, and each filter be cleared', async () => {
  const app = await openApp('pagesB/manager/rentHouseManager/index')
  const asked = () => app.request(leaseApi.listHouse)
  const all = { pageNo: 1, pageSize: 6, houseName: '', type: 2, status: 1, agreementStatus: null }
  expect(asked()).toEqual({ ...all, showType: 20, showTypeName: '按楼盘', fkCompanyName: '请选择所属公司' })
  await app.tap('1 转租')
  await app.tap('公寓(22)')
  await app.tap('按楼盘')
  await app.tap('按楼层')
  await app.type('请输入房源关键词', '东\n')
  expect(asked()).toMatchObject({ agreementStatus: 3, showType: 10, houseName: '东', fkDictId: expect.any(String) })
  // The totals have to be asked with the very query of the list, or the counts would not fit the
  // rooms shown.
  expect(app.request(leaseApi.statictisHouseTotal)).toEqual(asked())
  // The label has changed because the count in it follows the other filters. A second tap on a
  // chosen status or type clears it.
  await app.tap('0 转租')
  await app.tap('公寓(22)')
  expect(asked()).toMatchObject({ agreementStatus: null, fkDictId: null, houseName: '东' })
  await app.tap('请选择所属公司')
  await app.tap('恒居商务空间运营（上海）有限公司')
  expect(asked()).toMatchObject({ fkCompanyId: expect.any(String), fkCompanyName: '恒居商务空间运营（上海）有限公司' })
  await app.tap('清空')
  expect(asked()).toMatchObject({ fkCompanyName: expect.any(String) })
  await app.type('请输入房源关键词', '东\n')
  // No line break is typed here: emptying the field is enough to search again.
  await app.type('请输入房源关键词', '')
  expect(asked().houseName).toBe('')
})

test('a floor loads its own rooms, fifty at a time, and stays open when the board reloads', async () => {
  const app = await openApp('pagesB/manager/rentHouseManager/index')
  const floor = (name: string, list: object[]) => ({
    buildId: '7',
    buildUnitNameLayerNo: name,
    recordCount: 120,
    listLayerHouse: list,
  })
  // A request with fkBuildingId is for one floor. Page 1 gives rooms 1 to 50 and page 3 stops at
  // 101 to 120. The answer also holds another floor of the building, whose room must not end up
  // among these.
  app.answer(leaseApi.listHouse, ({ fkBuildingId, pageNo }) =>
    fkBuildingId
      ? { data: [floor('1楼', [room(7777)]), floor('2楼', rooms(pageNo * 50 - 49, Math.min(120, pageNo * 50)))] }
      : { data: [floor('2楼', rooms(1, 6))], recordCount: 1 },
  )
  await app.tap('按楼盘')
  await app.tap('按楼层')
  expect(tiles()).toBe(6)
  // The first page takes the place of the six rooms shown at the start, which it contains, so
  // there are 50 tiles and not 56.
  for (const shown of [50, 100, 120]) {
    await app.tap('加载更多')
    expect(tiles()).toBe(shown)
  }
  expect(app.screen()).not.toContain('A7777')
  const sent = app.sent.length
  await app.tap('没有更多了')
  expect(app.sent).toHaveLength(sent)
  await app.pullDown()
  expect(tiles()).toBe(120)
  await app.tap('收起')
  expect(tiles()).toBe(6)
})

// Each row gives the figure, the part of the query it leads to and the states offered as filters.
// Where the figure already fixes agreementStatus, none are offered.
test.each([
  ['10', { staticType: 10 }, '空置 不续租 转租'],
  ['20', { staticType: 20, agreementStatus: 2 }, ''],
  ['30', { staticType: 30 }, '空置 不续租 预定 转租 出租'],
  ['40', { staticType: null, agreementStatus: 1 }, ''],
])('the list behind figure %s queries its rooms and offers their states', async (staticType, query, states) => {
  const app = await openApp('pagesB/pannel/house/index', { staticType, title: '房源' })
  expect(app.request(leaseApi.listHouse)).toMatchObject({ type: 2, fkBuildingName: '所属楼盘', ...query })
  const shown = [...document.querySelectorAll('[aria-pressed]')].map((one) => one.lastChild!.textContent!.trim())
  expect(shown.join(' ')).toBe(states)
  if (states) expect(app.request(leaseApi.statictisHouseTotal)).toEqual(app.request(leaseApi.listHouse))
})
