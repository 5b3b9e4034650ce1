/*
 * Runs the real `request` against a mocked `fetch` and checks what callers, the toast, the stored
 * login and the page stack get from each kind of answer. Tests queue answers in the order in which
 * the requests will take them. Timers are fake, so reconnecting and signing out wait until a test
 * advances the clock. Module state, such as the time of the last reconnection, outlives a test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { endpoints, sendWith } from '@/api/endpoints'
import { phoneStorage } from '@/platform/storage'
import { surfaces } from '@/shell/feedback'
import * as shell from '@/shell/stack'
import { config } from './config'
import { reconnections } from './line'
import { request } from './request'
import { submitOnce, renewForm } from './submissions'

const relaunch = vi.fn()
const network = vi.fn<typeof fetch>()
/**
 * A text is sent as it stands, which allows plain paths and web pages; anything else becomes JSON.
 */
const answer = (body: unknown, status = 200) =>
  network.mockResolvedValueOnce(new Response(typeof body === 'string' ? body : JSON.stringify(body), { status }))

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('fetch', network)
  relaunch.mockReset()
  vi.spyOn(shell, 'relaunch').mockImplementation(relaunch)
  network.mockReset()
  surfaces.toast = undefined
  shell.stack.splice(0, Infinity, { info: {} } as shell.OpenPage) // a page without running requests
  phoneStorage.mobileInfo = { token: 'abc' }
  config.api_url = 'http://service/testapi'
})
// A sign-out still waiting would leave `expiring` set, and later expiries would be ignored.
afterEach(() => vi.runAllTimers())

const ask = () => request({ url: '/api/x', method: 'POST', data: {} })

// An answer without a code is a success even if its message speaks of an expired login, since the
// message is read only after a failing code.
test.each([
  [{ code: 200, data: [1] }],
  [{ code: '200' }],
  [{ data: 1, msg: '登录缓存失效' }],
  [{ code: 0 }],
  ['upload/plain/path.docx'],
])('the answer %o is a success and is returned whole', async (body) => {
  answer(body)
  expect(await ask()).toEqual(body)
  expect(surfaces.toast).toBeUndefined()
})

test.each([
  [{ code: 500, msg: '名称重复' }, 200, '名称重复'],
  [{}, 404, '[404] 系统处理失败'],
  [{ code: 200 }, 201, '[201] 系统处理失败'],
  ['\n<!doctype html><title>登录</title>', 200, '[200] 系统处理失败'],
])('the answer %o with status %i is rejected with its message', async (body, status, text) => {
  answer(body, status)
  await expect(ask()).rejects.toBe(text)
  expect(surfaces.toast?.text).toBe(text)
})

test('a request without an answer within a minute is rejected', async () => {
  network.mockRejectedValueOnce(new DOMException('late', 'TimeoutError'))
  await expect(ask()).rejects.toBe('连接超时，请检查您的网络。')
  expect(surfaces.toast?.text).toBe('连接超时，请检查您的网络。')
})

test('a proxy without its service counts as a lost connection, unless that was back within the last minute', async () => {
  vi.setSystemTime('2099-01-01') // long after the connection was back in other tests
  const before = reconnections.value
  const refused = async () => {
    answer('', 502)
    await expect(ask()).rejects.toBe('[502] 系统处理失败')
  }
  const back = async (ms: number) => {
    await vi.advanceTimersByTimeAsync(ms)
    return reconnections.value - before
  }
  await refused()
  // The knock after 3 seconds takes this answer, so the service still counts as away and the next
  // knock follows 3 seconds later.
  answer('', 503)
  expect(await back(3000)).toBe(0)
  network.mockResolvedValue(new Response())
  expect(await back(3000)).toBe(1)
  // This failure comes right after the return, so nothing knocks during the next minute. After
  // exactly 60,000 ms the return is no longer recent, and the next 502 starts knocking again.
  await refused()
  expect(await back(60_000)).toBe(1)
  await refused()
  expect(await back(3000)).toBe(2)
})

test('a form sends the same data with the same idempotency key until it is renewed', async () => {
  const save = (name: string) =>
    submitOnce(() => request({ url: '/save', method: 'POST', data: { name } })).catch(() => undefined)
  network.mockRejectedValueOnce(new TypeError())
  answer('', 502)
  answer({ code: 500, msg: '名称重复' })
  for (let times = 0; times < 3; times++) answer({ code: 200 })
  // The first 水费 may have arrived although its answer was lost. The refusal of 电费 therefore keeps
  // the form's key, and the fourth call repeats the first idempotency key.
  for (const name of ['水费', '水费', '电费', '水费']) await save(name)
  renewForm(shell.topPage.value!)
  await save('水费')
  await ask()
  const keys = network.mock.calls.map(([url]) => new URL(String(url)).searchParams.get('once'))
  const [first, , other, , next] = keys
  // The last request runs outside `submitOnce` and has no key.
  expect(keys).toEqual([first, first, other, first, next, null])
  expect(new Set(keys).size).toBe(4)
})

test('an expired session ends once, without a message, and opens the login page', async () => {
  // The code may be a number or text, and 500 counts only because of its message. All three
  // requests carry the same token, but the first expiry makes the others do nothing.
  for (const code of [555, '555', 500]) answer({ code, msg: '登录缓存失效，请重新登录' })
  const results = await Promise.allSettled([ask(), ask(), ask()])
  expect(results.map((result) => result.status)).toEqual(['rejected', 'rejected', 'rejected'])
  expect([phoneStorage.mobileInfo, surfaces.toast]).toEqual([undefined, undefined])
  vi.advanceTimersByTime(2000)
  expect(relaunch).toHaveBeenCalledExactlyOnceWith('pagesA/login/appLogin')
})

test('a late answer to an earlier session does not end the new one', async () => {
  answer({ code: 555 })
  // The old token is read before `ask` first waits, so the login set next doesn't change what this
  // request sent.
  const late = ask()
  phoneStorage.mobileInfo = { token: 'new' }
  await expect(late).rejects.toBeDefined()
  vi.advanceTimersByTime(2000)
  expect([phoneStorage.mobileInfo, vi.mocked(relaunch).mock.calls]).toEqual([{ token: 'new' }, []])
})

test('each type of endpoint sends its own method, path and body', async () => {
  sendWith(request)
  const api = endpoints({
    save: '/a/save',
    list: { get: '/a/list' },
    one: { get: '/a/one/' },
    drop: { delete: '/a' },
    sheet: { bytes: '/a/sheet' },
  })
  for (let calls = 0; calls < 6; calls++) answer({ code: 200 })
  await api.save()
  await api.save([{ id: 1 }])
  await api.list({ name: '甲&乙' })
  await api.one('12/3')
  await api.drop({ sn: 'x' })
  expect(await api.sheet({})).toBeInstanceOf(ArrayBuffer)
  // The 22 characters cut off are those of `config.api_url`.
  expect(network.mock.calls.map(([url, init]) => [init?.method, String(url).slice(22), init?.body])).toEqual([
    ['POST', '/a/save', '{}'],
    ['POST', '/a/save', '[{"id":1}]'],
    ['GET', `/a/list?name=${encodeURIComponent('甲&乙')}`, undefined],
    ['GET', '/a/one/12%2F3', undefined],
    ['DELETE', '/a', '{"sn":"x"}'],
    ['POST', '/a/sheet', '{}'],
  ])
  expect(network.mock.calls[0]![1]!.headers).toEqual({
    'content-type': 'application/json',
    token: 'abc',
    Authorization: 'Bearer abc',
  })
})
