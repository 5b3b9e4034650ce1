import { randomInt } from 'node:crypto'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { checkPassword, hashPassword, userOf } from './kernel/passwords'
import { sampleLogins, samplePassword } from './kernel/sample'
import { signOut } from './kernel/session'
import type { Records } from './kernel/world'

/** none that are read or typed for each other */
const signs = 'abcdefghjkmnpqrstuvwxyz23456789'
export const makePassword = () => Array.from({ length: 10 }, () => signs[randomInt(signs.length)]).join('')

/** The sample's people keep no password that stands in the source. Those who have chosen one of their own keep it. */
export function changePasswords(root: Records, password: string) {
  root.store.transaction(() => {
    for (const { phone } of Object.values(sampleLogins)) {
      const user = userOf(root, phone)
      // an earlier version gave them an empty one where its file couldn't be written
      if (!user || ![samplePassword, ''].some((old) => checkPassword(old, user.password))) continue
      root.put('User', user.id, { password: hashPassword(password) })
      signOut(root, user.id)
    }
  })
}

/** The password that this installation made up for them, and where it is kept. */
export function ownPassword(folder: string) {
  const file = join(folder, 'password')
  const kept = existsSync(file) && readFileSync(file, 'utf8').trim()
  if (kept) return kept
  const made = makePassword()
  writeFileSync(file, `${made}\n`, { mode: 0o600 })
  return made
}

/** People who try the app do so elsewhere, and no more in the company's own records. */
export function endTrials(root: Records) {
  root.store.transaction(() => {
    for (const user of root.by('User', 'trial', true)) {
      root.put('User', user.id, { trial: 'elsewhere' })
      signOut(root, user.id)
    }
  })
}
