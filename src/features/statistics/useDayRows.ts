import { computed, watch } from 'vue'
import { useListPage } from '@/blocks/useListPage'
import { usePage } from '@/shell/page'
import { getNowDate } from '@/utils/common'

interface Shown {
  month: string
  company: { fkCompanyId: string | null; fkCompanyName: string }
}
type Query = Record<string, unknown>

/**
 * The rows of one day in a calendar, loaded beside the month's figures. `day` is the query key of the day. A month
 * opens at today or at its first day.
 */
export function useDayRows<Row>(
  load: Parameters<typeof useListPage<Row, Query>>[0],
  day: 'staticParam' | 'staticDateStr',
  shown: () => Shown,
  figures: { reload: (query: Query) => Promise<unknown> },
) {
  const opened = () => (shown().month === getNowDate(2) ? getNowDate() : `${shown().month}-01`)
  usePage().on('pullDown', () => (rows.query[day] = opened()))
  const rows = useListPage<Row, Query>(
    load,
    { pageSize: 40, staticType: 90, [day]: opened(), ...shown().company },
    {
      beside() {
        const { month, company } = shown()
        return figures.reload({ pageNo: 1, pageSize: 40, staticType: 12, staticParam: month, ...company })
      },
    },
  )
  watch(shown, ({ month, company }, before) =>
    rows.reload({ ...company, ...(month !== before.month && { [day]: opened() }) }),
  )
  return {
    rows,
    chosen: computed(() => String(rows.query[day])),
    choose: (date: string) => rows.reload({ [day]: date }),
  }
}
