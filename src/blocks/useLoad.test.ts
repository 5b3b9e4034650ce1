/*
 * Drives `useLoad` without a page or server: each test settles the request promises by hand, so it
 * decides which answer comes first and how late. One covers the order of answers, the other how
 * long renewed data stays visible.
 */
import { expect, test, vi } from 'vitest'
import { useLoad } from './useLoad'

test('a section shows the newest answer, also after a failure, and ignores late ones once cleared', async () => {
  const asked: { resolve(answer: { code: number; data: number[] }): void; reject(reason: string): void }[] = []
  const section = useLoad<number[]>(() => new Promise((resolve, reject) => asked.push({ resolve, reject })), [])
  const answer = (index: number, ...data: number[]) => asked[index]!.resolve({ code: 200, data })

  const slow = section.reload()
  const quick = section.reload()
  answer(1, 2)
  // The newer request alone ends `busy`, although the older one is still pending.
  expect([await quick, section.busy.value]).toEqual([[2], false])
  answer(0, 1)
  expect([await slow, section.data.value]).toEqual([undefined, [2]])

  const failing = section.reload()
  asked[2]!.reject('连接超时')
  // Both reloads ask the same question, so the failure leaves [2] in place.
  expect([await failing, section.data.value, section.empty.value]).toEqual([undefined, [2], false])

  const late = section.reload()
  section.clear()
  answer(3, 3)
  // `clear` also resets the state, so `empty` stays false: nothing counts as answered.
  expect([await late, section.data.value, section.empty.value]).toEqual([undefined, [], false])
})

test('data that is renewed stays visible only until the answer takes long or fails', async () => {
  vi.useFakeTimers()
  let answer: (rows?: number[]) => void
  const load = () =>
    new Promise<{ code: number; data: number[] }>((resolve, reject) => {
      answer = (data) => (data ? resolve({ code: 200, data }) : reject('连接超时'))
    })
  const section = useLoad<number[]>(load, [])
  const shown = async (wait: number, rows?: number[]) => {
    const renewed = section.renew()
    await vi.advanceTimersByTimeAsync(wait)
    const meanwhile = section.data.value
    answer(rows)
    await renewed
    return [meanwhile, section.data.value]
  }
  expect(await shown(0, [1])).toEqual([[], [1]])
  // Old rows are dropped after 400 ms: at 300 [1] still shows, at 500 [2] has gone.
  expect(await shown(300, [2])).toEqual([[1], [2]])
  expect(await shown(500, [3])).toEqual([[], [3]])
  // A failure removes [3] at once, without waiting for the limit.
  expect(await shown(300)).toEqual([[3], []])
  vi.useRealTimers()
})
