import { computed, reactive, ref, shallowRef, type Ref } from 'vue'

/** Endpoint functions fit as they are; for odd answers a page gives a function of its own. */
export type Load<Row> = (query: any) => Promise<{ data?: Row[] | null; recordCount?: number }>

export interface PagedList<Row, Query extends object = Record<string, any>> {
  rows: Ref<Row[]>
  total: Ref<number>
  /** all rows are there and the end marker may say so */
  noMore: Ref<boolean>
  /** the first page has been answered, or has failed */
  loaded: Ref<boolean>
  /** the newest question came to nothing: no rows do not mean that there are none */
  failed: Ref<boolean>
  /** the page on its way, 0 for none */
  fetching: Ref<number>
  query: Query
  reload(patch?: Partial<Query>): Promise<void>
  /** Fetches all that is shown anew, so that the user keeps their place. */
  refresh(): Promise<void>
  more(): Promise<void>
}

/**
 * A list that is fetched page by page. `end` says when the marker "no more" stands under the rows:
 * as soon as everything is there, under any rows, or not at all.
 */
export function usePagedList<Row, Query extends object = Record<string, any>>(
  load: Load<Row>,
  query = {} as Query,
  end: 'auto' | 'always' | 'never' = 'auto',
): PagedList<Row, Query> {
  const asked = reactive({ pageNo: 1, pageSize: 30, ...query })
  const rows = shallowRef<Row[]>([])
  const total = ref(0)
  const loaded = ref(false)
  const failed = ref(false)
  const fetching = ref(0)
  const finished = ref(false)
  let newest = 0

  async function fetchPages(first: number, last = first) {
    const turn = ++newest
    fetching.value = first
    try {
      const numbers = Array.from({ length: last - first + 1 }, (_, index) => first + index)
      const answers = await Promise.all(numbers.map((pageNo) => load({ ...asked, pageNo })))
      if (turn !== newest) return
      failed.value = false
      const pages = answers.map((answer) => (Array.isArray(answer?.data) ? answer.data : []))
      rows.value = pages.reduce(append, first === 1 ? [] : rows.value)
      total.value = Number(answers.at(-1)?.recordCount || rows.value.length)
      asked.pageNo = last
      // a full last page cannot be told from one in the middle: the next one then comes back empty
      finished.value = last * asked.pageSize > total.value
    } catch (error) {
      if (turn === newest) failed.value = true
      if (typeof error !== 'string') throw error // a text has been shown to the user
    } finally {
      if (turn === newest) {
        fetching.value = 0
        loaded.value = true
      }
    }
  }

  return {
    rows,
    total,
    loaded,
    failed,
    fetching,
    query: asked as unknown as Query,
    noMore: computed(() => rows.value.length > 0 && (end === 'always' || (end === 'auto' && finished.value))),
    reload(patch) {
      // until it is answered no page of the new question is there, whatever rows still stand
      if (patch) Object.assign(asked, patch, { pageNo: 0 })
      return fetchPages(1)
    },
    refresh: () => fetchPages(1, asked.pageNo || 1),
    async more() {
      const rest = !finished.value || !asked.pageNo
      if (rest && !fetching.value && rows.value.length) await fetchPages(asked.pageNo + 1)
    },
  }
}

/** A row that was added meanwhile pushes the others on: a page may begin with what the one before ended with. */
function append<Row>(rows: Row[], page: Row[]) {
  const idOf = (row: Row) => (row as { id?: string }).id
  const known = new Set(rows.map(idOf))
  return [...rows, ...page.filter((row) => !idOf(row) || !known.has(idOf(row)))]
}
