/*
 * Drives the page stack, with its popups, messages and links, through a mounted `PageStack` and
 * tiny fake pages. Each fake page stores what `usePage()` returned in `at`, and its handlers write
 * to `seen`; a test acts through `at[path]` and then reads `stack`, `surfaces` or `seen`. Page
 * code loads asynchronously, so promises must be flushed before a newly opened page can be found
 * in `at`.
 */
import { enableAutoUnmount, flushPromises, mount, type VueWrapper } from '@vue/test-utils'
import { defineComponent, h, type Component } from 'vue'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { dialogs, ask } from './dialog'
import { withLoading, surfaces, toast, toastSuccess } from './feedback'
import { readLink, writeLink } from './links'
import { usePage, type Page } from './page'
import PageStack from './PageStack.vue'
import { closeTopmost, PageGone, relaunch, stack, startStack, switchTab } from './stack'

// The stack is module state that all tests share, so a view left mounted would go on following it
// in the next test.
enableAutoUnmount(afterEach)

/** what `usePage()` returned to each open page, by path */
const at: Record<string, Page> = {}
const seen: string[] = []

const page = (setup?: (page: Page) => void): Component =>
  defineComponent({
    setup() {
      const page = usePage()
      // The path is taken from the top of the stack, so a page has to be set up while it is on
      // top. Entries outlive their page and their test.
      at[stack.at(-1)!.info.path] = page
      setup?.(page)
      return () => h('p', stack.at(-1)!.info.path)
    },
  })

const views: Record<string, Component> = {
  'tab/one': page(({ on }) => on('show', () => seen.push('show one'))),
  'tab/two': page(),
  'tab/late': page(),
  'tab/gone': page(),
  'a/list': page(({ offer }) =>
    offer({ initData: () => seen.push('reload'), selectBankResult: (row) => seen.push(`offer ${row}`) }),
  ),
  'a/form': page(({ offer }) => offer({ selectBankResult: (row) => seen.push(`form ${row}`) })),
  'a/picker': page(),
}

const top = () => stack.at(-1)!.info.path
let view: VueWrapper
/**
 * Any truthy value is the reason with which loading fails. It isn't reset before each test, so a
 * test that sets it must put it back to false.
 */
let offline: unknown = false

beforeEach(async () => {
  seen.length = 0
  surfaces.toast = undefined
  const info = (path: string) => ({ path, title: path, pullDown: true, bare: false })
  startStack({
    pages: new Map([...Object.keys(views), 'a/unwritten'].map((path) => [path, info(path)])),
    tabs: ['tab/one', 'tab/two', 'tab/late', 'tab/gone'].map((path) => ({ path })),
    entry: 'tab/one',
    // For `a/unwritten`, which is listed but has no view, this returns undefined instead of a
    // loader. `offline` is read when the loader runs, so a later attempt can succeed.
    load: (path) => views[path] && (async () => (offline ? Promise.reject(offline) : { default: views[path]! })),
  })
  relaunch('tab/one')
  view = mount(PageStack, { props: { tabs: [] } })
  // From here `tab/one` is mounted and has had its first `show`, so `seen` begins as ['show one']
  // in each test.
  await flushPromises()
})

async function openAll(...paths: string[]) {
  for (const path of paths) {
    at[top()]!.open(`/${path}`)
    await flushPromises()
  }
}

test('a double tap opens a page once, and a covered page opens none', async () => {
  at['tab/one']!.open('/a/list')
  // Nothing is flushed in between: the second call comes before the new page is drawn, but
  // `tab/one` is already covered.
  at['tab/one']!.open('/a/list')
  await flushPromises()
  expect(stack.map((page) => page.info.path)).toEqual(['tab/one', 'a/list'])
})

test('a link to a missing page shows a message and opens nothing', async () => {
  for (const path of ['/a/unwritten', '/no/such', 'https://elsewhere.example/']) {
    surfaces.toast = undefined
    at['tab/one']!.open(path)
    expect([surfaces.toast, top()]).toMatchObject([{ text: '开发中' }, 'tab/one'])
  }
})

test('a tab whose code fails to load appears as soon as the phone is online again', async () => {
  vi.useFakeTimers()
  vi.spyOn(console, 'error').mockReturnValue()
  offline = true
  switchTab('tab/late')
  await flushPromises()
  expect([surfaces.toast?.text, at['tab/late']]).toEqual(['连接超时，请检查您的网络。', undefined])
  offline = false
  // The wait before the next attempt must fit into these three seconds. The async variant also
  // lets the promises of that attempt settle.
  await vi.advanceTimersByTimeAsync(3000)
  vi.useRealTimers()
  expect(at['tab/late']).toBeDefined()
})

test('a tap on a tab whose code is gone keeps the current page, and can be repeated', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  await view.setProps({ tabs: [{ path: 'tab/gone', text: '', icon: 'i' }] })
  // The same button is tapped twice, first with the code gone and then with it available, so the
  // failure must not be remembered.
  for (const fault of [new PageGone(), false]) {
    offline = fault
    await view.find('nav button').trigger('click')
    await flushPromises()
    expect([top(), Boolean(at['tab/gone'])]).toEqual([fault ? 'tab/one' : 'tab/gone', !fault])
  }
})

test('a choice is handed over once, to the function given at opening or else to the page below', async () => {
  await openAll('a/list', 'a/picker')
  at['a/picker']!.give('selectBankResult', '1')
  // The first call has closed the picker, but `at` still holds its functions. This one comes from
  // a closed page and must neither reach `a/list` nor close it.
  at['a/picker']!.give('selectBankResult', '2')
  expect([seen, top()]).toEqual([['show one', 'offer 1'], 'a/list'])

  // `a/list` still offers a function of the same name, but the one given at opening takes
  // precedence: `given 3`, not `offer 3`.
  at['a/list']!.open('./picker', {}, { selectBankResult: (row) => seen.push(`given ${row}`) })
  await flushPromises()
  at['a/picker']!.give('selectBankResult', '3')
  expect(seen.at(-1)).toBe('given 3')
})

test('a save that ends after its page was closed reloads the list and closes no other page', async () => {
  await openAll('a/list', 'a/form')
  const form = at['a/form']!
  closeTopmost()
  await openAll('a/picker')
  // The form is closed and the picker has taken its place above `a/list`. Counting from where the
  // form was, one step still leads to `a/list`, which reloads, but the picker isn't the form's to
  // close.
  form.back(1, 'initData')
  expect([seen.at(-1), top()]).toEqual(['reload', 'a/picker'])
})

test('a save that closes two pages still closes the first if the back key has closed the second', async () => {
  await openAll('a/list', 'a/form', 'a/picker')
  const second = at['a/picker']!
  closeTopmost()
  // The picker was fourth, so two steps back lead to the second page, `a/list`. Just the form is
  // left to close; counting from the present top would close the list, too.
  second.back(2, 'initData')
  expect([seen.at(-1), top()]).toEqual(['reload', 'a/list'])
})

test('back counts from the calling page, or goes to a named one', async () => {
  await openAll('a/list', 'a/form', 'a/picker')
  at['a/picker']!.back('/a/list', 'initData')
  expect([seen.at(-1), top()]).toEqual(['reload', 'a/list'])
  await openAll('a/form')
  at['a/form']!.back(2)
  expect(top()).toBe('tab/one')
  await openAll('a/form')
  at['a/form']!.back(2) // opened without the list below it
  expect(top()).toBe('tab/one')
})

test('the back key closes popups and dialogs first, and answers a question with no', async () => {
  await openAll('a/list')
  const close = vi.fn()
  at['a/list']!.layer(close)
  const answer = ask('确认提交?')
  expect(dialogs).toHaveLength(1)
  // Layers close from the last one added: first the question, then the popup, and the page after
  // both. At the bottom, `closeTopmost` returns false.
  closeTopmost()
  expect(await answer).toBe(false)
  closeTopmost()
  expect([close.mock.calls.length, top()]).toEqual([1, 'a/list'])
  closeTopmost()
  expect([top(), closeTopmost()]).toEqual(['tab/one', false])
})

test('dialogs and loading signs of a page disappear with it', async () => {
  await openAll('a/list')
  // This task never ends, so its sign can vanish only because its page does.
  void withLoading('提交中', new Promise(() => {}))
  const answer = ask('确认提交?')
  await flushPromises()
  expect(view.text()).toMatch(/确认提交.*提交中/)
  relaunch('tab/two')
  await flushPromises()
  expect([await answer, view.text()]).toEqual([false, expect.not.stringContaining('提交')])
})

test('tabs stay alive until a relaunch, and are told when they are shown again', async () => {
  await openAll('a/list')
  switchTab('tab/two')
  await flushPromises()
  switchTab('tab/one')
  await flushPromises()
  expect(seen).toEqual(['show one', 'show one'])
  at['tab/two']!.open('/a/list')
  expect(stack).toHaveLength(1)
})

test('a page fades in over the one that it was opened from, and no other page fades', async () => {
  const fading = () => view.findAll('.beneath, .entering').map((page) => page.get('h1').text())
  await openAll('a/list')
  expect(fading()).toEqual(['tab/one', 'a/list'])
  await view.get('.entering').trigger('animationend')
  expect(fading()).toEqual([])
  // Each of these leaves `a/form` before any `animationend`, so the change of pages itself has to
  // end the fading.
  for (const go of [closeTopmost, () => at['a/form']!.replace('./picker'), () => switchTab('tab/two')]) {
    await openAll('/a/form')
    expect(fading()).toContain('a/form')
    go()
    await flushPromises()
    expect(fading()).toEqual([])
  }
})

test('query values arrive as text, whatever characters they hold', async () => {
  const row = { name: '&#%"=?+/中', size: 0 }
  // Numbers become text and objects JSON, while undefined and null are left out.
  at['tab/one']!.open('/a/list', { id: 19, str: row, title: 'A&B', none: undefined, nil: null })
  await flushPromises()
  expect(at['a/list']!.query).toEqual({ id: '19', str: JSON.stringify(row), title: 'A&B' })
  expect(stack.at(-1)!.title).toBe('A&B')
})

// Pairs split at their first "=", so `url` keeps `/a?b=c`. In "&&=" the empty pieces are dropped,
// and the lone "=" gives an empty name with an empty value.
test.each([
  ['/pagesB/x/y?id=1&title=%E6%88%BF%E6%BA%90', { id: '1', title: '房源' }],
  ['/pagesB/x/y&type=2', { type: '2' }],
  ['/pagesB/x/y?rate=100%&url=/a?b=c', { rate: '100%', url: '/a?b=c' }],
  ['/pagesB/x/y?&&=', { '': '' }],
  ['/pagesB/x/y', {}],
])('the link %s is read as path and query', (link, query) => {
  expect(readLink(link)).toEqual({ path: '/pagesB/x/y', query })
})

test('an address shows codes and ids, but no names, phone numbers or records', () => {
  // The id has 19 digits and so passes; 18-digit identity numbers and 11-digit numbers beginning
  // with 1, like `tel`, are held back.
  const query = { id: '1405441409755575301', status: '2', name: '林晓', tel: '13800138000', str: '{"a":1}' }
  expect(writeLink('a/list', query)).toBe('/a/list?id=1405441409755575301&status=2')
})

test('an error message closes with its page, and a success message stays on the next one', async () => {
  const clock = vi.spyOn(Date, 'now')
  for (const [show, age, left] of [
    [toast, 900, undefined],
    [toast, 0, '请先登录'],
    [toastSuccess, 900, '请先登录'],
  ] as const) {
    clock.mockReturnValue(1000)
    show('请先登录')
    // The fixed clock gives the message an exact age: 900 ms is beyond the 300 ms limit of
    // `hideFormerToast`, 0 ms is within it, and a success stays at either age.
    clock.mockReturnValue(1000 + age)
    await openAll('a/list')
    expect(surfaces.toast?.text).toBe(left)
  }
  clock.mockRestore()
})
