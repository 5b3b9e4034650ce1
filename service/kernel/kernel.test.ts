// @vitest-environment node
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { basename, join } from 'node:path'
import { readFile } from 'node:fs/promises'
import { setTimeout as pause } from 'node:timers/promises'
import { afterAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { endpoints } from '../../src/api/endpoints'
import { loginApi } from '../../src/api/loginApi'
import { mobileApi } from '../../src/api/mobileApi'
import { createService, type Service } from './app'
import { areas } from './areas'
import { cpuTime } from './budget'
import { add, detail, edit, isFound, declareKind, list, remove, select } from './kind'
import { sampleImage } from '../../tests/sample'
import { sampleLogins, samplePassword } from './sample'
import { Page, Reply, serve, serveOpen } from './serve'
import { sendCode, useCode } from './codes'
import { prepareLogin } from './passwords'
import type { Doc } from './store'
import { turns } from './turns'
import { wrongShape } from './values'
import { cachedForTeam, refuse, type Records } from './world'

/**
 * The services start on this fixed day, so that tests can set the clock relative to it: to 09:02,
 * to the next day or to months later.
 */
const today = '2026-03-16'
/**
 * All tests share this folder, while `beforeEach` makes a new service for each. The first test
 * expects just its own upload in it, so a test that leaves uploads behind must not run earlier.
 */
const files = mkdtempSync(join(tmpdir(), 'kernel-'))
afterAll(() => rmSync(files, { recursive: true }))

const towers = endpoints({
  list: '/test/list',
  detail: '/test/detail',
  add: '/test/add',
  edit: '/test/edit',
  remove: '/test/remove',
  fail: '/test/fail',
  look: '/test/look',
})

// `usedBy` is what makes the deletion of a tower fail while a flat holds its id in `fkTowerId`.
declareKind('Tower', { search: ['name', 'address'], filters: ['type'], own: ['rooms'], usedBy: { Flat: 'fkTowerId' } })
declareKind('Model', { builtIn: true })
declareKind('Flat', {})
serve(towers, {
  list: list('Tower'),
  detail: detail('Tower'),
  add: add('Tower'),
  edit: edit('Tower'),
  remove: remove('Tower'),
  // Sends a code and also answers data. The server treats a failed delivery differently in that
  // case: the record is still answered, with the failure as a notice.
  look({ phone }, w) {
    sendCode(w.root, phone, 'look')
    return { phone }
  },
  // Leaves one change of each sort before it refuses: a new record, a stored file and a changed
  // record. The rollback has to undo all three.
  fail: (_, w) => {
    w.add('Tower', { name: 'half done' })
    w.files.save(Buffer.from('%PDF'), 'half done.pdf')
    w.put('Tower', w.all('Tower')[0]!.id, { name: 'spoilt' })
    refuse('不行')
  },
})

// The address ends in a slash, so the last segment of a requested path becomes the `id`:
// `/test/page/7` calls the handler with `7`.
serveOpen(endpoints({ page: { get: '/test/page/' } }), { page: ({ id }) => new Reply(new Page(`<b>${id}</b>`)) })

let service: Service
let admin: string

/**
 * A text is sent as it stands, so that tests can send broken JSON; anything else is encoded. The
 * default token is read at the time of the call and also replaces `undefined`, so a request
 * without a login must pass an empty text.
 */
const send = async (path: string, body: unknown, token = admin, method = 'POST') => {
  const response = await service.fetch(
    new Request(`http://x/testapi${path}`, {
      method,
      headers: { 'content-type': 'application/json', token },
      body: method === 'GET' ? undefined : typeof body === 'string' ? body : JSON.stringify(body),
    }),
  )
  // Refusals have HTTP status 200 as well, and `code` tells the outcome. An answer that isn't JSON
  // makes the calling test fail here.
  return {
    status: response.status,
    ...((await response.json()) as { code: number; msg: string; data: any; recordCount: number }),
  }
}
const call = (endpoint: { path: string }, body: unknown = {}, token?: string) => send(endpoint.path, body, token)
/**
 * The empty token matters: with the default, the login in `beforeEach` would be sent with the
 * token of the previous test's service.
 */
const login = async ({ phone }: { phone: string }) =>
  (await call(loginApi.appLogin, { phone, passWord: samplePassword }, '')).data.token as string

/**
 * No content type is set, since `Request` derives it from the form together with the boundary. One
 * written by hand would lack the boundary, and the server couldn't split the form.
 */
async function upload(name: string, text = '%PDF', token = admin) {
  const form = new FormData()
  form.set('file', new File([text], name))
  const init = { method: 'POST', body: form, headers: { token } }
  const answer = await service.fetch(new Request('http://x/testapi/api/upload/uploadFile', init))
  return (await answer.json()) as { code: number; msg: string }
}

// Records, sessions and the clock start anew for each test. The service must exist before the
// login, which goes through its endpoint.
beforeEach(async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {}) // the service warns about wrong passwords
  service = await createService({ db: await sampleImage(today), files, today })
  admin = await login(sampleLogins.admin)
})

test('a refused request changes nothing in the database, in memory or among uploads', async () => {
  await call(towers.add, { name: '一号楼' })
  // Stored outside the refused request, so it must outlast the rollback that removes `half
  // done.pdf`.
  const upload = service.root.files.save(Buffer.from('%PDF'), 'before.pdf')
  expect(await call(towers.fail)).toMatchObject({ status: 200, code: 500, msg: '不行' })
  expect((await call(towers.list)).data.map((row: any) => row.name)).toEqual(['一号楼'])
  expect(readdirSync(join(files, 'upload'))).toEqual([basename(upload)])
  // The list above shows the state in memory. A second service made from the database image shows
  // what was really stored, and it knows the token of `admin` too, since sessions are part of the
  // database.
  const copy = await createService({ db: service.image(), files, today })
  expect(copy.world(admin)!.all('Tower')).toHaveLength(1)
})

test('a repeated submission with the same idempotency key gets the first answer, also after a restart', async () => {
  const submit = (number: string, body: object, token?: string) =>
    send(`${towers.add.path}?once=${number}`, body, token)
  const first = await submit('1', { name: '一号楼' })
  // With the tower gone, a second execution would show: the list below would contain a tower
  // again.
  await call(towers.remove, { id: first.data.id })
  service = await createService({ db: service.image(), files, today })
  expect(await submit('1', { name: '一号楼' })).toEqual(first)
  expect((await call(towers.list)).data).toEqual([])

  // an equal submission, and one by another user, count as new
  await submit('2', { name: '一号楼' })
  // The key is the same as in the line before, but the user is another one, so both towers are
  // created.
  await submit('2', { name: '二号楼' }, await login(sampleLogins.member))
  expect((await call(towers.list)).data).toHaveLength(2)
  // The refused request leaves key 3 free: the next submission with it is carried out instead of
  // getting the stored refusal.
  expect(await send(`${towers.fail.path}?once=3`, {})).toMatchObject({ code: 500 })
  expect((await submit('3', { name: '三号楼' })).code).toBe(200)
})

test('a repeated registration gets the same answer, and each repeated login a session of its own', async () => {
  const person = { phone: '13600136000', passWord: 'xiaoman88' }
  await call(loginApi.getCode, { ...person, type: '1' }, '')
  // The answer to the request doesn't contain the code, so it is taken from the records.
  const { code } = service.root.by('Code', 'phone', person.phone)[0]!
  // The path is part of the key, so the registration and the login don't share one. Both requests
  // of a pair do.
  const twice = async (endpoint: { path: string }) => [
    await send(`${endpoint.path}?once=1${endpoint.path}`, { ...person, code }, ''),
    await send(`${endpoint.path}?once=1${endpoint.path}`, { ...person, code }, ''),
  ]
  expect(await twice(loginApi.appRegister)).toMatchObject([{ code: 200 }, { code: 200 }])
  // A stored answer would be equal to the first. A different one shows that the second login was
  // carried out and began another session.
  const [one, other] = await twice(loginApi.appLogin)
  expect(other).not.toEqual(one)
})

test('indexes and cached values follow every change, also one that is rolled back', () => {
  const w = service.world(admin)!
  const does = <T>(run: () => T) => w.store.transaction(run)
  // Made once, outside of `read`: indexes are kept by the identity of the function, so a new one
  // in each call would add an index each time, until the group throws.
  const floor = ({ no }: Doc) => no[0]
  const numbers = (docs: readonly Doc[]) => docs.map(({ no }) => no).join()
  // Reads each floor twice, through the index and through the cached fold, which must agree. The
  // floors are numbers here while `floor` returns a character; both are compared as text, so 1
  // finds `'1'`.
  const read = () => [
    numbers(w.all('Flat')),
    ...[1, 2].flatMap((each) => [numbers(w.by('Flat', floor, each)), w.fold('Flat', floor, each, numbers)]),
  ]
  const [a, b, c] = does(() => ['11', '12', '21'].map((no) => w.add('Flat', { no }).id))
  expect(read()).toEqual(['11,12,21', '11,12', '11,12', '21', '21'])
  does(() => w.put('Flat', a, { no: '22' }))
  // The changed flat moves to floor 2 and stands before `21`, although it joined later, because
  // lists keep the order of creation and it was created first.
  expect(read()).toEqual(['22,12,21', '12', '12', '22,21', '22,21'])
  const spoil = () => {
    w.remove('Flat', a)
    w.put('Flat', c, { no: '13' })
    w.put('Flat', b, { no: '14' })
    w.add('Flat', { no: '15' })
    // The open transaction already sees its own changes. Flat `a` is gone, `b` is now 14 and `c`
    // 13, so floor 1 reads 14, 13, 15 in the order of creation and floor 2 is empty.
    expect(read()).toEqual(['14,13,15', '14,13,15', '14,13,15', '', ''])
    refuse('不行')
  }
  expect(() => does(spoil)).toThrow('不行')
  // After the rollback `a` is first again instead of last, which works because its position
  // outlives its removal. The folds cached during the transaction must be gone, too.
  expect(read()).toEqual(['22,12,21', '12', '12', '22,21', '22,21'])
})

test('built-in records are shared by all teams and cannot be changed by them', () => {
  const { root } = service
  const w = service.world(admin)!
  const does = <T>(run: () => T) => root.store.transaction(run)
  // Added through `root` and not through a team, which is what makes the record a built-in one.
  // The next line adds one that belongs to the team.
  const { id } = does(() => root.add('Model', { name: '两室一厅' }))
  const own = does(() => w.add('Model', { name: '三室' })).id
  expect(select('Model', {}, w).map(({ name }) => name)).toEqual(['三室', '两室一厅'])
  // Both ways of reading through a team, by id and by index, also find the shared record.
  expect([w.find(id)?.doc.name, w.by('Model', 'name', '两室一厅').length]).toEqual(['两室一厅', 1])
  for (const change of [edit('Model'), remove('Model')])
    expect(() => does(() => change({ id, name: 'x' }, w))).toThrow('系统自带，不可更改')
  // The team may remove its own record of the same kind. The one left is the built-in one.
  does(() => remove('Model')({ id: own }, w))
  expect(select('Model', {}, w)).toHaveLength(1)
})

test('lists filter, search and page by the common rules', async () => {
  // Three towers are dated 10 March, and the last one to be added is dated 1 January. This tells
  // the order by date from the order of creation: 丁 comes last in the lists though it is the
  // newest record.
  service.clock.set('2026-03-10')
  for (const row of [
    { name: '甲', type: 1 },
    { name: '乙', type: '2', address: '甲路' },
    { name: '丙', type: 1, status: 0 },
  ])
    await call(towers.add, row)
  service.clock.set('2026-01-01')
  await call(towers.add, { name: '丁', type: 0 })
  // 丙 has status 0 and appears only when that status is asked for. A filter of 0 counts, while an
  // empty text, `undefined` as text and the prompt of a select box don't, and unknown fields are
  // ignored. With two rows per page, page 2 holds the third of three, and the count still covers
  // all pages; a page size of -1 returns everything.
  for (const [query, names, count] of [
    [{}, '乙甲丁', 3],
    [{ type: '1' }, '甲', 1],
    [{ type: 0 }, '丁', 1],
    [{ type: '', fkCompanyId: 'undefined', fkCompanyName: '请选择所属公司', other: 1 }, '乙甲丁', 3],
    [{ status: 0 }, '丙', 1],
    [{ keyWord: '甲' }, '乙甲', 2],
    [{ pageNo: 2, pageSize: 2 }, '丁', 3],
    [{ pageNo: 1, pageSize: -1 }, '乙甲丁', 3],
  ] as const) {
    // The query is the message of the assertion, since one test runs all of them.
    const { data, recordCount } = await call(towers.list, query)
    expect([data.map((row: any) => row.name).join(''), recordCount], JSON.stringify(query)).toEqual([names, count])
  }
})

// Pasted numbers carry invisible direction marks and no-break spaces, and may have or lack a
// country prefix. Full-width and half-width brackets, different apostrophes and middle dots,
// capitals and accents must not matter either. Several entries stop in the middle of the name,
// since a search runs while its text is incomplete.
test.each([
  ['13916880002', '139 1688 0002'],
  ['13916880002', '\u202a139\u00a01688\u00a00002\u202c'],
  ['13916880002', '\u202a+86 139-1688-0002\u202c'],
  ['回电139-1688-0002', '139-1688-0002'],
  ['+852 9123 4567', '91234567'],
  ['朗月（上海）', '朗月(上海)'],
  ['KIM MINSU (김민수)', 'kim minsu（김'],
  ['Nguyễn Văn Đức', 'nguyen van duc'],
  ['José O’Neil', "JOSE O'N"],
  ['阿不都·热合曼', '阿不都•热'],
])('a search finds %s by %s', (stored, typed) => {
  // The empty field before the stored one must not spoil the match.
  expect(isFound(['', stored], typed)).toBe(true)
  // One more digit must end the match. Without this check, a comparison that drops too much would
  // pass as well.
  expect(isFound([stored], `${typed}9`)).toBe(false)
})

test('a record in use cannot be deleted, neither by deletion nor by an edit', async () => {
  const { id } = (await call(towers.add, { name: '一号楼' })).data
  // There is no endpoint for flats in this test, so the flat is added directly, in a transaction
  // of its own.
  service.world(admin)!.store.transaction(() => service.world(admin)!.add('Flat', { fkTowerId: id }))
  expect((await call(towers.remove, { id })).code).toBe(500)
  // Setting the status to 0 hides a record from the usual lists, so it is refused like a deletion
  // while the tower is in use.
  expect((await call(towers.edit, { id, status: 0 })).code).toBe(500)
})

test('a team cannot see or change the records of another team', async () => {
  const { id } = (await call(towers.add, { name: '一号楼' })).data
  // The session moves to the other team and keeps its token, so the calls below are sent with the
  // same login.
  await call(mobileApi.changeEnterprise, { id: service.sample('team.second') })
  expect((await call(towers.list)).data).toEqual([])
  for (const endpoint of [towers.detail, towers.edit, towers.remove])
    expect((await call(endpoint, { id, name: 'x' })).code).toBe(500)
})

test('a former member sees nothing of the team', async () => {
  await call(towers.add, { name: '一号楼' })
  const member = await login(sampleLogins.member)
  // The member's own record in the team is read before it is removed, while their world still
  // contains it.
  const { store, member: card } = service.world(member)!
  store.transaction(() => service.world(admin)!.remove('EnterpriseEmp', card!.id))
  // The token still exists at this point. An answer without data is as good as an empty list; what
  // counts is that the tower isn't in it.
  expect((await call(towers.list, {}, member)).data ?? []).toEqual([])
})

test('users without a team cannot see each other’s records', async () => {
  const { root } = service
  // These users are added without a team. They get a copy of the administrator's stored password,
  // so that `login` works for them with the sample password.
  const [a, b] = ['13700000001', '13700000002'].map((phone) =>
    root.store.transaction(() =>
      root.add('User', {
        phone,
        name: phone,
        password: root.by('User', 'phone', sampleLogins.admin.phone)[0]!.password,
      }),
    ),
  )
  await call(towers.add, { name: 'private' }, await login(a as any))
  expect((await call(towers.list, {}, await login(b as any))).data ?? []).toEqual([])
})

test('a request without a login gets code 555, and one to an unknown endpoint code 501', async () => {
  expect((await call(towers.list, {}, 'unknown')).code).toBe(555)
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  expect(await call({ path: '/api/nobody' })).toMatchObject({
    status: 200,
    code: 501,
    msg: '本地服务未实现 /api/nobody',
  })
})

test('malformed requests are refused and store nothing', async () => {
  // The JSON breaks off after the colon.
  expect(await send(towers.add.path, '{"name":')).toMatchObject({ status: 200, code: 500 })
  expect(service.world(admin)!.all('Tower')).toEqual([])
  // Values that aren't texts, a broken percent sequence and the name of an inherited property must
  // all end in an orderly refusal. An uncaught error in the server would be answered as plain
  // text, on which `send` fails.
  for (const id of ['%E0%A4%A', {}, [], null, '__proto__']) expect((await call(towers.detail, { id })).code).toBe(500)
})

test('a value cached for a team is computed anew after each change, also after a rollback', () => {
  const { store } = service.root
  const w = service.world(admin)!
  // The argument is part of what is cached: floor 3 and floor 4 have counts of their own, as the
  // last line of the test checks.
  const count = cachedForTeam((w, floor: number) => w.by('Flat', 'floor', floor).length)
  const add = (records: Records, floor: number) => records.add('Flat', { floor })
  const before = count(w, 3)
  expect(() =>
    store.transaction(() => {
      add(w, 3)
      // Reading here puts a value into the cache that is true only inside the transaction. The
      // check after the rollback would find it if it were kept.
      expect(count(w, 3)).toBe(before + 1)
      refuse('不行')
    }),
  ).toThrow()
  expect(count(w, 3)).toBe(before)
  add(w, 3)
  expect([count(w, 3), count(w, 4)]).toEqual([before + 1, 0])
})

test('the file store serves only its own folder and takes no executable types', async () => {
  // The file really exists next to the upload folder, so a 404 for the paths that lead to it isn't
  // due to a missing file.
  writeFileSync(join(files, 'secret.txt'), 'x')
  for (const path of [
    '../secret.txt',
    '..%2fsecret.txt',
    'secret.txt',
    'upload/..%2f..%2fsecret.txt',
    '%E0%A4%A',
    'upload/%00.png',
  ])
    expect((await service.fetch(new Request(`http://x/files/${path}`))).status, path).toBe(404)
  // An extension must be present and be an accepted one. The folders in the last name make no
  // difference to that.
  for (const name of ['a.html', 'a.svg', 'a', '../../a.js']) expect((await upload(name)).code, name).toBe(500)
  // The same folders with an accepted extension: the upload succeeds, and the file is then found
  // under the path that the service answered, not under the one in the name.
  const { msg } = await upload('../../a.pdf')
  const stored = await service.fetch(new Request(`http://x/files/${msg}`))
  expect([stored.status, stored.headers.get('x-content-type-options')]).toEqual([200, 'nosniff'])
  // The content `%PDF` has four bytes, 0 to 3. `1-2` gives the two in the middle, `-1` the last
  // one, and `3-` everything from byte 3, which is again the last. `4-` starts behind the end, so
  // its start 4 exceeds its end 3 and the answer is 416.
  for (const [range, status, text] of [
    ['bytes=1-2', 206, 'PD'],
    ['bytes=-1', 206, 'F'],
    ['bytes=3-', 206, 'F'],
    ['bytes=4-', 416, ''],
  ] as const) {
    const part = await service.fetch(new Request(`http://x/files/${msg}`, { headers: { range } }))
    expect([part.status, await part.text()], range).toEqual([status, text])
  }
})

test.each([
  ['a.pdf', false], // with a policy, browsers show nothing of documents and videos
  ['a.mp4', false],
  ['a.txt', true],
])('the file %s has a content security policy: %s', async (name, has) => {
  const stored = await service.fetch(new Request(`http://x/files/${(await upload(name)).msg}`))
  expect(stored.headers.has('content-security-policy')).toBe(has)
})

test('strangers get a web page without scripts, as it is now', async () => {
  // Sent without a token, as a stranger's browser would do it.
  const page = await service.fetch(new Request('http://x/testapi/test/page/7'))
  const header = (name: string) => page.headers.get(name)
  expect([await page.text(), header('content-type'), header('cache-control')]).toEqual([
    '<b>7</b>',
    expect.stringContaining('text/html'),
    'no-store',
  ])
  expect(header('content-security-policy')).toContain("default-src 'none'")
})

test('a user’s uploads of one day are limited to a quarter of the free disk space', async () => {
  // A quarter of 400 is 100 bytes a day. One video of 60 fits, and a second by the same user would
  // make 120.
  vi.spyOn(service.root.files, 'freeSpace').mockReturnValue(400)
  const member = await login(sampleLogins.member)
  const video = (token?: string) => upload('a.mp4', 'x'.repeat(60), token)
  // The list of another user is requested while the upload is being received. The video must still
  // count for the administrator, so the member can upload one of their own in the next line.
  const [first] = await Promise.all([video(), call(towers.list, {}, member)])
  expect([first.code, (await video()).msg, (await video(member)).code]).toEqual([200, '今日上传的内容已达上限', 200])
  service.clock.set('2026-03-17')
  expect((await video()).code).toBe(200)
})

test('a document is stored in all its formats or not at all', () => {
  const stored = () => readdirSync(files, { recursive: true, encoding: 'utf8' }).filter((name) => name.endsWith('.pdf'))
  const before = stored()
  // The second name points into a folder that doesn't exist, so storing fails with `ENOENT`. No
  // `.pdf` may remain after that.
  const formats = { '.pdf': Buffer.from('x'), '/nowhere.docx': Buffer.from('x') }
  expect(() => service.root.files.saveDocument('合约', formats)).toThrow('ENOENT')
  expect(stored()).toEqual(before)
})

test('a verification code cannot be guessed, and guesses by others do not lock out the phone’s owner', () => {
  const { root, clock } = service
  const phone = '13700000009'
  const does = <T>(run: () => T) => root.store.transaction(run)
  // Each step has its own transaction, as a request has. A wrong guess throws and so rolls its
  // transaction back, yet it must be counted, or the limits below would never be reached.
  const get = () => does(() => sendCode(root, phone, 'forget'))
  const sent = () => root.by('Code', 'phone', phone)[0]!.code as string
  const use = (code: string, from = 'owner') => does(() => useCode(root, phone, 'forget', code, from))
  get()
  // A second code right after the first is refused; at 09:02 the next one can be had.
  expect(get).toThrow(/重新获取/)
  for (let guess = 0; guess < 3; guess++) expect(() => use('000000')).toThrow('错误或已过期')
  clock.set(`${today} 09:02:00`)
  get()
  // The guesses add up over both codes: three at the first and two at the second make five. After
  // that even the correct code is refused, and a new one is needed.
  for (let guess = 0; guess < 2; guess++) expect(() => use('000000')).toThrow('错误或已过期')
  expect(() => use(sent())).toThrow('请重新获取')
  get() // sent at once, and longer
  for (let guess = 0; guess < 10; guess++) expect(() => use('000000', 'stranger')).toThrow('错误或已过期')
  // Ten wrong guesses make the stranger wait, even with the correct code, while the owner can use
  // the same code two lines later.
  expect(() => use(sent(), 'stranger')).toThrow('5分钟后再试')
  expect(sent()).toHaveLength(8)
  use(sent())
  // A used code clears the count, so the next one is sent without a wait and is back to six
  // characters from eight.
  get()
  expect(sent()).toHaveLength(6)
})

test('after a hundred wrong guesses a long code works only from the address that requested it', () => {
  const { root, clock } = service
  const phone = '13700000009'
  const does = <T>(run: () => T) => root.store.transaction(run)
  const get = () => does(() => sendCode(root, phone, 'forget', 'owner'))
  const use = (code: string, from: string) => does(() => useCode(root, phone, 'forget', code, from))
  const guess = (from: string) => expect(() => use('0', from)).toThrow('错误或已过期')
  get()
  // Five wrong guesses, as in the test before, make the next code a long one.
  for (let index = 0; index < 5; index++) guess('stranger')
  clock.set(`${today} 09:02:00`)
  get()
  const { code } = root.by('Code', 'phone', phone)[0]!
  // Each guess comes from another address, so no sender reaches a limit of its own. What is tested
  // is the total for the code.
  for (let index = 0; index < 100; index++) guess(`stranger ${index}`)
  expect(() => use(code, 'elsewhere')).toThrow('请重新获取')
  use(code, 'owner')
})

test('a code that is not sent by SMS is printed on the server, and the user is told so', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  // Registered before the variable is set, so that it is also removed when an assertion fails.
  // Otherwise later tests would try to send by SMS.
  onTestFinished(() => void vi.unstubAllEnvs())
  const ask = (phone: string) => call(loginApi.getCode, { phone }, '')
  const [stranger, operator] = ['13600136000', sampleLogins.operator.phone]
  const printed = { code: 200, notice: '未开通短信，验证码显示在服务器上，请向管理员索取' }
  // Without a gateway both are told that the code is on the server.
  expect([await ask(stranger), await ask(operator)]).toMatchObject([printed, printed])
  service.clock.set(`${today} 09:02:00`)
  vi.stubEnv('SMS_URL', 'http://127.0.0.1:1') // no SMS gateway answers here
  // With a gateway that fails, the stranger gets an error, because the answer has no data. The
  // operator is referred to the server again.
  expect([await ask(stranger), await ask(operator)]).toMatchObject([
    { code: 500, msg: '短信未能发出，请核对手机号后重新获取' },
    { code: 200, notice: '验证码显示在服务器上，请向管理员索取' },
  ])
  // Asked again too early, the operator is reminded where the code is and how many seconds are
  // left.
  expect((await ask(operator)).msg).toMatch(/^验证码显示在服务器上，请向管理员索取，或在\d+秒后重新获取$/)
  const record = { code: 200, data: { phone: stranger }, notice: '短信未能发出，请核对手机号后重新获取' }
  // The same failed delivery as above, but the endpoint answered a record. So the code stays 200,
  // and the failure is added as a notice.
  expect(await call(towers.look, { phone: stranger })).toMatchObject(record)
})

test('an address that uses its codes can request more of them than one that does not', () => {
  const { root, clock } = service
  const does = <T>(run: () => T) => root.store.transaction(run)
  const get = (number: number, from: string) => does(() => sendCode(root, `137000001${number}`, 'register', from))
  // Sixty requests pass for the office, because each code is used before the next is requested.
  for (let number = 10; number < 70; number++) {
    get(number, 'office')
    const { phone, code } = root.all('Code').at(-1)!
    does(() => useCode(root, phone, 'register', code, 'office'))
  }
  // Numbers 20 to 69 are fifty requests without any use. The next one is refused.
  for (let number = 20; number < 70; number++) get(number, 'stranger')
  expect(() => get(70, 'stranger')).toThrow('过于频繁')
  const { phone, code } = root.all('Code').at(-1)!
  // The code is correct, but the request fails afterwards, so its transaction is rolled back and
  // the code can be tried again.
  const useInVain = () => {
    useCode(root, phone, 'register', code, 'stranger')
    refuse('密码太简单')
  }
  for (let time = 0; time < 3; time++) expect(() => does(useInVain)).toThrow('密码太简单')
  // The three attempts with one code earn the stranger a single further request, not three: 80
  // passes and 81 is refused.
  get(80, 'stranger')
  expect(() => get(81, 'stranger')).toThrow('过于频繁')
  // The stranger's limit doesn't touch the office.
  get(70, 'office')
  // By 09:06 the stranger has one more request, not a fresh fifty.
  clock.set(`${today} 09:06:00`)
  get(71, 'stranger')
  expect(() => get(72, 'stranger')).toThrow('过于频繁')
})

test('after ten wrong passwords their sender must wait, and nobody else', async () => {
  const { phone } = sampleLogins.member
  // Calls the service below HTTP, because the sender can be given as an argument there.
  const login = (from: string, passWord = samplePassword) =>
    service.answer(`POST ${loginApi.appLogin.path}`, { phone, passWord }, undefined, from) as {
      code: number
      msg: string
    }
  for (let guess = 0; guess < 10; guess++) expect(login('a', 'wrong').msg).toContain('手机号或密码错误')
  // From `a` even the correct password is refused now, while the same account can sign in from
  // `b`.
  expect([login('a').msg, login('b').code]).toEqual([expect.stringContaining('请5分钟后再试'), 200])
  // All these attempts write a single warning, which names the sender and the phone.
  expect(vi.mocked(console.warn).mock.calls).toEqual([[expect.stringContaining(`{"from":"a","phone":"${phone}"}`)]])
  service.clock.set(`${today} 09:06:00`)
  expect(login('a').code).toBe(200)
})

test('an address that tries many accounts must wait, except for accounts that signed in there before', () => {
  const { member, admin, operator } = sampleLogins
  const login = (from: string, phone: string, passWord = samplePassword) =>
    service.answer(`POST ${loginApi.appLogin.path}`, { phone, passWord }, undefined, from) as { msg: string }
  const paused = expect.stringContaining('请5分钟后再试')
  // This login makes the office a known address for the member, and the exception below depends on
  // it.
  login('office', member.phone)
  // Fifty accounts with one wrong password each: no account comes near ten, so the pause is due to
  // the number for the address.
  for (let index = 10; index < 60; index++) {
    expect(login('office', `137000000${index}`, '12345678').msg).toContain('手机号或密码错误')
  }
  // A wrong password gets the same answer for the known account as for the unknown one. Only a
  // correct password shows the difference in the next lines.
  for (const { phone } of [member, admin]) expect(login('office', phone, 'wrong').msg).toEqual(paused)
  expect([login('office', admin.phone), login('office', member.phone), login('home', admin.phone)]).toMatchObject([
    { msg: paused },
    { code: 200 },
    { code: 200 },
  ])
  // After the pause, one more wrong password is enough to start another, so the earlier attempts
  // still count at 09:06. At 09:12, after no further wrong password, the operator gets in.
  service.clock.set(`${today} 09:06:00`)
  login('office', '13700000060', '12345678')
  expect(login('office', operator.phone).msg).toEqual(paused)
  service.clock.set(`${today} 09:12:00`)
  expect(login('office', operator.phone)).toMatchObject({ code: 200 })
})

test('login attempts count for the account, however its number is typed', async () => {
  const { phone } = sampleLogins.admin
  // Besides the plain number: a trailing space, a leading tab, an ideographic space, an array and
  // a number. The ten guesses go through all six forms, so they reach the limit only if all are
  // counted as one account.
  const forms = [phone, `${phone} `, `\t${phone}`, `${phone}\u3000`, [phone], Number(phone)]
  const sign = async (phone: unknown, passWord: string) => (await call(loginApi.appLogin, { phone, passWord }, '')).msg
  for (let guess = 0; guess < 10; guess++) expect(await sign(forms[guess % 6], 'wrong')).toContain('手机号或密码错误')
  for (const form of forms) expect(await sign(form, samplePassword)).toContain('请5分钟后再试')
})

test('login attempts from one IPv6 network or from several ports count as one address', async () => {
  const { phone } = sampleLogins.admin
  const sign = async (from: string) => {
    // The forwarded address is given with a connection from the local machine, as from a proxy in
    // front of the service.
    const incoming = { socket: { remoteAddress: '127.0.0.1' } }
    const body = JSON.stringify({ phone, passWord: 'wrong' })
    const init = { method: 'POST', body, headers: { 'x-forwarded-for': from } }
    const answer = await service.app.request(`/testapi${loginApi.appLogin.path}`, init, { incoming })
    return ((await answer.json()) as { msg: string }).msg
  }
  // The first line varies the end of an IPv6 address within one network, the second the port
  // behind an IPv4 address. Each has its own ten guesses, although the account is the same.
  const lines = [(end: number) => `2001:db8::7:${end}`, (end: number) => `1.2.3.4:${5000 + end}`]
  for (const line of lines) {
    for (let guess = 0; guess < 10; guess++) expect(await sign(line(guess))).toContain('手机号或密码错误')
    expect(await sign(line(10))).toContain('请5分钟后再试')
  }
  // This address differs in its fourth group, which is still part of the network prefix, so its
  // count starts anew.
  expect(await sign('2001:db8:0:1::7')).toContain('手机号或密码错误')
})

test('files can be read while many users sign in', async () => {
  const order: string[] = []
  const logins = Array.from({ length: 12 }, async (_, index) => {
    // Called directly, so that the order shows the password checks alone, without waiting for
    // turns. Each has a sender of its own.
    await prepareLogin(service.root, { phone: '13700000000', passWord: 'x' }, String(index))
    order.push('login')
  })
  await Promise.all([...logins, readFile(import.meta.filename).then(() => order.push('file'))])
  expect(order.indexOf('file')).toBeLessThan(8) // with all threads at work on logins it would wait for nine
})

test('a session ends when its user signs out or has not used it for months', async () => {
  const other = await login(sampleLogins.admin)
  const works = async (token: string) => (await call(towers.list, {}, token)).code === 200
  await call(loginApi.signOut, {}, other)
  expect([await works(other), await works(admin)]).toEqual([false, true])
  // Each check is itself a use of the session. This one in May is why the session still works in
  // July, and the one in July is the last use before November, four months later.
  service.clock.set('2026-05-16')
  expect(await works(admin)).toBe(true)
  service.clock.set('2026-07-16') // four months after the login, but two after its last use
  expect(await works(admin)).toBe(true)
  service.clock.set('2026-11-16')
  expect(await works(admin)).toBe(false)
})

test('daily work runs once a day, is retried later if it failed, and never fails a request', async () => {
  // Only the first run fails; later ones do nothing and succeed.
  const daily = vi.fn(() => {}).mockImplementationOnce(() => refuse('不行'))
  areas.push({ name: 'test', menu: [], after: [], daily })
  // The list of areas belongs to the module, not to the service, so an entry left behind would run
  // in later tests as well.
  onTestFinished(() => void areas.pop())
  vi.spyOn(console, 'error').mockImplementation(() => {})
  // The first run at 09:10 fails. At 09:20 it is too early for another try, at 10:10 the second
  // run succeeds, and at 11:10 nothing is left to do for this day.
  for (const [time, times] of [
    ['09:10', 1],
    ['09:20', 1],
    ['10:10', 2],
    ['11:10', 2],
  ] as const) {
    service.clock.set(`${today} ${time}:00`)
    expect((await call(towers.list)).code).toBe(200)
    expect(daily, time).toHaveBeenCalledTimes(times)
  }
})

test('other requests are answered while a login is checked', async () => {
  const order: string[] = []
  await Promise.all([
    login(sampleLogins.admin).then(() => order.push('login')),
    call(towers.list).then(() => order.push('list')),
  ])
  // The login was sent first and is answered last: its password is checked before it takes its
  // turn, and the list gets through meanwhile.
  expect(order).toEqual(['list', 'login'])
})

/**
 * Keeps the thread busy, unlike `pause`, so nothing else can run meanwhile. It measures processor
 * time, so a busy machine doesn't shorten the work.
 */
const work = (time: number) => {
  for (const end = cpuTime() + time; cpuTime() < end;);
}

test('a long query waits for the user’s earlier one, but delays no other user or query', async () => {
  const inTurn = turns()
  const order: string[] = []
  const ask = (who: string, question: string, time = 0) =>
    inTurn(who, question, () => {
      work(time)
      order.push(`${who} ${question}`)
    })
  const long = ask('甲', 'report', 400)
  // Still false after the long query alone, and true once another request has been answered. So
  // the second report of 甲 is dropped when its turn comes, and `for nobody` doesn't appear in the
  // order.
  const hasLeft = () => order.length > 1 // while a request waits, others are answered
  const left = inTurn('甲', 'report', () => order.push('for nobody'), undefined, hasLeft)
  // 乙 asks 10 ms later than the others and still comes second. The repeated report of 甲 waits
  // until the end, even behind their own list, because the same question has just taken long.
  await Promise.all([long, left, ask('甲', 'report'), ask('甲', 'list'), pause(10).then(() => ask('乙', 'report'))])
  expect(order).toEqual(['甲 report', '乙 report', '甲 list', '甲 report'])
})

test('the daily work does not delay the next requests of the user who started it', async () => {
  // The daily work runs with the next request, so its time falls into the first call of the list.
  areas.push({ name: 'test', menu: [], after: [], daily: () => work(400) })
  onTestFinished(() => void areas.pop())
  await call(towers.list)
  const order: string[] = []
  await Promise.all([
    call(towers.list).then(() => order.push('the same again')),
    call(towers.detail).then(() => order.push('something else')),
  ])
  // If that time counted for the user's list, the repeated list would have to wait and `something
  // else` would come first, as in the test of long queries.
  expect(order).toEqual(['the same again', 'something else'])
})

test('work that cannot be split does not delay the user’s next requests', async () => {
  const inTurn = turns()
  const order: string[] = []
  // Takes as long as the report above, but inside `runWithoutLimits`. So the next `move` isn't
  // held back and stays ahead of `list`.
  await inTurn('甲', 'move', () => service.root.store.runWithoutLimits(() => work(400)))
  await Promise.all(['move', 'list'].map((question) => inTurn('甲', question, () => order.push(question))))
  expect(order).toEqual(['move', 'list'])
})

test('a request is refused when it is larger than a few pictures', async () => {
  // Each part has 15,000 characters. Six make 90,000 and pass, seven make 105,000 and are too
  // many. 300 make 4.5 million, which is refused with a different message.
  const parts = (many: number) => Array<string>(many).fill('A'.repeat(15_000))
  expect((await call(towers.add, { name: '一号楼', parts: parts(6) })).code).toBe(200)
  expect((await call(towers.add, { name: '二号楼', parts: parts(7) })).msg).toContain('内容过多')
  // The second path ends like that of an upload without being one, so it must not get the larger
  // limit of uploads.
  for (const endpoint of [towers.add, { path: '/test/uploadFile' }])
    expect((await call(endpoint, { name: '三号楼', parts: parts(300) })).msg).toContain('内容过大')
})

test('oversized and deeply nested requests are refused quickly', async () => {
  // 20,000 characters are far below what a signed-in user may send, but too much without a valid
  // session. A missing token and an unknown one are treated alike.
  const long = JSON.stringify({ phone: 'A'.repeat(20_000) })
  expect((await send(loginApi.appLogin.path, long, '')).code).toBe(555)
  expect((await send(loginApi.appLogin.path, long, 'unknown')).code).toBe(555)
  // Four million open brackets, forty levels of nesting and an array of a million numbers: each is
  // refused for its shape, in limited processor time.
  for (const body of ['['.repeat(4e6), `{"a":${'['.repeat(40)}${']'.repeat(40)}}`, `[${'0,'.repeat(1e6)}0]`]) {
    const began = cpuTime()
    expect((await send(towers.add.path, body)).msg).toBe(wrongShape)
    expect(cpuTime() - began).toBeLessThan(2000)
  }
  // Brackets inside a text are no nesting. The escaped quotes and backslashes are there to mislead
  // a count that loses track of where the text ends.
  const text = { name: '一号楼', address: '\\"[[{'.repeat(1000) }
  expect((await call(towers.add, text)).data).toMatchObject(text)
})

test('uploads of large videos leave room for small uploads and other requests', async () => {
  const [member, operator] = [await login(sampleLogins.member), await login(sampleLogins.operator)]
  const MB = 1024 * 1024
  const full = { code: 500, msg: '正在上传的内容过多，请稍后再试' }
  /** Begins an upload whose announced content hasn't arrived yet. */
  function begin(token: string, headers: Record<string, string>, path = '/api/upload/uploadFile') {
    // `start` runs inside the constructor of the stream, so `line` is set before it is used. The
    // stream stays open until a test ends it or breaks it off.
    let line!: ReadableStreamDefaultController
    const body = new ReadableStream({ start: (sent) => void (line = sent) })
    // `duplex` is required by `Request` for a body that is a stream.
    const init = { method: 'POST', body, duplex: 'half', headers: { token, ...headers } }
    const answer = service.fetch(new Request(`http://x/testapi${path}`, init as RequestInit))
    const said = answer.then((one) => one.json() as Promise<{ code: number; msg: string }>)
    return { said, end: () => line.close(), breakOff: () => line.error(new Error('aborted')) }
  }
  const film = { 'content-length': String(100 * MB) }
  const untold = { 'transfer-encoding': 'chunked' }
  // No byte has been sent yet, so it is the announced size that takes up the room. A chunked
  // upload announces none and counts as a large one, too. Four of them fill the room for large
  // uploads.
  const films = [begin(admin, film), begin(admin, untold), begin(member, film), begin(member, untold)]
  for (const size of [film, untold]) expect(await begin(operator, size).said).toEqual(full)
  const voucher = begin(operator, { 'content-length': String(3 * MB) })
  voucher.end()
  // The message about a missing file means that the upload was admitted and read to its end. The
  // refusal would be the one in `full`.
  expect((await voucher.said).msg).toBe('没有收到文件')

  // These go to an ordinary endpoint, which has room of its own: 25 open requests of unknown
  // length fill it, while the plain call below still passes.
  const forms = Array.from({ length: 25 }, () => begin(operator, untold, towers.list.path))
  expect(await begin(member, untold, towers.list.path).said).toEqual(full)
  expect((await call(towers.list, {}, member)).code).toBe(200)

  // Those at even places break off, the others end normally. Both must give their room back.
  films.forEach((one, at) => (at % 2 ? one.end() : one.breakOff()))
  forms.forEach((one) => one.end())
  // All 4 films and 25 forms get an answer, including the ones that broke off.
  expect((await Promise.all([...films, ...forms].map(({ said }) => said))).length).toBe(29)
  // Room for exactly four is available again: these are admitted, and a fifth is refused. Anything
  // not given back would show here.
  const again = [admin, admin, member, member].map((token) => begin(token, film))
  expect(await begin(operator, film).said).toEqual(full)
  again.forEach((one) => one.end())
  expect((await Promise.all(again.map(({ said }) => said))).map(({ msg }) => msg)).toEqual(
    Array(4).fill('没有收到文件'),
  )
})

test('an upload is stored byte for byte, whatever its name, and refused when incomplete', async () => {
  // Each piece could mislead a parser: the blank line that ends a header, the boundary without a
  // line break before it, a line that begins like the boundary, a byte that isn't valid UTF-8, and
  // a line break at the end, which belongs to the file.
  const bytes = Buffer.from('%PDF\r\n\r\nx--b1\r\n--b\r\n\xff\r\n', 'latin1')
  const field = '--b1\r\nContent-Disposition: form-data; name="user"\r\n\r\ntest\r\n'
  async function send(type: string, says: string, most?: number) {
    const head = `${field}--b1\r\nContent-Disposition: form-data; ${says}\r\nContent-Type: application/pdf\r\n\r\n`
    // A negative `most` cuts that many bytes off the end; undefined keeps the whole body.
    const body = Buffer.concat([Buffer.from(head), bytes, Buffer.from(`\r\n${field}--b1--\r\n`)]).subarray(0, most)
    const init = { method: 'POST', body, headers: { token: admin, 'content-type': `multipart/form-data; ${type}` } }
    const answer = await service.fetch(new Request('http://x/testapi/api/upload/uploadFile', init))
    return ((await answer.json()) as { msg: string }).msg
  }
  for (const [type, says] of [
    ['boundary=b1', 'name="file"; filename="合约 %22甲%22.pdf"'],
    ['boundary="b1"; charset=utf-8', 'name="file"; filename="a; name=b.pdf"'],
  ] as const)
    expect(readFileSync(join(files, await send(type, says))).equals(bytes), says).toBe(true)
  // The last boundary takes 8 bytes with its line break, and 10 also remove the break before it.
  // The file itself has arrived completely, but the field after it has no end, so the whole form
  // is refused.
  expect(await send('boundary=b1', 'name="file"; filename="a.pdf"', -10)).toBe('没有收到文件')
  // A part without a field name is skipped, even if it has a file name.
  expect(await send('boundary=b1', 'filename="a.pdf"')).toBe('没有收到文件')
})

test('an aborted request writes nothing into the log', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {})
  // Fails the body as a lost connection does. The server recognises it by the code `ECONNRESET`,
  // so an error without that code would be logged.
  const start = (sent: ReadableStreamDefaultController) =>
    sent.error(Object.assign(new Error('aborted'), { code: 'ECONNRESET' }))
  const init = { method: 'POST', body: new ReadableStream({ start }), duplex: 'half', headers: { token: admin } }
  await service.fetch(new Request(`http://x/testapi${towers.list.path}`, init as RequestInit))
  expect(log).not.toHaveBeenCalled()
})

test('a second handler for the same endpoint is refused with its path', () => {
  // `towers` was already served when this module was loaded, so one more handler for its list is
  // the second.
  expect(() => serve(towers, { list: () => 0 })).toThrow(`${towers.list.path} is answered twice`)
})

test('an id is never used twice, even after its record is deleted and the service restarted', async () => {
  const { store } = service.root
  const id = store.transaction(() => service.root.add('X', {}).id)
  // With the record gone, the restarted service can't tell from the records that the id was used,
  // so the image must preserve that in another way.
  store.transaction(() => service.root.remove('X', id))
  const again = await createService({ db: service.image(), files, today })
  expect(again.root.store.nextId()).not.toBe(id)
})

test('a database can be opened by one service at a time', async () => {
  // A path instead of an image, since only a file can be opened by two services.
  const db = join(files, 'one.db')
  const first = await createService({ db, files, today })
  await expect(createService({ db, files, today })).rejects.toThrow(/in use/)
  // Closing must release the file, or the next line would fail like the one above.
  first.close()
  const second = await createService({ db, files, today })
  second.close()
})

test('a record with a user of another team does not show their name', async () => {
  const stranger = service.root.store.transaction(() =>
    service.root.add('User', { name: '外人', phone: '13700000003' }),
  )
  const { id } = (await call(towers.add, { name: '一号楼', fkUserId: stranger.id })).data
  // The whole answer is searched, so it doesn't matter in which field the name might appear.
  expect(JSON.stringify((await call(towers.detail, { id })).data)).not.toContain('外人')
})
