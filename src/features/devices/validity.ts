import dayjs from 'dayjs'
import { dateSetMonth, getNowDate, getNowFormatTime } from '@/utils/common'

const day = (date: string) => date.slice(-2)

/** The preset validity of a new key, card or code: one year. If it begins on 29 February, it ends in March. */
export function newValidity() {
  const today = getNowDate()
  const end = dateSetMonth(today, day(dateSetMonth(today, 12)) === day(today) ? 12 : 13)
  return [getNowFormatTime(), dayjs(`${end}T00:00:00Z`).format('YYYY-MM-DD HH:mm:ss')] as const
}
