/**
 * Installs packages that are missing, outdated or built for another Node, so that `npm start` and `npm test` need no
 * `npm install`.
 */
import { execFileSync, execSync } from 'node:child_process'
import {
  copyFileSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs'

// packages for developers are needed by tests alone, but stay where they are installed
const isStart = process.env.npm_lifecycle_event === 'prestart'
const include = !isStart || existsSync('node_modules/vitest') ? 'include' : 'omit'

const read = (file) => JSON.parse(readFileSync(file, 'utf8'))

/** Whether a folder has all packages. npm 10.8.2 may install none, leave their folders empty and report a success. */
function isWhole(folder, stdio = 'ignore') {
  try {
    const here = read(`${folder}/node_modules/.package-lock.json`).packages
    for (const [path, { version, dev, optional }] of Object.entries(read('package-lock.json').packages)) {
      if (!path || optional || (dev && isStart)) continue
      if (here[path]?.version !== version || !existsSync(`${folder}/${path}/package.json`)) return false
    }
    // in a process of its own, since Windows moves no folder with a file that this one has loaded
    const load = 'new (require("better-sqlite3"))(":memory:")'
    execFileSync(process.execPath, ['-e', load], { cwd: folder, stdio })
    return true
  } catch {
    return false
  }
}

/**
 * Whether another process still installs into a folder, whose name has its id. A folder with the id of this process is an
 * old one, since a container starts with the same ids each time.
 */
function isInUse(folder) {
  const id = Number(/^node_modules\.new-(\d+)-/.exec(folder)?.[1])
  if (!id || id === process.pid) return false
  try {
    return process.kill(id, 0)
  } catch ({ code }) {
    return code === 'EPERM' // a process of another user
  }
}

/** Removes the folder of an installation. If that was killed while it replaced the former packages, restores them. */
function remove(folder) {
  if (!existsSync('node_modules') && existsSync(`${folder}/former`)) renameSync(`${folder}/former`, 'node_modules')
  try {
    rmSync(folder, { recursive: true, force: true, maxRetries: 5 })
  } catch {} // an npm that has outlived its parent still writes there: the next start removes it
}

/** Whether `node_modules` can be renamed, which a mount can't. */
function canMove(target) {
  mkdirSync('node_modules', { recursive: true })
  try {
    renameSync('node_modules', target)
    renameSync(target, 'node_modules')
    return true
  } catch {
    return false
  }
}

process.on('uncaughtException', ({ message }) => {
  console.error(message) // such as that the folder belongs to another user, or that the disk is full
  process.exit(1)
})

for (const left of readdirSync('.').filter((name) => name.startsWith('node_modules.new-')))
  if (!isInUse(left)) remove(left)
if (!isWhole('.')) {
  console.log('Installing packages …')
  // in a folder of its own, so that the former packages stay until all new ones are there
  const folder = mkdtempSync(`node_modules.new-${process.pid}-`)
  const cwd = canMove(`${folder}/former`) ? folder : '.'
  if (cwd === folder) {
    writeFileSync(`${folder}/package.json`, JSON.stringify({ ...read('package.json'), scripts: {} }))
    for (const file of ['package-lock.json', '.npmrc']) if (existsSync(file)) copyFileSync(file, `${folder}/${file}`)
  }
  let isDone = false
  try {
    // Windows finds npm only through a shell
    execSync(`npm ci --no-audit --no-fund --${include}=dev`, { cwd, stdio: 'inherit' })
    isDone = isWhole(cwd, 'inherit')
  } catch {} // npm has said why
  // `npm start` and `npm test` may have installed at the same time
  if (isDone && cwd === folder && !isWhole('.')) {
    renameSync('node_modules', `${folder}/former`)
    renameSync(`${folder}/node_modules`, 'node_modules')
  }
  remove(folder)
  if (!isDone) {
    console.error('Not all packages could be installed.')
    process.exit(1)
  }
}
