import dayjs, { type ConfigType } from 'dayjs'

const units = ['年', '月', '日', '时', '分']

/** year, month, day, hour, minute */
export function dateParts(time: ConfigType) {
  const moment = dayjs(time)
  return [moment.year(), moment.month() + 1, moment.date(), moment.hour(), moment.minute()]
}

/**
 * The options of each column, and its position: the chosen value, or the nearest that the month and the limits allow. A
 * limit holds in a column only if all columns before it stand on that limit.
 */
export function dateColumns(chosen: number[], earliest: number, latest: number) {
  const from = dateParts(earliest)
  const to = dateParts(latest)
  const stands: number[] = []
  return chosen.map((value, column) => {
    const on = (limit: number[]) => stands.every((before, index) => before === limit[index])
    const first = on(from) ? from[column]! : [0, 1, 1, 0, 0][column]!
    const days = () => new Date(stands[0]!, stands[1]!, 0).getDate()
    const last = on(to) ? to[column]! : [0, 12, column === 2 ? days() : 0, 23, 59][column]!
    const stand = Math.max(first, Math.min(value, last))
    stands.push(stand)
    return {
      value: twoDigits(stand),
      options: Array.from({ length: last - first + 1 }, (_, index) => {
        const value = twoDigits(first + index)
        return { value, text: value + units[column] }
      }),
    }
  })
}

const twoDigits = (value: number) => String(value).padStart(2, '0')
