/*
 * Drives the invoice pages as a user does, by tapping and typing visible labels, then compares the
 * screen, the toast and the request that was sent. Each test opens its own app. Where sample data
 * is not enough, the test signs leases through signLease or writes records to the service's store
 * before it goes on with the page. The tests on the add page expect the rent period, price and
 * months that currentPeriod works out from a lease's bills, so a change there shows up here as
 * other dates or amounts.
 */
import { expect, test } from 'vitest'
import { leaseApi } from '@/api/leaseApi'
import { newfunctionApi } from '@/api/newfunctionApi'
import { workOvertimeApi } from '@/api/workOvertimeApi'
import { surfaces } from '@/shell/feedback'
import { openApp } from '../../../tests/app'
import { signLease } from '../../../tests/lease'

const buyer = '上海启明会展服务有限公司（总部统一开票）'

// The rent is 1234.5 × 3 = 3703.5, and the same number must appear on the screen while typing, in
// the saved request and, with a thousands separator, in the list.
test('an invoice application shows its total while it is typed, and can be continued as a draft', async () => {
  const app = await openApp('pagesC/ticket/ticket')
  await app.tap('新增')
  await app.type('单价(元)', '1234.5')
  await app.type('数量(月)', '3')
  expect(app.screen()).toMatch(/总金额\s*3703.5/)
  const chosen = [
    ['所属公司', '上海恒居房屋租赁有限公司'],
    ['发票类型：请选择', '增值税专用发票'],
    ['开票对象名称', buyer],
    ['添加房号', '东城209、东城210、东城301'], // their lease fills in the dates
  ]
  // Each pair is flattened to two taps, the first on the field and the second on the option, so
  // the order within a pair matters.
  for (const text of chosen.flat()) await app.tap(text)
  await app.tap('保存提交')
  expect(surfaces.toast?.text).toBe('请填写备注')
  await app.type('备注', '云栖路88号')
  for (const text of ['存为草稿', '确定']) await app.tap(text)
  // The price goes out as the typed string while the computed amounts are numbers. The dates were
  // never typed, so begDate shows that the rooms' lease supplied them.
  expect(app.request(workOvertimeApi.addRentInvoiceApply)).toMatchObject({
    type: 2,
    rentPrice: '1234.5',
    rentAmount: 3703.5,
    totalAmount: 3703.5,
    propertyPrice: 0,
    begDate: expect.stringMatching(/^20/),
    status: 1,
    companyTaxCode: expect.stringContaining('91310115'),
    certificateNo: expect.stringContaining('浦字'),
  })
  await app.tap('￥3,703.50')
  expect([app.title, app.screen()]).toEqual(['发票申请-修改', expect.stringContaining('增值税专业发票')])
})

test('the list of invoice applications sends its filters, and no buyer until one is chosen', async () => {
  const app = await openApp('pagesC/ticket/ticket')
  // Reads the request anew at each call, so the same helper serves before and after the filters
  // change.
  const asked = () => app.request(workOvertimeApi.getListRentInvoiceApplyByMY)
  // Until something is chosen, the label texts go out as the names, but companyName has to be
  // null.
  expect(asked()).toMatchObject({ companyName: null, fkCompanyName: '请选择所属公司', typeName: '发票类型', status: 1 })
  await app.tap('开票对象')
  await app.tap(buyer)
  await app.tap('已审')
  expect(asked()).toMatchObject({ companyName: buyer, status: 3 })
  expect(app.screen()).toContain('申请记录(2)')
})

test('a withdrawn invoice application is shown among the drafts', async () => {
  const app = await openApp('pagesC/ticket/ticket')
  // Takes the number from the list's heading. A missing heading makes the match null and fails the
  // test here.
  const count = () => Number(/申请记录\((\d+)\)/.exec(app.screen())![1])
  const drafts = count()
  for (const text of ['待审', '合计金额', '撤回', '确定']) await app.tap(text)
  // Withdrawing leads to the list with status 1, the status a saved draft gets, and its count must
  // be exactly one higher than before.
  expect([app.request(workOvertimeApi.getListRentInvoiceApplyByMY).status, count()]).toEqual([1, drafts + 1])
})

test('the amount left in the quarter follows both amounts, and only an approval needs a picture', async () => {
  const app = await openApp('pagesC/batch/ticket/batchAudit')
  await app.tap('开票金额')
  await app.type('本季度已开票金额', '100000')
  // The quarter's total is already 300000, so 300000 - 100000 = 200000 is left. An empty total
  // leaves nothing to compute, and the placeholder returns.
  expect(app.screen()).toMatch(/剩余可开发票金额\s*200000/)
  await app.type('季度开发总额', '')
  expect(app.screen()).toContain('自动计算结果')
  await app.tap('审 核')
  expect(surfaces.toast?.text).toBe('请填写季度开发总金额')
  await app.type('季度开发总额', '300000')
  await app.tap('审 核')
  expect(surfaces.toast?.text).toBe('请上传开票截图')
  // The first rejection is made to fail. The form must survive this, as the second attempt sends
  // the same 100000 without any retyping.
  app.answer(workOvertimeApi.auditRentInvoiceApply, { code: 500, msg: '单据已被修改' })
  for (const text of ['驳回', '审 核', '确定']) await app.tap(text)
  // Without a second argument the forced failure is lifted, and the service answers normally
  // again.
  app.answer(workOvertimeApi.auditRentInvoiceApply)
  for (const text of ['审 核', '确定']) await app.tap(text)
  // A rejection is sent as status 4 and passes without a picture. The approval just before was
  // stopped for lacking one.
  expect([app.path, app.request(workOvertimeApi.auditRentInvoiceApply)]).toEqual([
    'pagesC/batch/ticket/batchAudit',
    expect.objectContaining({ status: '4', finalUsingAmount: '100000' }),
  ])
})

test('the second approver begins with the figures and the picture of the first', async () => {
  const app = await openApp('pagesC/batch/ticket/batchAudit')
  const team = app.service.root.of(app.service.sample('team.main'))
  const { id, levels } = team.by('RentInvoiceApply', 'status', 2)[0]!
  const confirmed = { finalTotalAmount: 800000, finalUsingAmount: 700000, finalPicPaths: 'upload/bill/voucher.svg' }
  // Writes the state after a first approval straight into the store: the levels are doubled and
  // the second one is current, with the first approver's figures beside them.
  team.put('RentInvoiceApply', id, { ...confirmed, levels: [...levels, ...levels], curAuditLevel: 2 })
  await app.open('/pagesC/ticket/check', { id })
  expect(app.screen()).toMatch(/剩余可开发票金额\s*100000/)
  // Nothing is typed or uploaded, so the approval can only succeed with the stored figures and
  // picture, which must go out unchanged.
  for (const text of ['审 核', '确定']) await app.tap(text)
  expect(app.request(workOvertimeApi.auditRentInvoiceApply)).toMatchObject({ status: '3', ...confirmed })
})

// Worked amounts: two typed months give 3000 × 2 + 62 × 2 = 6124, and a 10 percent rise gives 3300
// × 3 = 9900. In the third case the bill for 2027-01-01 is payable 15 days ahead, on 2026-12-17,
// and so already counts. In the last no bill is due yet, and currentPeriod falls back to the first
// bill of the oldest lease.
test.each([
  [
    { propertyPrice: '1' },
    '2',
    /单价\(元\)\s*3000\s*数量\(月\)\s*2\s*总计\(元\)\s*6000[^]*单价\(元\)\s*62\s*数量\(月\)\s*2\s[^]*总金额\s*6124[^]*2026-10-01\s*-\s*2026-12-31/,
  ],
  // in the second of three years
  [
    { begDate: '2025-10-01', endDate: '2028-09-30', increaseConfigType: '1', increaseConfigPercentage: 10 },
    '',
    /单价\(元\)\s*3300\s*数量\(月\)\s*3\s*总计\(元\)\s*9900[^]*2026-10-01\s*-\s*2026-12-31/,
  ],
  // tenants who pay in advance ask for the invoice of the period that begins soon, with its new rent
  [
    {
      begDate: '2026-01-01',
      endDate: '2028-12-31',
      payConfigValDay: '15',
      increaseConfigType: '1',
      increaseConfigPercentage: 10,
    },
    '',
    /单价\(元\)\s*3300\s*数量\(月\)\s*3\s*总计\(元\)\s*9900[^]*2027-01-01\s*-\s*2027-03-31/,
  ],
  // a period that is paid after it has begun
  [
    { begDate: '2026-12-23', endDate: '2027-12-22', payConfigValDayType: '2' },
    '',
    /总计\(元\)\s*9000[^]*2026-12-23\s*-\s*2027-03-22/,
  ],
])('an invoice takes the values that were not typed from the lease of its room: %j', async (terms, typed, taken) => {
  const app = await openApp('pagesC/ticket/add')
  const { housingFormList } = await signLease(terms)
  // Typed before the room is chosen, because the lease may fill only what is still empty. An empty
  // text leaves the months to the lease.
  await app.type('数量(月)', typed)
  await app.tap('添加房号')
  await app.type('房 号', housingFormList[0]!.fkHousingName)
  await app.tap('添 加')
  expect(app.screen()).toMatch(taken)
})

// With 5 days the renewal's first bill is payable on 2026-12-27, so it yields no period and the
// older lease is used. With 15 days that day is 2026-12-17, and the renewal's 3500 applies.
test.each([
  ['5', /单价\(元\)\s*3000[^]*2026-10-01\s*-\s*2026-12-31/],
  ['15', /单价\(元\)\s*3500[^]*2027-01-01\s*-\s*2027-03-31/],
])('an invoice uses the renewed lease once that is due, here %s days ahead', async (payConfigValDay, taken) => {
  const app = await openApp('pagesC/ticket/add')
  const { id, housingFormList } = await signLease()
  const next = { begDate: '2027-01-01', endDate: '2027-12-31', priceIssue: '3500', payConfigValDay }
  // The renewal keeps the rooms and refers to the first lease by its id. Leases with different
  // tenants or rooms would make leasedBy give up.
  await signLease({ ...next, housingFormList, reletAgreementId: id })
  await app.tap('添加房号')
  await app.type('房 号', housingFormList[0]!.fkHousingName)
  await app.tap('添 加')
  expect(app.screen()).toMatch(taken)
})

test('months of rent that are typed after a lease was taken count for its property fee, too', async () => {
  const app = await openApp('pagesC/ticket/add')
  const { housingFormList } = await signLease({ propertyPrice: '1' })
  await app.tap('添加房号')
  await app.type('房 号', housingFormList[0]!.fkHousingName)
  await app.tap('添 加')
  // Clearing the field first removes the months taken from the lease. The typed 1 must then reach
  // both parts: 3000 + 62 = 3062.
  for (const months of ['', '1']) await app.type('数量(月)', months)
  expect(app.screen()).toMatch(/总计\(元\)\s*3000\s[^]*数量\(月\)\s*1\s*总计\(元\)\s*62\s*总金额\s*3062\s/)
})

test('a tenant who has left gets the invoice of their own last period, and no value changes with the certificate', async () => {
  const app = await openApp('pagesC/ticket/add')
  const former = app.service.root.of(app.service.sample('team.main')).by('RentAgreement', 'fkTenantName', '曹雨桐')[0]!
  // Lets the same rooms again, so that the room alone no longer tells whose lease is meant.
  await signLease({ housingFormList: former.housingFormList })
  await newfunctionApi.addInvoiceUser({ companyName: '曹雨桐' })
  for (const text of ['开票对象名称', '曹雨桐', '添加房号']) await app.tap(text)
  await app.type('房 号', '滨江102')
  await app.tap('添 加')
  expect(app.screen()).toMatch(/2025-01-01\s*-\s*2025-03-31/)
  await app.type('单价(元)', '4321')
  const corrected = app.screen()
  expect(corrected).toMatch(/单价\(元\)\s*4321/)
  // Confirms the same room once more. The lease's price must not replace the typed 4321, hence the
  // comparison of the whole screen.
  for (const text of ['添加房号', '添 加']) await app.tap(text)
  expect(app.screen()).toBe(corrected)
})

test('another buyer or room brings the values of its own lease, and keeps typed ones', async () => {
  const app = await openApp('pagesC/ticket/add')
  const rooms: string[] = []
  for (const [name, priceIssue] of [
    ['青禾贸易', '4000'],
    ['远帆物流', '5000'],
  ] as const) {
    const { data: tenant } = await leaseApi.addRenter({ name, tel: '13900000000' })
    await newfunctionApi.addInvoiceUser({ companyName: name })
    const { housingFormList } = await signLease({ fkTenantId: tenant.id, fkTenantName: name, priceIssue })
    rooms.push(housingFormList[0]!.fkHousingName)
  }
  await newfunctionApi.addInvoiceUser({ companyName: '远帆总部' })
  const buyer = async (name: string) => (await app.tap('开票对象名称'), app.tap(name))
  // The whitespace required after the months keeps 2 from matching 20. Without a room argument the
  // room is not checked.
  const shown = (price: string, months: string, room = '') =>
    expect(app.screen()).toMatch(
      new RegExp(`单价\\(元\\)\\s*${price}\\s*数量\\(月\\)\\s*${months}\\s[^]*添加房号\\s*${room}`),
    )

  await buyer('青禾贸易')
  shown('4000', '3', rooms[0])
  await app.type('数量(月)', '2')
  await buyer('远帆物流')
  // The typed 2 months stay, while price and room, which came from the former buyer's lease, are
  // replaced.
  shown('5000', '2', rooms[1])
  await buyer('远帆总部') // has no lease
  shown('0', '2', '请选择')
  await app.tap('添加房号')
  await app.type('房 号', rooms[0]!)
  await app.tap('添 加')
  shown('4000', '2', rooms[0])
  await buyer('远帆物流') // gets the invoice for the room that was chosen
  shown('4000', '2', rooms[0])
})
