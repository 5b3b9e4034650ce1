/*
 * Opens leases from the list and checks what their page offers and what follows from a tap. The
 * buttons depend on the state of the lease, on showOpt and on who is logged in. openLease() lays
 * the page above the list, because unlocking and deleting lead back there. Some tests act on the
 * service directly to play a change from elsewhere, and the page must then be pulled down to show
 * it.
 */
import { expect, test, vi } from 'vitest'
import { leaseApi } from '@/api/leaseApi'
import { newfunctionApi } from '@/api/newfunctionApi'
import * as files from '@/platform/files'
import { surfaces } from '@/shell/feedback'
import { topPage } from '@/shell/stack'
import { openApp } from '../../../tests/app'
import { signLease } from '../../../tests/lease'

/** A lease above the list that it was chosen from. */
async function openLease(name: string, showOpt = 2, as: 'admin' | 'member' = 'admin') {
  const app = await openApp('pagesB/rentContarct/index', {}, { as })
  const id = app.service.sample(name)
  await app.open('/pagesB/rentContarct/detail', { id, showOpt })
  return Object.assign(app, { id })
}

test.each([
  ['lease.draft', 2, 'admin', '文档 附件 调整账单 修改 删除'],
  ['lease.main', 2, 'admin', '文档 附件 解锁 续租 换房 终止'],
  ['lease.main', 2, 'member', '文档 附件 续租 换房 终止'],
  ['lease.main', 1, 'admin', ''],
  ['lease.ended', 2, 'admin', '文档 附件 续租 换房 结算 撤销终止'],
] as const)('the page of %s with showOpt %i offers to %s: %s', async (name, showOpt, as, shown) => {
  const app = await openLease(name, showOpt, as)
  const buttons = [...document.querySelectorAll('nav button')].map((button) => button.textContent!.trim())
  expect(buttons.join(' ')).toBe(shown)
  // The count is taken after a reload, so a settlement that is added a second time instead of
  // replaced would show.
  await app.pullDown()
  expect(app.screen().match(/结算账单/g)?.length ?? 0).toBe(name === 'lease.ended' ? 1 : 0)
})

test('a tap on a bill opens its collections', async () => {
  const app = await openLease('lease.main')
  const bill = { id: '7', type: 6, billName: '空调清洗', totalAmountAble: 1120.5, showBtnFlag: 1 }
  // prettier-ignore
  const cases = [
    [2, 2, 2, '7 2'], [2, 0, 2, ''], [3, 2, 2, ''], [2, 2, 1, ''],
  ] as const
  // The values are the lease's status, the bill's payStatus and showOpt. The later rows change one
  // value of the first, and each change alone is enough to keep the collections closed.
  for (const [status, payStatus, showOpt, opened] of cases) {
    const data = { id: '1', status, billFormList: [{ ...bill, payStatus }] }
    app.answer(leaseApi.detailRentAgreement, { data })
    await app.open('/pagesB/rentContarct/detail', { id: 1, showOpt })
    await app.tap('其他账单')
    expect(app.screen()).toContain('账单金额：1,120.50')
    await app.tap('空调清洗')
    const { id, payStatus: mode } = topPage.value!.query
    expect(app.path === 'pagesB/rentContarct/payRecord' ? `${id} ${mode}` : '').toBe(opened)
  }
  // The last answer is still in force, with status 2 and payStatus 2. Unlike a tap on the bill,
  // the button passes no payStatus to the page it opens.
  await app.open('/pagesB/rentContarct/detail', { id: 1, showOpt: 2 })
  await app.tap('其他账单')
  await app.tap('收款登记')
  expect([app.path, topPage.value!.query]).toEqual(['pagesB/rentContarct/payRecord', { id: '7' }])
})

test('a lease can be unlocked and deleted, and the list then shows it', async () => {
  const app = await openLease('lease.draft')
  // The draft is locked without the page, which therefore has to be reloaded before it offers to
  // unlock.
  await leaseApi.saveBatchSubmit({ operaType: 1, dataType: 101, ids: [app.id] })
  await app.pullDown()
  await app.tap('解锁')
  expect(app.screen()).toContain('确认解锁合约?')
  await app.tap('确定')
  expect(app.request(newfunctionApi.editTreaty)).toMatchObject({ reqId: app.id, type: 1 })
  expect([app.path, app.sent.at(-1)!.name]).toEqual(['pagesB/rentContarct/index', 'listRentAgreementNew'])

  await app.open('/pagesB/rentContarct/detail', { id: app.id, showOpt: 2 })
  await app.tap('删除')
  expect(app.screen()).toContain('合约删除后将无法恢复，请谨慎操作，是否继续？')
  await app.tap('取消')
  expect(app.request(leaseApi.deleteRentAgreement)).toBeUndefined()
  await app.tap('删除')
  await app.tap('确定')
  expect([app.path, surfaces.toast?.text]).toEqual(['pagesB/rentContarct/index', '删除成功'])
})

test('before locking, only a monthly rent is called one', async () => {
  const app = await openApp('pagesB/batch/batchLock', { dataType: 101 })
  expect(app.screen()).toMatch(/每期租金：￥36,000.00/)
  expect(app.screen()).toMatch(/每日租金：￥260.00/)
})

test('locking a contract shows the total of its bills that are already due', async () => {
  const app = await openApp('pagesB/batch/batchLock', { dataType: 101 })
  const { housingFormList } = await signLease({ draft: true })
  // The search narrows the list to this room before 全选, so other contracts stay out of the total.
  // Five bills are due: the deposit of 6000 and four quarters of 3 × 3000, together 42,000.
  await app.type('请输入关键字搜索', `${housingFormList[0]!.fkHousingName}\n`)
  for (const button of ['全选', '批量锁定']) await app.tap(button)
  expect(app.screen()).toMatch(/确认批量锁定合约\?\s*其中5笔账单已过计划日期，共￥42,000.00，锁定后将计入应收/)
})

test('a lease can be unlocked again when it was locked after an unlock without an answer', async () => {
  const app = await openApp('pagesB/rentContarct/index')
  const { id } = await signLease()
  await app.open('/pagesB/rentContarct/detail', { id, showOpt: 2 })
  const unlock = async () => {
    for (const text of ['解锁', '确定']) await app.tap(text)
  }
  // The page gets no answer to this unlock. After the lock that follows, the second unlock asks
  // for the same thing again and still has to be carried out, not taken for a repetition of the
  // first.
  await app.unanswered(unlock)
  await leaseApi.saveBatchSubmit({ operaType: 1, dataType: 101, ids: [id] })
  await app.pullDown()
  await unlock()
  const { data } = await leaseApi.detailRentAgreement({ reqId: id })
  expect([surfaces.toast?.text, data.status]).toEqual(['解锁成功', 1])
})

test('only the founder of a team can unlock contracts', async () => {
  const app = await openLease('lease.main', 2, 'member')
  // The page hides the button from members, so the call is made directly to see the service refuse
  // as well.
  const unlocking = newfunctionApi.editTreaty({ reqId: app.id, type: 1 })
  await expect(unlocking).rejects.toBe('只有团队创建者可以解锁合约')
})

test('a change of rooms explains its steps while the old lease is running', async () => {
  const app = await openLease('lease.main')
  await app.tap('换房')
  expect(app.screen()).toMatch(/终止前合约[^]*新合同收款审批[^]*换房需要先终止合约，是否继续\?/)
  await app.tap('否')
  expect(app.path).toBe('pagesB/rentContarct/detail')
})

test('the contract document can be opened as Word or PDF, also when it did not exist before', async () => {
  const openFile = vi.spyOn(files, 'openFile').mockResolvedValue()
  const app = await openLease('lease.firm')
  async function choose(name: string) {
    await app.tap('文档')
    await app.tap(name)
    await app.tap('确定')
  }
  for (const [name, ending, begins] of [
    ['下载Word', '.docx', 'PK'],
    ['下载Pdf', '.pdf', '%PDF-1.3'],
  ] as const) {
    await choose(name)
    const file = openFile.mock.lastCall![0]
    expect([file.name, (await file.text()).slice(0, begins.length)]).toEqual([
      `上海青禾软件有限公司的合约${ending}`,
      begins,
    ])
    await choose('电子合约')
  }
  // A failed download must leave no entry in surfaces.tasks. openFile stays at two calls, one for
  // each format above, so nothing is opened in place of the missing file.
  vi.spyOn(files, 'download').mockRejectedValue(new Error('404'))
  await choose('下载Pdf')
  expect([surfaces.toast?.text, surfaces.tasks.length, openFile.mock.calls.length]).toEqual(['文件下载失败', 0, 2])
})
