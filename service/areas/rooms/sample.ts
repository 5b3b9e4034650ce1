/*
 * Builds sample buildings and rooms by calling the lease API in the order in which the records
 * depend on each other. Buildings come first because rooms carry their ids, then owners' rooms,
 * then the rooms for letting that take areas of them. Before each stage, ago sets the sample's
 * date to a number of days before today. Some results are marked under names such as
 * 'room.vacant', apart from their generated ids.
 */
import dayjs from 'dayjs'
import { leaseApi } from '../../../src/api/leaseApi'
import { groupBy } from '../../../src/utils/groupBy'
import type { Sample } from '../../kernel/sample'

/**
 * fill looks up companies and owners by mark, such as 'company.main' and 'owner.main', without
 * creating them, so they have to exist before it runs.
 */
export const after = ['account', 'base']

/**
 * join without an argument puts commas between the paths: files('a.svg', 'b.svg') gives
 * 'upload/room/a.svg,upload/room/b.svg'. The room view splits topImg at the comma to find the
 * first picture.
 */
const files = (...names: string[]) => names.map((name) => `upload/room/${name}`).join()
const office = {
  fkDictId: '1517049991847067654',
  purpose: '1',
  spacerNo: '2隔段',
  stationNo: '12工位',
  topImg: files('office.svg', 'meeting.svg', 'plan.svg'),
  videoUrl: files('tour.webm'),
}
const home = {
  purpose: '2',
  roomNo: '2室',
  officeNo: '1厅',
  toiletNo: '1卫',
  topImg: files('living.svg', 'bedroom.svg'),
}

/**
 * The columns are read by position in fill: name, short name, address, area code, property rate
 * and electric rate. The order of the rows matters too, because fill takes the buildings apart
 * into east, park and so on. One row has empty rates.
 */
const buildings = [
  ['东城国际广场', '东城', '上海市浦东新区云栖路88号', '310115', '18', '1.2'],
  ['云栖创意园', '云栖', '上海市浦东新区云栖路216号', '310115', '9.5', '1.1'],
  ['锦绣华庭', '锦绣', '上海市浦东新区锦绣路1888弄', '310115', '3.2', '0.62'],
  ['滨江壹号公寓', '滨江', '上海市徐汇区滨江大道2600号', '310104', '5.8', '0.8'],
  ['星汇商业中心', '星汇', '上海市静安区星汇路9号', '310106', '22', '1.35'],
  ['梧桐里', '梧桐', '上海市徐汇区梧桐路200弄', '310104', '', ''],
  ['高新科技产业园二期A&B座#"未来港"（100%绿电示范区）', '未来', '上海市闵行区未来路1号', '310112', '7', '0.95'],
] as const

/** "1601" → 16楼 */
const floorOf = (houseNo: string) => `${Math.floor(Number.parseInt(houseNo) / 100)}楼`

/**
 * floorPlan(4, 10, 9) gives floors 9 to 12 with rooms 901 to 910 up to 1201 to 1210. Keep each
 * below 100: the hundredth room of floor 1 would be '1100', which floorOf reads as floor 11.
 */
const floorPlan = (floors: number, each: number, from = 1) =>
  Array.from({ length: floors }, (_, floor) => ({
    layerNo: `${floor + from}楼`,
    houseNoList: Array.from({ length: each }, (_, room) => `${floor + from}${String(room + 1).padStart(2, '0')}`),
  }))

/** Seven buildings, one of them large; owners' rooms and rooms for letting, some made of others. Leases fill them later. */
export function fill(sample: Sample) {
  const { today } = sample
  // Dates count back from today, so the ages of the records stay the same whenever the sample is
  // built.
  const ago = (days: number) => sample.at(dayjs(today).subtract(days, 'day').format('YYYY-MM-DD'))
  const [first, second] = [sample.id('company.main'), sample.id('company.second')]

  const types = sample.call<{ id: string; name: string }[]>(leaseApi.typeListHouse)
  const known = sample.call<{ id: string; name: string }[]>(leaseApi.listConfigHouse)
  const goods = (...rows: [name: string, count: number, price: number][]) =>
    rows.map(([fkGoodsName, fkGoodsNum, fkGoodsPrice]) => {
      // The name has to match an entry of listConfigHouse exactly. Otherwise find returns
      // undefined and reading its id throws.
      const fkGoodsId = known.find(({ name }) => name === fkGoodsName)!.id
      return { fkGoodsId, fkGoodsName, fkGoodsNum, fkGoodsPrice }
    })
  const work = { ...office, goodsFormList: goods(['办公桌', 12, 680], ['办公椅', 12, 320], ['空调', 2, 5200]) }
  const flat = {
    ...home,
    fkDictId: types.find(({ name }) => name === '公寓')!.id,
    goodsFormList: goods(['沙发', 1, 2600], ['床', 2, 1500], ['空调', 2, 2900], ['洗衣机', 1, 1999]),
  }

  ago(660)
  // The buildings are added from last to first, so east is created last. The second toReversed
  // puts the results back in the order of the table, which the destructuring below needs. Both
  // calls copy, leaving the constant table as it is.
  const places = buildings
    .toReversed()
    .map(([name, simpleName, address, areaName, propertyRate, electricRate]) => {
      const rates = { propertyRate, electricRate, waterRate: '30', waterRateOther: '5' }
      return sample.call(leaseApi.addBuild, { name, simpleName, address, areaName, ...rates, status: 1, source: 0 })
    })
    .toReversed()
  const [east, park, court, river, mall, lane, future] = places
  sample.mark('building.main', east.id)
  sample.mark('building.owners', park.id)

  interface Made {
    id: string
    houseNo: string
    houseSize: number
  }
  // Repeats the building's address and rates on the room and fills in common defaults. fields is
  // spread last and wins: tower replaces '1栋' with '3栋', and some calls replace the first company
  // with the second.
  const place = (building: Record<string, any>, fields: object) => ({
    fkBuildingId: building.id,
    address: building.address,
    areaName: building.areaName,
    propertyRate: building.propertyRate,
    waterRate: building.waterRate,
    electricRate: building.electricRate,
    noPrefix: building.simpleName,
    buildingNo: '1栋',
    unitNo: '1单元',
    buildUnitName: '1栋1单元',
    buildingType: '电梯',
    layerTotal: '共24楼',
    decoration: '2',
    orientation: '正南',
    fkCompanyId: first,
    payType: '押二付三',
    signPeriod: '2年',
    feature: '近地铁，随时看房',
    ...fields,
  })
  // Adds many rooms in one call, with the house numbers in layerFormList and the same fields for
  // all of them. floorPlan(8, 10) asks for 80 rooms.
  const own = (building: object, layerFormList: object[], fields: object): Made[] =>
    sample.call(leaseApi.addRentHouse, {
      ...place(building, { source: '1', ...fields }),
      batchAddFlag: 1,
      layerFormList,
    })

  // Kept in a constant because the same building gets its upper floors, with the same fields, at
  // the end of fill.
  const tower = { ...work, houseSize: '86.5', refPrice: '9800', buildingNo: '3栋', buildUnitName: '3栋1单元' }
  own(east, floorPlan(8, 10), tower)
  own(river, floorPlan(4, 3), { ...flat, houseSize: '62', refPrice: '5600' })
  own(mall, floorPlan(2, 5), { ...work, houseSize: '128.75', refPrice: '21000', fkCompanyId: second })
  // without pictures and rents so far
  own(lane, floorPlan(2, 3), { ...flat, topImg: '', refPrice: '', houseSize: '48', fkCompanyId: second })
  // The third argument starts the plan at floor 8, which gives rooms 801 to 804 and 901 to 904.
  own(future, floorPlan(2, 4, 8), { ...work, houseSize: '300', refPrice: '26000', fkCompanyId: second })

  ago(640)
  // Each row holds the owner's mark, the building, the house numbers, the size of each room and
  // its furnishing. lease and theirs refer to rows by index, so a new row belongs at the end.
  const owned = [
    ['owner.main', park, ['101', '102', '103'], '120', work],
    ['owner.second', park, ['201', '202'], '95.5', work],
    ['owner.third', park, ['301', '302', '303'], '160', work],
    ['owner.fourth', court, ['1501', '1502', '1601', '1602'], '89', flat],
    ['owner.fifth', court, ['2101', '2102'], '117.3', flat],
  ] as const
  // One call per owner, with the house numbers grouped by floor: 1501, 1502, 1601 and 1602 become
  // the layers 15楼 and 16楼. The results keep the order of owned, so theirs[3] belongs to owned[3].
  const theirs = owned.map(([owner, building, houseNoList, houseSize, use]): Made[] =>
    sample.call(leaseApi.addHouse, {
      ...place(building, { source: '2', tenantOwnerId: sample.id(owner), houseSize, ...use }),
      batchAddFlag: 1,
      layerFormList: groupBy(houseNoList, floorOf).map((houseNoList) => ({
        layerNo: floorOf(houseNoList[0]!),
        houseNoList,
      })),
    }),
  )
  // The third room of the first owner, which no call of lease below takes a share of.
  sample.mark('room.owner', theirs[0]![2]!.id)

  ago(630)
  /** a room for letting that takes the given areas of owners' rooms */
  const lease = (owner: number, houseNo: string, shares: [room: Made, tenantSize: number][]) => {
    // Building and furnishing come from the owner's row, so the shares passed in should be rooms
    // of that same owner.
    const [key, building, , , use] = owned[owner]!
    // A single house number is sent instead of layers, yet the answer is still a list, hence the
    // destructuring. floorOf works for joined and split numbers as well, since parseInt stops at
    // the first character that is no digit: '101-102' gives floor 1 and '201A' floor 2.
    const [made] = sample.call<Made[]>(leaseApi.addRentHouse, {
      ...place(building, {
        source: '2',
        tenantOwnerId: sample.id(key),
        refPrice: '7200',
        layerNo: floorOf(houseNo),
        ...use,
        houseNo,
      }),
      sizesFormList: shares.map(([{ id }, tenantSize]) => ({ ownerHousingId: id, tenantSize })),
    })
    return made!
  }
  const [wide, pair] = [theirs[0]!, theirs[1]!]
  // Joins two whole rooms of 120 each into one room for letting.
  sample.mark(
    'room.joined',
    lease(0, '101-102', [
      [wide[0]!, 120],
      [wide[1]!, 120],
    ]).id,
  )
  // Room 201 measures 95.5. The two parts take 40 and 35.5, together 75.5, so 20 of it stays
  // unused.
  lease(1, '201A', [[pair[0]!, 40]])
  lease(1, '201B', [[pair[0]!, 35.5]])
  // Each room of the fourth owner is let whole under its own number, so its share equals its size,
  // 89.
  for (const room of theirs[3]!) lease(3, room.houseNo, [[room, Number(room.houseSize)]])

  // the upper floors have just been finished
  ago(38)
  sample.mark('room.vacant', own(east, floorPlan(4, 10, 9), tower).at(-1)!.id)
}
