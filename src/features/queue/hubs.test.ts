/*
 * Checks that the counts and amounts announced for pending work agree with the pages that their
 * links open. The tests ask the service for tasks or groups, open each link in the app and read
 * the number of rows and the total back from the screen text. The last test first does random work
 * on the app's own service, so that partly settled bills are covered as well.
 */
import { expect, test } from 'vitest'
import type { Answer, Endpoint } from '@/api/endpoints'
import { leaseApi } from '@/api/leaseApi'
import { workApi } from '@/api/workApi'
import { phoneStorage } from '@/platform/storage'
import type { WorkGroup, WorkTask } from '@/records/work'
import { readLink } from '@/shell/links'
import { sum } from '@/utils/money'
import { openApp } from '../../../tests/app'
import { openService, type TestService } from '../../../tests/service'
import { chances, ways } from '../../../tests/ways'
import { endpointAddress } from '../../../service/kernel/serve'

/** The number and total of the rows, as the page shows them. */
function counted(screen: string) {
  // Strips the thousands separators before the conversion, so ￥8,605.00 gives 8605.
  const amounts = (name: string) =>
    [...screen.matchAll(new RegExp(`${name}：￥([\\d,.]+)`, 'g'))].map(([, text]) => Number(text!.replaceAll(',', '')))
  // A total printed on the page wins. The default applies only without one and adds up the amounts
  // found on the cards.
  const [total = sum(amounts('金额'))] = amounts('总金额')
  // Without a row count on the screen this gives NaN, which equals no expected count.
  return [Number(/共\s*(\d+)\s*条/.exec(screen)?.[1]), total]
}

/** The totals that a queue shows for all rows, or for the ticked ones. */
const sumsOf = (name: string, screen: string) =>
  [...screen.matchAll(new RegExp(`(?<!汇)${name}(金额|收入|支出)：(￥[\\d,.]+)`, 'g'))].map(([, ...sum]) => sum)

test('each queue shows as many rows as its task has counted', async () => {
  const { ask } = await openService()
  const tasks = ask(workApi.getListShowFunByTask) as WorkTask[]
  const shown = []
  for (const { itemName, linkUrl } of tasks) {
    const { path, query } = readLink(linkUrl)
    const { screen, tap } = await openApp(path, query)
    shown.push([itemName, counted(screen())[0]])
    // Queues without a total or without 全选 skip the comparison of sums, but their row count has
    // already been noted above.
    if (!/总(金额|收入)/.test(screen()) || !screen().includes('全选')) continue
    await tap('全选')
    // Both sides carry the name, so a failure tells which queue differs. The lookbehind in sumsOf
    // keeps the card label 汇总金额 from passing as a total.
    expect([itemName, sumsOf('已选', screen())]).toEqual([itemName, sumsOf('总', screen())])
  }
  expect(Object.fromEntries(shown)).toEqual(
    Object.fromEntries(tasks.map(({ itemName, staticCount }) => [itemName, staticCount])),
  )
})

test.each([
  ['to approve', workApi.getListShowGroupByBillAudit],
  ['to pay', workApi.getListShowGroupByFlowInOut],
])('each group of the work %s opens exactly the rows that it has counted', async (_, hub) => {
  const { ask } = await openService()
  const app = await openApp('pagesD/myAgenda/myAgenda')
  const [rows, pages] = [[] as unknown[], [] as unknown[]]
  for (const { id: fkCompanyId, name: fkCompanyName } of ask(leaseApi.listFiliale, { type: 1 }))
    for (const groupType of [1, 2, 3])
      for (const row of (ask(hub, { fkCompanyId, groupType }) as WorkGroup[]).flatMap((group) => group.groupOneList)) {
        const { path, query } = readLink(row.linkUrl)
        // The hub counted for one company, so that company is added to the link's query; otherwise
        // the page could list rows of others.
        await app.open(`/${path}`, { ...query, fkCompanyId, fkCompanyName, optStatus: 2 })
        const name = `${fkCompanyName} ${row.groupMemo} ${row.groupName}`
        rows.push([name, row.staticCount, row.staticAmount])
        pages.push([name, ...counted(app.screen())])
        await app.back()
      }
  expect(pages).toEqual(rows)
})

/** An app after random work with money, so that bills are half approved, half gathered and half paid. */
async function busyApp(seed: number, steps: number) {
  const app = await openApp('pagesD/myAgenda/myAgenda')
  const { service } = app
  const token = phoneStorage.mobileInfo!.token!
  const answer = (endpoint: Endpoint<any>, body: object = {}) =>
    service.answer(endpointAddress(endpoint), body, token) as Required<Answer>
  const ask = (endpoint: Endpoint<any>, body?: object) => answer(endpoint, body).data
  // Builds the helper object around the service of this app, so that the random work changes the
  // same data that its pages show.
  const people = { w: service.world(token)!, id: service.sample, answer, ask } as TestService
  const chance = chances(seed)
  const all = ways(people, chance)
  for (let step = 0; step < steps; step++) {
    const request = chance.one(all)![1]()
    // A way may have nothing to do and return no request. The step still counts, so 250 steps make
    // at most 250 requests.
    if (request) answer(...request)
  }
  return { app, ask }
}

test.each([3, 5])('each group of pending work still opens exactly its rows after much work (seed %i)', async (seed) => {
  const { app, ask } = await busyApp(seed, 250)
  const [rows, pages] = [[] as unknown[], [] as unknown[]]
  for (const hub of [workApi.getListShowGroupByBillAudit, workApi.getListShowGroupByFlowInOut])
    for (const [keyWord, groupType] of [
      ['', 2],
      ['租金', 3],
      ['付', 1],
      ['潘越', 1],
    ])
      for (const row of (ask(hub, { groupType, keyWord }) as WorkGroup[]).flatMap((group) => group.groupOneList)) {
        const { path, query } = readLink(row.linkUrl)
        // The search word is not added here, so the link itself has to narrow the page to the
        // counted rows.
        await app.open(`/${path}`, { ...query, optStatus: 2 })
        rows.push([row.linkUrl, row.staticCount, row.staticAmount])
        pages.push([row.linkUrl, ...counted(app.screen())])
        await app.back()
      }
  expect(pages).toEqual(rows)
})
