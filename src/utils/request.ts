import { overtakenCode, type Answer, type Call } from '@/api/endpoints'
import { phoneStorage } from '@/platform/storage'
import { toast } from '@/shell/feedback'
import { openPage, relaunch, stack } from '@/shell/stack'
import { guestPages, loginPage } from '@/pages'
import { config } from './config'
import { noticeOutage, startReconnecting } from './line'
import { trackSubmission } from './submissions'

const patience = 60_000

/** Headers with the token, made anew for each request, since the login may have changed. */
export function tokenHeaders(): Record<string, string> {
  const token = phoneStorage.mobileInfo?.token
  return token ? { token, Authorization: `Bearer ${token}` } : {}
}

/** The number of lost answers so far. */
export let lostAnswerCount = 0

/** Resolves with the whole answer, or rejects with a message that the user has already seen. */
export async function request({ url, method, data, responseType }: Call): Promise<unknown> {
  const headers = tokenHeaders()
  const get = method === 'GET'
  const text = JSON.stringify(data)
  const sent = trackSubmission(method + url + text)
  const query = queryText({ ...(get && (data as object)), ...(sent && { once: sent.once }) })
  let status: number
  let body: unknown
  try {
    const response = await fetch(config.api_url + url + query, {
      method,
      headers: { 'content-type': 'application/json', ...headers },
      body: get ? undefined : text,
      signal: AbortSignal.timeout(patience),
    })
    status = response.status
    body = responseType && status === 200 ? await response.arrayBuffer() : parse(await response.text())
  } catch (error) {
    console.debug(url, error)
    lostAnswerCount++
    sent?.lost(lostAnswerCount)
    startReconnecting()
    return fail('连接超时，请检查您的网络。')
  }
  // a proxy may send a web page in place of the answer, such as its own login page
  const isPage = /^\s*</.test(String(body))
  if (status !== 200 || isPage) {
    lostAnswerCount++
    sent?.lost(lostAnswerCount)
    noticeOutage(status)
    return fail(`[${status}] 系统处理失败`)
  }
  const { code, msg } = (body ?? {}) as Partial<Answer>
  if (responseType || !code || Number(code) === 0 || Number(code) === 200) return body
  sent?.refused()
  if (Number(code) === 555 || String(msg).includes('缓存失效')) {
    expire(headers.token)
    throw msg ?? ''
  }
  if (Number(code) === overtakenCode) {
    toast(msg!)
    return body
  }
  return fail(msg || '系统处理失败')
}

function fail(text: string): never {
  toast(text)
  throw text
}

/** Parses an answer; some endpoints send a plain path instead of JSON. */
function parse(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return text
  }
}

function queryText(data: object) {
  const text = new URLSearchParams(data as Record<string, string>).toString()
  return text && `?${text}`
}

let expiring = false

/** Signs the user out after the service has rejected the token, unless they have signed in again meanwhile. */
function expire(token?: string) {
  if (expiring || token !== phoneStorage.mobileInfo?.token) return
  expiring = true
  delete phoneStorage.mobileInfo
  delete phoneStorage.freeInter
  setTimeout(() => {
    expiring = false
    const [lowest, above] = stack
    const cameFor = lowest && guestPages[lowest.info.path]
    const isGuest = cameFor && lowest.query[cameFor]
    // don't interrupt users who are already on the login page
    const signsIn = (isGuest ? above : lowest)?.info.path === loginPage
    if (phoneStorage.mobileInfo?.token || signsIn) return
    if (isGuest && !above) openPage(lowest, loginPage, { state: 1 })
    else relaunch(loginPage)
  }, 2000)
}
