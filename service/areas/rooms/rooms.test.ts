// @vitest-environment node
import { beforeEach, expect, test } from 'vitest'
import { appApi } from '../../../src/api/appApi'
import { leaseApi } from '../../../src/api/leaseApi'
import { mobileApi } from '../../../src/api/mobileApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { openService, type TestService } from '../../../tests/service'
import { logOf } from '../../model/log'
import { endMembership } from '../../model/membership'
import { roomNames, roomsSharing, setRoomStatus } from '../../model/rooms'

let service: TestService
let building: { id: string }
let company: string
// Each test gets a fresh service and an empty building, so queries limited to that building see
// only the rooms which the test adds.
beforeEach(async () => {
  service = await openService()
  company = service.id('company.main')
  building = service.ask(leaseApi.addBuild, { name: '测试楼', simpleName: '测', address: '某路1号' })
})

/**
 * With these defaults room 101 has the full name 测试楼1栋2单元测101 and 100㎡. `more` is spread last and
 * can replace any of them.
 */
const form = (houseNo: string, more: object = {}) => ({
  fkBuildingId: building.id,
  fkCompanyId: company,
  buildUnitName: '1栋2单元',
  noPrefix: '测',
  houseNo,
  houseSize: '100',
  ...more,
})
/**
 * The endpoint answers with a list even for a single room, hence the index.
 */
const ownerRoom = (houseNo: string) =>
  service.ask(leaseApi.addHouse, form(houseNo, { tenantOwnerId: service.id('owner.main') }))[0]
/**
 * Only `ownerHousingId` and `tenantSize` are stored; the additional `id` is dropped on saving.
 */
const share = ({ id }: { id: string }, tenantSize: string) => ({ ownerHousingId: id, id, tenantSize })
const offered = (query: object) =>
  service
    .ask(leaseApi.listOptionHouseList, { tenantOwnerId: null, houseName: '', fkBuildingId: building.id, ...query })
    .map(({ houseNo }: { houseNo: string }) => houseNo)

test('each form is offered only the rooms that it can use', () => {
  const { ask, does, w } = service
  // The position in the list is the status: 0 for vacant, 1 for let, up to 4 for ending.
  for (const [status, houseNo] of ['vacant', 'let', 'reserved', 'sublet', 'ending'].entries()) {
    const [room] = ask(leaseApi.addRentHouse, form(houseNo, { source: '1' }))
    does(() => setRoomStatus(w, room.id, status, '测试'))
  }
  // Room 101 gives away part of its area and has only a contract of status 3, 102 has a contract
  // of status 1, and 103 gives away all of its area. Each flag for owners' rooms leaves out a
  // different one.
  const [free, contracted, used] = ['101', '102', '103'].map(ownerRoom)
  const named = ({ id }: { id: string }) => ({ id, fkHousingId: id, fkHousingName: '', fkHousingSize: 0 })
  does(() => w.add('RentContract', { status: 1, housingFormList: [named(contracted)] }))
  does(() => w.add('RentContract', { status: 3, housingFormList: [named(free)] }))
  ask(leaseApi.addRentHouse, form('made', { source: '2', sizesFormList: [share(used, '100'), share(free, '30.5')] }))

  const all = ['ending', 'let', 'made', 'reserved', 'sublet', 'vacant']
  // Flag 2 leaves out 102 with its open contract, flag 4 leaves out 103 with no free area, and
  // flag 8 offers all three. The flag 5 is sent as text to show that both forms work. The last
  // query writes the full name with a small v.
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
  // Flag 4 gives the free area in place of the full size: 100 − 30.5 = 69.5.
  expect(ask(leaseApi.listOptionHouseList, { optionUseFlag: 4, fkBuildingId: building.id })[0].houseSize).toBe(69.5)
})

test('rooms for letting cannot take more area of an owner’s room than it has', () => {
  const { answer, ask } = service
  const room = ownerRoom('101')
  const take = (...sizesFormList: object[]) => answer(leaseApi.addRentHouse, form('A', { source: '2', sizesFormList }))
  expect(take().msg).toBe('请先选择房源')
  // Rows for the same owner's room are added up, 60 + 60 = 120 of 100, so splitting a share
  // doesn't get past the limit.
  expect(take(share(room, '60'), share(room, '60')).msg).toBe('房源101的可用面积不足')
  // The size is the sum of the shares, not the 100 that the form sends.
  expect(take(share(room, '60')).data[0].houseSize).toBe(60)
  // 40 are left after the first room, so one hundredth more is refused.
  expect(take(share(room, '40.01')).msg).toBe('房源101的可用面积不足')
  expect(ask(leaseApi.listBuild, { keyWord: '测试楼' })).toMatchObject([{ houseNum: 1 }])
})

test('a batch adds only the rooms that are ticked, and is refused when none is', () => {
  const { answer } = service
  // Each argument is one floor. The status and type sent here must have no effect, because the
  // server sets its own values after those of the form.
  const batch = (...houseNoLists: string[][]) =>
    answer(leaseApi.addHouse, {
      ...form('', { batchAddFlag: 1, agreementStatus: 1, type: 2 }),
      layerFormList: houseNoLists.map((houseNoList, floor) => ({ layerNo: `${floor + 1}楼`, houseNoList })),
    })
  // Floors without a ticked room flatten to an empty list.
  expect(batch([], []).msg).toBe('请先选择批量新增的房源')
  expect(batch(['101', '102'], [], ['301']).data).toMatchObject([
    { houseNo: '101', layerNo: '1楼', type: 1, agreementStatus: 0 },
    { houseNo: '102', layerNo: '1楼' },
    { houseNo: '301', layerNo: '3楼', batchAddFlag: 0 },
  ])
  expect(batch(['103', '102']).msg).toBe('房源测试楼1栋2单元测102已存在')
  const { id } = service.w.by('RentHousing', 'fkBuildingId', building.id)[0]!
  const renumber = (houseNo: string) => answer(appApi.updateRentHousing, { id, houseNo }).msg
  // The room may not take the number of another one, and the refused attempt leaves no entry in
  // the log below.
  expect(['102', '104'].map(renumber)).toEqual(['房源测试楼1栋2单元测102已存在', '操作成功'])
  expect(logOf(service.w, 'room', id).map(({ notes }) => notes)).toEqual(['修改房源编号（101 → 104）', '新增房源'])
  // The rooms are 104, 102 and 301. Room 103 came before the repeated 102 in the refused batch, so
  // this also shows that nothing of a refused request is kept.
  expect(service.ask(leaseApi.listBuild, { keyWord: '测试楼' })[0].houseNum).toBe(3)
})

test('areas of rooms and owners’ rooms stay consistent through every change', () => {
  const { answer, ask, w } = service
  const [first, second] = ['101', '102'].map(ownerRoom)
  // Each of the two takes 40 of the first room's 100, which leaves 20 free.
  const [a, b] = ['A', 'B'].map(
    (houseNo) =>
      ask(leaseApi.addRentHouse, form(houseNo, { source: '2', sizesFormList: [share(first, '40')] }))[0] as {
        id: string
      },
  )
  const change = (id: string, fields: object) => answer(appApi.updateRentHousing, { id, ...fields }).msg
  const shares = (...sizesFormList: object[]) => answer(newfunctionApi.edithouseSize, { id: a!.id, sizesFormList }).msg
  const done = '操作成功'
  // The order matters, as each step starts from the areas left by the one before. A may have its
  // own 40 plus the free 20, so 60.5 fails and 60 passes. All 100 are then in use, so 99 is too
  // small and 110 leaves 10 free. When B changes its source, its 40 become free, and A can take 60
  // + 50 = 110. Nothing is left when B wants its share back.
  expect([
    shares(share(first, '60.5')),
    shares(share(first, '60'), share(second, '10')),
    change(first.id, { houseSize: '99' }),
    change(first.id, { houseSize: '110', memo: '扩建' }),
    change(a!.id, { houseSize: '500' }),
    change(b!.id, { source: 1 }),
    shares(share(first, '110')),
    change(b!.id, { source: 2 }),
  ]).toEqual([
    '房源101的可用面积不足',
    done,
    '已有100㎡用于出租房源，面积不能更小',
    done,
    '包租房源的面积为所选业主房源面积之和',
    done,
    done,
    '房源101的可用面积不足',
  ])
  // Saving shares replaces the whole list, so the 10 from the second room are gone.
  expect(ask(leaseApi.detailHouse, { reqId: a!.id })).toMatchObject({
    houseSize: 110,
    sourceModelList: [{ name: '101', size: '110' }],
  })
  expect(w.need('RentHousing', first.id)).toMatchObject({ type: 1, memo: '扩建' })
})

test('a change of a room’s status is logged with its reason, and a vacancy counts from its day', () => {
  const { ask, does, w } = service
  const [{ id }] = ask(leaseApi.addRentHouse, form('101', { source: '1' }))
  does(() => setRoomStatus(w, id, 1, '签订出租合约'))
  // Setting the status that the room already has adds no entry, which is why 续租 is missing from
  // the log below.
  does(() => setRoomStatus(w, id, 1, '续租'))
  expect(w.need('RentHousing', id).vacantSince).toBe('')
  does(() => setRoomStatus(w, id, 0, '合约终止'))
  // This is the day that the test service takes for today.
  expect(w.need('RentHousing', id).vacantSince).toBe('2026-12-22')
  expect(logOf(w, 'room', id).map(({ notes }) => notes)).toEqual([
    '合约终止：出租 → 空置',
    '签订出租合约：空置 → 出租',
    '新增房源',
  ])
})

test('rooms with the same number are shown with their building or unit, also in older contracts', () => {
  const { ask, id, w } = service
  const add = (buildingNo: string, unitNo = '', more = {}): string =>
    ask(
      leaseApi.addRentHouse,
      form('101', { source: '1', buildingNo, unitNo, buildUnitName: buildingNo + unitNo, ...more }),
    )[0].id
  const called = (id: string) => ask(leaseApi.detailHouse, { reqId: id }).simpleName
  const first = add('1栋')
  // No other room of the building has this number yet, so the short name needs no building.
  expect(called(first)).toBe('测101')
  // A stored draft supplies the fields of a valid contract; only its rooms, bills and company are
  // replaced.
  const draft: Record<string, any> = {
    ...w.get('RentAgreement', id('lease.draft')),
    housingFormList: [{ fkHousingId: first }],
  }
  const billFormList = [{ type: 2, billDate: draft.begDate, totalAmountAble: 100 }]
  const lease = ask(leaseApi.addRentAgreement, { ...draft, billFormList, fkCompanyId: company })

  // The two rooms in 2栋 also need their unit, while the last one already differs by its prefix and
  // gets nothing added.
  const others = [add('2栋', '1单元'), add('2栋', '2单元'), add('3栋', '', { noPrefix: '测3栋' })]
  expect([first, ...others].map(called)).toEqual(['测1栋101', '测2栋1单元101', '测2栋2单元101', '测3栋101'])
  // The lease was saved while the room was still called 测101, so the longer name must be worked
  // out on reading.
  const { houseNames, housingFormList } = ask(leaseApi.detailRentAgreement, { reqId: lease.id })
  expect([houseNames, housingFormList[0].fkHousingName]).toEqual(['测1栋101', '测1栋101'])

  // Once the others are deleted, the number is unique again and the short form returns. The
  // deleted rooms keep their longer names, so they can still be told apart.
  for (const reqId of others) ask(newfunctionApi.delectHouse, { reqId })
  expect(called(first)).toBe('测101')
  expect(others.map((id) => roomNames(w, [id]))).toEqual(['测2栋1单元101', '测2栋2单元101', '测3栋101'])
})

/** The public page behind a link, for somebody without a login. */
const pageBehind = (link: string): string => {
  const id = link.replace('/app/room/', '')
  // This endpoint answers with a page instead of the usual message, hence the cast.
  return (service.answer({ method: 'GET', path: '/app/room/' }, { id }) as unknown as { html: string }).html
}

test('the shared page of a room shows its pictures and a phone number, and runs no scripts', () => {
  const { ask, w } = service
  const place = { address: '云栖路1号', areaName: '310115' }
  const more = { source: '1', topImg: 'upload/a.jpg,upload/b.jpg', feature: '<script>近地铁</script>', ...place }
  const [room] = ask(leaseApi.addRentHouse, form('101', more))
  const link = ask(appApi.createNote, { reqId: room.id })
  const page = pageBehind(link)
  const pictures = ['src="../../files/upload/a.jpg"', 'src="../../files/upload/b.jpg"']
  // The city and district come from `areaName`, as the address itself holds only the street.
  for (const shown of [...pictures, `href="tel:${w.user.phone}"`, '近地铁', '上海市浦东新区云栖路1号'])
    expect(page).toContain(shown)
  // The feature text is still shown, but with its markup escaped.
  expect(page).not.toContain('<script>')
  expect(ask(appApi.createNote, { reqId: room.id })).toBe(link)
  // Without its last character the secret no longer matches, and the page tells nothing about the
  // room.
  expect(pageBehind(link.slice(0, -1))).not.toContain('云栖路')
})

test('the shared page of a room says what is true when it is opened', () => {
  const { answer, ask, does, signIn, w } = service
  const [room] = ask(leaseApi.addRentHouse, form('101', { source: '1', refPrice: '3000' }))
  // The link belongs to the member who makes it, so a second login is needed to follow what
  // happens when that member leaves.
  const member = signIn('member')
  const link = member.ask(appApi.createNote, { reqId: room.id })
  const offers = () => [pageBehind(link).includes('3,000'), pageBehind(link).includes('该房源暂不出租')]
  // The position is again the status; only 1 takes the room off offer.
  for (const [status, isLet] of [false, true, false, false, false].entries()) {
    does(() => setRoomStatus(w, room.id, status, '测试'))
    expect(offers(), String(status)).toEqual([!isLet, isLet])
  }
  const { fkHousingId: owned } = w.by('RentContract', 'status', 2)[0]!.housingFormList[0]!
  const ownedLink = ask(appApi.createNote, { reqId: owned })
  expect(pageBehind(ownedLink)).not.toContain('该房源暂不出租') // the company rents it, and looks for a tenant
  // An owner's room stays on offer until all rooms for letting made from it are let.
  does(() =>
    roomsSharing(w, w.need('RentHousing', owned)).forEach((taker) => setRoomStatus(w, taker.room.id, 1, '测试')),
  )
  expect(pageBehind(ownedLink)).toContain('该房源暂不出租')

  const { phone } = member.w.user
  // The page must show the number of the login, so another one in the member's record changes
  // nothing.
  does(() => w.put('EnterpriseEmp', member.w.member!.id, { mobile: '13600000000' }))
  expect(pageBehind(link)).toContain(`tel:${phone}`)
  // After the member has left, the same link stays valid and names the room's company.
  does(() => endMembership(w.root, w.team, w.need('EnterpriseEmp', member.w.member!.id)))
  expect(pageBehind(link)).not.toContain(phone)
  expect(pageBehind(link)).toContain(`联系${w.need('RentCompany', company).name}`)

  // A disabled team offers no rooms; enabling it again is needed so that the last check depends on
  // the deletion alone.
  does(() => w.root.put('Enterprise', w.team, { status: 0 }))
  expect(offers()).toEqual([false, true])
  does(() => w.root.put('Enterprise', w.team, { status: 1 }))
  // The loop above left the room at status 4, so it is made vacant before it is deleted.
  does(() => setRoomStatus(w, room.id, 0, '测试'))
  expect(answer(newfunctionApi.delectHouse, { reqId: room.id }).code).toBe(200)
  expect(offers()).toEqual([false, true])
})

test('rooms cannot be sold alone when others share their owner’s contract, nor to a disabled company', () => {
  const { answer, does, id, w } = service
  const to = id('company.second')
  const contract = w.by('RentContract', 'status', 2).find(({ housingFormList }) => housingFormList.length === 4)!
  // The first room made from the contract's owned rooms is sold; the others decide whether the
  // contract can go with it.
  const [mine, ...theirs] = contract.housingFormList.flatMap((owned) =>
    roomsSharing(w, w.need('RentHousing', owned.fkHousingId)),
  )
  const give = (company: string) => {
    // The company is written directly, without the checks of a sale.
    for (const { room } of theirs) does(() => w.put('RentHousing', room.id, { fkCompanyId: company }))
  }
  const sell = () =>
    answer(mobileApi.saveBatchAdjustHouse, {
      ids: [mine!.room.id],
      fromFkCompanyId: company,
      toFkCompanyId: to,
      adjustPic: 'a.png',
    }).msg
  // The others now belong to neither side of the sale, so the contract can't follow and the
  // refusal names it.
  give('third')
  expect(sell()).toContain(contract.name)
  does(() => w.put('RentCompany', to, { status: 0 }))
  expect(sell()).toContain('已停用')
  does(() => w.put('RentCompany', to, { status: 1 }))
  // With the others already at the buyer, the sale of the last room takes the owner's contract
  // along.
  give(to)
  sell()
  expect(w.need('RentContract', contract.id).fkCompanyId).toBe(to)
})
