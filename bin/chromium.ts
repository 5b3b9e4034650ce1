import { exec } from 'node:child_process'
import { existsSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { promisify } from 'node:util'

const run = promisify(exec)
const names = ['chromium', 'chromium-browser', 'google-chrome']

/** The machine's own browser: the one that `CHROMIUM` names, or the first on the path. */
export function findChromium(): string | undefined {
  if (process.env.CHROMIUM) return process.env.CHROMIUM
  const folders = (process.env.PATH ?? '').split(delimiter)
  return names.flatMap((name) => folders.map((folder) => join(folder, name))).find((file) => existsSync(file))
}

/** Installs a browser, and a font for Chinese, where they are missing and the user may. */
export async function installChromium() {
  const missing = [!findChromium() && 'chromium', !(await hasChinese()) && 'fonts-noto-cjk'].filter(Boolean).join(' ')
  if (!missing) return
  const apt = process.getuid?.() === 0 ? 'apt-get' : 'sudo -n apt-get'
  console.log(`installing ${missing}`)
  try {
    await run(`${apt} update && ${apt} install -y --no-install-recommends ${missing}`, { maxBuffer: 1e8 })
  } catch {
    console.log('This did not work: please install them yourself, or name a browser in CHROMIUM.')
  }
}

async function hasChinese() {
  if (process.platform !== 'linux') return true
  try {
    return (await run('fc-list :lang=zh')).stdout !== ''
  } catch {
    return false
  }
}
