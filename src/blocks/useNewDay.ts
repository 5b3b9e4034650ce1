import { usePage } from '@/shell/page'
import { getNowDate } from '@/utils/common'

/**
 * Reloads what depends on the day, such as 本月, when the page is shown on another day than before. Phones keep the app
 * in memory for days. Time alone doesn't reload, since rows would change while somebody works on them.
 */
export function useNewDay(reload: () => unknown) {
  let day = getNowDate()
  usePage().on('show', () => {
    const before = day
    day = getNowDate()
    return day === before ? undefined : reload()
  })
}
