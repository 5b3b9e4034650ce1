import dayjs from 'dayjs'
import { dateSetMonth, getNowDate, getNowFormatTime } from '@/utils/common'

/** From when until when a new key, card or code is good, unless the user chooses other times: a year. */
export const newValidity = () =>
  [getNowFormatTime(), dayjs(`${dateSetMonth(getNowDate(), 12)}T00:00:00Z`).format('YYYY-MM-DD HH:mm:ss')] as const
