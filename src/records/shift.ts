/** Working hours, and when checking in counts for them. Times are hours and minutes, as in 09:00. */
export interface Shift {
  id?: string
  name: string
  /** codes of its days, joined by commas; 0 is Monday */
  weekSn: string
  onTime: string
  /** minutes that nobody minds */
  onLate: string | number
  onRangeBegin: string
  onRangeEnd: string
  offTime: string
  offLeave: string | number
  offRangeBegin: string
  offRangeEnd: string
  status: number
}

export const minutes = (time: string) => {
  const [hours, rest] = time.split(':').map(Number)
  return hours! * 60 + rest!
}

export const weekdays = ['星期一', '星期二', '星期三', '星期四', '星期五', '星期六', '星期天'] as const

/** Where people check in, and how many metres around it count. */
export interface AttendPlace {
  address: string
  name: string
  lng: number | ''
  lat: number | ''
  attendRange: string | number
}
export const needsPlace = '请重新选择考勤位置并点“使用当前位置”，否则无法判断考勤范围'

/** Somebody was at work, as the list shows it. */
export interface Attendance {
  id: string
  attendTime: string
  weekName: string
  attendTypeDesc: string
  resultTypeDesc: string
  /** why it does not count */
  reason?: string
  address: string
  ddEnterpriseName: string
  lat: number
  lng: number
}
