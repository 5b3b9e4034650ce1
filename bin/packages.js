/** Installs what is missing, of another version or made for another Node: `npm start` and `npm test` need nothing before. */
import { execSync } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'

// who only uses the app needs half of them
const all = process.env.npm_lifecycle_event !== 'prestart' || existsSync('node_modules/vitest')

const packagesOf = (file) => JSON.parse(readFileSync(file, 'utf8')).packages

async function areHere() {
  try {
    const here = packagesOf('node_modules/.package-lock.json')
    for (const [path, { version, dev, optional }] of Object.entries(packagesOf('package-lock.json'))) {
      if (!path || optional || (dev && !all)) continue
      if (here[path]?.version !== version || !existsSync(`${path}/package.json`)) return false
    }
    const { default: Database } = await import('better-sqlite3')
    new Database(':memory:').close()
    return true
  } catch {
    return false
  }
}

if (!(await areHere())) {
  console.log('Installing packages …')
  try {
    // Windows finds npm only through a shell
    execSync(`npm ci --no-audit --no-fund --${all ? 'include' : 'omit'}=dev`, { stdio: 'inherit' })
  } catch {
    process.exit(1) // npm has said why
  }
}
