/**
 * `npx tsx bin/screens.ts`: takes the picture at the top of README.md. Run it after every change of how the app looks.
 */
import { execFileSync } from 'node:child_process'
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { openBrowser } from '../tests/browser'

const pages = [
  'pages/index/index',
  'pagesB/manager/rentHouseManager/index',
  'pagesB/rentContarct/index?status=2',
  'pagesD/statistics/manageStatistics/index',
]

const folder = mkdtempSync(join(tmpdir(), 'marbeck-'))
const screens = pages.map((path, at) => {
  const picture = join(folder, `${at}.png`)
  const look = ['--import', 'tsx', join(import.meta.dirname, 'look.ts'), path, picture]
  // Runs the pictures one after another, each in a process of its own. A failed one throws here,
  // so screens.png keeps its former state.
  execFileSync(process.execPath, look, { stdio: 'inherit' })
  // The picture goes into the page as data, so the folder can be removed before the browser opens.
  return `<img src="data:image/png;base64,${readFileSync(picture, 'base64')}">`
})
rmSync(folder, { recursive: true })

const browser = await openBrowser()
const page = await browser.newPage({ viewport: { width: 1060, height: 545 } })
/**
 * With the border counted in, four pictures take 4 × 251 = 1004 of the 1060 pixels, which leaves
 * three gaps of about 19. Another number of pages needs other widths.
 */
const style = `
  body { display: flex; justify-content: space-between; margin: 0 }
  img { box-sizing: border-box; width: 251px; border: 1px solid #ccc; border-radius: 16px }`
await page.setContent(`<style>${style}</style>${screens.join('')}`)
await page.screenshot({ path: join(import.meta.dirname, 'screens.png'), omitBackground: true })
await browser.close()
