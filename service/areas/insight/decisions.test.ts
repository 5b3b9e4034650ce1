// @vitest-environment node
import { existsSync } from 'node:fs'
import { expect, test } from 'vitest'
import { workApi } from '../../../src/api/workApi'
import { openService } from '../../../tests/service'

test.each([
  workApi.getPageListStaticAuditBill,
  workApi.getPageListStaticAuditFlowDept,
  workApi.getPageListStaticAuditFlowLeader,
])('every record of a decision links to an existing page: $path', async (list) => {
  const { ask } = await openService()
  const pages = new Set((ask(list) as { linkUrl: string }[]).map(({ linkUrl }) => linkUrl.split('?')[0]))
  // A list that links to four pages or fewer fails here, so the next check can't pass merely
  // because there was hardly anything to look up.
  expect(pages.size).toBeGreaterThan(4)
  // The page `/a/b` is looked up as `src/a/b.vue`.
  expect([...pages].filter((page) => !existsSync(`src${page}.vue`))).toEqual([])
})
