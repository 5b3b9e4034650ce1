/** `npx tsx bin/icons.ts`: draws what phones show of `public/icon.svg` on their home screen, after every change of it. */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { openBrowser } from '../tests/browser'
import { root } from './build'

const folder = join(root, 'public')
const icon = readFileSync(join(folder, 'icon.svg'), 'utf8')
const [, blue] = /fill="(#\w+)"/.exec(icon)!

/** Phones that cut icons into a shape of their own, as iPhones do, get one without corners. */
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
