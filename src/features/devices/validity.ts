import dayjs from 'dayjs'
import { dateSetMonth, getNowDate, getNowFormatTime } from '@/utils/common'

const day = (date: string) => date.slice(-2)

/**
 * From when until when a new key, card or code is good, unless the user chooses other times: a year. What begins on the
 * 29th of February keeps its day, and so ends in March.
 */
export function newValidity() {
  const today = getNowDate()
  const end = dateSetMonth(today, day(dateSetMonth(today, 12)) === day(today) ? 12 : 13)
  return [getNowFormatTime(), dayjs(`${end}T00:00:00Z`).format('YYYY-MM-DD HH:mm:ss')] as const
}
