/*
 * Follows rent and deposit bills from the board and the single bill list through collection,
 * checking, return and correction. Most tests select bills, fill in the collection form and
 * inspect the request, its formList of bills and the payments the service has stored. Several
 * change the clock, withhold answers or let somebody else collect in between, to show that no
 * payment is registered twice or with outdated amounts. The default day is 2026-12-22, on which
 * the expected pay dates rest. Within a test the steps build on each other, so their order
 * matters.
 */
import { expect, test, vi } from 'vitest'
import { leaseApi } from '@/api/leaseApi'
import { leaseBaseApi } from '@/api/leaseBaseApi'
import { newfunctionApi } from '@/api/newfunctionApi'
import type { RentAgreement } from '@/records/contract'
import { shortName, type RentHousing } from '@/records/room'
import { surfaces } from '@/shell/feedback'
import { callOn, topPage } from '@/shell/stack'
import { readLink } from '@/shell/links'
import { showAmount } from '@/utils/money'
import { openApp } from '../../../../tests/app'
import { signLease } from '../../../../tests/lease'

const board = 'pagesD/bill/receiveBill/batchBill'

test('the board of due bills sends its filters for the list, the totals and the counts', async () => {
  const app = await openApp(board, { timeFlag: 5 })
  // Collects the request of each of the three endpoints, so that one comparison shows whether
  // list, totals and counts were asked with the same filters.
  const asked = () =>
    [
      newfunctionApi.getShowPannelStaticAgreementBillNew,
      newfunctionApi.getStaticAgreementBill,
      newfunctionApi.getStaticAgreementBillNum,
    ].map((endpoint) => app.request(endpoint))
  // timeFlag was opened as the number 5 but is sent as text. The company's placeholder goes out as
  // its name while the id stays null.
  const first = {
    pageNo: 1,
    pageSize: 50,
    status: 1,
    fkCompanyName: '请选择所属公司',
    fkCompanyId: null,
    timeFlag: '5',
    code: 666,
    dataFlag: 1,
    payStatus: 1,
    billType: 0,
    timeType: 0,
  }
  expect(asked()).toEqual([first, first, first])
  await app.tap('押金')
  await app.tap('租金到期')
  // The line break at the end submits the search. Its text is then sent twice, as name and as
  // keyWord.
  await app.type('请输入关键字搜索', '滨江\n')
  const last = { ...first, billType: 1, timeType: 3, name: '滨江', keyWord: '滨江' }
  expect(asked()).toEqual([last, last, last])
})

test('bills of several tenants can be collected together, returned and corrected', async () => {
  const app = await openApp(board)
  await app.tap('批量收款')
  await app.tap('确认收款')
  expect(surfaces.toast?.text).toBe('请至少选择一项收款')
  await app.tap('东城1208 第1期租金账单')
  await app.tap('东城1209 第2期租金账单')
  await app.tap('确认收款')

  // Each row changes one field and names the refusal expected on submitting. An empty toast marks
  // a valid value that only prepares the next row, such as 10, against which the fee of 10.01 is
  // too high.
  const steps: [field: string, text: string, toast: string][] = [
    ['客户支付金额', '', '请填写客户支付金额'],
    ['客户支付金额', '-1', '请填写正确的的客户支付金额'],
    ['客户支付金额', '10', ''],
    ['手续费', '-1', '请填写正确的的手续费'],
    ['手续费', '10.01', '手续费不能超过客户支付金额'],
    ['手续费', '3.5', ''],
    ['客户支付金额', '999999', '客户支付金额超过账单金额'],
    ['客户支付金额', '10000', '请选择收款状态'],
  ]
  for (const [field, text, toast] of steps) {
    await app.type(field, text)
    if (!toast) continue
    await app.tap('确认提交')
    expect(surfaces.toast?.text).toBe(toast)
  }
  // The amount received is the payment less the fee: 10000 - 3.5 = 9996.5.
  expect(app.screen()).toContain('9996.5')
  await app.tap('部分收款')
  app.answer(newfunctionApi.saveRentAgreementBillPayNew, { code: 500, msg: '系统繁忙' })
  await app.tap('确认提交')
  await app.tap('确定')
  // After a failed save the form must still be there with its figures, since the next tap submits
  // them again.
  expect([surfaces.toast?.text, app.screen().includes('9996.5')]).toEqual(['系统繁忙', true])
  app.answer(newfunctionApi.saveRentAgreementBillPayNew)
  await app.tap('确认提交')
  await app.tap('确定')
  // Separates the bills from the totals, so that toEqual can fix the totals completely, without
  // room for additional fields.
  const { formList, ...sent } = app.request(newfunctionApi.saveRentAgreementBillPayNew)
  expect(sent).toEqual({
    payDate: '2026-12-22',
    amountPlan: '10000',
    commission: '3.5',
    amountPay: 9996.5,
    payStatus: '1',
    payMethod: '0',
    name: expect.stringMatching(/^东城120[89]-.+第[12]期费用$/),
    memo: '',
    billAmount: formList[0].totalAmountSurplus + formList[1].totalAmountSurplus,
  })
  // Every selected bill carries its own id as fkAgreementBillId, too.
  expect(formList[0]).toMatchObject({ checked: true, fkAgreementBillId: formList[0].id })
  expect(app.screen()).toContain('取消批量')

  await app.open('/pagesD/sysBill/receiveCharge', { status: 0 })
  await app.tap('批量收款')
  expect(surfaces.toast?.text).toBe('请选择所属公司')
  await app.tap('东城1208')
  // Accepts a fee that begins with 0 or 3, which leaves open which of the two payments bears the
  // 3.5.
  expect(app.screen()).toMatch(/手续费\s+￥[03]/)
  await app.tap('确认收款')
  await app.tap('驳回')
  await app.type('备注', '凭证不清')
  await app.tap('确认提交')
  await app.tap('确定')
  expect(app.request(leaseBaseApi.receiveRentFlowNew)).toMatchObject({ status: '4', memo: '凭证不清' })

  await app.open('/pagesC/rentHouse/returnReceiveBill/returnReceiveBill')
  await app.tap('东城1208')
  // Remembers how much was sent so far, so that only requests caused by going back are compared.
  // Exactly one is expected, the list itself.
  const before = app.sent.length
  await app.back()
  expect(app.sent.slice(before)).toMatchObject([{ name: 'listAccountRentPay' }]) // others may have corrected some
  await app.tap('东城1208')
  // The reason typed at the rejection has to reach the person who corrects the payment.
  expect(app.screen()).toMatch(/审核备注\s+凭证不清/)
  await app.tap('修 改')
  await app.type('客户支付金额', '200')
  await app.type('手续费', '')
  await app.tap('提 交')
  await app.tap('确定')
  const corrected = app.request(leaseBaseApi.editRentAgreementBillPay)
  // With the fee cleared nothing is deducted, so 200 is both paid and received. Afterwards the
  // payment leaves the list of returned ones.
  expect(corrected).toMatchObject({ billId: corrected.id, planAmount: '200', payAmount: 200, payStatus: '2' })
  expect(app.path).toBe('pagesC/rentHouse/returnReceiveBill/returnReceiveBill')
  expect(app.screen()).not.toContain('东城1208')
})

test('a voucher that failed to upload does not hold back the collection of other bills', async () => {
  const app = await openApp(board)
  for (const text of ['批量收款', '东城1208 第1期租金账单', '确认收款', '添加图片']) await app.tap(text)
  // Makes the upload itself fail, which leaves the form with a picture that never reached the
  // service.
  app.answer({ method: 'POST', path: '/api/upload/uploadPic' }, { code: 500, msg: '上传失败' })
  await app.choose(new File(['x'], 'a.png', { type: 'image/png' }))
  await app.tap('确认提交')
  expect(surfaces.toast?.text).toContain('有文件未上传成功')
  await app.back()
  // The selection outlasts going back, so tapping the first bill again deselects it, and only the
  // second is collected.
  for (const text of ['东城1208 第1期租金账单', '东城1209 第2期租金账单', '确认收款', '确认提交']) await app.tap(text)
  // Earlier the failed file was reported although the amount was empty as well. Being asked for
  // the amount now shows that the file no longer counts.
  expect(surfaces.toast?.text).toBe('请填写客户支付金额')
})

test('a collection for many rooms is named after the first of them', async () => {
  const app = await openApp(board)
  const { data: rooms } = await leaseApi.listOptionHouseList<RentHousing[]>({ optionUseFlag: 1 })
  const { fkCompanyId } = rooms[0]!
  // Keeps to the free rooms of one company, as a single lease is signed for all of them.
  const free = rooms.filter((room) => room.agreementStatus === 0 && room.fkCompanyId === fkCompanyId)
  const housingFormList = free.map((room) => ({
    id: room.id!,
    fkHousingId: room.id!,
    fkHousingName: shortName(room),
    fkHousingSize: room.houseSize!,
  }))
  const { fkTenantName } = await signLease({
    fkCompanyId,
    housingFormList,
    begDate: '2026-12-01',
    endDate: '2027-11-30',
  })
  await app.type('请输入关键字搜索', `${fkTenantName}\n`)
  for (const text of ['批量收款', `等${free.length}间 第1期租金账单`, '确认收款']) await app.tap(text)
  // The room names are cut to between 20 and 44 characters, followed by the number of rooms, the
  // tenant and the period.
  expect(app.screen()).toMatch(new RegExp(`批量收款汇总名称\\s+.{20,44}等${free.length}间-${fkTenantName}第1期费用`))
})

test('single bills can be collected with their own amounts, up to the open amount', async () => {
  const app = await openApp('pagesD/bill/receiveBill/receiveBill')
  await app.tap('确认收款')
  expect(surfaces.toast?.text).toBe('请至少选择一项收款')
  await app.tap('账单备注')
  await app.type('客户支付金额', '99999999')
  await app.tap('确认收款')
  await app.tap('确认提交')
  expect(surfaces.toast?.text).toBe('客户支付金额超过账单金额')
  await app.back()
  // 12.5 less the fee of 0.4 leaves 12.1, shown with two decimals as 12.10.
  await app.type('客户支付金额', '12.5')
  await app.type('手续费', '0.4')
  await app.tap('确认收款')
  expect(app.screen()).toMatch(/到账金额\s+￥12.10/)
  await app.tap('确认提交')
  await app.tap('确定')
  const { formList, ...sent } = app.request(newfunctionApi.saveRentAgreementBillPayNew)
  expect(sent).toMatchObject({ amountPlan: 12.5, planAmount: 12.5, payAmount: 12.1, payDate: '2026-12-22' })
  // In the bill's own entry the payment stays the typed text, while the totals above are numbers.
  expect(formList).toMatchObject([{ planAmount: '12.5', payAmount: 12.1, checked: true }])
  // Asks the service as well, since a correct request alone would not prove what was stored.
  expect((await leaseApi.listAccountRentPay({ fkAgreementBillId: formList[0].id })).data).toMatchObject([
    { planAmount: 12.5, payAmount: 12.1 },
  ])

  const { houseNamesAgreement: room, fkTenantNameAgreement: tenant } = formList[0]
  await app.open('/pagesD/auditPay/sysBatchReceiveIndex', { submitFlag: 1 })
  await app.tap(tenant)
  expect([app.title, app.screen()]).toEqual(['详情', expect.stringContaining(`${room}-${tenant}`)])
})

test.each([
  ['pagesD/bill/receiveBill/receiveBill', ['账单备注', '确认收款']],
  [board, ['批量收款', '东城1208 第1期租金账单', '确认收款', '部分收款']],
])(
  'a collection shows the new open amount when others have collected, and the next tap sends it: %s',
  async (page, taps) => {
    const app = await openApp(page)
    const { saveRentAgreementBillPayNew: save } = newfunctionApi
    for (const text of taps) await app.tap(text)
    if (page === board) await app.type('客户支付金额', '10')
    // The first attempt is forced to fail so that its request reveals the bill's id and open
    // amount without anything being registered.
    app.answer(save, { code: 500, msg: '系统繁忙' })
    for (const text of ['确认提交', '确定']) await app.tap(text)
    app.answer(save)
    const [{ id, totalAmountSurplus: open }] = app.request(save).formList
    const part = { planAmount: 1, commission: 0, payDate: '2026-12-22', payStatus: 1 }
    // Plays the other collector by registering 1 directly, so the page does not know that its open
    // amount has become outdated.
    await leaseApi.saveRentAgreementBillPayNew({ fkAgreementBillId: id, ...part })

    for (const text of ['确认提交', '确定']) await app.tap(text)
    expect(surfaces.toast?.text).toContain('请核对后重试')
    // The form stays open and shows the open amount reduced by 1. Only a further tap sends it,
    // after the user has had the chance to compare.
    expect(app.screen()).toMatch(new RegExp(`￥${showAmount(open - 1)}[^]*确认提交`))
    for (const text of ['确认提交', '确定']) await app.tap(text)
    expect([surfaces.toast?.text, app.request(save).formList[0].totalAmountSurplus]).toEqual(['操作成功', open - 1])
  },
)

test('bills left out of a sheet keep their adjusted amounts', async () => {
  const app = await openApp('pagesB/batch/batchGather', { dataType: '220' })
  await app.tap('调整金额')
  await app.type('调整金额：', '10')
  // Picks a bill after the adjustment was confirmed. The page must still show the adjustment of
  // 10.00 when the sheet has been made.
  for (const text of ['确认调整', '滨江403-钟灵', '批量汇总']) await app.tap(text)
  await app.type('汇总表名称：', '退租')
  for (const text of ['保存提交', '确定']) await app.tap(text)
  expect([surfaces.toast?.text, app.screen()]).toEqual(['汇总成功', expect.stringContaining('调整金额：￥10.00')])
})

// The first list of steps selects the bills and amounts, the second sends them. They are separate
// because only the second is repeated after the lost answer.
test.each([
  ['pagesD/bill/receiveBill/receiveBill', ['客户支付金额=10', '账单备注'], ['确认收款', '确认提交', '确定']],
  [
    'pagesB/batch/batchGather?dataType=220',
    ['调整金额', '调整金额：=10', '确认调整', '账单名称'],
    ['批量汇总', '汇总表名称：=退租', '保存提交', '确定'],
  ],
])(
  'a payment without an answer is registered once, also if its form is opened again on the next day: %s',
  async (link, choose, send) => {
    const { path, query } = readLink(link)
    const app = await openApp(path, query)
    const parts = () => app.service.root.of(app.service.sample('team.main')).all('Payment').length
    // Counts the payments in the team's store, where a second registration would show even if the
    // screen looked right.
    const before = parts()
    async function follow(steps: string[]) {
      for (const step of steps) {
        // A step with = types the text after it into the field before it. Any other step is a tap.
        const [name = '', text] = step.split('=')
        await (text ? app.type(name, text) : app.tap(name))
      }
    }
    await app.unanswered(async () => {
      void callOn(topPage.value!, 'initData') // the page fails to load, too
      // The load is not awaited, as its answer never comes. The short wait only lets its request
      // go out.
      await app.wait(0)
    })
    await app.unanswered(() => follow([...choose, ...send]))
    // Returns the connection, moves the clock by 86,400,000 ms, which is one day, and makes the
    // page visible again, so the app meets both changes at once.
    dispatchEvent(new Event('online'))
    vi.setSystemTime(Date.now() + 86_400_000)
    document.dispatchEvent(new Event('visibilitychange'))
    await app.wait(1000)
    await app.back()
    // Sends again without choosing anew, so the form must have kept its bills and amounts. The
    // payment has to count once over both attempts.
    await follow(send)
    expect([surfaces.toast?.success, parts()]).toEqual([true, before + 1])
  },
)

test('the form to collect other bills begins with today, even if the last answer was lost yesterday', async () => {
  const app = await openApp('pagesD/bill/receiveBill/receiveBill')
  await app.unanswered(async () => {
    for (const text of ['账单备注', '确认收款', '确认提交', '确定']) await app.tap(text)
  })
  await app.back()
  // Moves the clock to the next morning before the list is refreshed, so a form still holding
  // yesterday's date would be noticed.
  vi.setSystemTime('2026-12-23T08:00')
  await app.pullDown()
  for (const text of ['账单备注', '确认收款']) await app.tap(text)
  expect(app.screen()).toMatch(/收款日期\s+2026-12-23/)
})

test('a list loaded after an answer was lost reloads once the connection is back', async () => {
  const app = await openApp('pagesD/bill/receiveBill/receiveBill')
  const reload = async () => {
    void callOn(topPage.value!, 'initData')
    await app.wait(0)
  }
  await app.unanswered(async () => {
    await app.type('客户支付金额', '10')
    for (const text of ['账单备注', '确认收款', '确认提交', '确定']) await app.tap(text)
  })
  // One reload is answered and the next is not, so there is a list on the page and a later request
  // for it that was lost.
  await reload()
  await app.unanswered(reload)
  // Takes the name of the request that just got lost. After the connection returns, it must be
  // among those sent from here on.
  const { name } = app.sent.at(-1)!
  const asked = app.sent.length
  dispatchEvent(new Event('online'))
  await app.wait(1000)
  expect(app.sent.slice(asked).map((one) => one.name)).toContain(name)
})

test('deposits that were due before they were entered are collected on their planned days, but not with a rent', async () => {
  const app = await openApp(board)
  const days = ['2026-12-01', '2026-12-10']
  const leases = []
  // Both leases begin, and are signed, on days before today, 2026-12-22, so their deposits were
  // due before they were entered.
  for (const begDate of days) leases.push(await signLease({ begDate, signDate: begDate, endDate: '2027-11-30' }))
  await app.type('请输入关键字搜索', `${leases[0]!.fkTenantName}\n`)
  const [first, second] = leases.map(({ housingFormList }) => housingFormList[0]!.fkHousingName)
  // A deposit together with a rent gets one common date, today.
  for (const text of ['批量收款', `${first} 第0期押金账单`, `${first} 第1期租金账单`, '确认收款']) await app.tap(text)
  expect(app.screen()).toMatch(/收款日期\s+2026-12-22/)
  await app.back()
  // Tapping the rent again deselects it, which leaves the two deposits. Now the form names no
  // single day but each bill's planned one.
  for (const text of [`${first} 第1期租金账单`, `${second} 第0期押金账单`, '确认收款']) await app.tap(text)
  expect(app.screen()).toMatch(/收款日期\s+各笔计划收款日期/)
  await app.type('客户支付金额', '12000')
  for (const text of ['全部收款', '确认提交', '确定']) await app.tap(text)
  // The last two payments are those just registered. The 12000 is split into 6000 each, dated
  // 2026-12-01 and 2026-12-10 and not today.
  const registered = app.service.root.of(app.service.sample('team.main')).all('Payment').slice(-2)
  expect(registered).toMatchObject(days.map((payDate) => ({ payDate, planAmount: 6000 })))

  await app.open('/pagesD/auditPay/sysBatchReceiveIndex', { submitFlag: 1 })
  for (const text of ['￥12,000.00', '收 款']) await app.tap(text)
  // The check of the collection must not show one date for both payments, either.
  expect(app.screen()).toMatch(/收支日期\s+各笔登记的日期/)
})

test('a deposit is collected today if its lease was only corrected after the planned day', async () => {
  const app = await openApp(board)
  // Kept as a draft, so the lease can still be corrected two days later, when its planned day has
  // passed.
  const { id } = await signLease({ begDate: '2026-12-22', signDate: '2026-12-22', endDate: '2027-12-21', draft: true })
  vi.setSystemTime('2026-12-24T09:00')
  await leaseApi.listFiliale({ type: 1 }) // begins the new day, which reminds of the draft
  const { data: lease } = await leaseApi.detailRentAgreement<RentAgreement>({ reqId: id })
  // Has the bills made anew from the stored lease and saves them with it before it is submitted.
  const { data: billFormList } = await leaseApi.createAgreenPrevBill(lease)
  await newfunctionApi.editRentAgreement({ ...lease, billFormList })
  await leaseApi.saveBatchSubmit({ operaType: 1, dataType: 101, ids: [id] })
  await app.type('请输入关键字搜索', `${lease.fkTenantName}\n`)
  const room = lease.housingFormList[0]!.fkHousingName
  for (const text of ['批量收款', `${room} 第0期押金账单`, '确认收款']) await app.tap(text)
  // The planned day was 2026-12-22, but the correction came on the 24th, so the form must offer
  // the 24th.
  expect(app.screen()).toMatch(/收款日期\s+2026-12-24/)
})
