import dayjs from 'dayjs'
import { mobileApi } from '../../../src/api/mobileApi'
import { roleShiftApi } from '../../../src/api/roleShiftApi'
import { weekdays, type Attendance, type AttendPlace, type Shift } from '../../../src/records/shift'
import { add, edit, inUse, kind, list, page, select, wholeSet } from '../../kernel/kind'
import { serve, serveTo } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import { refuse, type World } from '../../kernel/world'
import { may, teamOf } from '../../model/people'
import { giveTo } from './roles'

kind('Shift', { check: ({ name, onTime, offTime }) => !(name && onTime && offTime) && '请填写班次名称和上下班时间' })

const shiftsOf = (w: World, member: Doc) =>
  ((member.shiftIds ?? []) as string[]).flatMap((id) => (w.get('Shift', id) as Doc & Shift) ?? []).filter(inUse)

const anywhere: AttendPlace = { address: '', name: '', lng: '', lat: '', attendRange: 0 }
const placeOf = (w: World): AttendPlace => ({ ...anywhere, ...teamOf(w)?.attendPlace })

/** Metres between two places of one town, where the earth is flat. */
function distance(a: Position, b: Position) {
  const degree = 111_320
  return Math.hypot(a.lat - b.lat, (a.lng - b.lng) * Math.cos((a.lat * Math.PI) / 180)) * degree
}
type Position = { lat: number; lng: number }

const minutes = (time: string) => {
  const [hours, rest] = time.split(':').map(Number)
  return hours! * 60 + rest!
}

/** What checking in there and then counts as: for the beginning or the end of work, and whether it was in time. */
function judge(w: World, here: Position, at: dayjs.Dayjs): Pick<Attendance, 'attendTypeDesc' | 'resultTypeDesc'> {
  const now = at.hour() * 60 + at.minute()
  const within = (from: string, to: string) => minutes(from) <= now && now <= minutes(to)
  const all = shiftsOf(w, w.member!)
  const today = all.filter(({ weekSn }) => weekSn.split(',').includes(String((at.day() + 6) % 7)))
  const begins = today.find((shift) => within(shift.onRangeBegin, shift.onRangeEnd))
  const ends = today.find((shift) => within(shift.offRangeBegin, shift.offRangeEnd))
  const attendTypeDesc = begins || (!ends && now < 12 * 60) ? '上班打卡' : '下班打卡'

  const { lat, lng, attendRange } = placeOf(w)
  const limited = lat && lng && Number(attendRange)
  const away = limited && distance(here, { lat, lng }) > limited
  if (away || (all.length && !begins && !ends)) return { attendTypeDesc, resultTypeDesc: '无效' }
  const late = begins && now > minutes(begins.onTime) + Number(begins.onLate)
  const early = !begins && ends && now < minutes(ends.offTime) - Number(ends.offLeave)
  return { attendTypeDesc, resultTypeDesc: late ? '迟到' : early ? '早退' : '正常' }
}

serve(roleShiftApi, {
  listAttendClass: list('Shift'),
  listOptionAttend: (query, w) => page(select('Shift', query, w), query, ({ id, name }) => ({ id, name })),
  detailAttendClass: ({ reqId }, w) => ({
    shiftObj: w.need('Shift', reqId),
    shiftEmpList: w
      .all('EnterpriseEmp')
      .filter((member) => inUse(member) && member.shiftIds?.includes(String(reqId)))
      .map(({ id }) => ({ fkEmpId: id })),
  }),
  getDetailSelectAttend: ({ reqId }, w) => ({ shiftIds: w.need('EnterpriseEmp', reqId).shiftIds ?? [] }),
  /** The place has an address and a name as the team itself has: they are kept apart. */
  detailEnterpriseInfo: (_, w) => placeOf(w),
})
serveTo((w) => may(w, '考勤班次'), roleShiftApi, {
  saveAttendClass: (shift, w) => void add('Shift')(shift, w),
  editAttendClass: (shift, w) => void edit('Shift')(shift, w),
  concatEmpAttendClass({ fkShiftId, fkEmpIdList }, w) {
    giveTo(w, 'shiftIds', w.need('Shift', fkShiftId).id, wholeSet(fkEmpIdList))
  },
  reSelectAttend({ id, shiftIds }, w) {
    w.put('EnterpriseEmp', id, { shiftIds: wholeSet(shiftIds) })
  },
})
serveTo((w) => may(w, '考勤位置'), roleShiftApi, {
  updateEnterpriseInfo({ address, name, lng, lat, attendRange }, w) {
    if (!address) refuse('请选择考勤位置')
    w.root.put('Enterprise', w.team, { attendPlace: { address, name, lng, lat, attendRange } })
  },
})

serve(mobileApi, {
  listAttend: (query, w) => page(w.by('Attendance', 'memberId', w.member?.id).toReversed(), query),
  addAttend({ lat, lng, address, attendTime }, w) {
    if (!w.member) refuse('请先加入团队')
    const at = dayjs(attendTime)
    const here = { lat: Number(lat), lng: Number(lng) }
    if (!at.isValid() || !Number.isFinite(here.lat + here.lng)) refuse('定位或时间不正确，请重试')
    w.add('Attendance', {
      ...here,
      address,
      attendTime: at.format('YYYY-MM-DD HH:mm:ss'),
      weekName: weekdays[(at.day() + 6) % 7],
      ddEnterpriseName: teamOf(w)?.fullName,
      memberId: w.member?.id,
      ...judge(w, here, at),
    })
  },
})
