import { randomBytes, scrypt, scryptSync, timingSafeEqual } from 'node:crypto'
import { promisify } from 'node:util'
import type { Doc } from './store'
import { triesOf } from './tries'
import { refuse, type Records } from './world'

export function hashPassword(password: string) {
  const salt = randomBytes(16)
  return `${salt.toString('hex')}:${scryptSync(password, salt, 32).toString('hex')}`
}

export function matchesPassword(password: unknown, hash = '') {
  const [salt = '', key = ''] = hash.split(':')
  const text = String(password ?? '')
  const known = readyKey?.salt === salt && readyKey.text === text
  const given = known ? readyKey!.key : scryptSync(text, Buffer.from(salt, 'hex'), 32)
  readyKey = undefined
  return key.length === 64 && timingSafeEqual(given, Buffer.from(key, 'hex'))
}

/** the latest key, for the check that follows at once */
let readyKey: { salt: string; text: string; key: Buffer } | undefined

/** At most two keys are made at a time. Node has four threads, which also read files and compress answers. */
const lanes: Promise<unknown>[] = [Promise.resolve(), Promise.resolve()]
function makeKey(text: string, salt: string): Promise<Buffer> {
  const key = lanes.shift()!.then(() => promisify(scrypt)(text, Buffer.from(salt, 'hex'), 32) as Promise<Buffer>)
  lanes.push(key.catch(() => {}))
  return key
}

/**
 * Computes the key of a password in another thread. It takes as long as a hundred requests, so only the user who signs
 * in waits for it.
 */
export async function prepareLogin(root: Records, { phone, passWord }: Record<string, unknown>, from: string) {
  const user = userWithPhone(root, phone)
  if (triesOf(root).paused(triesAt(from, user, phone), root.now)) return
  const [salt = ''] = (user?.password ?? '').split(':')
  const text = String(passWord ?? '')
  readyKey = { salt, text, key: await makeKey(text, salt) }
}

export const userWithPhone = (root: Records, phone: unknown): Doc | undefined => root.by('User', 'phone', phone)[0]

const triesAt = (from: string, user: Doc | undefined, phone: unknown) =>
  [from, user?.id ?? String(phone).slice(0, 20), user?.password].join()

/** The most wrong passwords from one IP address in a day, for all accounts together. */
const mostWrongPasswords = 50

/**
 * Ten wrong passwords for an account, then a pause of five minutes. It holds for the IP address that they came from, so
 * that nobody locks out the owner of an account, and ends with a new password.
 *
 * An address from which many accounts are tried pauses, too. It may be that of an office, or of a proxy that doesn't say
 * who asks, so whoever has last signed in there still does. Wrong passwords are answered alike for all accounts, so
 * that strangers don't learn who these people are. `phone`: the number that was typed for a login.
 */
export function tryPassword(root: Records, user: Doc | undefined, password: unknown, from = '', phone?: unknown) {
  const { now, today } = root
  const counts = triesOf(root)
  const pause = () => refuse('密码错误次数过多，请5分钟后再试，或通过“忘记密码”重新设置')
  const own = triesAt(from, user, phone)
  if (counts.paused(own, now)) pause()
  const all = `passwords from ${from} on ${today}`
  const isLogin = phone !== undefined
  const isPaused = isLogin && counts.paused(all, now, mostWrongPasswords)

  const right = matchesPassword(password, user?.password)
  if (user && right && (!isPaused || user.lastAddress === from)) {
    counts.forget(own)
    if (user.lastAddress !== from) root.put('User', user.id, { lastAddress: from })
    return true
  }
  const typed = user?.phone ?? String(phone).slice(0, 20)
  if (!right) counts.wrong(own, now, from, typed)
  if (isPaused) pause()
  if (isLogin) counts.wrong(all, now, from, typed, mostWrongPasswords)
  return false
}
