/*
 * Opens pages for choosing something above a page that offers callbacks, then checks the request
 * that is sent, the text that is shown and the value that is handed back. The answer of the
 * endpoint is set before the picker opens, as a picker may ask at once. Two tables cover the plain
 * cases, and the tests after them cover ticking, searching, loading page by page and typed
 * entries. Several tests share `row` and `many`, so a changed field there can change what others
 * expect.
 */
import { expect, test, vi } from 'vitest'
import { appApi } from '@/api/appApi'
import type { Endpoint } from '@/api/endpoints'
import { leaseApi } from '@/api/leaseApi'
import { leaseBaseApi } from '@/api/leaseBaseApi'
import { mobileApi } from '@/api/mobileApi'
import { newfunctionApi } from '@/api/newfunctionApi'
import { surfaces } from '@/shell/feedback'
import { emitPageEvent, topPage } from '@/shell/stack'
import { openApp } from '../../../tests/app'

/** A record that every picker can show: all of them call it 东城. */
const row = {
  id: '7',
  name: '东城',
  houseName: '东城',
  companyName: '东城',
  objPersonName: '东城',
  fkAccountName: '东城',
  objPersonId: '7',
  fkCompanyId: '9',
  fkCompanyName: '恒居',
  type: 4,
  agreementStatus: 0,
}
/**
 * The row lies one level down, in `child`. The page for subjects has to offer it there and return
 * it alone, without its parent.
 */
const tree = [{ id: '1', name: '收入', child: [row] }]

/** Opens a page above one with `offers`. The endpoint answers `data`. */
async function pick(path: string, query: object, data: unknown, endpoint: Endpoint<any>, offers = {}) {
  // This page lies below the picker. It holds the callbacks, and its path shows later that the
  // picker has closed.
  const app = await openApp('pagesB/select/selectBank')
  // A list is complete, so its length is the total, and an empty one gives 0. An answer that is an
  // object, such as an order, has no total.
  const recordCount = Array.isArray(data) ? data.length : undefined
  app.answer(endpoint, { data, recordCount })
  // The callbacks go to the page that is on top at this moment, so this has to come before the
  // picker opens.
  topPage.value!.offers.add(offers)
  await app.open(`/${path}`, query)
  return app
}

/**
 * The body expected for the first page of a list. `query` is spread last and may replace both
 * numbers.
 */
const page = (pageSize: number, query: object) => ({ pageNo: 1, pageSize, ...query })
/**
 * `tenantOwnerId` has to be null here, since toEqual treats a missing key like undefined but not
 * like null.
 */
const rooms = { optionUseFlag: 1, tenantOwnerId: null, houseName: '' }
const { listFiliale, listOptionHouseList, listShowFundAccount, getCompanyAccount } = leaseApi

// prettier-ignore
const pickers: [path: string, query: object, endpoint: Endpoint<any>, body: object, title: string, call: string, result?: unknown][] = [
  ['pagesB/select/selectSonCompany', { state: 1, title: '选择公司' }, listFiliale, page(100, { type: 1, status: 1 }), '选择公司', 'selectCompanyResult'],
  ['pagesB/select/selectSonCompany', { type: 2 }, listFiliale, page(100, { type: '2', status: 1 }), '选择物业公司', 'selectCompanyResult'],
  ['pagesD/select/selectGroup', { type: 2 }, listFiliale, page(100, { type: '2', status: 1 }), '选择物业公司', 'selectCompanyResult'],
  ['pagesB/select/selectHouse', { fkCompanyId: 5, fkBuildingId: 6 }, listOptionHouseList, page(30, { ...rooms, fkCompanyId: '5', fkBuildingId: '6' }), '选择房源', 'selectHouseResult', [row]],
  ['pagesB/select/selectHouseSingle', { optionUseFlag: 6, fkOwnerId: 3 }, listOptionHouseList, page(30, { ...rooms, optionUseFlag: '6', tenantOwnerId: '3' }), '选择房源', 'selectHouseResult'],
  ['pagesB/select/selectHouseSingle', { optState: 2 }, leaseApi.getOptionListRentHousingByDevice, page(30, rooms), '选择房源', 'selectHouseResult'],
  ['pagesB/select/selectRenter', { currRole: 1 }, leaseApi.listRenter, page(10, { status: 1 }), '请选择', 'selectRenterResult'],
  ['pagesB/rentHouse/selectOwner', {}, leaseApi.listOwner, page(20, {}), '请选择', 'selectOwnerResult'],
  ['pagesB/select/selectPeople', { title: '选择付款对象' }, leaseApi.listShowUnit, page(30, { objPersonType: 7 }), '选择付款对象', 'selectUnitResult'],
  ['pagesB/select/selectPeople', { optState: 1 }, leaseApi.listShowUnit, page(30, { objPersonType: 6 }), '请选择', 'selectUnitResult'],
  ['pagesD/select/selectPeople', {}, leaseApi.listShowUnit, page(20, { objPersonType: '5' }), '选择对象', 'selectUnitResult'],
  ['pagesB/select/selectHolder', {}, appApi.shareholderList, page(2000, {}), '选择股东', 'selectHolderResult'],
  ['pagesB/select/selectShowEmp', { type: 4 }, leaseApi.listShowCompanyer, page(2000, { type: '4' }), '选择人员', 'selectEmpResult'],
  ['pagesB/select/selectProject', { fkCompanyId: 5 }, leaseApi.listShowProject, page(200, { fkCompanyId: '5' }), '选择项目', 'selectProjectResult'],
  ['pagesC/select/selectTicketObj', { title: '选择对象' }, leaseBaseApi.getChooseListRentInvoiceApply, page(50, { name: '' }), '选择开票对象', 'selectTicketObjResult'],
  ['pagesC/select/selectBorrowEmp', { title: '选择对象' }, leaseBaseApi.getChooseListRentLendObj, page(50, { name: '' }), '选择借款人员', 'selectBorrowEmpResult'],
  ['pagesC/select/selectInnerEmp', {}, mobileApi.listMobileEmp, page(30, { name: '', status: 1 }), '请选择', 'selectInnerEmpResult'],
  ['pagesC/select/selectMultipleEmp', { yearMonthVal: '2026-12' }, leaseBaseApi.getListEmpByYearMonth, page(30, { fkCompanyId: null, yearMonthVal: '2026-12' }), '选择人员', 'selectInnerEmpResult', [{ ...row, empTag: 1 }]],
  ['pagesB/select/selectMoneyAccount', { fkCompanyId: 5 }, listShowFundAccount, page(200, { fkCompanyId: '5' }), '选择账户', 'selectAccountResult'],
  ['pagesB/select/selectMoneyAccount', { state: 2 }, listShowFundAccount, page(200, {}), '选择账户', 'selectAccountResult', [row]],
  ['pagesB/select/selectCompanyMoneyAccount', {}, listShowFundAccount, page(200, {}), '选择账户', 'selectAccountResult'],
  ['pagesB/select/selectBalanceAccount', { fkCompanyId: 5, accountType: 2 }, leaseBaseApi.getSelListFormAccount, page(200, { fkCompanyId: '5', inOutType: 10 }), '选择账户', 'selectAccountResult'],
  ['pagesD/select/selectContent', { objPersonType: 5 }, getCompanyAccount, page(30, { objPersonType: '5' }), '请选择', 'selectItemResult'],
  ['pagesD/select/selectContent', { state: 2 }, getCompanyAccount, page(30, {}), '请选择', 'selectItemResult', [row]],
  ['pagesB/select/selectFreeItem', { type: 2 }, leaseApi.listFreeItem, page(200, { status: 1, level: '2', module: 1, type: '2' }), '费用项', 'selectFreeResult', [row]],
  ['pagesB/select/selectFreeItem', { module: 3, state: 1 }, leaseApi.listFreeItem, page(200, { status: 1, level: '2', module: '3' }), '费用项', 'selectFreeResult'],
  ['pagesB/rentHouse/selectBuild', {}, leaseApi.listBuild, page(200, { status: 1 }), '选择楼盘', 'selectResultBuild'],
  ['pagesB/rentHouse/selectBuild', { optState: 2 }, leaseApi.listSmartBuild, page(200, { status: 1 }), '选择楼盘', 'selectResultBuild'],
]

test.each(pickers)(
  '%s %j sends its query and returns the choice',
  async (path, query, endpoint, body, title, call, result = row) => {
    const chosen = vi.fn()
    const app = await pick(path, query, [row], endpoint, { [call]: chosen })
    // Values taken over from the query are expected as text, so 5 becomes '5', while defaults of
    // the page such as `status: 1` stay numbers. toEqual does not convert between them.
    expect([app.request(endpoint), app.title]).toEqual([body, title])
    await app.tap('东城')
    // An array as the result marks a page with several choices, where a tap only ticks and the
    // button returns them. A single choice returns at once.
    if (Array.isArray(result)) await app.tap('确认选择')
    // The nesting stands for calls, then arguments, then the result: exactly one call with one
    // argument.
    expect([chosen.mock.calls, app.path]).toEqual([[[result]], 'pagesB/select/selectBank'])
  },
)

// The last value is the type in the request, which can differ from the one in the query: 3 is sent
// as 1, 4 as an empty text, and a missing type as 2.
test.each([
  [{}, leaseBaseApi.listCourseOption, 2],
  [{ type: 2, module: 5 }, leaseApi.listShowFreeItem, 2],
  [{ type: 3 }, leaseApi.listShowFreeItem, 1],
  [{ type: 4 }, leaseApi.listShowFreeItem, ''],
])(
  'the page for subjects sends its query and returns the choice with %j',
  async ({ module, ...query }: { type?: number; module?: number }, endpoint, type) => {
    const getCourseReuslt = vi.fn()
    const app = await pick('pagesB/select/selectCourse', { ...query, module }, tree, endpoint, { getCourseReuslt })
    // `module` is expected only where the query has one. Its text '5' is fixed here, so a case
    // with another module needs a change in this line.
    expect(app.request(endpoint)).toEqual(page(30, { status: 1, type, isUse: 1, ...(module && { module: '5' }) }))
    await app.tap('东城')
    expect(getCourseReuslt.mock.calls).toEqual([[row]])
  },
)

/**
 * Reads the ticks of the shown rows from top to bottom as texts, 'true' or 'false'. The box of 全选
 * lies outside the cards and is not among them.
 */
const checked = () =>
  [...document.querySelectorAll('.card [role=checkbox]')].map((tick) => tick.getAttribute('aria-checked'))

test('a reserved room can be ticked only for bills, and ticked rooms stay through a search', async () => {
  // Rooms 0, 1 and 2 get the statuses 0, 2 and 1. Status 2 is the one that blocks ticking, so it
  // is room 1 that has no box in the first check.
  const some = [0, 2, 1].map((agreementStatus, index) => ({
    id: `${index}`,
    houseName: `东城${index}`,
    agreementStatus,
  }))
  const selectHouseResult = vi.fn()
  // The form gives the id as a number, yet it has to match the row whose id is the text '2'.
  const chosen = { str: [{ id: 2, fkHousingName: '3-1202' }] }
  const app = await pick('pagesB/select/selectHouse', chosen, some, listOptionHouseList, { selectHouseResult })
  expect(checked()).toEqual(['false', 'true'])
  // This tap must have no effect. 全选 then adds room 0 to the chosen room 2, which makes 2 of 3.
  await app.tap('东城1')
  await app.tap('全选')
  expect(app.screen()).toContain('共3个房源，已选择房源(2个)')
  app.answer(listOptionHouseList, { data: [] })
  await app.type('请输入关键字搜索', '西\n')
  expect([app.request(listOptionHouseList).houseName, checked()]).toEqual(['西', []])
  await app.tap('确认选择')
  // Room 2, chosen before, comes first, then room 0. Both are returned although the search now
  // shows no rows at all.
  expect(selectHouseResult.mock.lastCall![0].map(({ id }: { id: string }) => id)).toEqual(['2', '0'])
  app.answer(listOptionHouseList, { data: some })

  // With this flag the room with status 2 gets a box as well, hence three.
  await app.open('/pagesB/select/selectHouse', { optionUseFlag: 6 })
  expect(checked()).toHaveLength(3)

  // reserved by a colleague after it was chosen
  await app.open('/pagesB/select/selectHouse', { str: [{ id: 1 }] })
  // A room that was chosen earlier can still be unticked despite its status, so the count falls
  // from 1 to 0.
  await app.tap('东城1')
  expect(app.screen()).toContain('共3个房源，已选择房源(0个)')
})

/**
 * At 30 rows a page, 67 rows make pages of 30, 30 and 7, so the third page is the last and can
 * fail alone.
 */
const many = Array.from({ length: 67 }, (_, id) => ({ ...row, id: `${id}` }))
/**
 * `recordCount` is the total of 67 on every page, not the length of the slice. For page 3 the
 * slice runs from 60 to 90 and yields the 7 rows that are left.
 */
const onPages = ({ pageNo }: { pageNo: number }) => ({
  data: many.slice((pageNo - 1) * 30, pageNo * 30),
  recordCount: many.length,
})

test.each([
  ['pagesB/select/selectHouse', {}, listOptionHouseList],
  ['pagesC/decoration/handleDivide', { str: {} }, listOptionHouseList],
  ['pagesC/select/selectMultipleEmp', {}, leaseBaseApi.getListEmpByYearMonth],
])('全选 ticks all rows at %s, also while a page is loading, but none if one fails', async (path, query, endpoint) => {
  const app = await pick(path, query, [], endpoint)
  let fails = true
  // `fails` is read at each request, so changing the variable later is enough to let page 3
  // succeed.
  app.answer(endpoint, (asked) => (fails && asked.pageNo === 3 ? { code: 500, msg: '系统繁忙' } : onPages(asked)))
  // The pattern insists on a total of 67. If the text is missing, exec gives null and the test
  // stops with an error instead of comparing a wrong number.
  const ticked = () => Number(/共67个.*\((\d+)个\)/.exec(app.screen())![1])
  await app.pullDown()
  await app.tap('全选')
  // The first two pages did arrive, but their 60 rows must not stay ticked when the third fails.
  expect(ticked()).toBe(0)
  fails = false
  // This is not awaited on purpose: the tap on 全选 has to come while the next page is still
  // loading.
  void emitPageEvent(topPage.value!, 'bottom')
  await app.tap('全选')
  expect(ticked()).toBe(67)
  await app.pullDown() // shows the first page again
  // Only the first 30 rows are loaded again, yet all 67 are still ticked. The tap therefore clears
  // them rather than ticking more.
  await app.tap('全选')
  expect(ticked()).toBe(0)
})

test('全选 is off if only the loaded rooms were chosen before, and adds the others', async () => {
  // Another page is opened first, so that the answers by page are in place before the picker for
  // rooms asks.
  const app = await pick('pagesB/select/selectBank', {}, [], listOptionHouseList)
  app.answer(listOptionHouseList, onPages)
  // The chosen rooms are exactly the first page: each loaded row is ticked while 37 others are
  // not. A box that looked only at loaded rows would be on.
  await app.open('/pagesB/select/selectHouse', { str: many.slice(0, 30) })
  expect(document.querySelector('.tick-bar [role=checkbox]')!.getAttribute('aria-checked')).toBe('false')
  await app.tap('全选')
  expect(app.screen()).toContain('共67个房源，已选择房源(67个)')
})

test('全选 ticks nothing while the rows of another search are shown', async () => {
  const app = await pick('pagesB/select/selectHouse', {}, [row], listOptionHouseList)
  // The click comes from within the answer, when the request for 西 is already out but the former
  // row is still shown. Ticking it would choose a room that the new search may not contain, so the
  // count has to stay 0.
  app.answer(listOptionHouseList, () => {
    document.querySelector<HTMLElement>('.tick-bar [role=checkbox]')!.click()
    return { data: [row] }
  })
  await app.type('请输入关键字搜索', '西\n')
  expect(app.screen()).toContain('已选择房源(0个)')
})

test('rooms chosen before are returned to the form, also those no longer offered', async () => {
  const selectHouseResult = vi.fn()
  const offered = ['1', '2'].map((id) => ({ id, houseNo: `10${id}` }))
  const chosen = { str: [2, 9].map((id) => ({ id, fkHousingName: `10${id}`, fkHousingSize: 80 })) }
  const app = await pick('pagesB/select/selectHouse', chosen, offered, listOptionHouseList, { selectHouseResult })
  // Room 9 is no longer offered, but is listed first and ticked. Then follow the offered rooms: 1
  // without a tick and 2 with one.
  expect([app.screen(), checked()]).toEqual([expect.stringContaining('已选择房源(2个)'), ['true', 'false', 'true']])
  await app.tap('确认选择')
  // Room 9 is rebuilt from what the form knew, with `fkHousingName` as `houseNo` and
  // `fkHousingSize` as `houseSize`. Room 2 is returned as offered. toMatchObject allows further
  // fields, but the number and order of rooms must fit.
  expect(selectHouseResult.mock.lastCall![0]).toMatchObject([{ id: '9', houseNo: '109', houseSize: 80 }, offered[1]])
})

test('ticked accounts stay ticked through a search that hides them', async () => {
  const selectAccountResult = vi.fn()
  const some = [row, { ...row, id: '8', name: '西城' }]
  const app = await pick('pagesB/select/selectMoneyAccount', { state: 2 }, some, listShowFundAccount, {
    selectAccountResult,
  })
  await app.tap('西城')
  app.answer(listShowFundAccount, { data: [row] })
  await app.type('请输入关键字搜索', '东\n')
  // The only shown account is not ticked. The ticked one is hidden by the search and has to count
  // again below.
  expect([app.request(listShowFundAccount).name, checked()]).toEqual(['东', ['false']])
  await app.tap('东城')
  expect(app.screen()).toContain('已选择账户(2个)')
  await app.tap('确认选择')
  // 西城 was ticked first but is returned second, so the result does not follow the order of
  // ticking.
  expect(selectAccountResult.mock.calls).toEqual([[some]])
})

test('an account can be chosen alone, or its company as a whole', async () => {
  const selectItemResult = vi.fn()
  const company = { ...row, accountList: [{ id: '1', name: '招商银行', fkCompanyId: '9' }] }
  const app = await pick('pagesD/select/selectCompanyAccount', {}, [company], getCompanyAccount, { selectItemResult })
  expect(document.querySelector('.card [role=button]')!.textContent).toBe('恒居') // no button lies within another
  await app.tap('招商银行')
  await app.open('/pagesD/select/selectCompanyAccount')
  await app.tap('恒居')
  // The id joins company and account with a hyphen. For the company as a whole, the part after the
  // hyphen stays empty.
  expect(selectItemResult.mock.calls).toEqual([[{ id: '9-1', name: '招商银行' }], [{ id: '9-', name: '恒居' }]])
})

test('a search text stays when another kind of person is chosen, also for property companies', async () => {
  const selectUnitResult = vi.fn()
  // The answer is set for `listFiliale`, because property companies come from there and not from
  // `listShowUnit`, which the page asks for other kinds.
  const app = await pick('pagesB/select/selectPeople', {}, [row], listFiliale, { selectUnitResult })
  await app.type('请输入关键字搜索', '东\n')
  await app.tap('物业')
  // The text typed before the change of kind is sent under both `key` and `keyWord`.
  expect(app.request(listFiliale)).toEqual(page(30, { objPersonType: 20, key: '东', keyWord: '东', type: 2 }))
  await app.tap('东城')
  // The company is returned in the shape of a person with just these three fields, and 20 tells
  // its kind.
  expect(selectUnitResult.mock.calls).toEqual([[{ objPersonId: '7', objPersonName: '东城', objPersonType: 20 }]])
})

test('the whole staff can be chosen in place of one person, and is not counted', async () => {
  const selectInnerEmpResult = vi.fn()
  const app = await pick('pagesC/select/selectInnerEmp', { selectState: 2 }, [], mobileApi.listMobileEmp, {
    selectInnerEmpResult,
  })
  // The service lists nobody, so 全部人员 is an entry that the page adds itself, and the total stays
  // 0.
  expect(app.screen()).toContain('共0个人员')
  await app.tap('全部人员')
  // The text 'all' stands where a person's id would be, so a form that takes this choice has to
  // expect it.
  expect(selectInnerEmpResult.mock.calls).toEqual([[{ name: '全部人员', fkEnterpriseEmpId: 'all' }]])
})

test('workers are found by name or number while typing', async () => {
  // The first two rows keep type 4 from `row`. The third has type 9 and must not be listed. The
  // second has no number, which the search has to cope with.
  const some = [
    { ...row, name: '张师傅', mobile: '13800138000' },
    { ...row, name: '李师傅' },
    { ...row, name: '王行长', type: 9 },
  ]
  const app = await pick('pagesB/select/selectShowEmp', {}, some, leaseApi.listShowCompanyer)
  const shown = () => [...document.querySelectorAll('.card b')].map((name) => name.textContent)
  expect(shown()).toEqual(['张师傅', '李师傅'])
  // '0013' lies in the middle of the number. The other text looks like a pasted one, with
  // invisible direction marks, a country code, a space and hyphens, and has to match the same
  // plain digits.
  for (const typed of ['0013', '\u202a+86 138-0013-8000\u202c']) {
    await app.type('输入姓名', typed)
    expect(shown()).toEqual(['张师傅'])
  }
  // One request for the whole test shows that typing filters the rows already loaded and does not
  // ask again.
  expect(app.sent.filter(({ path }) => path === leaseApi.listShowCompanyer.path)).toHaveLength(1)
})

test('a form can refuse an item that it already has, and a typed item has no id', async () => {
  const addData = vi.fn()
  // Returns whether an item may be added: false for id '7', true for a typed item, whose id is
  // undefined.
  const repeatData = vi.fn((id) => id !== '7')
  const offers = { addData, repeatData }
  const app = await pick(
    'pagesA/selectProduction/selectProduction',
    { currIndex: 0 },
    [row],
    mobileApi.listProduct,
    offers,
  )
  await app.tap('东城')
  // After the refusal nothing was added and the page is still open for another choice.
  expect([addData.mock.calls, app.title]).toEqual([[], '选择产品'])
  // The same field serves the search and the name of a typed item, so it is not filled in again
  // before 添加.
  await app.type('请输入产品名称', '门锁')
  await app.tap('搜索')
  expect(app.request(mobileApi.listProduct)).toEqual(page(50, { name: '门锁' }))
  await app.tap('添加')
  expect(surfaces.toast?.text).toBe('请输入产品价格')
  await app.type('请输入产品价格', '99.5')
  await app.type('请输入数量单位', '把')
  await app.tap('添加')
  // The tap without a price is missing from these calls: the form is asked only once the entry is
  // complete.
  expect(repeatData.mock.calls).toEqual([['7'], [undefined]])
  // `index` is `currIndex` from the query, as text, and tells the form which line is meant. The
  // price stays text as typed.
  expect(addData.mock.calls).toEqual([[{ name: '门锁', price: '99.5', unit: '把', index: '0' }]])
})

test('a line of an order is added even if the form already has it', async () => {
  const addData = vi.fn()
  const order = { str: { id: '3', code: 'DD-003' } }
  // The lines lie in `data` of the order, one level deeper than in the answer of a list.
  const answer = { data: [row] }
  const app = await pick('pagesA/selectProduction/selectProductionByOrder', order, answer, mobileApi.detailOrder, {
    addData,
  })
  expect([app.request(mobileApi.detailOrder), app.screen()]).toEqual([
    { reqId: '3' },
    expect.stringContaining('DD-003'),
  ])
  await app.tap('东城')
  expect(addData.mock.calls).toEqual([[row]])
})

test('a bank can be typed, and an icon is returned as its stored path', async () => {
  const chosen = vi.fn()
  // One mock serves both callbacks, so its calls also show the order of the two choices.
  const offers = { selectBankResult: chosen, selectIconResult: chosen }
  const app = await pick('pagesB/select/selectBank', {}, ['upload/other/pro-1.png'], newfunctionApi.getLogo, offers)
  await app.type('输入其他银行名称', '成都农商银行')
  await app.tap('添加')
  await app.open('/pagesD/cus-icon/index')
  document.querySelector<HTMLElement>('.icons button')!.click()
  // The icon comes back just as the service listed it, as a relative path.
  expect(chosen.mock.calls).toEqual([['成都农商银行'], ['upload/other/pro-1.png']])
})

test('a member who leaves hands over to a colleague after a confirmation', async () => {
  const initData = vi.fn()
  const heir = { id: '1', name: '周敏', mobile: '13800138001', fkEnterpriseEmpId: '11' }
  const leaving = { id: '2', name: '林晓', fkEmpId: '12', phone: '13800138002' }
  // The list also contains the member who leaves, as the service would return the whole staff. The
  // page has to leave out that row.
  const rows = [{ ...heir, id: '2', name: '林晓', fkEnterpriseEmpId: '12' }, heir]
  const app = await pick('pagesD/select/empList', leaving, rows, mobileApi.listMobileEmp, { initData })
  expect(app.screen()).not.toContain('林晓')
  app.answer(newfunctionApi.empdataToOtheremp, {})
  await app.tap('提 交')
  // Without a chosen colleague, the button only shows this hint, and no confirmation opens yet.
  expect(surfaces.toast?.text).toBe('请选择人员')
  await app.tap('周敏')
  await app.tap('提 交')
  expect(app.screen()).toContain('确认将"林晓"的权限交接给"周敏"?')
  await app.tap('确定')
  // The source is the member who leaves, taken from the query, and the target is the tapped row.
  // Their ids are `fkEmpId` and `fkEnterpriseEmpId`, 12 and 11, not the `id` of either record.
  expect(app.request(newfunctionApi.empdataToOtheremp)).toEqual({
    fkEmpIdsource: '12',
    fkEmpNameSource: '林晓',
    fkEmpPhonesource: '13800138002',
    fkEmpIdTraget: '11',
    fkEmpNameTraget: '周敏',
    fkEmpPhoneTraget: '13800138001',
  })
  // The page below is told once to load its data again, and the picker has closed.
  expect([initData.mock.calls.length, app.path]).toEqual([1, 'pagesB/select/selectBank'])
})
