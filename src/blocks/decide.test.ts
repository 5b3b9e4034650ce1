import { expect, test, vi } from 'vitest'
import { surfaces } from '@/shell/feedback'
import { decide } from './decide'

test('a decision closes its dialog when the service accepts, and keeps it when not', async () => {
  const close = vi.fn()
  const dialog = { close, sending: '提交中...' }
  const refused = decide(dialog, { send: () => Promise.reject('账单已审核') })
  // Checked before the refusal is awaited, as the indicator is gone once it has settled.
  expect(surfaces.tasks).toMatchObject([{ text: '提交中...', mask: true }])
  expect([await refused, surfaces.tasks, close.mock.calls]).toEqual([undefined, [], []])
  expect(await decide(dialog, { send: async () => ({ code: 200, data: 1 }), toast: '审核成功' })).toBeTruthy()
  expect([close.mock.calls.length, surfaces.tasks, surfaces.toast?.text]).toEqual([1, [], '审核成功'])
})
