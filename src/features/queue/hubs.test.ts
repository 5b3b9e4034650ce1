import { expect, test } from 'vitest'
import { workApi } from '@/api/workApi'
import type { WorkTask } from '@/records/work'
import { readLink } from '@/shell/links'
import { openApp } from '../../../tests/app'
import { openService } from '../../../tests/service'

test('each queue that a hub leads to shows as many rows as the hub has counted', { timeout: 120_000 }, async () => {
  const { ask } = await openService()
  const tasks = ask(workApi.getListShowFunByTask) as WorkTask[]
  const shown = []
  for (const { itemName, linkUrl } of tasks) {
    const { path, query } = readLink(linkUrl)
    const { screen } = await openApp(path, query)
    shown.push([itemName, Number(/共(\d+)条/.exec(screen())?.[1])])
  }
  expect(Object.fromEntries(shown)).toEqual(
    Object.fromEntries(tasks.map(({ itemName, staticCount }) => [itemName, staticCount])),
  )
})
