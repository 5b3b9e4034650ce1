import { expect, test, vi } from 'vitest'
import { surfaces } from '@/shell/feedback'
import { stack, type OpenPage } from '@/shell/stack'
import { useDecision } from './useDecision'

test('a decision is sent once, and its dialog closes only when the service accepts it', async () => {
  stack.splice(0, Infinity, { info: {}, layers: new Set() as OpenPage['layers'] } as OpenPage) // submissions need a page
  const close = vi.fn()
  const dialog = { close, sending: '提交中...' }
  const decide = useDecision()
  const refuse = vi.fn(() => Promise.reject('账单已审核'))
  const refused = decide(dialog, { send: refuse })
  // Begins before the first call has settled; `refuse` must still have been called just once.
  void decide(dialog, { send: refuse })
  expect(surfaces.tasks).toMatchObject([{ text: '提交中...', mask: true }])
  expect([await refused, refuse.mock.calls.length, surfaces.tasks, close.mock.calls]).toEqual([undefined, 1, [], []])
  // The same `decide` has to work again after a refusal.
  expect(await decide(dialog, { send: async () => ({ code: 200, data: 1 }), toast: '审核成功' })).toBeTruthy()
  expect([close.mock.calls.length, surfaces.tasks, surfaces.toast?.text]).toEqual([1, [], '审核成功'])
})
