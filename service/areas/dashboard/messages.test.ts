import { expect, test } from 'vitest'
import { appApi } from '@/api/appApi'
import type { MessageDay } from '@/records/work'
import { openService } from '../../../tests/service'

test('messages are counted, read and deleted by their source, and only by whom they were sent to', async () => {
  const { ask, answer, signIn } = await openService()
  const colleague = signIn('member')
  const unread = (source: string) => answer(appApi.getMessage, { source, isRead: 0 }).recordCount
  const days: MessageDay[] = ask(appApi.getMessage, { source: '2', isRead: null, keyWord: '驳回' })
  const rejected = days[0]!.messagesList[0]!
  expect(rejected).toMatchObject({
    isRead: 0,
    message: expect.stringContaining('驳回'),
    sourceUrl: expect.stringContaining('?id='),
  })
  const [before, others] = [unread('2'), unread('1')]

  expect(colleague.answer(appApi.updateMessageIsReadByID, { id: rejected.id }).code).not.toBe(200)
  ask(appApi.updateMessageIsReadByID, { id: rejected.id })
  expect([unread('2'), unread('1')]).toEqual([before - 1, others])
  ask(appApi.updateMessageIsReadAll, { source: '2' })
  expect([unread('2'), unread('1')]).toEqual([0, others])

  // the code of a source in place of a text
  expect(answer(appApi.getMessage, { keyWord: '2' }).recordCount).toBe(before)
  ask(appApi.delMessageAll, { source: '2' })
  expect(answer(appApi.getMessage, { keyWord: '2' }).recordCount).toBe(0)
  expect(unread('')).toBe(others)
})
