/*
 * Drives the pages of pending work and messages by taps and typed text, then checks the screen,
 * the open page and the queries sent. Several tests read a count or day from a summary row, open
 * that row and compare the list behind it, so they don't depend on fixed figures. Where a test
 * needs a certain state of the service, it replaces the answer of one endpoint before the request
 * that fetches it.
 */
import { expect, test } from 'vitest'
import { appApi } from '@/api/appApi'
import { leaseApi } from '@/api/leaseApi'
import { workApi } from '@/api/workApi'
import { topPage } from '@/shell/stack'
import { openApp } from '../../../tests/app'

test('the agenda opens a task under its own title, and updates the counts when the user returns', async () => {
  const app = await openApp('pagesD/myAgenda/myAgenda')
  app.answer(leaseApi.getShowPannelMyDeal, {
    data: [
      {
        name: '待审核',
        childList: [{ childName: '其他账单审核', staticNumVal: 2, url: '/pagesC/batch/finance/batchAudit?' }],
      },
      { name: '待收付', childList: [] },
    ],
  })
  // The page has already loaded its own data on opening, so the replaced answer shows only after
  // this reload.
  await app.pullDown()
  await app.tap('其他账单审核')
  expect([app.path, app.title]).toEqual(['pagesC/batch/finance/batchAudit', '其他账单审核'])
  await app.back()
  // `[^]*` also spans line breaks. The group with an empty `childList` must keep its heading and
  // show the placeholder.
  expect(app.screen()).toMatch(/2 其他账单审核[^]*待收付\s暂无数据/)
})

test('pending payments opened from a message can be grouped, and pass no title to the next page', async () => {
  const app = await openApp('pagesD/agendaMsg/agendaPay')
  const first = { fkCompanyName: '所属公司', fkFeeItemName: '科目汇总', groupType: '1', pageNo: 1, pageSize: 30 }
  expect(app.request(workApi.getListShowGroupByFlowInOut)).toEqual(first)
  await app.tap('科目汇总')
  await app.tap('对象汇总')
  expect(app.request(workApi.getListShowGroupByFlowInOut)).toEqual({
    ...first,
    groupType: '2',
    fkFeeItemName: '对象汇总',
  })
  await app.tap('账单收款')
  expect(topPage.value!.query).toMatchObject({
    groupType: '2',
    optStatus: '2',
    fkCompanyId: '',
    fkCompanyName: '所属公司',
  })
  // `toMatchObject` accepts extra keys, so the absence of a title needs its own check.
  expect(topPage.value!.query).not.toHaveProperty('cusTitle')
})

test('pending bills stay when they cannot be reloaded, but not for another search', async () => {
  const app = await openApp('pagesD/agendaMsg/agendaAudit')
  app.answer(workApi.getListShowGroupByBillAudit, { code: 500 })
  await app.pullDown()
  expect(app.screen()).toContain('开票申请')
  // In `useHub`, `filter` clears the groups before it loads, while `initData` just reloads them.
  // So a failed search must not leave the former bills under the new text.
  await app.type('请输入关键字搜索', '范晓东\n')
  expect(app.screen()).not.toContain('开票申请')
})

test('a message counts as read once opened, and all of one source can be marked as read', async () => {
  const app = await openApp('pagesD/manager/message/detail', { source: 2, title: '审核消息' })
  const unread = () => app.screen().match(/审核结果\s*未读/g)?.length ?? 0
  expect(app.request(appApi.getMessage)).toEqual({ pageNo: 1, pageSize: 50, source: '2', isRead: null })
  const before = unread()
  // With two or more unread, at least one is left for marking all as read after a single message
  // has been opened.
  expect(before).toBeGreaterThan(1)
  await app.tap('审核结果')
  await app.tap('去查看')
  expect(app.screen()).toContain('沪东办公家具厂')
  // The shortened word matches paths with either `Message` or `message`, so this shows that the
  // user has left the message pages.
  expect(app.path).not.toContain('essage')
  await app.back()
  await app.back()
  expect(unread()).toBe(before - 1)
  await app.tap('全部已读')
  await app.tap('确定')
  expect([app.request(appApi.updateMessageIsReadAll), unread()]).toEqual([{ source: '2' }, 0])
  await app.tap('未读消息')
  expect(app.request(appApi.getMessage)).toMatchObject({ isRead: 0 })
  expect(app.screen()).toContain('暂无数据')
})

test.each([
  ['收入', '其他收入'],
  ['支出', '其他支出'],
])('of a queue with income and payments, %s counts and opens only its own', async (direction, name) => {
  const app = await openApp('pagesA/waitWork/waitWork')
  for (const text of [direction, name]) await app.tap(text)
  // The first element is the whole match, such as “其他账单审核（3）”, which serves as the text to tap;
  // the second is its count, “3”.
  const [task, count] = /其他账单审核（(\d+)）/.exec(app.screen())!
  await app.tap(task)
  expect(app.screen()).toMatch(new RegExp(`总共\\s*${count}\\s*条`))
  const shown = [...app.screen().matchAll(/收支方向：\s*(..)/g)].map(([, way]) => way)
  // Compares number and direction at once: a count of 3 for income expects exactly three times
  // “收入”.
  expect(shown).toEqual(Array(Number(count)).fill(direction))
})

test('a group of bills to approve opens exactly its own bills', async () => {
  const app = await openApp('pagesA/waitWork/batchAudit')
  await app.tap('账单对象分组')
  const [, count, total] = /账单笔数：(\d+)\s合计金额：(￥[\d,.]+)/.exec(app.screen())!
  await app.tap('账单笔数：')
  const amounts = [...app.screen().matchAll(/账单金额：(￥[\d,.]+)/g)].map(([, amount]) => amount)
  expect(amounts).toHaveLength(Number(count))
  // The total can be compared as text just for a single bill; several amounts would have to be
  // added up first.
  if (count === '1') expect(amounts).toEqual([total])
  await app.type('请输入关键字搜索', '没有这样的账单\n')
  expect(app.screen()).toContain('暂无数据')
})

test('a group of bills to approve keeps the search, which can be cleared in its list', async () => {
  const app = await openApp('pagesA/waitWork/batchAudit')
  await app.type('请输入关键字搜索', '范晓东\n')
  // The closing `\s` keeps a count such as 12 from passing as 1.
  expect(app.screen()).toMatch(/开票申请\s*账单笔数：1\s/)
  await app.tap('开票申请')
  const bills = () => app.screen().match(/账单金额/g)?.length
  expect([app.title, app.screen(), bills()]).toEqual(['账单明细', expect.stringContaining('范晓东'), 1])
  await app.type('请输入关键字搜索', '\n')
  expect(bills()).toBeGreaterThan(1)
})

test('a day of pending payments opens exactly its own payments', async () => {
  const app = await openApp('pagesD/myAgenda/payIndex')
  await app.tap('日期汇总')
  const [, day, count] = /(\d{4}-\d\d-\d\d)\s+(\d+)\s+其他流水收款/.exec(app.screen())!
  await app.tap(day!)
  expect(app.screen()).toMatch(new RegExp(`总共\\s*${count}\\s*条`))
})

test('a search among reviewed payments also applies to further pages', async () => {
  const app = await openApp('pagesA/billRecord/reviewRecord')
  const shown = () => [...app.screen().matchAll(/￥[\d,.]+/g)].length
  await app.type('请输入关键字搜索', '工资\n')
  // Counted after the search, so that the growth below comes from further pages of the same
  // search.
  const before = shown()
  for (let page = 2; page < 6; page++) await app.bottom()
  expect(shown()).toBeGreaterThan(before)
  expect(app.screen()).not.toContain('租金')
})
