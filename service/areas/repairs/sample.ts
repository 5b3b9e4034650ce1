/*
 * Fills the sample world with repairs, renovations and follow-ups, mostly by calling the same
 * handlers as the app, so their checks and derived fields apply here too. Before the calls the
 * sample's date is set back, which spreads the entries over the past months, and at the end it
 * returns to today. The content depends on loop indexes and not on chance, so the same rooms and
 * date give the same entries.
 */
import dayjs from 'dayjs'
import { appApi } from '../../../src/api/appApi'
import { leaseApi } from '../../../src/api/leaseApi'
import { roomStates } from '../../../src/records/room'
import type { Sample } from '../../kernel/sample'
import { shortName } from '../../model/rooms'

/**
 * `fill` picks from rooms that are let. Without any, `room` would compute an index modulo 0, get
 * undefined, and fail on reading its id.
 */
export const after = ['rooms', 'contracts']

const faults = [
  '空调不制冷，外机有异响',
  '卫生间水龙头漏水',
  '大门门锁没电，密码打不开',
  '办公区一路照明跳闸，推上去又跳',
  '窗户关不严，下雨天往里渗水',
  '厨房下水道堵塞',
  '热水器点不着火，显示故障代码 E1，已经两天没有热水，麻烦尽快安排师傅上门',
  '墙面有一处空鼓脱落',
]
const people = ['唐糖', '贺小川', '方静怡', '顾一帆']
const repairers = ['葛师傅', '罗师傅', '汤师傅']
const categories = ['水电', '空调', '门锁', '墙面', '家具', '管道疏通']
const picture = 'upload/room/office.svg'

/** Faults in every state, what the staff have repaired, and rooms that were renovated. */
export function fill(sample: Sample) {
  const { today, world } = sample
  const at = (days: number) => sample.at(dayjs(today).subtract(days, 'day').format('YYYY-MM-DD'))
  // Unlike `at`, this just formats a text and leaves the sample's date alone.
  const time = (days: number, hour: string) => `${dayjs(today).subtract(days, 'day').format('YYYY-MM-DD')} ${hour}`
  const rooms = world.by('RentHousing', 'agreementStatus', roomStates.let).filter(({ type }) => type === 2)
  // Steps of seven scatter the picks, and the modulo wraps them: with 50 rooms, indexes 0, 1 and 8
  // give positions 0, 7 and 6.
  const room = (index: number) => rooms[(index * 7) % rooms.length]!

  // The categories must be older than the first entered repair, which is 80 days back.
  at(90)
  const kinds = categories.map((name) => sample.call(appApi.addRentWarrantyCategory, { name }))

  // Reports run from 45 days ago to today. Indexes 0 to 7 end up done, 8 to 10 stay assigned and
  // 11 to 15 stay raised.
  for (let index = 0; index < 16; index++) {
    const days = 45 - index * 3
    at(days)
    const name = people[index % people.length]
    // Indexes 0, 5, 10 and 15 spread a 0, which adds no contact, so the fallback to the reporter
    // is shown as well.
    const { id } = sample.call(appApi.addRepair, {
      fkHousingId: room(index).id,
      ...(index % 5 && { name, phone: `1370000${1200 + index}` }),
      faultDescription: faults[index % faults.length],
      faultDescriptionUrl: index % 3 ? '' : picture,
    })
    if (index > 10) continue
    const miName = repairers[index % repairers.length]
    sample.call(appApi.updateRentRepairReportToMai, {
      reqId: id,
      miName,
      miPhone: `13800002${100 + index}`,
      miTime: time(days - 1, '10:00'),
    })
    if (index > 7) continue
    // Moves on to the day of the appointment, so that the repair is finished then and not on the
    // day it was reported.
    at(days - 1)
    const fixDetail = index % 2 ? '' : picture
    sample.call(appApi.updateRentRepairReportTozero, { reqId: id, money: String(60 + index * 35), fixDetail })
  }

  for (let index = 0; index < 12; index++) {
    const days = 80 - index * 6
    at(days)
    // Even indexes take one category, odd ones two. Index 9 is the furthest: it slices from 4 to
    // 6, just the end of the six categories, and its amounts are 215 and 235.5.
    const lines = kinds.slice(index % 5, (index % 5) + 1 + (index % 2))
    sample.call(appApi.addRentRepairReport, {
      status: 1,
      fkHousingId: room(index + 20).id,
      rentWarrantyCategoryList: lines.map((kind, line) => ({ ...kind, money: String(80 + index * 15 + line * 20.5) })),
      faultDescription: faults[(index + 3) % faults.length],
      faultDescriptionUrl: picture,
      maintenancePeople: repairers[index % repairers.length],
      maintenanceTime: time(days, '14:30:00'),
    })
  }

  // Six renovations, 200 to 75 days ago. The last has no budget amount, and those with odd indexes
  // have no acceptance yet.
  for (let index = 0; index < 6; index++) {
    at(200 - index * 25)
    sample.call(appApi.addRentHousingRenovation, {
      status: 1,
      fkHousingId: room(index + 40).id,
      fkCompanyId: room(index + 40).fkCompanyId,
      decorationPlan: 'upload/room/living.svg,upload/room/bedroom.svg',
      decorationBudget: '',
      decorationBudgetMoney: index === 5 ? '' : String(18000 + index * 6500),
      checkAndAccept: index % 2 ? '' : 'upload/room/living.svg',
      checkAndAcceptNotes: index % 2 ? '' : '墙面、地板验收合格，踢脚线一处补漆',
    })
  }

  for (let index = 0; index < 8; index++) {
    at(24 - index * 3)
    const { id } = sample.call(leaseApi.addFollow, {
      houseNames: shortName(world, room(index + 60)),
      followStyle: (index % 5) + 1,
      content: ['空调滤网需要清洗', '请安排一次深度保洁', '订桶装水 5 桶', '电梯等候时间太长', '借用会议室投影仪'][
        index % 5
      ],
      picPaths: index % 4 ? '' : picture,
      videoPaths: '',
      followTime: time(24 - index * 3, '09:20:00'),
      ...(index % 2 && { objPersonName: people[index % people.length] }),
    })
    // Written straight to the world instead of through a handler. Index 2 gets 4, the other four
    // get 3, and the last three keep the state they were created with.
    if (index < 5) world.put('RentFollow', id, { status: index % 3 === 2 ? 4 : 3 })
  }
  // Whatever is filled in after this would otherwise be dated three days ago.
  sample.at(today)
}
