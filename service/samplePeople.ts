import { randomInt } from 'node:crypto'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { inUse } from './kernel/kind'
import { matchesPassword, hashPassword, userWithPhone } from './kernel/passwords'
import { sampleLogins, samplePassword } from './kernel/sample'
import { signOut } from './kernel/session'
import type { Doc } from './kernel/store'
import type { Records } from './kernel/world'

/** characters that can't be mistaken for each other */
const passwordLetters = 'abcdefghjkmnpqrstuvwxyz23456789'
export const makePassword = () =>
  Array.from({ length: 10 }, () => passwordLetters[randomInt(passwordLetters.length)]).join('')

const { operator, ...colleagues } = sampleLogins

/**
 * Replaces the passwords of the sample's users that are known from the source code. The operator, who rules all teams,
 * gets one that the others don't know, from `operators`. Passwords that users have chosen stay.
 */
export function changeSamplePasswords(root: Records, password: string, operators: () => string) {
  root.store.transaction(() => {
    for (const { phone } of Object.values(sampleLogins)) {
      const user = userWithPhone(root, phone)
      const rules = phone === operator.phone
      // an earlier version set an empty password if it couldn't write the file
      const known = [samplePassword, '', ...(rules ? [password] : [])]
      if (!user || !known.some((old) => matchesPassword(old, user.password))) continue
      root.put('User', user.id, { password: hashPassword(rules ? operators() : password) })
      signOut(root, user.id)
    }
  })
}

const operatorFile = 'password-operator'

/** The password that this installation has made up for the sample's users, and stored in a file. */
export function installationPassword(folder: string, name = 'password') {
  const file = join(folder, name)
  const kept = existsSync(file) && readFileSync(file, 'utf8').trim()
  if (kept) return kept
  const made = makePassword()
  writeFileSync(file, `${made}\n`, { mode: 0o600 })
  return made
}

export const operatorPassword = (folder: string) => installationPassword(folder, operatorFile)

/**
 * Prints the sample's logins while one of its teams is in use, and the operator's until she has changed her password.
 * Passwords appear only on a terminal, not in logs.
 */
export function printLogins(root: Records, folder: string) {
  const isSample = ({ id }: Doc) => root.by('SampleKey', 'value', id).length > 0
  if (root.all('Enterprise').filter(inUse).some(isSample)) {
    const password = process.stdout.isTTY ? installationPassword(folder) : '密码见 var/password'
    console.log('  示例账号，仅供试用；正式使用请注册自己的手机号后再创建团队')
    for (const { phone, says } of Object.values(colleagues)) console.log(`  ${phone}  ${password}  ${says}`)
  }
  const rules = root.by('DeviceAdmin', 'mobile', operator.phone).length && existsSync(join(folder, operatorFile))
  const isHers = rules && matchesPassword(operatorPassword(folder), userWithPhone(root, operator.phone)?.password)
  const does = `可下架和删除所有团队，密码见 var/${operatorFile}，请勿告诉他人`
  if (isHers) console.log(`\n  ${operator.phone} ${operator.says}，${does}`)
  console.log()
}

/** Ends trials in the company's own records, since the trial is a service of its own now. */
export function endTrials(root: Records) {
  root.store.transaction(() => {
    for (const user of root.by('User', 'trial', true)) {
      root.put('User', user.id, { trial: 'elsewhere' })
      signOut(root, user.id)
    }
  })
}
