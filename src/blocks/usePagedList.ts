import { computed, reactive, ref, shallowRef, watch, type Ref } from 'vue'
import type { Answer } from '@/api/endpoints'
import { runAll } from '@/shell/stack'
import { useNewestQuery } from './useNewestQuery'

/** Loads a page of rows. Endpoint functions fit; unusual answers need a function that converts them. */
export type Load<Row> = (
  query: any,
) => Promise<{ data?: Row[] | null; total?: number } & Pick<Answer, 'recordCount' | 'recordAmount' | 'recordIncome'>>

/** When to show the end marker below the rows: once all are loaded, always, or never. */
type End = 'auto' | 'always' | 'never'

interface Settings<Query> {
  end?: End
  /** Loads figures with the same filters, together with the first page. */
  beside?: (query: Query) => unknown
}

export interface PagedList<Row, Query extends object = Record<string, any>> {
  rows: Ref<Row[]>
  total: Ref<number>
  /** total of all rows, including further pages, if the service sends it */
  amount: Ref<number | undefined>
  /** the part of `amount` that is income, if there are expenses, too */
  income: Ref<number | undefined>
  /** grows when the rows are replaced, but not for a further page, an update or a changed row */
  begun: Ref<number>
  /** all rows are loaded, and the end marker is shown */
  noMore: Ref<boolean>
  /** the first page has been answered, or has failed */
  loaded: Ref<boolean>
  busy: Ref<boolean>
  /** the newest request failed, so empty rows don't mean that there are none */
  failed: Ref<boolean>
  answered: Ref<boolean>
  /** the rows belong to an older query than the newest */
  outdated: Ref<boolean>
  /** number of the page that is loading, or 0 */
  fetching: Ref<number>
  query: Query
  reload(patch?: Partial<Query>): Promise<void>
  /** Reloads all shown pages, so that the user keeps their place. */
  refresh(): Promise<void>
  /** Like `refresh`, but also keeps what is ticked and typed, except in rows that are `done`. */
  update(done?: readonly unknown[]): Promise<void>
  /** Repeats the failed request. */
  again(): unknown
  more(): Promise<void>
  /** Loads all rows; undefined if none is missing. */
  rest(): Promise<void> | undefined
  /** Changes fields of a shown row to what the user has typed. */
  change(id: unknown, fields: Partial<Row>): void
}

/** The parts of a list that `PagedList` shows. The rows may have been filtered or grouped. */
export type ShownList<Row> = Omit<PagedList<Row>, 'change' | 'query' | 'reload'>

/** A list that is loaded page by page. */
export function usePagedList<Row, Query extends object = Record<string, any>>(
  load: Load<Row>,
  query = {} as Query,
  settings: End | Settings<Query> = {},
): PagedList<Row, Query> {
  const { end = 'auto', beside } = typeof settings === 'string' ? { end: settings } : settings
  const asked = reactive({ pageNo: 1, pageSize: 30, ...query })
  const rows = shallowRef<Row[]>([])
  const total = ref(0)
  const amount = ref<number>()
  const income = ref<number>()
  const begun = ref(0)
  const loaded = ref(false)
  const fetching = ref(0)
  const finished = ref(false)
  /** the number of rows, if the service sends it */
  let counted: unknown
  /**
   * The next page to load. It is kept here, as the bottom is reported only once, maybe while another request is
   * running.
   */
  let next = 0

  const changes = new Map<string, Partial<Row>>()
  const changed = (row: Row): Row => ({ ...row, ...changes.get(String(idOf(row))) })

  function begin(first: Row[], count = 0) {
    changes.clear()
    rows.value = first
    total.value = count
    begun.value++
  }
  const { ask, ...asking } = useNewestQuery(() => {
    amount.value = income.value = undefined
    if (rows.value.length) begin([])
  })

  const { busy } = asking

  async function fetchPages(first: number, last = first, begins = false) {
    fetching.value = first
    const numbers = Array.from({ length: last - first + 1 }, (_, index) => first + index)
    const question = { ...asked, pageNo: 0 }
    try {
      await ask(
        question,
        () => Promise.all(numbers.map((pageNo) => load({ ...question, pageNo }))),
        (answers) => {
          const pages = answers.map((answer) => (Array.isArray(answer?.data) ? answer.data : []))
          const all = pages.reduce(append, first === 1 ? [] : rows.value)
          const answer = answers.at(-1)
          counted = answer?.recordCount || answer?.total
          const count = Number(counted || all.length)
          amount.value = answer?.recordAmount
          income.value = answer?.recordIncome
          if (begins) begin(all, count)
          else [rows.value, total.value] = [changes.size ? all.map(changed) : all, count]
          asked.pageNo = last
          // all loaded pages count, since a list of several pages has an end too;
          // a full last page cannot be told from one in the middle: the next one then comes back empty
          finished.value = last * asked.pageSize > count
        },
      )
    } catch (error) {
      if (typeof error !== 'string') throw error // a text has been shown to the user
    }
    if (!busy.value) loaded.value = true
  }
  const fetchAnew = (pages: number, begins: boolean) =>
    Promise.all([fetchPages(1, pages, begins), beside && runAll([beside], { ...asked, pageNo: 1 })]).then(() => {})
  async function more() {
    if (finished.value || !rows.value.length) return
    next = asked.pageNo + 1
    if (busy.value) return
    const before = counted
    await fetchPages(next)
    // if others have added or removed rows, this page may have skipped some, so all are reloaded
    if (counted !== before) await fetchAnew(asked.pageNo, false)
  }
  watch(asking.answered, (answered) => answered && next > asked.pageNo && void more())

  return {
    ...asking,
    rows,
    total,
    amount,
    income,
    begun,
    loaded,
    fetching: computed(() => (busy.value ? fetching.value : 0)),
    query: asked as unknown as Query,
    noMore: computed(() => rows.value.length > 0 && (end === 'always' || (end === 'auto' && finished.value))),
    reload(patch) {
      Object.assign(asked, patch)
      next = 0
      return fetchAnew(1, true)
    },
    refresh: () => fetchAnew(rows.value.length ? asked.pageNo : 1, true),
    update(done = []) {
      for (const id of done) changes.delete(String(id))
      return fetchAnew(rows.value.length ? asked.pageNo : 1, false)
    },
    more,
    rest() {
      const pages = Math.ceil(total.value / asked.pageSize)
      return pages > asked.pageNo ? fetchAnew(pages, false) : undefined
    },
    change(id, fields) {
      changes.set(String(id), { ...changes.get(String(id)), ...fields })
      rows.value = rows.value.map((row) => (String(idOf(row)) === String(id) ? changed(row) : row))
    },
  }
}

const idOf = (row: unknown) => (row as { id?: unknown }).id

/** Adds a page without rows that are there already: new rows may have moved some of them to this page. */
function append<Row>(rows: Row[], page: Row[]) {
  const known = new Set(rows.map(idOf))
  return [...rows, ...page.filter((row) => !idOf(row) || !known.has(idOf(row)))]
}
