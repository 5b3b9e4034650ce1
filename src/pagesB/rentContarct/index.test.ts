/*
 * Drives the contract list pages in a simulated app and compares two things after a step: the
 * latest request that the list sent, and the text on the screen. Where the sample data lacks a
 * case, a test sets its own answer with app.answer. For the first load that has to happen before
 * the list opens, so those tests start on another page. The filters add up from tap to tap, which
 * is why the order of steps within a test matters.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { leaseApi } from '@/api/leaseApi'
import { topPage } from '@/shell/stack'
import { openApp } from '../../../tests/app'

/**
 * Both pages send the same filter fields, so one test body serves them; they differ in path and
 * endpoint.
 */
const sides = [
  { page: 'pagesB/rentContarct/index', list: leaseApi.listRentAgreementNew },
  { page: 'pagesB/delegateContarct/index', list: leaseApi.getPageListRentContractNew },
]

test.each(sides)('$page: contracts can be filtered by status, company and keyword', async ({ page, list }) => {
  const app = await openApp(page)
  // While no company is chosen, the placeholder of the picker goes out as the company name.
  // Clearing the choice has to bring it back.
  const first = { pageNo: 1, pageSize: 30, status: 2, fkCompanyName: '请选择所属公司' }
  expect(app.request(list)).toEqual(first)
  expect(app.screen()).toContain('已锁定')

  await app.tap('到期')
  expect(app.request(list)).toEqual({ ...first, conStatus: 1, daysPre: 1 })
  await app.type('请输入', '3\n')
  // The typed days stay a string, unlike the default number 1, and toEqual tells '3' from 3.
  expect(app.request(list)).toEqual({ ...first, conStatus: 1, daysPre: '3' })
  await app.tap('历史')
  // toEqual ignores undefined fields but not null, so the filters of the former tab must be sent
  // as null and not just left out.
  expect(app.request(list)).toEqual({ ...first, status: 3, conStatus: null, daysPre: null })
  expect(app.screen()).toContain('已终止')
  expect(app.screen()).not.toContain('提前')

  await app.tap('请选择所属公司')
  await app.tap('恒居商务空间运营（上海）有限公司')
  const company = {
    fkCompanyId: app.service.sample('company.second'),
    fkCompanyName: '恒居商务空间运营（上海）有限公司',
  }
  expect(app.request(list)).toMatchObject({ status: 3, ...company })
  await app.tap('清空')
  expect(app.request(list)).toMatchObject({ fkCompanyId: '', fkCompanyName: '请选择所属公司' })
  await app.type('请输入关键字搜索', '没有这个人\n')
  expect(app.request(list)).toMatchObject({ name: '没有这个人' })
  expect(app.screen()).toContain('暂无数据')
})

test('a contract that ended on another day than agreed shows both days', async () => {
  const app = await openApp('pages/index/index')
  const agreed = { status: 3, begDate: '2026-01-01', endDate: '2026-12-31' }
  const leases = ['2026-12-31', '2026-02-21'].map((abortDate) => ({ ...agreed, id: abortDate, abortDate }))
  app.answer(leaseApi.listRentAgreementNew, { code: 200, data: [{ name: '东城', rentAgreementBaseModels: leases }] })
  await app.open('/pagesB/rentContarct/index')
  // With the g flag, match returns each hit, so the single entry also proves that the lease which
  // ended on its agreed day has no such line.
  expect(app.screen().match(/.于.*终止/g)).toEqual(['已于2026-02-21终止'])
})

test('rows of the former tab stay unchanged and inactive until the next tab has loaded', async () => {
  const app = await openApp('pagesB/rentContarct/index')
  let arrive = () => {}
  // The request stays open until arrive() is called, because arrive takes over the resolver once
  // the list asks for its data.
  app.answer(leaseApi.listRentAgreementNew, () => new Promise((done) => (arrive = () => done({ data: [] }))))
  const tapped = app.tap('历史')
  await flushPromises()
  // The state is captured now but compared after the tap has finished, so a failing check can't
  // leave the request hanging.
  const shown = [app.screen().includes('已锁定'), document.querySelector<HTMLElement>('.paged-list')!.inert]
  arrive()
  await tapped
  expect(shown).toEqual([true, true])
})

test('a list that fails to load does not look empty, and can be loaded again', async () => {
  const app = await openApp('pages/index/index')
  app.answer(leaseApi.listRentAgreementNew, { code: 500, msg: '系统繁忙' })
  await app.open('/pagesB/rentContarct/index')
  expect(app.screen()).not.toContain('暂无数据')
  // Without a second argument, app.answer drops the replacement, and the simulated service answers
  // again.
  app.answer(leaseApi.listRentAgreementNew)
  await app.tap('加载失败，点击重试')
  expect(app.screen()).toContain('已锁定')
})

test('the leases of a room can only be viewed, whatever their status', async () => {
  const app = await openApp('pages/index/index')
  const room = app.service.sample('room.let')
  await app.open('/pagesB/rentContarct/index', { houseId: room })
  const first = { pageNo: 1, pageSize: 30, fkCompanyName: '请选择所属公司', fkHousingId: room, homeId: room }
  // No status is sent at first, so the room's leases of any status are asked for.
  expect(app.request(leaseApi.listRentAgreementNew)).toEqual(first)
  for (const text of ['新增合约', '搜索']) expect(app.screen()).not.toContain(text)
  await app.tap('在租')
  expect(app.request(leaseApi.listRentAgreementNew)).toMatchObject({ ...first, status: 2 })
  await app.tap('签约日期')
  expect([app.path, topPage.value!.query.showOpt]).toEqual(['pagesB/rentContarct/detail', '1'])
})

test('a lease in the list shows what it follows, and leaves out unknown values', async () => {
  const app = await openApp('pages/index/index')
  const row = {
    id: '1',
    houseNames: '3-1201',
    priceIssue: 6800,
    periodVal: 3,
    begDate: '2026-01-01',
    endDate: '2026-12-31',
  }
  // A row holds a lease, a text that must appear and one that must not. With both links set, 【续】
  // wins over 【换】, and a lone '【' rules out both. The reviewer is shown at status 1 but not at 2.
  const leases = [
    [{ ...row, reletAgreementId: '7', replaceAgreementId: '8' }, '【续】签约日期', '【换】'],
    [{ ...row, replaceAgreementId: '8' }, '【换】签约日期', '【续】'],
    [{ ...row, periodVal: 3 }, '元/月季付', '【'],
    [{ ...row, periodVal: null, begDate: null }, '元/月', '~'],
    [{ ...row, periodVal: 3, periodUnit: '2' }, '元/日', '季付'],
    [{ ...row, periodVal: '-1', status: 2, curEmpName: '周敏' }, '元/月', '当前审核'],
    [{ ...row, status: 1, curEmpName: '周敏' }, '当前审核：周敏', '【'],
  ] as const
  for (const [lease, shown, missing] of leases) {
    app.answer(leaseApi.listRentAgreementNew, { data: [{ name: '许诺', rentAgreementBaseModels: [lease] }] })
    await app.open('/pagesB/rentContarct/index')
    const screen = app.screen()
    expect(screen).toContain(shown)
    expect(screen).not.toContain(missing)
    await app.back()
  }
})
