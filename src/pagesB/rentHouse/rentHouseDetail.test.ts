/*
 * Checks which actions the page of a room offers for its status, and what they change. Rooms come
 * from the sample data by their status, and a list page is opened first so that the room lies
 * above it. With optState 2 the page gets its bar of actions, though not for an owner's room;
 * without it the bar is missing. Changes of status go through 状态, a menu entry and a confirmation,
 * after which the same page must show the new state.
 */
import { expect, test } from 'vitest'
import { nextTick } from 'vue'
import { appApi } from '@/api/appApi'
import { leaseApi } from '@/api/leaseApi'
import { surfaces } from '@/shell/feedback'
import { openApp } from '../../../tests/app'

type Answers = [button: string, answer: string | object][]
const refused = '当前状态下不可操作'

/** The effect of each button: a refusal, the entries of its menu, or the page that it opens. */
// prettier-ignore
const states: [mark: string, answers: Answers][] = [
  ['vacant', [['预定', 'pagesA/previewHouse/add'], ['租约', 'pagesB/rentContarct/add'], ['状态', refused]]],
  ['let', [['预定', '当前状态下不能预定'], ['租约', refused], ['状态', ['转 租', '不续租', '退 租']]]],
  ['reserved', [['入住', 'pagesB/rentContarct/add'], ['取消预定', '确认取消预定?']]],
  ['sublet', [['预定', 'pagesA/previewHouse/add'], ['租约', refused], ['状态', ['不续租', '出 租']]]],
  ['notRenewing', [['预定', 'pagesA/previewHouse/add'], ['租约', refused], ['状态', ['出 租']]]],
]
test.each(states)('a room that is %s offers the actions of its status', async (mark, answers) => {
  const app = await openApp('pagesB/manager/rentHouseManager/index')
  await app.open('/pagesB/rentHouse/rentHouseDetail', { id: app.service.sample(`room.${mark}`), optState: 2 })
  const buttons = [...document.querySelectorAll('nav button')].map((button) => button.textContent!.trim())
  expect(buttons).toEqual(['分享', '更多', ...answers.map(([button]) => button)])
  // The buttons are tried in turn on one page, so a menu or an opened page has to be left with
  // back before the next tap. Other answers may be a toast or a question on the screen, so both
  // are searched as one text.
  for (const [button, answer] of answers) {
    await app.tap(button)
    if (Array.isArray(answer)) {
      const menu = [...document.querySelectorAll('.pick-sheet button')].map((entry) => entry.textContent!.trim())
      // The menu ends with 取消 in each status, which is why the table leaves it out.
      expect(menu).toEqual([...answer, '取消'])
      await app.back()
    } else if (String(answer).startsWith('pages')) {
      expect(app.path).toBe(answer)
      await app.back()
    } else expect([surfaces.toast?.text, app.screen()].join()).toContain(answer)
  }
})

test('a tenant can leave, and the page shows the room as vacant at once', async () => {
  const app = await openApp('pagesB/manager/rentHouseManager/index')
  await app.open('/pagesB/rentHouse/rentHouseDetail', { id: app.service.sample('room.let'), optState: 2 })
  expect(app.screen()).toContain('租客信息')
  for (const text of ['状态', '退 租', '确定']) await app.tap(text)
  expect(app.screen()).not.toContain('租客信息')
  await app.tap('更多')
  await app.tap('操作日志')
  expect(app.screen()).toContain('设为退租：出租 → 空置')
  await app.tap('设为退租')
  expect(app.screen()).toContain('操作人')
  // Two steps back: from the log entry to the log, and from there to the room.
  await app.back()
  await app.back()
  // Letting the room again brings the tenant's details back, so a departure must not erase them.
  for (const text of ['状态', '出 租', '确定']) await app.tap(text)
  expect(app.screen()).toContain('租客信息')
})

test('a tenant can leave again after a departure without an answer was undone', async () => {
  const app = await openApp('pagesB/manager/rentHouseManager/index')
  await app.open('/pagesB/rentHouse/rentHouseDetail', { id: app.service.sample('room.let'), optState: 2 })
  const turn = async (state: string) => {
    for (const text of ['状态', state, '确定']) await app.tap(text)
  }
  // The departure takes effect although its answer is lost. The reload shows this, and 出 租 then
  // undoes it.
  await app.unanswered(() => turn('退 租'))
  await app.pullDown()
  await turn('出 租')
  expect(app.screen()).toContain('租客信息')
  // This repeats the first, unanswered request. It must count as a new departure, or the tenant
  // would stay on the page.
  await turn('退 租')
  expect(app.screen()).not.toContain('租客信息')
})

test('a read-only page of a room allows only the removal of devices, and an owner’s room has none', async () => {
  const app = await openApp('pagesB/manager/rentHouseManager/index')
  const { sample } = app.service
  await app.open('/pagesB/rentHouse/rentHouseDetail', { id: sample('room.let') })
  // Without optState there is neither an edit entry nor a bar of actions, yet the removal of a
  // device below still works.
  expect([app.screen().includes('编辑'), document.querySelector('nav')]).toEqual([false, null])
  await app.tap('设备信息')
  await app.tap('移除')
  await app.tap('确定')
  expect(app.screen()).not.toMatch(/关联设备|电表/)
  await app.open('/pagesB/rentHouse/rentHouseDetail', { id: sample('room.owner'), optState: 2 })
  expect([app.screen().includes('设备信息'), document.querySelector('nav')]).toEqual([false, null])
})

test('a room that fails to load can be loaded again, and does not look empty', async () => {
  const app = await openApp('pagesB/manager/rentHouseManager/index')
  app.answer(leaseApi.detailHouse, { code: 500, msg: '系统繁忙' })
  await app.open('/pagesB/rentHouse/rentHouseDetail', { id: app.service.sample('room.let'), optState: 2 })
  expect(app.screen()).toContain('加载失败，点击重试')
  app.answer(leaseApi.detailHouse)
  await app.tap('加载失败，点击重试')
  let task = ''
  app.answer(appApi.createNote, async () => {
    // The loading text exists only while the request runs, so the answer itself has to read it.
    // Waiting a tick gives the page time to put it up.
    await nextTick()
    task = surfaces.tasks[0]!.text
    return { code: 500, msg: '系统繁忙' }
  })
  await app.tap('分享')
  expect([task, surfaces.toast?.text]).toEqual(['加载中', '系统繁忙'])
})

test('an owner’s room opens its running contract, or a new one when it has none', async () => {
  const app = await openApp('pagesB/manager/delegateHouseManager/index')
  // A free owner's room is asked from the service, so the test needs no fixed id. Its number must
  // already stand in the contract form that opens.
  const { data: free } = await leaseApi.listOptionHouseList({ optionUseFlag: 2 })
  await app.open('/pagesB/rentHouse/rentHouseDetail', { id: free[0].id, optState: 2 })
  await app.tap('添加合约')
  expect([app.path, app.screen()]).toEqual(['pagesB/delegateContarct/add', expect.stringContaining(free[0].houseNo)])
  const { data: contract } = await leaseApi.detailRentContract({ reqId: app.service.sample('contract.main') })
  // This room belongs to a contract, so 添加合约 refuses with a hint, and the contract is reached
  // through 关联查看.
  await app.open('/pagesB/rentHouse/rentHouseDetail', { id: contract.housingFormList[0].fkHousingId, optState: 2 })
  await app.tap('添加合约')
  expect(surfaces.toast?.text).toBe('该房源已签约，请在业主合约中查看')
  await app.tap('关联查看')
  await app.tap('业主合约')
  expect([app.path, app.screen()]).toEqual([
    'pagesB/delegateContarct/index',
    expect.stringContaining(contract.fkOwnerName),
  ])
})

test('the goods of a room can be viewed and changed on its page', async () => {
  const app = await openApp('pagesB/manager/rentHouseManager/index')
  await app.open('/pagesB/rentHouse/rentHouseDetail', { id: app.service.sample('room.vacant'), optState: 2 })
  await app.tap('房源配置')
  expect([app.title, app.screen().includes('关联设备')]).toEqual(['修改配置', true])
  await app.tap('添加其他配置')
  // Takes whichever goods come first and reads their name from the page, so the test doesn't
  // depend on the catalogue.
  const goods = document.querySelector<HTMLElement>('[role=checkbox]')!
  const name = goods.getAttribute('aria-label') ?? goods.textContent!.trim()
  goods.click()
  await app.tap('确认')
  await app.type(`${name}的数量`, '2')
  await app.tap('提交保存')
  await app.tap('确定')
  expect(app.screen()).toMatch(new RegExp(`房源配置[^]*${name}：\\s*x2`))
})
