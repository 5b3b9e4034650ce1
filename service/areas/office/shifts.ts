import type dayjs from 'dayjs'
import { mobileApi } from '../../../src/api/mobileApi'
import { roleShiftApi } from '../../../src/api/roleShiftApi'
import {
  minuteOfDay,
  missingPlaceFault,
  weekdays,
  type Attendance,
  type AttendPlace,
  type Shift,
} from '../../../src/records/shift'
import { add, edit, inUse, declareKind, list, page, select, wholeSet } from '../../kernel/kind'
import { serve, serveTo } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import { refuse, type World } from '../../kernel/world'
import { may, teamOf } from '../../model/people'
import { setHolders } from './roles'

declareKind('Shift', {
  showAll: true, // those out of use can be changed, and used again
  check: ({ name, onTime, offTime }) => !(name && onTime && offTime) && '请填写班次名称和上下班时间',
})

const shiftsOf = (w: World, member: Doc) =>
  ((member.shiftIds ?? []) as string[]).flatMap((id) => (w.get('Shift', id) as Doc & Shift) ?? []).filter(inUse)

const anywhere: AttendPlace = { address: '', name: '', lng: '', lat: '', attendRange: 0 }
const attendancePlace = (w: World): AttendPlace => ({ ...anywhere, ...teamOf(w)?.attendPlace })

/** The distance of two places in metres, exact enough within a town. */
function distance(a: Coordinates, b: Coordinates) {
  const degree = 111_320
  return Math.hypot(a.lat - b.lat, (a.lng - b.lng) * Math.cos((a.lat * Math.PI) / 180)) * degree
}
type Coordinates = { lat: number; lng: number }

const minutesPerDay = 24 * 60

/**
 * The minutes since the beginning or end of work, negative before it; undefined when checking in doesn't count. The
 * time in which it counts may span midnight, and so may the shift.
 */
function minutesLate(shift: Shift, duty: 'on' | 'off', at: dayjs.Dayjs): number | undefined {
  const time = minuteOfDay(shift[`${duty}Time`])
  const from = minuteOfDay(shift[`${duty}RangeBegin`])
  const to = minuteOfDay(shift[`${duty}RangeEnd`])
  const now = at.hour() * 60 + at.minute()
  const spans = to <= from // from 00:00 to 00:00 is all day
  if (!(spans ? from <= now || now <= to : from <= now && now <= to)) return
  /** days until the beginning or end, which may be yesterday's or tomorrow's */
  const days = spans ? Number(now >= from) - Number(time >= from) : 0
  const endsNextDay = duty === 'off' && minuteOfDay(shift.offTime) <= minuteOfDay(shift.onTime)
  const begins = at.add(days - Number(endsNextDay), 'day')
  if (shift.weekSn.split(',').includes(String((begins.day() + 6) % 7))) return now - time - days * minutesPerDay
}

/** Whether the user came to work between one and 14 hours ago, so that they may be leaving now. */
const isAtWork = (w: World, at: dayjs.Dayjs) =>
  w
    .by('Attendance', 'memberId', w.member!.id)
    .filter(({ attendTypeDesc, resultTypeDesc }) => attendTypeDesc === '上班打卡' && resultTypeDesc !== '无效')
    .map(({ attendTime }) => at.diff(attendTime, 'minute'))
    .some((since) => since >= 60 && since <= 14 * 60)

/** Judges a check-in by place and time: whether it is for the beginning or the end of work, and on time. */
function judgeCheckIn(
  w: World,
  here: Coordinates,
  at: dayjs.Dayjs,
): Pick<Attendance, 'attendTypeDesc' | 'resultTypeDesc' | 'reason'> {
  const all = shiftsOf(w, w.member!)
  const nearest = (duty: 'on' | 'off') =>
    all
      .map((shift) => ({ shift, late: minutesLate(shift, duty, at) }))
      .filter(({ late }) => late !== undefined)
      .sort((a, b) => Math.abs(a.late!) - Math.abs(b.late!))[0]
  const [next, ends] = [nearest('on'), nearest('off')]
  const leaves = next && ends && Math.abs(ends.late!) <= Math.abs(next.late!) && isAtWork(w, at)
  const begins = leaves ? undefined : next
  const attendTypeDesc = begins || (!ends && at.hour() < 12) ? '上班打卡' : '下班打卡'

  const { lat, lng, attendRange } = attendancePlace(w)
  const away = lat && lng && Number(attendRange) ? Math.round(distance(here, { lat, lng })) : 0
  const reason =
    (away > Number(attendRange) && `距考勤位置${away}米，不在${attendRange}米的考勤范围内`) ||
    (all.length && !begins && !ends && '不在打卡时间范围内')
  if (reason) return { attendTypeDesc, resultTypeDesc: '无效', reason }
  const late = begins && begins.late! > Number(begins.shift.onLate)
  const early = !begins && ends && -ends.late! > Number(ends.shift.offLeave)
  return { attendTypeDesc, resultTypeDesc: late ? '迟到' : early ? '早退' : '正常' }
}

serve(roleShiftApi, {
  listAttendClass: list('Shift'),
  listOptionAttend: (query, w) =>
    page(select('Shift', { ...query, status: 1 }, w), query, ({ id, name }) => ({ id, name })),
  detailAttendClass: ({ reqId }, w) => ({
    shiftObj: w.need('Shift', reqId),
    shiftEmpList: w
      .all('EnterpriseEmp')
      .filter((member) => inUse(member) && member.shiftIds?.includes(String(reqId)))
      .map(({ id }) => ({ fkEmpId: id })),
  }),
  getDetailSelectAttend({ reqId }, w) {
    const { shiftIds = [], revision } = w.need('EnterpriseEmp', reqId)
    return { shiftIds, revision }
  },
  /** The place for checking in, whose address and name aren't those of the team. */
  detailEnterpriseInfo: (_, w) => attendancePlace(w),
})
serveTo((w) => may(w, '考勤班次'), roleShiftApi, {
  saveAttendClass: (shift, w) => void add('Shift')(shift, w),
  editAttendClass: (shift, w) => void edit('Shift')(shift, w),
  concatEmpAttendClass({ fkShiftId, fkEmpIdList }, w) {
    setHolders(w, 'shiftIds', w.need('Shift', fkShiftId).id, wholeSet(fkEmpIdList))
  },
  reSelectAttend({ id, shiftIds }, w) {
    w.put('EnterpriseEmp', id, { shiftIds: wholeSet(shiftIds) })
  },
})
serveTo((w) => may(w, '考勤位置'), roleShiftApi, {
  updateEnterpriseInfo({ address, name, lng, lat, attendRange }, w) {
    if (!address) refuse('请选择考勤位置')
    if (Number(attendRange) && !(lat && lng)) refuse(missingPlaceFault)
    w.root.put('Enterprise', w.team, { attendPlace: { address, name, lng, lat, attendRange } })
  },
})

serve(mobileApi, {
  listAttend: (query, w) => page(w.by('Attendance', 'memberId', w.member?.id).toReversed(), query),
  /** Checks in at the service's time, since a phone's clock can be changed. */
  addAttend({ lat, lng, address }, w) {
    if (!w.member) refuse('请先加入团队')
    const at = w.clock.time
    const here = { lat: Number(lat), lng: Number(lng) }
    if (!Number.isFinite(here.lat + here.lng)) refuse('定位不正确，请重试')
    return w.add('Attendance', {
      ...here,
      address,
      attendTime: w.now,
      weekName: weekdays[(at.day() + 6) % 7],
      ddEnterpriseName: teamOf(w)?.fullName,
      memberId: w.member?.id,
      ...judgeCheckIn(w, here, at),
    })
  },
})
