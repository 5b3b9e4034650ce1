// @vitest-environment node
import { beforeEach, expect, test } from 'vitest'
import { leaseApi } from '../../../src/api/leaseApi'
import { mobileApi } from '../../../src/api/mobileApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { openService, type TestService } from '../../../tests/service'

/**
 * Opened anew for each test, since some of them delete or sell rooms that others count.
 */
let service: TestService
beforeEach(async () => (service = await openService()))

interface Group {
  buildId: string
  buildUnitNameLayerNo: string
  recordCount: number
  listLayerHouse: { id: string; agreementStatus: number }[]
}
/**
 * Type 2 stands for rooms for letting; the query adds the grouping, a filter or a page.
 */
const groups = (query: object): Group[] => service.ask(leaseApi.listHouse, { type: 2, ...query })

test('each counter equals the number of rooms on the board after a tap on it', () => {
  // The query carries a status, as it does after a tap on a counter, yet the answer must still
  // count all five states.
  const counters = service.ask(leaseApi.statictisHouseTotal, { type: 2, agreementStatus: 2 })
  expect(counters.map(({ agreementStatusDesc }: Record<string, string>) => agreementStatusDesc)).toEqual([
    ...['空置', '不续租', '预定', '转租', '出租'],
  ])
  // Sums `recordCount` and not the listed rooms, because a group lists just a few of them.
  for (const { agreementStatus, numVal } of counters)
    expect(groups({ agreementStatus }).reduce((total, { recordCount }) => total + recordCount, 0)).toBe(numVal)
})

test('a group shows a few of its rooms, and all of them page by page', () => {
  // Grouped by building, the sample has one with 120 rooms, enough to need several pages.
  const tower = groups({ showType: 20 }).find(({ recordCount }) => recordCount === 120)!
  expect(tower.listLayerHouse).toHaveLength(6)
  // Naming the building turns paging from groups to rooms: pages of 50 give 50, 50 and 20, and the
  // 120 distinct ids show that no room is repeated or lost.
  const pages = [1, 2, 3].map(
    (pageNo) => groups({ showType: 20, fkBuildingId: tower.buildId, pageSize: 50, pageNo })[0]!,
  )
  expect(new Set(pages.flatMap((group) => group.listLayerHouse.map(({ id }) => id))).size).toBe(120)
  // By floor, the page size applies within each floor, so all 12 floors come at once with their 10
  // rooms each.
  const floors = groups({ showType: 10, fkBuildingId: tower.buildId, pageSize: 50, pageNo: 1 })
  expect(floors.map((floor) => floor.listLayerHouse.length)).toEqual(Array(12).fill(10))
})

test('a room that is let or reserved cannot be deleted, and a deleted one still counts in past months', () => {
  const { answer, ask, id } = service
  const remove = (name: string) => answer(newfunctionApi.delectHouse, { reqId: id(name) }).msg
  expect(['room.let', 'room.reserved'].map(remove)).toEqual([
    '房源已签约，合约终止后才能删除',
    '房源已被预定，取消预定后才能删除',
  ])
  // The last two months up to the service's today, which are November and December.
  const areas = () => ask(mobileApi.getStaticHouseSize, { staticYear: '2026' }).dataList.slice(-2)
  const [november, december] = areas()
  expect(remove('room.vacant')).toBe('操作成功')
  // The deleted room's 86.5 is missing from December alone, since the room still existed at the
  // end of November.
  expect(areas()).toEqual([november, { ...december, houseSize: december.houseSize - 86.5 }])
  // a form that was open before still offers it
  const lease = ask(leaseApi.detailRentAgreement, { reqId: id('lease.draft') })
  const housingFormList = [{ fkHousingId: id('room.vacant') }]
  const moved = answer(newfunctionApi.editRentAgreement, { ...lease, housingFormList })
  expect(moved.msg).toBe('房源东城1210已删除')
})

test('rooms move to another company with their contracts and owners’ rooms, and only together', () => {
  const { answer, ask, id, w } = service
  const [from, to] = [id('company.main'), id('company.second')]
  // Without a second argument, rooms go to the second company; the first call below passes their
  // own company to provoke the refusal.
  const move = (ids: string[], toFkCompanyId = to) =>
    answer(mobileApi.saveBatchAdjustHouse, { ids, fromFkCompanyId: from, toFkCompanyId, adjustPic: 'a.png' }).msg
  // All rooms of this lease are moved together, as the lease can have only one company. The lease
  // must follow them, which is checked on the lease itself and on its first room.
  const lease = w.need('RentAgreement', id('lease.firm'))
  const rooms = lease.housingFormList.map(({ fkHousingId }: { fkHousingId: string }) => fkHousingId)
  expect(ask(mobileApi.getListAdjustHouse, { ids: rooms })[0].listTenantAgreement).toMatchObject([{ id: lease.id }])
  expect(move(rooms, from)).toBe('转入公司不能与转出公司相同')
  expect(move(rooms)).toBe('操作成功')
  expect([w.need('RentAgreement', lease.id), w.need('RentHousing', rooms[0])].map((doc) => doc.fkCompanyId)).toEqual([
    to,
    to,
  ])

  // two rooms for letting that are made of one owner's room
  const [first, second] = w.by('RentHousing', 'houseNo', '201A').concat(w.by('RentHousing', 'houseNo', '201B'))
  // Moving one of the two is refused, and the message names the room that is missing from the
  // selection.
  expect(move([first!.id])).toMatch(/^房源\S+201B与所选房源在同一合约中，请一起转让$/)
  expect(move([first!.id, second!.id])).toBe('操作成功')
  // A room for letting refers through `sizesFormList` to the owner's room it is made from; that
  // room must have changed company too, though it wasn't in the selection.
  const [behind] = first!.sizesFormList!
  expect(w.need('RentHousing', behind!.ownerHousingId).fkCompanyId).toBe(to)
})
