import { flushPromises } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { dialogs } from '@/shell/dialog'
import { surfaces } from '@/shell/feedback'
import { usePagedList } from './usePagedList'
import { useSubmit } from './useSubmit'

beforeEach(() => {
  vi.useFakeTimers()
  surfaces.toast = undefined
})
afterEach(() => vi.useRealTimers())

/** answers that come when the test says so */
function requests<T>() {
  const open: { query: any; answer(value: T): Promise<unknown>; fail(): Promise<unknown> }[] = []
  const send = (query?: unknown) =>
    new Promise<T>((resolve, reject) => {
      open.push({
        query,
        answer: async (value) => (resolve(value), flushPromises()),
        fail: async () => (reject('连接超时'), flushPromises()),
      })
    })
  return { open, send }
}
type Page = { data: number[]; recordCount?: number }

test('a list goes on at the bottom, asks again for a page that failed, and ends when all is there', async () => {
  const { open, send } = requests<Page>()
  const list = usePagedList<number>(send, { pageSize: 2, status: 0 })
  void list.reload()
  await open[0]!.answer({ data: [1, 2], recordCount: 3 })
  void list.more()
  void list.more()
  await open[1]!.fail()
  void list.more()
  await open[2]!.answer({ data: [3], recordCount: 3 })
  await list.more()
  expect(open.map(({ query }) => query)).toEqual([1, 2, 2].map((pageNo) => ({ pageNo, pageSize: 2, status: 0 })))
  expect([list.rows.value, list.noMore.value]).toEqual([[1, 2, 3], true])
})

test('a list that is refreshed stays as long as it was', async () => {
  const { open, send } = requests<Page>()
  const list = usePagedList<number>(send, { pageSize: 2 })
  void list.reload()
  await open[0]!.answer({ data: [1, 2], recordCount: 4 })
  void list.more()
  await open[1]!.answer({ data: [3, 4], recordCount: 4 })
  void list.refresh()
  await open[2]!.answer({ data: [1, 20], recordCount: 4 })
  expect(list.rows.value).toEqual([1, 2, 3, 4])
  await open[3]!.answer({ data: [3, 4], recordCount: 4 })
  expect(list.rows.value).toEqual([1, 20, 3, 4])
})

test('a row that moved on to the next page meanwhile is shown once', async () => {
  const { open, send } = requests<{ data: { id: string }[]; recordCount: number }>()
  const list = usePagedList<{ id: string }>(send, { pageSize: 2 })
  void list.reload()
  await open[0]!.answer({ data: [{ id: '4' }, { id: '3' }], recordCount: 4 })
  void list.more()
  await open[1]!.answer({ data: [{ id: '3' }, { id: '2' }], recordCount: 5 })
  expect(list.rows.value.map(({ id }) => id)).toEqual(['4', '3', '2'])
})

test('only the answer to the newest question counts', async () => {
  const { open, send } = requests<Page>()
  const list = usePagedList<number>(send)
  void list.reload({ name: '东' })
  void list.reload({ name: '东城' })
  await open[1]!.answer({ data: [2] })
  await open[0]!.answer({ data: [1] })
  expect(list.rows.value).toEqual([2])
})

test('a list that fails keeps its rows, and mixes them with none that answer another question', async () => {
  const { open, send } = requests<Page>()
  const list = usePagedList<number>(send)
  void list.reload()
  await open[0]!.answer({ data: [1] })
  void list.reload({ name: '东城' })
  await open[1]!.fail()
  expect([list.rows.value, list.fetching.value]).toEqual([[1], 0])
  void list.more()
  await open[2]!.answer({ data: [2] })
  expect([open[2]!.query.pageNo, list.rows.value]).toEqual([1, [2]])
})

test('a form says the first thing that is wrong and sends nothing', async () => {
  const send = vi.fn()
  await useSubmit()({ check: [false, '', '请输入名称', '请输入电话'], send })
  expect([surfaces.toast?.text, send.mock.calls.length]).toEqual(['请输入名称', 0])
})

test('a form is sent once, however often the button is tapped, until its pause is over', async () => {
  const { open, send } = requests<{ code: number; data: null }>()
  const submit = useSubmit()
  const tap = () => submit({ ask: '确认提交?', send })
  const first = tap()
  void tap()
  expect(dialogs).toHaveLength(1)
  dialogs[0]!.end(true)
  await flushPromises()
  void tap()
  await open[0]!.answer({ code: 200, data: null })
  void tap()
  expect([open.length, dialogs.length, surfaces.toast]).toEqual([1, 0, { text: '操作成功', success: true }])
  await vi.advanceTimersByTimeAsync(500)
  expect(await first).toEqual({ code: 200, data: null })

  const second = tap()
  dialogs[0]!.end(false)
  expect([await second, open.length]).toEqual([undefined, 1])
})

test('a form whose request failed can be sent again', async () => {
  const { open, send } = requests<{ code: number; data: null }>()
  const submit = useSubmit()
  const first = submit({ send })
  await open[0]!.fail()
  expect([await first, surfaces.tasks.length]).toEqual([undefined, 0])
  void submit({ send })
  expect(open).toHaveLength(2)
})
