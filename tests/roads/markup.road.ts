/*
 * Adds an HTML element to the typed texts of the sample data, then opens the pages of four groups
 * of functions and taps their charts. The altered data is made before the server starts on it,
 * through the sample option. If a page inserted a text as HTML, an element with onerror would be
 * found, or a breach of the content policy would be among the faults.
 */
import { expect, test } from 'vitest'
import { createService } from '../../service/kernel/app'
import type { Doc } from '../../service/kernel/store'
import { allFunctions } from '../../service/model/people'
import { sampleImage } from '../sample'
import { openRoad } from './road'

/**
 * The image can't be loaded, so as an element it would run its onerror; the attribute also makes
 * it easy to find.
 */
const markup = '<img src=/lost onerror="document.body.dataset.ran=1">'
/**
 * Compares the end of a key in any case: "roomName" fits, "nameId" does not.
 */
const typed = /(name|title|memo|content|remark|address|notes)$/i

/**
 * Returns a changed copy and leaves the value itself alone. Objects and arrays are followed to any
 * depth; a text directly in an array has its index as key, and so stays as it is.
 */
function mark<T>(value: T): T {
  if (!value || typeof value !== 'object') return value
  const marked = Object.entries(value).map(([key, one]) => [
    key,
    typeof one === 'string' && typed.test(key) ? one + markup : mark(one),
  ])
  return Object.assign(Array.isArray(value) ? [] : {}, Object.fromEntries(marked)) as T
}

/** The sample data with an HTML element and a script in every typed text. */
async function marked(today: string) {
  const service = await createService({ db: await sampleImage(today), files: '' })
  const { store } = service.root
  const team = service.sample('team.main')
  store.transaction(() => {
    for (const kind of store.kinds(team))
      for (const doc of store.group(team, kind).all()) store.write(team, kind, mark<Doc>(doc))
  })
  // The image must be taken before the service is closed.
  const image = service.image()
  service.close()
  return image
}

test('markup typed by users stays text on every page and chart', async () => {
  const { page, settle, faults, server } = await openRoad('pages/workbench/workbench', 'admin', { sample: marked })
  const drawing = ['客户', '发票', '财务报表', '经营统计']
  const functions = allFunctions().filter(({ typeName }) => drawing.includes(typeName))
  let charts = 0
  for (const { name, wxUrl } of functions) {
    await page.goto('about:blank') // else the app stays open, and only the hash changes
    await page.goto(`${server.url}/#${wxUrl}`)
    await settle()
    for (const chart of await page.locator('.chart svg').all()) {
      charts++
      const { width, height } = (await chart.boundingBox())!
      // Three points, given as shares of the size, since one alone may miss what is drawn. With
      // force, a tap doesn't wait for the point to be uncovered.
      for (const [x, y] of [
        [0.5, 0.3],
        [0.4, 0.5],
        [0.6, 0.6],
      ] as const)
        await chart.tap({ position: { x: x * width, y: y * height }, force: true })
    }
    expect(await page.locator('[onerror]').count(), name).toBe(0)
  }
  // Without this, the test would also pass if no chart appeared.
  expect(charts).toBeGreaterThan(20)
  expect(faults.filter((fault) => fault.includes('Content Security Policy'))).toEqual([])
})
