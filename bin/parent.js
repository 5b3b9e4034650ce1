/**
 * Ends this process with the one that it was started for: npm ends only the shell between them, and who ends npm by force
 * not even that. It looks from the first moment on, so it is no TypeScript.
 */
import { readFileSync } from 'node:fs'

const { ppid } = process

/** Who stands behind that shell. Only Linux can tell; elsewhere it makes way for what it starts. */
function behindShell() {
  try {
    return /^Name:.*sh\n[^]*^PPid:\t(\d+)/m.exec(readFileSync(`/proc/${ppid}/status`, 'utf8'))?.[1]
  } catch {
    return undefined
  }
}

const first = behindShell()
setInterval(() => {
  if (process.ppid !== ppid || (behindShell() ?? first) !== first) process.exit()
}, 500).unref()
