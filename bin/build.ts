import { execFile } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync, readdirSync, readFileSync, renameSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { promisify } from 'node:util'
import { build as viteBuild, loadEnv } from 'vite'
import { pack } from './pack'

export const root = join(import.meta.dirname, '..')
const dist = join(root, 'dist')
/** the variables before `npm start` read `.env.local`, which a build reads by itself */
const environment = { ...process.env }

const sources = [
  'src',
  'public',
  'index.html',
  'vite.config.ts',
  'bin/cardButtons.ts',
  'bin/pack.ts',
  'package-lock.json',
]

/** The hash of the `VITE_…` settings, which become part of the app. */
function hashSettings() {
  try {
    const settings = Object.entries(loadEnv('production', root)).sort()
    return createHash('sha256').update(JSON.stringify(settings)).digest('hex')
  } catch {
    return '' // `npm start` says why the file can't be read
  }
}
const settings = hashSettings()

/** The time of the newest change in a file or anywhere below a folder. */
function newest(path: string): number {
  if (!existsSync(path)) return 0
  const { mtimeMs, ctimeMs } = statSync(path) // unpacked files keep their old `mtimeMs`
  const inside = statSync(path).isDirectory() ? readdirSync(path) : []
  return Math.max(mtimeMs, ctimeMs, ...inside.map((name) => newest(join(path, name))))
}

/** Builds the app unless `dist/` has the same settings and is newer than everything else it is made of. */
export async function buildIfOld(begins?: () => void) {
  const changed = Math.max(...sources.map((name) => newest(join(root, name))))
  const built = join(dist, 'settings')
  const isSame = existsSync(built) && readFileSync(built, 'utf8') === settings
  if (!isSame || newest(join(dist, 'index.html')) < changed) {
    begins?.()
    await build(dist)
  }
  return dist
}

/** Builds the app in a process of its own, since the settings of a test would change it. */
export async function build(folder: string) {
  const env = { ...environment, NODE_ENV: 'production', VITEST: '' }
  const options = ['--import', './bin/parent.js', '--import', 'tsx']
  try {
    await promisify(execFile)(process.execPath, [...options, import.meta.filename, folder], { cwd: root, env })
  } catch (error) {
    if ((error as { signal?: string }).signal !== 'SIGKILL') throw error
    const message = 'Building the app takes 1.2 GB of memory, and there is less. End other programs, or add swap space.'
    throw Object.assign(new Error(message, { cause: error }), { code: 'ENOMEM' })
  }
}

if (process.argv[1] === import.meta.filename) {
  const [outDir = dist] = process.argv.slice(2)
  // replaces the old build once complete: somebody may be using that, or stop this one. `npm start` and `npm test` may
  // do so at the same time, so the old one is moved away before it is deleted
  const made = `${outDir}.${process.env.npm_lifecycle_event ?? 'new'}`
  await viteBuild({ root, logLevel: 'warn', build: { outDir: made, emptyOutDir: true } })
  pack(made)
  writeFileSync(join(made, 'settings'), settings)
  try {
    renameSync(outDir, join(made, 'former'))
  } catch {
    rmSync(outDir, { recursive: true, force: true }) // there is none, or it can't be moved out of a container's image
  }
  renameSync(made, outDir)
  rmSync(join(outDir, 'former'), { recursive: true, force: true, maxRetries: 5 })
}
