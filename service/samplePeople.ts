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

const { operator, ...colleagues } = sampleLogins

/**
 * The sample's people keep no password that stands in the source, and the operator, who rules all teams, none that the
 * others know: `operators` gives hers once she needs one. Those who have chosen one of their own keep it.
 */
export function changePasswords(root: Records, password: string, operators: () => string) {
  root.store.transaction(() => {
    for (const { phone } of Object.values(sampleLogins)) {
      const user = userOf(root, phone)
      const rules = phone === operator.phone
      // an earlier version gave them an empty one where its file couldn't be written
      const known = [samplePassword, '', ...(rules ? [password] : [])]
      if (!user || !known.some((old) => checkPassword(old, user.password))) continue
      root.put('User', user.id, { password: hashPassword(rules ? operators() : password) })
      signOut(root, user.id)
    }
  })
}

const operatorFile = 'password-operator'

/** The password that this installation made up for them, and where it is kept. */
export function ownPassword(folder: string, name = 'password') {
  const file = join(folder, name)
  const kept = existsSync(file) && readFileSync(file, 'utf8').trim()
  if (kept) return kept
  const made = makePassword()
  writeFileSync(file, `${made}\n`, { mode: 0o600 })
  return made
}

export const operatorPassword = (folder: string) => ownPassword(folder, operatorFile)

/** The people who can sign in to begin with. Their password is for whoever looks on, and stands in no log. */
export function printLogins(root: Records, folder: string) {
  const password = process.stdout.isTTY ? ownPassword(folder) : '密码见 var/password'
  console.log('  示例账号，仅供试用；正式使用请注册自己的手机号后再创建团队')
  for (const { phone, says } of Object.values(colleagues)) console.log(`  ${phone}  ${password}  ${says}`)
  const rules = root.by('DeviceAdmin', 'mobile', operator.phone).length && existsSync(join(folder, operatorFile))
  const isHers = rules && checkPassword(operatorPassword(folder), userOf(root, operator.phone)?.password)
  const does = `可停用和删除所有团队，密码见 var/${operatorFile}，请勿告诉他人`
  if (isHers) console.log(`\n  ${operator.phone} ${operator.says}，${does}`)
  console.log()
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
