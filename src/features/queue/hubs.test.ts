import { expect, test } from 'vitest'
import { leaseApi } from '@/api/leaseApi'
import { workApi } from '@/api/workApi'
import type { WorkGroup, WorkTask } from '@/records/work'
import { readLink } from '@/shell/links'
import { sum } from '@/utils/money'
import { openApp } from '../../../tests/app'
import { openService } from '../../../tests/service'

/** How many rows a page says that it has, and what they come to. */
function counted(screen: string) {
  const amounts = (name: string) =>
    [...screen.matchAll(new RegExp(`${name}：￥([\\d,.]+)`, 'g'))].map(([, text]) => Number(text!.replaceAll(',', '')))
  const [total = sum(amounts('金额'))] = amounts('总金额')
  return [Number(/共\s*(\d+)\s*条/.exec(screen)?.[1]), total]
}

test('each queue that a task leads to shows as many rows as the task has counted', { timeout: 120_000 }, async () => {
  const { ask } = await openService()
  const tasks = ask(workApi.getListShowFunByTask) as WorkTask[]
  const shown = []
  for (const { itemName, linkUrl } of tasks) {
    const { path, query } = readLink(linkUrl)
    const { screen } = await openApp(path, query)
    shown.push([itemName, counted(screen())[0]])
  }
  expect(Object.fromEntries(shown)).toEqual(
    Object.fromEntries(tasks.map(({ itemName, staticCount }) => [itemName, staticCount])),
  )
})

test.each([
  ['to approve', workApi.getListShowGroupByBillAudit],
  ['to pay', workApi.getListShowGroupByFlowInOut],
])('each row of the hub of what is %s opens just what it has counted', { timeout: 120_000 }, async (_, hub) => {
  const { ask } = await openService()
  const app = await openApp('pagesD/myAgenda/myAgenda')
  const [rows, pages] = [[] as unknown[], [] as unknown[]]
  for (const { id: fkCompanyId, name: fkCompanyName } of ask(leaseApi.listFiliale, { type: 1 }))
    for (const groupType of [1, 2, 3])
      for (const row of (ask(hub, { fkCompanyId, groupType }) as WorkGroup[]).flatMap((group) => group.groupOneList)) {
        const { path, query } = readLink(row.linkUrl)
        await app.open(`/${path}`, { ...query, fkCompanyId, fkCompanyName, optStatus: 2 })
        const name = `${fkCompanyName} ${row.groupMemo} ${row.groupName}`
        rows.push([name, row.staticCount, row.staticAmount])
        pages.push([name, ...counted(app.screen())])
        await app.back()
      }
  expect(pages).toEqual(rows)
})
