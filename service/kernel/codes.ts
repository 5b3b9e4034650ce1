import { randomInt } from 'node:crypto'
import dayjs from 'dayjs'
import { sampleLogins } from './sample'
import type { Doc } from './store'
import { triesOf } from './tries'
import { refuse, type Records } from './world'

const codeFor = (root: Records, phone: string, purpose: string) =>
  root.by('Code', 'phone', phone).find((doc) => doc.purpose === purpose)

const codesKey = (from?: string) => `codes ${from}`
/**
 * The number of codes that one IP address can request at once: colleagues in an office share one, and may register on
 * the same morning.
 */
const mostCodes = 50

/** The most wrong tries for a long code from other IP addresses than the one that requested it. */
const mostCodeGuesses = 100

/**
 * Whether there were too many wrong codes for this phone and purpose for a short code to be safe, no matter how many
 * codes were sent.
 */
const needsLongCode = (root: Records, phone: string, purpose: string) =>
  triesOf(root).get(`${purpose} ${phone}`).count >= 5

/**
 * The message for users whose code is printed in the terminal, not sent. Those of the sample's people always are, since
 * their invented numbers may belong to strangers.
 */
export function printedNotice(phone: string) {
  const url = process.env.SMS_URL
  if (url && Object.values(sampleLogins).every((one) => one.phone !== phone)) return
  return `${url ? '' : '未开通短信，'}验证码显示在服务器上，请向管理员索取`
}

/**
 * Sends a code for one phone and one purpose, valid for ten minutes and one use. After wrong guesses, codes get longer
 * and the guesser has to pause; locking the phone instead would lock out its owner. Tests may fix the code with
 * SMS_CODE. `from` is the IP address of somebody who isn't signed in: it gets 50 unused codes, then one every five
 * minutes.
 */
export function sendCode(root: Records, phone: string, purpose: string, from?: string) {
  if (!/^1[3-9]\d{9}$/.test(phone)) refuse('手机号格式不正确')
  const asked = triesOf(root)
  if (asked.paused(codesKey(from), root.now, mostCodes)) refuse('获取验证码过于频繁，请5分钟后再试')
  const long = needsLongCode(root, phone, purpose)
  const old = codeFor(root, phone, purpose)
  const wait = old && old.long === long ? 60 - dayjs(root.now).diff(old.createTime, 'second') : 0
  if (wait > 0 && wait <= 60) refuse(`${printedNotice(phone) ?? '验证码已发送，请查看短信'}，或在${wait}秒后重新获取`)
  if (old) root.remove('Code', old.id)
  const least = long ? 1e7 : 1e5
  const code = process.env.SMS_CODE || String(randomInt(least, least * 10))
  unsentCodes.push(root.add('Code', { phone, purpose, code, long, from }))
  if (from !== undefined) asked.add(codesKey(from), root.now)
}

/** The codes of the current request, which are sent once they are stored. */
const unsentCodes: Doc[] = []

/**
 * Posts the codes to the company's SMS service at SMS_URL. Without that setting they are printed in the terminal, and
 * the user gets a `notice` about it. `fault` says why sending failed; the user can then request another code at once.
 */
export async function deliverCodes(root: Records): Promise<{ fault?: string; notice?: string }> {
  let notice: string | undefined
  const codes = unsentCodes.splice(0).filter(({ id }) => root.get('Code', id))
  for (const { id, phone, code } of codes) {
    notice = printedNotice(phone)
    if (notice) {
      if (!process.env.VITEST) console.log(`验证码 ${code} → ${phone}`)
      continue
    }
    const fault = await post(process.env.SMS_URL!, { phone, text: `验证码${code}，10分钟内有效，请勿告诉他人。` })
    if (!fault) continue
    console.error(`No message to ${phone}: ${fault}`)
    root.store.transaction(() => root.remove('Code', id))
    return { fault: '短信未能发出，请核对手机号后重新获取' }
  }
  return { notice }
}

/** Posts a message, and returns the reason if that failed. */
async function post(url: string, message: object) {
  try {
    const answer = await fetch(url, {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify(message),
      signal: AbortSignal.timeout(10_000),
    })
    return answer.ok ? '' : `${answer.status} ${(await answer.text()).slice(0, 200)}`
  } catch (error) {
    return String((error as Error).cause ?? error)
  }
}

/**
 * Checks and uses up a code, and returns its id. `from` is the IP address of somebody who isn't signed in; nobody else
 * can make a signed-in user pause.
 */
export function useCode(root: Records, phone: string, purpose: string, code: unknown, from?: string) {
  const tries = triesOf(root)
  const key = `${purpose} ${phone}`
  const own = `${key} ${from}`
  if (tries.paused(own, root.now)) refuse('验证码错误次数过多，请5分钟后再试')
  const sent = codeFor(root, phone, purpose)
  const fresh = sent && dayjs(root.now).diff(sent.createTime, 'minute') < 10
  if (!sent || !fresh) refuse('验证码错误或已过期')
  if (!sent.long && needsLongCode(root, phone, purpose)) refuse('验证码错误次数过多，请重新获取')
  if (sent.from !== from && tries.get(sent.id).count >= mostCodeGuesses) refuse('验证码错误次数过多，请重新获取')
  if (sent.code !== String(code ?? '').trim()) {
    tries.wrong(own, root.now, from, phone)
    if (from !== undefined) for (const one of [key, sent.id]) tries.add(one, root.now)
    refuse('验证码错误或已过期')
  }
  tries.forget(own)
  tries.forget(key)
  tries.forget(sent.id)
  // once, since a request that is refused after this leaves the code valid
  const used = `used ${sent.id}`
  if (!tries.get(used).count) tries.takeBack(codesKey(from))
  tries.add(used, root.now)
  root.remove('Code', sent.id)
  return sent.id
}
