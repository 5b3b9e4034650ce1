import { createHash, randomBytes, randomInt, scryptSync, timingSafeEqual } from 'node:crypto'
import dayjs from 'dayjs'
import { inUse } from './kind'
import { refuse, World, type Records } from './world'
import type { Doc, Store } from './store'

export function hashPassword(password: string) {
  const salt = randomBytes(16)
  return `${salt.toString('hex')}:${scryptSync(password, salt, 32).toString('hex')}`
}

export function checkPassword(password: unknown, hash = '') {
  const [salt = '', key = ''] = hash.split(':')
  const given = scryptSync(String(password ?? ''), Buffer.from(salt, 'hex'), 32)
  return key.length === 64 && timingSafeEqual(given, Buffer.from(key, 'hex'))
}

const digest = (token: string) => createHash('sha256').update(token).digest('hex')

/** A new token; only its digest is kept. */
export function signIn(root: Records, user: Doc): string {
  const token = randomBytes(24).toString('hex')
  root.add('Session', { digest: digest(token), userId: user.id })
  return token
}

export const signOut = (root: Records, userId: string) => {
  for (const session of root.by('Session', 'userId', userId)) root.remove('Session', session.id)
}

/** the answer to a token that nobody has any more */
export const expired = { code: 555, msg: '登录已失效，请重新登录' }

export function worldOf(root: Records, token: string | undefined): World | undefined {
  const session = token && root.by('Session', 'digest', digest(token))[0]
  const user = session && root.get('User', session.userId)
  if (!user) return
  // the team chosen last, or another one when the user is no longer in it
  for (const team of [user.fkEnterpriseId, ...root.by('Membership', 'fkUserId', user.id).map((entry) => entry.team)]) {
    const member = team && root.of(team).by('EnterpriseEmp', 'fkUserId', user.id)[0]
    if (member && inUse(member)) return new World(root, user, member, team)
  }
  return new World(root, user, undefined)
}

/**
 * A code for one phone and one purpose, good for ten minutes and one use. There is no SMS here: it is printed where
 * the service runs, or is always the one in SMS_CODE.
 */
export function sendCode(root: Records, phone: string, purpose: string) {
  if (!/^1[3-9]\d{9}$/.test(phone)) refuse('手机号格式不正确')
  for (const old of root.by('Code', 'phone', phone)) if (old.purpose === purpose) root.remove('Code', old.id)
  const code = process.env.SMS_CODE || String(randomInt(100000, 1000000))
  root.add('Code', { phone, purpose, code })
  if (!process.env.VITEST) console.log(`验证码 ${code} → ${phone}`)
}

/** How often each code was tried, by its id. A refused request keeps nothing in the records, so it is counted here. */
const guesses = new WeakMap<Store, Map<string, number>>()

export function useCode(root: Records, phone: string, purpose: string, code: unknown) {
  const sent = root.by('Code', 'phone', phone).find((doc) => doc.purpose === purpose)
  const fresh = sent && dayjs(root.now).diff(sent.createTime, 'minute') < 10
  if (!sent || !fresh) refuse('验证码错误或已过期')
  const counts = guesses.get(root.store) ?? new Map<string, number>()
  const tried = (counts.get(sent.id) ?? 0) + 1
  guesses.set(root.store, counts.set(sent.id, tried))
  if (tried > 5 || sent.code !== String(code ?? '').trim()) refuse('验证码错误或已过期')
  root.remove('Code', sent.id)
}
