/*
 * Sets up the place and the shifts for checking in, then lets the signed-in user check in on the
 * workdays among the last twelve days. The place and the shift must be there first, because a
 * check-in is judged against them when it is added. The sample's time moves with every check-in
 * and is set back to today at the end.
 */
import dayjs from 'dayjs'
import { mobileApi } from '../../../src/api/mobileApi'
import { roleShiftApi } from '../../../src/api/roleShiftApi'
import type { AttendPlace, Shift } from '../../../src/records/shift'
import type { Sample } from '../../kernel/sample'

const office: AttendPlace = {
  name: '东城国际广场',
  address: '上海市浦东新区世纪大道1500号东城国际广场3幢',
  lng: 121.5268,
  lat: 31.2297,
  attendRange: 300,
}

/**
 * Weekdays count from 0 for Monday, so 0 to 4 is Monday to Friday.
 */
const standard: Shift = {
  name: '行政班',
  weekSn: '0,1,2,3,4',
  onTime: '09:00',
  onLate: 5,
  onRangeBegin: '07:30',
  onRangeEnd: '11:00',
  offTime: '18:00',
  offLeave: 0,
  offRangeBegin: '16:00',
  offRangeEnd: '22:00',
  status: 1,
}
const early = { ...standard, name: '客服早班', weekSn: '0,1,2,3,4,5,6', onTime: '07:30', onRangeBegin: '06:30' }
const former = { ...standard, name: '夏季作息（6月至9月）', onTime: '08:30', offTime: '17:30', status: 0 }

/** in time, late, too early, and outside of all hours */
const checkInTimes = [
  ['08:52:10', '18:06:31'],
  ['09:21:45', '18:30:02'],
  ['08:58:03', '16:40:19'],
  ['08:47:26', '22:48:57'],
]

/** Shifts, and the user's attendance in the last days. */
export function fillAttendance(sample: Sample) {
  const { world, today } = sample
  sample.call(roleShiftApi.updateEnterpriseInfo, office)
  for (const shift of [former, early, standard]) sample.call(roleShiftApi.saveAttendClass, shift)
  // saveAttendClass returns nothing, so the shift's id is found by name.
  const shift = world.by('Shift', 'name', standard.name)[0]!
  const fkEmpIdList = [world.member!.id, sample.id('staff.leasing'), sample.id('staff.finance')]
  sample.call(roleShiftApi.concatEmpAttendClass, { fkShiftId: shift.id, fkShiftName: shift.name, fkEmpIdList })

  for (let back = 12; back > 0; back--) {
    const day = dayjs(today).subtract(back, 'day')
    // Sunday is 0 and Saturday 6, and both give 0 here.
    if (day.day() % 6 === 0) continue
    // 12 % 4 is 0, so the oldest day takes the first pair, and the next day, 11 % 4, the last.
    for (const time of checkInTimes[back % checkInTimes.length]!) {
      sample.at(`${day.format('YYYY-MM-DD')} ${time}`)
      sample.call(mobileApi.addAttend, office)
    }
  }
  sample.at(today)
}
