/** A shift: its working hours and the times in which checking in counts. Times have the format 09:00. */
export interface Shift {
  id?: string
  name: string
  /** codes of its days, joined by commas; 0 is Monday */
  weekSn: string
  onTime: string
  /** tolerated minutes of delay */
  onLate: string | number
  onRangeBegin: string
  onRangeEnd: string
  offTime: string
  offLeave: string | number
  offRangeBegin: string
  offRangeEnd: string
  status: number
}

export const minuteOfDay = (time: string) => {
  const [hours, rest] = time.split(':').map(Number)
  return hours! * 60 + rest!
}

export const weekdays = ['星期一', '星期二', '星期三', '星期四', '星期五', '星期六', '星期天'] as const

/** The place for checking in, with its radius in metres. */
export interface AttendPlace {
  address: string
  name: string
  lng: number | ''
  lat: number | ''
  attendRange: string | number
}
export const missingPlaceFault = '请重新选择考勤位置并点“使用当前位置”，否则无法判断考勤范围'

/** A check-in or check-out in the list. */
export interface Attendance {
  id: string
  attendTime: string
  weekName: string
  attendTypeDesc: string
  resultTypeDesc: string
  /** the reason if it doesn't count */
  reason?: string
  address: string
  ddEnterpriseName: string
  lat: number
  lng: number
}
