import { randomBytes, scrypt, scryptSync, timingSafeEqual } from 'node:crypto'
import { promisify } from 'node:util'
import type { Doc } from './store'
import { triesOf } from './tries'
import { refuse, type Records } from './world'

export function hashPassword(password: string) {
  const salt = randomBytes(16)
  return `${salt.toString('hex')}:${scryptSync(password, salt, 32).toString('hex')}`
}

export function checkPassword(password: unknown, hash = '') {
  const [salt = '', key = ''] = hash.split(':')
  const text = String(password ?? '')
  const known = ready?.salt === salt && ready.text === text
  const given = known ? ready!.key : scryptSync(text, Buffer.from(salt, 'hex'), 32)
  ready = undefined
  return key.length === 64 && timingSafeEqual(given, Buffer.from(key, 'hex'))
}

/** the key that was made last, for the check that follows at once */
let ready: { salt: string; text: string; key: Buffer } | undefined

/** Making a key takes as long as a hundred requests. Who signs in waits for it alone, and all others go on. */
export async function prepareLogin(root: Records, { phone, passWord }: Record<string, unknown>, from: string) {
  const user = userOf(root, phone)
  if (triesOf(root).paused(triesAt(from, user, phone), root.now)) return
  const [salt = ''] = (user?.password ?? '').split(':')
  const text = String(passWord ?? '')
  const key = (await promisify(scrypt)(text, Buffer.from(salt, 'hex'), 32)) as Buffer
  ready = { salt, text, key }
}

export const userOf = (root: Records, phone: unknown): Doc | undefined => root.by('User', 'phone', phone)[0]

const triesAt = (from: string, user: Doc | undefined, phone: unknown) =>
  [from, user?.id ?? String(phone).slice(0, 20), user?.password].join()

/**
 * Ten wrong passwords, then a pause of five minutes. It holds for the place that they came from, so that nobody locks
 * out the owner of an account, and ends with a new password.
 */
export function tryPassword(root: Records, user: Doc | undefined, password: unknown, from = '', phone?: unknown) {
  const counts = triesOf(root)
  const key = triesAt(from, user, phone)
  if (counts.paused(key, root.now)) refuse('密码错误次数过多，请5分钟后再试，或通过“忘记密码”重新设置')
  const right = checkPassword(password, user?.password)
  if (right) counts.forget(key)
  else counts.wrong(key, root.now, from, user?.phone ?? String(phone).slice(0, 20))
  return right
}
