/**
 * `npx tsx bin/icons.ts`: draws the icons for home screens from `public/icon.svg`. Run it after every change of that.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { openBrowser } from '../tests/browser'
import { root } from './build'

const folder = join(root, 'public')
const icon = readFileSync(join(folder, 'icon.svg'), 'utf8')
const [, blue] = /fill="(#\w+)"/.exec(icon)!

/** Icons without rounded corners are for phones that cut them into a shape of their own, as iPhones do. */
const pictures = [
  { name: 'icon-192', size: 192 },
  { name: 'icon-512', size: 512 },
  { name: 'icon-maskable', size: 512, ground: blue },
  { name: 'icon-apple', size: 180, ground: blue },
]

const browser = await openBrowser()
const page = await browser.newPage()
for (const { name, size, ground = 'none' } of pictures) {
  await page.setViewportSize({ width: size, height: size })
  await page.setContent(`<style>body { margin: 0; background: ${ground} } svg { display: block }</style>${icon}`)
  await page.screenshot({ path: join(folder, `${name}.png`), omitBackground: true })
}
await browser.close()
