// @vitest-environment node
import { beforeEach, expect, test } from 'vitest'
import { leaseApi } from '../../../src/api/leaseApi'
import { openService, type TestService } from '../../../tests/service'
import { logOf } from '../../model/log'
import { setRoomStatus } from '../../model/rooms'

let service: TestService
let building: { id: string }
let company: string
beforeEach(async () => {
  service = await openService()
  company = service.id('company.main')
  building = service.ask(leaseApi.addBuild, { name: '测试楼', simpleName: '测', address: '某路1号' })
})

const form = (houseNo: string, more: object = {}) => ({
  fkBuildingId: building.id,
  fkCompanyId: company,
  buildUnitName: '1栋2单元',
  noPrefix: '测',
  houseNo,
  houseSize: '100',
  ...more,
})
const ownerRoom = (houseNo: string) =>
  service.ask(leaseApi.addHouse, form(houseNo, { tenantOwnerId: service.id('owner.main') }))[0]
const share = ({ id }: { id: string }, tenantSize: string) => ({ ownerHousingId: id, id, tenantSize })
const offered = (query: object) =>
  service
    .ask(leaseApi.listOptionHouseList, { tenantOwnerId: null, houseName: '', fkBuildingId: building.id, ...query })
    .map(({ houseNo }: { houseNo: string }) => houseNo)

test('each form is offered the rooms that it can use', () => {
  const { ask, does, w } = service
  for (const [status, houseNo] of ['vacant', 'let', 'reserved', 'sublet', 'ending'].entries()) {
    const [room] = ask(leaseApi.addRentHouse, form(houseNo, { source: '1' }))
    does(() => setRoomStatus(w, room.id, status, '测试'))
  }
  const [free, contracted, used] = ['101', '102', '103'].map(ownerRoom)
  does(() => w.add('RentContract', { status: 1, housingFormList: [{ fkHousingId: contracted.id }] }))
  does(() => w.add('RentContract', { status: 3, housingFormList: [{ fkHousingId: free.id }] }))
  ask(leaseApi.addRentHouse, form('made', { source: '2', sizesFormList: [share(used, '100'), share(free, '30.5')] }))

  const all = ['ending', 'let', 'made', 'reserved', 'sublet', 'vacant']
  expect([
    offered({ fkCompanyId: company }),
    offered({}),
    offered({ fkCompanyId: service.id('company.second') }),
    ...[2, 4, '5', 6, 7, 8].map((optionUseFlag) => offered({ optionUseFlag })),
    offered({ optionUseFlag: 6, houseName: '测试楼1栋2单元测v' }),
  ]).toEqual([
    ['made', 'reserved', 'vacant'],
    all,
    [],
    ['101', '103'],
    ['101', '102'],
    ['ending', 'made', 'reserved', 'sublet', 'vacant'],
    all,
    all,
    ['101', '102', '103'],
    ['vacant'],
  ])
  expect(ask(leaseApi.listOptionHouseList, { optionUseFlag: 4, fkBuildingId: building.id })[0].houseSize).toBe(69.5)
})

test('rooms for letting never take more of an owner’s room than there is', () => {
  const { answer, ask } = service
  const room = ownerRoom('101')
  const take = (...sizesFormList: object[]) => answer(leaseApi.addRentHouse, form('A', { source: '2', sizesFormList }))
  expect(take().msg).toBe('请先选择房源')
  expect(take(share(room, '60'), share(room, '60')).msg).toBe('房源101的可用面积不足')
  expect(take(share(room, '60')).data[0].houseSize).toBe(60)
  expect(take(share(room, '40.01')).msg).toBe('房源101的可用面积不足')
  expect(ask(leaseApi.listBuild, { keyWord: '测试楼' })).toMatchObject([{ houseNum: 1 }])
})

test('a batch makes the rooms that were ticked, and nothing when none was', () => {
  const { answer } = service
  const batch = (...houseNoLists: string[][]) =>
    answer(leaseApi.addHouse, {
      ...form('', { batchAddFlag: 1, agreementStatus: 1, type: 2 }),
      layerFormList: houseNoLists.map((houseNoList, floor) => ({ layerNo: `${floor + 1}楼`, houseNoList })),
    })
  expect(batch([], []).msg).toBe('请先选择批量新增的房源')
  expect(batch(['101', '102'], [], ['301']).data).toMatchObject([
    { houseNo: '101', layerNo: '1楼', type: 1, agreementStatus: 0 },
    { houseNo: '102', layerNo: '1楼' },
    { houseNo: '301', layerNo: '3楼', batchAddFlag: 0 },
  ])
})

test('a change of hands is written down with its reason, and vacancy counts from its day', () => {
  const { ask, does, w } = service
  const [{ id }] = ask(leaseApi.addRentHouse, form('101', { source: '1' }))
  does(() => setRoomStatus(w, id, 1, '签订出租合约'))
  does(() => setRoomStatus(w, id, 1, '续租'))
  expect(w.need('RentHousing', id).vacantSince).toBe('')
  does(() => setRoomStatus(w, id, 0, '合约终止'))
  expect(w.need('RentHousing', id).vacantSince).toBe('2026-12-22')
  expect(logOf(w, 'room', id).map(({ notes }) => notes)).toEqual(['合约终止：出租 → 空置', '签订出租合约：空置 → 出租'])
})
