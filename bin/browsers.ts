import { exec, execFileSync } from 'node:child_process'
import { existsSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { promisify } from 'node:util'

const run = promisify(exec)

function find(...names: string[]) {
  const folders = (process.env.PATH ?? '').split(delimiter)
  return names.flatMap((name) => folders.map((folder) => join(folder, name))).find((file) => existsSync(file))
}

/** The path of the installed browser: the one in `CHROMIUM`, or the first that is found. */
export const findChromium = () => process.env.CHROMIUM || find('chromium', 'chromium-browser', 'google-chrome')

/** Whether WebKit, the engine of iPhones, is installed, with all that runs it without a screen. */
export function hasWebkit() {
  if (!find('WebKitWebDriver') || !find('Xvfb')) return false
  try {
    execFileSync('/usr/bin/python3', ['-c', 'import gi; gi.require_version("WebKit2", "4.1")'], { stdio: 'ignore' })
    return true
  } catch {
    return false
  }
}

/** Installs a browser, and a font for Chinese, where they are missing and the user may. */
export async function installChromium() {
  const missing = [!findChromium() && 'chromium', !(await hasChinese()) && 'fonts-noto-cjk'].filter(Boolean).join(' ')
  if (missing) await install(missing, 'please install them yourself, or name a browser in CHROMIUM.')
}

export async function installWebkit() {
  const packages = 'webkit2gtk-driver gir1.2-webkit2-4.1 python3-gi xvfb'
  if (!hasWebkit()) await install(packages, 'the road in the engine of iPhones is left out.')
}

async function install(packages: string, otherwise: string) {
  const apt = process.getuid?.() === 0 ? 'apt-get' : 'sudo -n apt-get'
  console.log(`installing ${packages}`)
  try {
    await run(`${apt} update && ${apt} install -y --no-install-recommends ${packages}`, { maxBuffer: 1e8 })
  } catch {
    console.log(`This did not work: ${otherwise}`)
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
