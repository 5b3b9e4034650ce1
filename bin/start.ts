/** `npm start`: the built app and its local service on one port. Records are kept in `var/`. */
import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { sampleImage } from '../service/kernel/sample'
import { CannotStart } from '../service/kernel/store'
import { checkFileOwner, checkPort, checkRecords, startServer } from '../service/main'
import { printLogins } from '../service/samplePeople'
import { buildIfOld, root } from './build'
import { addressForPhones } from './phones'

/**
 * Reads `.env.local` and refuses wrong settings. Otherwise nobody would find out why phones get no messages, or why QR
 * codes on doors lead nowhere.
 */
function readSettings() {
  const file = join(root, '.env.local')
  if (existsSync(file)) {
    // PowerShell and old Notepads add invisible characters, which would make lines be ignored
    if (/\0|^\uFEFF/.test(readFileSync(file, 'utf8'))) throw new CannotStart(`Save ${file} as UTF-8, without BOM.`)
    process.loadEnvFile(file)
  }
  for (const name of ['APP_URL', 'SMS_URL']) {
    const url = process.env[name]
    if (url && !(/^https?:\/\//.test(url) && URL.canParse(url)))
      throw new CannotStart(`${name} has to be an address that begins with http:// or https://: ${url}`)
  }
  const { PORT = '' } = process.env
  if (!/^\d*$/.test(PORT) || Number(PORT) > 65535) throw new CannotStart(`PORT has to be a number up to 65535: ${PORT}`)
  process.env.TZ ??= 'Asia/Shanghai' // days begin by the time of the rooms, not of the server
}

for (const log of [process.stdout, process.stderr]) log.on('error', () => {}) // works on if its output is closed
try {
  readSettings()
  const data = join(root, 'var')
  const port = Number(process.env.PORT || 3110)
  checkRecords(data)
  await checkPort(port)
  const dist = await buildIfOld(() => {
    checkFileOwner(root, join(root, 'node_modules'), join(root, 'dist'))
    console.log('Building the app …')
  })
  process.umask(0o077) // else other users of the machine could read copies of var/
  const { url, close, service } = await startServer({
    port,
    data,
    dist,
    sample(today) {
      console.log('Making two years of sample records …')
      return sampleImage(today)
    },
  })
  process.on('exit', close)
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, () => process.exit())
  const phones = (process.env.APP_URL ||= await addressForPhones(url))
  if (phones) console.log(`\n  ${phones}  手机用此地址打开`)
  console.log(phones === url ? '' : `\n  ${url}\n`)
  printLogins(service.root, data)
} catch (error) {
  // for errors of the system, such as a port or folder, one line says enough
  if (!(error instanceof CannotStart || (error as NodeJS.ErrnoException).code)) throw error
  console.error((error as Error).message)
  process.exit(1)
}
