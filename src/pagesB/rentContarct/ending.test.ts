/*
 * Follows leases to their end and beyond, through settlement, withdrawal, refund, change of rooms
 * and renewal, and reads the results back from the service. An end takes two requests, first the
 * status with its date and then the settlement. Bills are told apart by type: 1 is the deposit, 2
 * rent and 4 the settlement. Unless a test sets other terms, the lease runs through 2026 at 3000 a
 * month, paid quarterly, with a deposit of 6000. The app's day is 2026-12-22, and rent for a part
 * of December counts 100 a day.
 */
import { expect, test, vi } from 'vitest'
import { leaseApi } from '@/api/leaseApi'
import { leaseBaseApi } from '@/api/leaseBaseApi'
import { newfunctionApi } from '@/api/newfunctionApi'
import { workOvertimeApi } from '@/api/workOvertimeApi'
import { phoneStorage } from '@/platform/storage'
import { depositSubjects, type ContractBill, type RentAgreement } from '@/records/contract'
import { surfaces } from '@/shell/feedback'
import { decidePayments, registerPayment } from '../../../service/model/payments'
import { openApp } from '../../../tests/app'
import { signLease } from '../../../tests/lease'

/**
 * The argument paid is the part of the deposit that has already come in. It is registered and then
 * booked to an account before the page opens, so that the page sees it as received. The terms need
 * a deposit above zero, since without one there is no bill of type 1 and the destructuring throws.
 */
async function openLease({ paid = 0, ...terms }: Parameters<typeof signLease>[0] & { paid?: number } = {}) {
  const app = await openApp('pagesB/rentContarct/index')
  const lease = await signLease(terms)
  const { id: fkAgreementBillId } = lease.billFormList!.find(({ type }) => type === 1)!
  if (paid) {
    await leaseApi.saveRentAgreementBillPayNew({ fkAgreementBillId, planAmount: paid, payDate: '2026-01-01' })
    const { data: accounts } = await leaseApi.listShowFundAccount({ fkCompanyId: lease.fkCompanyId })
    const receipt = { cashDate: '2026-01-02', fkAccountId: accounts[0].id }
    await leaseBaseApi.receiveRentFlowNew({ ids: [fkAgreementBillId], status: 3, ...receipt })
  }
  await app.open('/pagesB/rentContarct/detail', { id: lease.id, showOpt: 2 })
  const read = async (id = lease.id) => (await leaseApi.detailRentAgreement<RentAgreement>({ reqId: id })).data
  return Object.assign(app, { lease, read })
}

/** Registers a collection of the whole bill, and returns its id for a request. */
async function collect({ id: fkAgreementBillId, totalAmountReal: planAmount }: ContractBill) {
  await leaseApi.saveRentAgreementBillPayNew({ fkAgreementBillId, planAmount, payDate: '2026-12-22' })
  const { data } = await leaseApi.listAccountRentPay({ fkAgreementBillId })
  return { reqId: data[0].id as string }
}

/** Chooses another day of the month for a settlement. */
async function settleOn({ tap, wait }: Awaited<ReturnType<typeof openApp>>, day: string) {
  await tap('结算日期')
  // The last column holds the days. The first entry that begins with the given text is taken, so
  // pass two digits; a lone 2 could hit 20.
  const days = [...document.querySelectorAll('.van-picker-column')].at(-1)!.querySelectorAll('li')
  ;[...days].find(({ textContent }) => textContent!.startsWith(day))!.click()
  await wait(1000)
  await tap('确认')
}

test('a lease ends with its settlement, which can be repeated for the same day if it fails', async () => {
  const app = await openLease({ paid: 4000 })
  await app.tap('终止')
  // eleven months were never paid, of which the deposit pays what it can
  expect(app.screen()).toMatch(/租金收入\s+未收35,200.00[^]*押金支出\s+4000[^]*结算总金额\s+0.00/)
  await app.type('租金收入', '1000')
  await app.type('水费', '0.1')
  // 1000 + 0.1 + 500.4 − 4000 = −2,499.50, with the deposit paid so far as the expense.
  await app.type('电费', '500.4')
  expect(app.screen()).toContain('-2,499.50')
  app.answer(newfunctionApi.createRentAgreementBillAbort, { code: 500, msg: '系统处理失败' })
  await app.tap('提 交')
  // Of the 35,200 owed, 1000 is settled and 34,200 stays open. The deposit was 6000 and 4000 came
  // in, so 2000 is given up.
  expect(app.screen()).toContain('欠款34,200.00元仍需收取。押金2,000.00元未收，不再收取。确认提交?')
  await app.tap('确定')
  // The status was already changed when the settlement failed, so the lease is ended while the
  // user is still on the form.
  expect([app.path, (await app.read()).status]).toEqual(['pagesB/rentContarct/returnFree', 3])

  app.answer(newfunctionApi.createRentAgreementBillAbort)
  await app.back()
  expect(app.screen()).toMatch(/已于\s*2026-12-22\s*终止/)
  await app.tap('结算')
  // The form starts over without the amounts typed before. The switch gives up the arrears, so the
  // full 35,200 is named as no longer collected.
  await app.type('租金收入', '')
  document.querySelector<HTMLElement>('[role=switch]')!.click()
  await app.tap('提 交')
  expect(app.screen()).toContain('欠款35,200.00元不再收取。')
  await app.tap('确定')
  expect(app.request(leaseApi.updateRentAgreementStatus)).toEqual({ reqId: app.lease.id, abortDate: '2026-12-22' })
  expect(app.request(newfunctionApi.createRentAgreementBillAbort)).toMatchObject({
    id: app.lease.id,
    abortDate: '2026-12-22',
    feeFormList: [
      { name: '水费', amount: null },
      { name: '电费', amount: null },
      { name: '租金收入', amount: null },
      { name: '押金支出', amount: 4000 },
    ],
    total: 0,
    total2: 4000,
    realAmount: -4000,
  })
  const bills = (await app.read()).billFormList!
  expect(bills.find(({ type }) => type === 1)).toMatchObject({ totalAmountPay: 4000, totalAmountSurplus: 0 })
  expect(bills.filter(({ type, totalAmountSurplus }) => type !== 4 && totalAmountSurplus)).toEqual([])
  await app.tap('结算账单')
  expect([app.path, app.screen()]).toEqual([
    'pagesB/rentContarct/detail',
    expect.stringContaining('账单金额：4,000.00'),
  ])
  expect([...document.querySelectorAll('nav button')].map((button) => button.textContent!.trim())).not.toContain('结算')

  // the notice was taken back
  await app.tap('撤销终止')
  // What comes back are the four unpaid quarters, 36,000, and the unpaid 2000 of the deposit,
  // together 38,000.
  const again = '终止时取消的账单随之恢复，其中38,000.00元已到期'
  expect(app.screen()).toContain(`合约将恢复到终止前的状态，结算账单一并撤销，${again}，是否继续？`)
  await app.tap('确定')
  const stays = await app.read()
  expect([app.path, stays.status, stays.abortDate]).toEqual(['pagesB/rentContarct/index', 2, ''])
  expect(stays.billFormList!.filter(({ type }) => type === 4)).toEqual([])
})

test('typed amounts stay when another day is chosen, and are submitted with what is due on that day', async () => {
  const app = await openLease({ paid: 6000 })
  await app.tap('终止')
  await app.type('水费', '58.5')
  await app.type('电费', '236.4')
  app.answer(newfunctionApi.defaultItem, { code: 500 })
  // The amounts due on the new day do not arrive. The submit that follows must not ask for
  // confirmation, because the figures for the 20th are still unknown.
  await settleOn(app, '20')
  await app.tap('提 交')
  expect(app.screen()).not.toContain('确认提交')
  app.answer(newfunctionApi.defaultItem)
  // Submitting asks for the figures again. Until 2026-12-20 eleven months and twenty days are
  // owed: 33,000 + 20 × 100 = 35,000. The typed 58.5 and 236.4 belong to the user and are not
  // replaced.
  await app.tap('提 交')
  expect(app.screen()).toMatch(/￥35,000.00[^]*水费\s+58.5\s[^]*电费\s+236.4\s[^]*结算日期\s+2026-12-20/)
})

test('a settlement shows what the tenant still has to pay, and what has been paid since', async () => {
  const app = await openLease({ paid: 6000 })
  await app.tap('终止')
  await app.type('租金收入', '9000')
  await app.tap('提 交')
  expect(app.screen()).toContain('租客还需支付3,000.00元，审核后在“租客结算收付款”中收取。确认提交?')
  await app.tap('确定')
  const { billFormList = [] } = await app.read()
  const { id } = billFormList.find(({ type }) => type === 4)!
  await newfunctionApi.otherBillCancel({ reqId: id })
  // The rents are paid after the settlement was withdrawn, so nothing is outstanding any more and
  // the typed 9000 is too much by its whole amount.
  for (const { id: fkAgreementBillId, totalAmountReal: planAmount } of billFormList.filter(({ type }) => type === 2))
    await leaseApi.saveRentAgreementBillPayNew({ fkAgreementBillId, planAmount, payDate: '2026-12-22' })
  app.answer(newfunctionApi.defaultItem, { code: 500 })
  await app.open('/pagesC/rentHouse/clearRent/add', { id, returnType: 1 })
  app.answer(newfunctionApi.defaultItem)
  await app.tap('加载失败，点击重试')
  await app.tap('提 交')
  expect(app.screen()).toContain('租金收入比未收账单多9,000.00元。')
})

test('a withdrawn settlement opens from its lease, and still keeps only a part of the deposit', async () => {
  const app = await openLease({ paid: 6000 })
  const line = (id: string, name: string, amount: number) => ({ id, name, amount })
  // Of the deposit 500 is kept: one line pays out the full 6000, the other takes 500 in. Opening
  // the form again must not net the two or propose new amounts, so both have to be sent back
  // unchanged.
  const inFeeItemList = [line(depositSubjects.received, '押金收入', 500)]
  const outFeeItemList = [line(depositSubjects.paid, '押金支出', 6000)]
  const settled = { id: app.lease.id, abortDate: '2026-12-31', inFeeItemList, outFeeItemList }
  await leaseApi.updateRentAgreementStatus({ reqId: app.lease.id, abortDate: '2026-12-31' })
  await newfunctionApi.createRentAgreementBillAbort(settled)
  const { id } = (await app.read()).billFormList!.find(({ type }) => type === 4)!
  await newfunctionApi.otherBillCancel({ reqId: id })
  await app.open('/pagesB/rentContarct/detail', { id: app.lease.id, showOpt: 2 })
  for (const text of ['结算账单', '确认金额', '修 改', '提 交', '确定']) await app.tap(text)
  const sent = app.request(leaseBaseApi.editRentAgreementBillAbort)
  expect([sent.inFeeItemList[0].amount, sent.outFeeItemList[0].amount]).toEqual([500, 6000])
})

test('a typed refund is compared with the rent paid ahead, also when the end is moved', async () => {
  const app = await openLease({ paid: 2500, deposit: '2500' })
  for (const { id: fkAgreementBillId, type, totalAmountReal: planAmount } of app.lease.billFormList!)
    if (type === 2) await leaseApi.saveRentAgreementBillPayNew({ fkAgreementBillId, planAmount, payDate: '2026-12-22' })
  await app.tap('终止')
  await app.type('租金收入（退还）', '1000')
  await app.tap('提 交')
  // The year is paid with 36,000, and 35,200 is used up by the 22nd. So 800 is paid ahead, and
  // 1000 is 200 too much. On the 31st nothing is ahead, and the whole 1000 is too much.
  expect(app.screen()).toContain('租金收入（退还）比预收款多200.00元。确认提交?')
  await app.tap('取消')
  await settleOn(app, '31')
  await app.tap('提 交')
  expect(app.screen()).toContain('租金收入（退还）比预收款多1,000.00元。确认提交?')
})

// The lease begins after the settlement day, so both collected rents, 6000, are paid ahead.
// Withdrawing one lowers the refund to 3000, and withdrawing both removes its line. Once they are
// entered anew, the 5000 typed at first is proposed again, as 6000 covers it.
test.each([1, 2])('a typed refund is proposed again after %i of its collections are entered anew', async (count) => {
  const app = await openLease({ paid: 6000, endDate: '2027-12-31', begDate: '2027-01-01', periodVal: 1 })
  const rents = app.lease.billFormList!.filter(({ type }) => type === 2).slice(0, 2)
  const collections = [await collect(rents[0]!), await collect(rents[1]!)]
  await app.tap('终止')
  await app.type('租金收入（退还）', '5000')
  for (const text of ['提 交', '确定']) await app.tap(text)
  for (const one of collections.slice(0, count)) await newfunctionApi.agreementBillPayCancel(one)
  const { id } = (await app.read()).billFormList!.find(({ type }) => type === 4)!
  const edit = () => app.open('/pagesC/rentHouse/clearRent/add', { id, returnType: 1 })
  await edit()
  expect(app.screen()).toMatch(count === 1 ? /（退还）\s+预收3,000.00\s+3000\s/ : /支出\s+押金支出\s+6000\s/)
  const anew = await collect(rents[0]!)
  if (count === 2) await collect(rents[1]!)
  await edit()
  expect(app.screen()).toMatch(/（退还）\s+预收6,000.00\s+5000\s/)
  // a colleague withdraws one while the form is open
  await newfunctionApi.agreementBillPayCancel(anew)
  // The open form still proposes 5000, which the remaining rent no longer covers. Submitting must
  // bring the new limit of 3000 to the screen.
  for (const text of ['提 交', '确定']) await app.tap(text)
  expect(app.screen()).toMatch(/（退还）\s+预收3,000.00\s+3000\s/)
})

test('a paid refund that is deleted after one of its rents is proposed without that rent', async () => {
  const app = await openLease({ deposit: '3000', begDate: '2027-01-01', endDate: '2027-12-31', periodVal: 1 })
  const { sample, world } = app.service
  const w = world(phoneStorage.mobileInfo!.token)!
  // Registers a payment and takes it through both stages in one transaction, straight on the model
  // of the service and without the pages. The id it returns is needed to delete the payment later.
  const pay = (billId: string, planAmount: number) =>
    w.store.transaction(() => {
      const { id } = registerPayment(w, billId, { planAmount })
      const booking = { agree: true, cashDate: '2026-12-22', fkAccountId: sample('account.main') }
      for (const stage of ['book', 'review'] as const) decidePayments(w, stage, [id], booking)
      return id
    })
  // These are the deposit and three rents, 3000 each, and the second id belongs to the first rent.
  // The lease never began, so the refund is the whole 12,000.
  const [, rent] = app.lease.billFormList!.slice(0, 4).map(({ id }) => pay(id, 3000))
  for (const text of ['终止', '提 交', '确定']) await app.tap(text)
  const { id } = (await app.read()).billFormList!.find(({ type }) => type === 4)!
  await leaseBaseApi.auditRentAgreementBill({ ids: [id], status: 3 })
  const refund = pay(id, 12000)
  // The rent is deleted before the refund, so the proposal has to be built from what is left: 9000
  // − 3000 = 6000.
  for (const reqId of [rent, refund]) await workOvertimeApi.delOhterFlow({ reqId, note: '误记' })
  await app.open('/pagesC/rentHouse/clearRent/add', { id, returnType: 1 })
  expect(app.screen()).toMatch(/（退还）\s+预收6,000.00\s+6000\s/)
})

test.each([
  ['follows another day', '', 1000],
  ['stays as typed', '700', 700],
])('a refund whose receipt was entered anew %s', async (_, typed, amount) => {
  // One month is paid, 3000. By the 22nd 2200 is used and 800 is ahead; by the 20th 2000 is used
  // and 1000 is ahead. The untouched proposal follows the day, while a typed 700 stays, even
  // though its receipt was entered anew.
  const terms = { begDate: '2026-12-01', endDate: '2027-11-30', periodVal: 1 }
  const app = await openLease({ deposit: '2500', paid: 2500, ...terms })
  const rent = app.lease.billFormList!.find(({ type }) => type === 2)!
  const collection = await collect(rent)
  await app.tap('终止')
  expect(app.screen()).toMatch(/（退还）\s+预收800.00\s+800\s/)
  if (typed) await app.type('租金收入（退还）', typed)
  for (const text of ['提 交', '确定']) await app.tap(text)
  await newfunctionApi.agreementBillPayCancel(collection)
  await collect(rent)
  await app.open('/pagesB/rentContarct/detail', { id: app.lease.id, showOpt: 2 })
  await app.tap('结算')
  await settleOn(app, '20')
  expect(app.screen()).toMatch(new RegExp(`（退还）\\s+预收1,000.00\\s+${amount}\\s`))
})

test('a tenant who withdraws before moving in owes nothing, and gets the deposit back', async () => {
  const app = await openLease({ paid: 2500, begDate: '2027-01-10', endDate: '2028-01-09', commAmount: 700 })
  await app.tap('终止')
  expect(app.screen()).toMatch(/未收账单\s+￥0.00[^]*押金支出\s+2500[^]*-2,500.00/)
  await app.tap('提 交')
  await app.tap('确定')
  const { status, billFormList } = await app.read()
  // Neither rent, the one-off 700 nor the unpaid rest of the deposit may stay open, because the
  // end lies before the first day of the lease.
  expect([status, billFormList!.filter((bill) => bill.totalAmountSurplus && bill.type !== 4)]).toEqual([3, []])
  expect(billFormList!.find(({ type }) => type === 4)).toMatchObject({ totalAmountReal: 2500, direction: 2 })
})

test('a tenant who changes rooms ends and settles the old lease, then signs the new one', async () => {
  const app = await openLease()
  await app.tap('换房')
  await app.tap('继续')
  await app.tap('提 交')
  await app.tap('确定')
  expect([app.path, app.title]).toEqual(['pagesB/rentContarct/addContinue', '换房'])

  for (const [fault, answer] of [
    [
      '请选择合约房源',
      async () => {
        await app.tap('合约房源')
        await app.type('请输入关键字搜索', '东城1001\n')
        await app.tap('东城国际广场3栋1单元东城1001')
        await app.tap('确认选择')
      },
    ],
    ['请选择结束日期', () => app.tap('2年期')],
    ['请选择签约日期', async () => (await app.tap('签约日期'), app.tap('确认'))],
    ['请填写租金', () => app.type('租金（元）', '4000')],
  ] as const) {
    await app.tap('下一步')
    expect(surfaces.toast?.text).toBe(fault)
    await answer()
  }
  // the old lease was to last until the end of the year, and ended before
  expect(app.screen()).toMatch(/2026-12-23[^]*2028-12-22/)
  await app.tap('下一步')
  await app.tap('提 交')
  await app.tap('确定')
  // A change of rooms makes a new lease, so no id is sent. It points to the old one through
  // replaceAgreementId, while a renewal uses reletAgreementId.
  const { id, reletAgreementId, replaceAgreementId, housingFormList } = app.request(leaseApi.addRentAgreement)
  expect([id, reletAgreementId, replaceAgreementId, housingFormList]).toEqual([
    undefined,
    undefined,
    app.lease.id,
    [expect.objectContaining({ fkHousingName: '东城1001' })],
  ])
  expect(app.path).toBe('pagesB/rentContarct/index')

  // if the tenant stays after all, both leases have to be changed
  await app.open('/pagesB/rentContarct/detail', { id: app.lease.id, showOpt: 2 })
  await app.tap('撤销终止')
  expect(app.screen()).toMatch(
    /换房合约（东城1001，2026-12-23 ~ 2028-12-22）仍占用房源，不再换房的请将其删除或终止。本合约将恢复到终止前的状态/,
  )
  await app.tap('取消')
  const { data } = await leaseApi.listRentAgreementNew({ fkHousingId: housingFormList[0].fkHousingId })
  await app.open('/pagesB/rentContarct/detail', { id: data[0].rentAgreementBaseModels[0].id, showOpt: 2 })
  await app.tap('删除')
  expect(app.screen()).toMatch(
    /换房前的合约（\S+，2026-12-22终止）不会随之恢复，租客仍住原房源的，请到该合约撤销终止。合约删除后将无法恢复/,
  )
})

test('a renewal starts the day after the old lease, without its free days and one-off amounts', async () => {
  // These terms hold once. Copied into the renewal, they would grant the free days and charge the
  // 900 again.
  const once = { freeMonthNum: '30', begDateAfterDayNum: '31', commAmount: 900 }
  const app = await openLease(once)
  await app.tap('续租')
  await app.tap('1年期')
  expect(app.screen()).toMatch(/2027-01-01[^]*2027-12-31/)
  await app.tap('租客方')
  await app.type('请输入关键字搜索', '朗月\n')
  await app.tap('上海朗月律师事务所')
  await app.tap('签约日期')
  await app.tap('确认')
  await app.type('租金（元）', '3300')
  await app.type('押金（元）', '')
  await app.tap('下一步')
  expect(surfaces.toast?.text).toBe('请填写押金')
  await app.type('押金（元）', '0')
  await app.tap('下一步')
  await app.tap('提 交')
  await app.tap('确定')
  const sent = app.request(leaseApi.addRentAgreement)
  const { data: tenants } = await leaseApi.listRenter({ name: '朗月' })
  expect(sent).toMatchObject({ reletAgreementId: app.lease.id, fkTenantTel: tenants[0].tel, begDate: '2027-01-01' })
  // Number() turns an empty text and null into 0 but gives NaN for a missing field, so the three
  // terms have to be sent.
  expect(Object.keys(once).map((term) => Number(sent[term]))).toEqual([0, 0, 0])
  expect([app.path, (await app.read()).status]).toEqual(['pagesB/rentContarct/index', 2])

  await app.open('/pagesB/rentContarct/detail', { id: app.lease.id, showOpt: 2 })
  // The first renewal now holds the rooms, so a second one is refused before its form opens.
  await app.tap('续租')
  expect([app.path, surfaces.toast?.text]).toEqual([
    'pagesB/rentContarct/detail',
    expect.stringMatching(/^房源\S+已在其他合约中/),
  ])
})

test('in a renewal that begins later, a chosen first bill day stays, and so does a number of days', async () => {
  const app = await openLease()
  await app.tap('续租')
  const choose = async (row: string, month: string) => {
    for (const part of [row, month, '确认']) await app.tap(part)
  }
  const bills = () => /账单起始日\s+起租日，后\s*(\d+)\s*天\s+首期账单日\s+(\S+)/.exec(app.screen())?.slice(1)
  // A date picked by hand stays when the start moves: from 2027-02-01 to 2027-03-01 are 28 days. A
  // number typed afterwards stays instead, and the date follows it: 2027-01-01 plus 15 days is
  // 2027-01-16.
  await choose('首期账单日', '03月')
  await choose('开始日期', '02月')
  expect(bills()).toEqual(['28', '2027-03-01'])
  await app.type('账单起始日', '15')
  await choose('开始日期', '01月')
  expect(bills()).toEqual(['15', '2027-01-16'])
})

test('a settlement does not count as unanswered when the app is closed right after it', async () => {
  const app = await openLease({ paid: 4000 })
  await app.tap('终止')
  await app.tap('提 交')
  vi.advanceTimersByTime(1)
  ;[...document.querySelectorAll<HTMLElement>('[role=dialog] button')].at(-1)!.click()
  await app.settle()
  expect(app.screen()).toContain('操作成功')
  // Plays the app going to the background, with hidden true for one read. If the settlement still
  // counted as unanswered, its input could turn up in phoneStorage.typed.
  vi.spyOn(document, 'hidden', 'get').mockReturnValueOnce(true)
  document.dispatchEvent(new Event('visibilitychange'))
  expect(phoneStorage.typed).toEqual({})
})
