import { createHash, randomBytes, randomInt, scrypt, scryptSync, timingSafeEqual } from 'node:crypto'
import { promisify } from 'node:util'
import dayjs from 'dayjs'
import { inUse } from './kind'
import { refuse, World, type Records } from './world'
import type { Doc, Store } from './store'

export function hashPassword(password: string) {
  const salt = randomBytes(16)
  return `${salt.toString('hex')}:${scryptSync(password, salt, 32).toString('hex')}`
}

function checkPassword(password: unknown, hash = '') {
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

/** Wrong tries are counted here, since a refused request keeps nothing in the records. */
const tries = new WeakMap<Store, Map<string, { count: number; last: string }>>()
function triesOf({ store }: Records) {
  const counts = tries.get(store) ?? new Map()
  tries.set(store, counts)
  if (counts.size > 100_000) counts.delete(counts.keys().next().value!)
  return {
    get: (key: string) => counts.get(key) ?? { count: 0, last: '' },
    /** after ten wrong ones, for five minutes */
    paused(key: string, now: string) {
      const { count, last } = this.get(key)
      return count >= 10 && dayjs(now).diff(last, 'minute') < 5
    },
    add: (key: string, last: string) => counts.set(key, { count: (counts.get(key)?.count ?? 0) + 1, last }),
    takeBack(key: string) {
      const { count, last } = this.get(key)
      if (count > 1) counts.set(key, { count: count - 1, last })
      else counts.delete(key)
    },
    forget: (key: string) => counts.delete(key),
  }
}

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
  else counts.add(key, root.now)
  return right
}

const digest = (token: string) => createHash('sha256').update(token).digest('hex')

/** A new token; only its digest is kept. */
export function signIn(root: Records, user: Doc): string {
  const token = randomBytes(24).toString('hex')
  root.add('Session', { digest: digest(token), userId: user.id })
  return token
}

/** Ends all logins of a user. */
export function signOut(root: Records, userId: string) {
  for (const { id } of root.by('Session', 'userId', userId)) root.remove('Session', id)
}

/** the answer to a token that nobody has any more */
export const expired = { code: 555, msg: '登录已失效，请重新登录' }

const sessionOf = (root: Records, token = ''): Doc | undefined => {
  const session = token && root.by('Session', 'digest', digest(token))[0]
  return session && !forgotten(root, session) ? session : undefined
}

/** A login that nobody has used for this many days ends by itself. */
const lasting = 90
const lastUse = ({ usedOn, createTime }: Doc): string => usedOn ?? createTime.slice(0, 10)
const forgotten = (root: Records, session: Doc) => dayjs(root.today).diff(lastUse(session), 'day') > lasting

/** To be told once a day is enough. */
export function useSession(root: Records, id: string) {
  if (lastUse(root.need('Session', id)) < root.today) root.put('Session', id, { usedOn: root.today })
}
export function endForgotten(root: Records) {
  for (const session of root.all('Session')) if (forgotten(root, session)) root.remove('Session', session.id)
}

export function worldOf(root: Records, token: string | undefined): World | undefined {
  const session = sessionOf(root, token)
  const user = session && root.get('User', session.userId)
  if (!user) return
  // the team chosen last, or another one when the user is no longer in it
  for (const team of [user.fkEnterpriseId, ...root.by('Membership', 'fkUserId', user.id).map((entry) => entry.team)]) {
    const member = team && root.of(team).by('EnterpriseEmp', 'fkUserId', user.id)[0]
    if (member && inUse(member)) return new World(root, user, member, team, session.id)
  }
  return new World(root, user, undefined, undefined, session.id)
}

const codeFor = (root: Records, phone: string, purpose: string) =>
  root.by('Code', 'phone', phone).find((doc) => doc.purpose === purpose)

const codesTo = (from?: string) => `codes ${from}`

/** A short code is good as long as few wrong ones were tried for its phone and purpose, whichever codes were sent. */
const guessed = (root: Records, phone: string, purpose: string) => triesOf(root).get(`${purpose} ${phone}`).count >= 5

/**
 * A code for one phone and one purpose, good for ten minutes and one use. Where strangers are guessing, codes get longer,
 * and whoever guesses pauses: a lock would keep out the owner of the phone. There is no SMS here: the code is printed
 * where the service runs, or is always the one in SMS_CODE. `from`: the place that a stranger asks at. It gets ten codes
 * that nobody uses, then one in five minutes.
 */
export function sendCode(root: Records, phone: string, purpose: string, from?: string) {
  if (!/^1[3-9]\d{9}$/.test(phone)) refuse('手机号格式不正确')
  const asked = triesOf(root)
  if (asked.paused(codesTo(from), root.now)) refuse('获取验证码过于频繁，请5分钟后再试')
  const long = guessed(root, phone, purpose)
  const old = codeFor(root, phone, purpose)
  const wait = old && old.long === long ? 60 - dayjs(root.now).diff(old.createTime, 'second') : 0
  if (wait > 0 && wait <= 60) refuse(`验证码已发送，请查看短信，或在${wait}秒后重新获取`)
  if (old) root.remove('Code', old.id)
  const least = long ? 1e7 : 1e5
  const code = process.env.SMS_CODE || String(randomInt(least, least * 10))
  root.add('Code', { phone, purpose, code, long })
  if (from !== undefined) asked.add(codesTo(from), root.now)
  if (!process.env.VITEST) console.log(`验证码 ${code} → ${phone}`)
}

/** `from`: the place that a stranger types it at. Of those who have signed in, nobody else can make them pause. */
export function useCode(root: Records, phone: string, purpose: string, code: unknown, from?: string) {
  const tries = triesOf(root)
  const key = `${purpose} ${phone}`
  const own = `${key} ${from}`
  if (tries.paused(own, root.now)) refuse('验证码错误次数过多，请5分钟后再试')
  const sent = codeFor(root, phone, purpose)
  const fresh = sent && dayjs(root.now).diff(sent.createTime, 'minute') < 10
  if (!sent || !fresh) refuse('验证码错误或已过期')
  if (!sent.long && guessed(root, phone, purpose)) refuse('验证码错误次数过多，请重新获取')
  if (sent.code !== String(code ?? '').trim()) {
    tries.add(own, root.now)
    if (from !== undefined) tries.add(key, root.now)
    refuse('验证码错误或已过期')
  }
  tries.forget(own)
  tries.forget(key)
  tries.takeBack(codesTo(from))
  root.remove('Code', sent.id)
}
