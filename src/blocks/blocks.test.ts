/*
 * Tests the paged list and the submitting of forms against requests that the test answers itself.
 * `requests` records what is sent, and each test then answers or fails the requests in the order
 * it needs, looking at rows, dialogs and toasts in between. Time is simulated, so delays pass only
 * when a test advances them. The toast and the page stack are reset before each test, but dialogs,
 * loading tasks and forms being sent are shared, so a test has to finish what it begins.
 */
import { flushPromises } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { dialogs } from '@/shell/dialog'
import { surfaces } from '@/shell/feedback'
import { stack, type OpenPage } from '@/shell/stack'
import { reconnections, startReconnecting } from '@/utils/line'
import { usePagedList } from './usePagedList'
import { useSubmit } from './useSubmit'

beforeEach(() => {
  vi.useFakeTimers()
  surfaces.toast = undefined
  // Changes the array in place, since other modules hold the same one.
  stack.splice(0, Infinity, { info: {}, layers: new Set() as OpenPage['layers'] } as OpenPage) // what is sent belongs to a page
})
afterEach(() => vi.useRealTimers())

/** requests that the test answers */
function requests<T>() {
  // Answered requests stay in the array, so `open[1]` is the second request ever sent, whatever
  // has become of the first.
  const open: { query: any; answer(value: T): Promise<unknown>; fail(): Promise<unknown> }[] = []
  const send = (query?: unknown) =>
    new Promise<T>((resolve, reject) => {
      open.push({
        query,
        // Waits until the code behind the request has dealt with the answer, so a test can check
        // the result right after `await`.
        answer: async (value) => (resolve(value), flushPromises()),
        fail: async () => (reject('连接超时'), flushPromises()),
      })
    })
  return { open, send }
}
type Page = { data: number[]; recordCount?: number; recordAmount?: number; recordIncome?: number }

test('a list loads further pages, retries a failed one, and ends when all rows are there', async () => {
  const { open, send } = requests<Page>()
  const list = usePagedList<number>(send, { pageSize: 2, status: 0 })
  void list.reload()
  await open[0]!.answer({ data: [1, 2], recordCount: 3 })
  void list.more()
  // Comes while page 2 is still on its way and must not send it again: the next request,
  // `open[2]`, is the retry after the failure.
  void list.more()
  await open[1]!.fail()
  void list.more()
  await open[2]!.answer({ data: [3], recordCount: 3 })
  // All 3 of 3 rows are there, so this sends nothing, and the queries below remain pages 1, 2 and
  // 2.
  await list.more()
  expect(open.map(({ query }) => query)).toEqual([1, 2, 2].map((pageNo) => ({ pageNo, pageSize: 2, status: 0 })))
  expect([list.rows.value, list.noMore.value]).toEqual([[1, 2, 3], true])
})

test('a list keeps all its loaded pages when it is refreshed', async () => {
  const { open, send } = requests<Page>()
  const list = usePagedList<number>(send, { pageSize: 2 })
  void list.reload()
  await open[0]!.answer({ data: [1, 2], recordCount: 4 })
  void list.more()
  await open[1]!.answer({ data: [3, 4], recordCount: 4 })
  void list.refresh()
  await open[2]!.answer({ data: [1, 20], recordCount: 4 })
  // The first of two pages has been renewed, but the old rows stay until the second has arrived
  // too, so that no mixture is shown.
  expect(list.rows.value).toEqual([1, 2, 3, 4])
  await open[3]!.answer({ data: [3, 4], recordCount: 4 })
  expect(list.rows.value).toEqual([1, 20, 3, 4])
})

test('a list still loads the next page when its end was reached during a refresh, also after a retry', async () => {
  const { open, send } = requests<Page>()
  const list = usePagedList<number>(send, { pageSize: 2 })
  void list.reload()
  await open[0]!.answer({ data: [1, 2], recordCount: 5 })
  void list.update()
  // Asked for during the update, so it has to wait. It isn't forgotten when the update fails:
  // after `again` has repeated page 1, page 2 follows as `open[3]`.
  void list.more()
  await open[1]!.fail()
  void list.again()
  await open[2]!.answer({ data: [2, 3], recordCount: 4 })
  await open[3]!.answer({ data: [4, 5], recordCount: 4 })
  expect(list.rows.value).toEqual([2, 3, 4, 5])
})

test('no row is skipped or shown twice when others delete or add rows between pages', async () => {
  const all = ['5', '4', '3', '2', '1'].map((id) => ({ id }))
  // Reads `all` at the time of the call, like a service whose records change between pages. Page 2
  // is `slice(2, 4)`.
  const load = async ({ pageNo }: { pageNo: number }) => ({
    data: all.slice(2 * pageNo - 2, 2 * pageNo),
    recordCount: all.length,
  })
  const list = usePagedList<{ id: string }>(load, { pageSize: 2 })
  await list.reload()
  const begun = list.begun.value
  const ids = () => list.rows.value.map(({ id }) => id).join('')
  // Without '4', row '3' moves up to page 1 and page 2 holds '2' and '1'. Merely appending page 2
  // would skip '3'.
  all.splice(1, 1)
  await list.more()
  expect([ids(), list.total.value]).toEqual(['5321', 4])
  all.unshift({ id: '6' })
  await list.update()
  // The new row pushes the others down by one, so the next page alone would repeat a row that is
  // already shown.
  all.unshift({ id: '7' })
  await list.more()
  // `begun` is the same as after `reload`: neither `more` nor `update` counts as a new beginning
  // of the list.
  expect([ids(), list.begun.value]).toEqual(['765321', begun])
})

test('only the answer to the newest query counts', async () => {
  const { open, send } = requests<Page>()
  const list = usePagedList<number>(send)
  void list.reload({ name: '东' })
  void list.reload({ name: '东城' })
  await open[1]!.answer({ data: [2] })
  // The answer to the older query arrives last and must not replace the rows of the newer one.
  await open[0]!.answer({ data: [1] })
  expect(list.rows.value).toEqual([2])
})

test('rows stay through a failed refresh, and go when a new query takes long or fails', async () => {
  const { open, send } = requests<Page>()
  const list = usePagedList<number>(send, { name: '东城' })
  // The total is turned into text because `filter(Boolean)` would drop the number 0, while '0'
  // stays. Without a `recordCount` it is the number of rows.
  const seen = () => [...list.rows.value, `${list.total.value}`, list.failed.value && 'failed'].filter(Boolean)
  const sums = () => [list.amount.value, list.income.value]
  void list.reload()
  await open[0]!.answer({ data: [1, 2], recordAmount: 5, recordIncome: 3 })
  void list.refresh()
  await vi.advanceTimersByTimeAsync(1000)
  await open[1]!.fail()
  expect([seen(), sums()]).toEqual([
    [1, 2, '2', 'failed'],
    [5, 3],
  ])

  // Unlike a refresh, a new query may not leave the old rows for long: they are still there after
  // 300 ms, and gone with their sums after 600.
  void list.reload({ name: '西城' })
  await vi.advanceTimersByTimeAsync(300)
  expect(seen()).toEqual([1, 2, '2'])
  await vi.advanceTimersByTimeAsync(300)
  expect([seen(), sums()]).toEqual([['0'], [undefined, undefined]])
  await open[2]!.answer({ data: [3] })
  void list.reload({ name: '东城' })
  // Here no time passes: the failure itself removes the row of the former query.
  await open[3]!.fail()
  expect(seen()).toEqual(['0', 'failed'])
})

test('figures beside a list load with its first page, and changed rows stay on an update', async () => {
  const beside = vi.fn()
  const load = async ({ pageNo }: { pageNo: number }) => ({ data: [{ id: `${pageNo}`, sum: 1 }], recordCount: 2 })
  const list = usePagedList<{ id: string; sum: number }>(load, { pageSize: 1, status: 0 }, { beside })
  await list.reload()
  await list.more()
  await list.reload({ status: 1 })
  await list.more()
  await list.refresh()
  // Three of the five calls load the figures: both reloads and the refresh. The two calls of
  // `more` don't.
  expect(beside.mock.calls.map(([query]) => query.status)).toEqual([0, 1, 1])

  const begun = list.begun.value
  // `load` goes on giving a sum of 1, so the 5 survives only if the update keeps the changed row.
  list.change('1', { sum: 5 })
  await list.update()
  expect([list.rows.value.map(({ sum }) => sum), list.begun.value]).toEqual([[5, 1], begun])
})

test('a failed query is repeated as soon as the service can be reached', async () => {
  const { open, send } = requests<Page>()
  const list = usePagedList<number>(send)
  void list.reload({ name: '东城' })
  await open[0]!.fail()
  // The first attempt to reach the service fails as `fetch` does without a network, the second
  // succeeds. The query may be repeated only after that.
  const reached = vi.fn().mockRejectedValueOnce(new TypeError()).mockResolvedValue(new Response())
  vi.stubGlobal('fetch', reached)
  startReconnecting()
  await vi.advanceTimersByTimeAsync(70_000)
  expect([reached.mock.calls.length, open.map(({ query }) => query.name)]).toEqual([2, ['东城', '东城']])
  await open[1]!.answer({ data: [1] })
  // The query has been answered by now, so another reconnection must not send it a third time.
  reconnections.value++
  await flushPromises()
  expect([open.length, list.rows.value]).toEqual([2, [1]])
})

test('a form shows its first fault and sends nothing', async () => {
  const send = vi.fn()
  // `false` and an empty text mean that there is no fault, so the third entry is the first to be
  // shown.
  await useSubmit()({ check: [false, '', '请输入名称', '请输入电话'], send })
  expect([surfaces.toast?.text, send.mock.calls.length]).toEqual(['请输入名称', 0])
})

test('a form is sent once, however often its button is tapped', async () => {
  const { open, send } = requests<{ code: number; data: null }>()
  const submit = useSubmit()
  const tap = () => submit({ ask: '确认提交?', send })
  const first = tap()
  // The question is still open, so this tap must not put a second one on the screen.
  void tap()
  expect(dialogs).toHaveLength(1)
  dialogs[0]!.end(true)
  await flushPromises()
  void tap()
  await open[0]!.answer({ code: 200, data: null })
  void tap()
  // Even a separate `useSubmit` sends nothing at this moment, since the lock is shared and not
  // kept by each form.
  void useSubmit()({ send })
  expect([open.length, dialogs.length, surfaces.toast]).toEqual([1, 0, { text: '操作成功', success: true }])
  // The form stays locked for a moment after its success. Once this time has passed, `first` has
  // its answer and a new tap asks again.
  await vi.advanceTimersByTimeAsync(500)
  expect(await first).toEqual({ code: 200, data: null })

  const second = tap()
  dialogs[0]!.end(false)
  // A declined question gives undefined and sends nothing, so there is still the one request from
  // before.
  expect([await second, open.length]).toEqual([undefined, 1])
})

test('a question shows that it is loading, and is not asked once its page has closed', async () => {
  const { open, send } = requests<string>()
  const ask = () => send() as Promise<string>
  const submit = useSubmit()
  void submit({ ask, send: vi.fn() })
  expect(surfaces.tasks.map(({ text }) => text)).toEqual(['加载中'])
  await open[0]!.answer('确认提交?')
  expect([surfaces.tasks.length, dialogs.length]).toEqual([0, 1])
  dialogs[0]!.end(false)
  await flushPromises()

  void submit({ ask, send: vi.fn() })
  // Puts another page in place of the one that asked, as if that had been closed while its
  // question was loading.
  stack.splice(0, Infinity, { info: {}, layers: new Set() as OpenPage['layers'] } as OpenPage)
  await open[1]!.answer('确认提交?')
  expect(dialogs).toHaveLength(0)
})

test('the text typed into a confirmation is sent, and the answer decides which message is shown', async () => {
  const send = vi.fn(async (note: string) => ({ code: 200, data: null, msg: `${note}，已终止` }))
  void useSubmit()({ ask: { title: '终止', editable: true }, send, toast: ({ msg }) => msg })
  // The text has to be there before the dialog ends, since `send` receives it as its argument.
  dialogs[0]!.text = '提前还清'
  dialogs[0]!.end(true)
  await flushPromises()
  expect(surfaces.toast?.text).toBe('提前还清，已终止')
})

test('a form whose request failed can be sent again', async () => {
  const { open, send } = requests<{ code: number; data: null }>()
  const submit = useSubmit()
  const first = submit({ send })
  await open[0]!.fail()
  // A failure gives undefined instead of throwing, and removes the loading sign. The form is free
  // again at once, without the wait that follows a success.
  expect([await first, surfaces.tasks.length]).toEqual([undefined, 0])
  void submit({ send })
  expect(open).toHaveLength(2)
  await open[1]!.fail() // tests share the list of forms that are being sent
})
