/*
 * Checks how money for one lease bill is registered, withdrawn, waived and offset against an
 * earlier lease. openRegister signs a lease and opens its bill; collect fills in and submits the
 * form, but leaves the confirming 确定 to the test, which can change the bill or the answer in
 * between. A successful registration closes the page, so tests call open() again to read the new
 * open amount. Several tests lose an answer after the service has booked the money, and prove by
 * that amount that nothing was booked twice. The table at the end checks the form's rules without
 * a page.
 */
import { expect, test, vi } from 'vitest'
import { leaseApi } from '@/api/leaseApi'
import { leaseBaseApi } from '@/api/leaseBaseApi'
import { newfunctionApi } from '@/api/newfunctionApi'
import { phoneStorage } from '@/platform/storage'
import type { RentAgreement } from '@/records/contract'
import { surfaces } from '@/shell/feedback'
import { relaunch, topPage } from '@/shell/stack'
import { openApp } from '../../../tests/app'
import { signLease } from '../../../tests/lease'
import { collectionFaults, newCollection } from './collection'

const start = () => openApp('pagesB/select/selectBank')
type App = Awaited<ReturnType<typeof start>>

/** Signs a lease and opens the payments of its first rent bill, of 9000 unless the terms say otherwise. */
async function openRegister(app: App, terms: Partial<RentAgreement> = {}) {
  const initData = vi.fn()
  // The spy belongs to the page that is on top now, so it must be added before the register opens
  // above it. The register calls it to report a change of the bill.
  topPage.value!.offers.add({ initData })
  const lease = await signLease(terms)
  const { id } = lease.billFormList!.find(({ type }) => type === 2)!
  const open = () => app.open('/pagesB/rentContarct/payRecord', { id })
  await open()
  return { id, open, initData }
}
/**
 * Stops at the confirming question. A form with a fault ends in a toast instead and stays open, so
 * the test can correct a field and submit again.
 */
async function collect(app: App, amount: string, state: string) {
  await app.tap('收款登记')
  await app.type('客户支付金额', amount)
  await app.tap(state)
  await app.tap('确认提交')
}
async function registerPart(app: App) {
  await collect(app, '4000.5', '部分收款')
  await app.tap('确定')
}

test('a bill can be collected in parts, up to the open amount, and a part can be withdrawn', async () => {
  const app = await start()
  const bill = await openRegister(app)
  await collect(app, '8000', '部分收款')
  await app.tap('确定')
  // planAmount goes out as typed, payAmount as a number. totalAmountSurplus is the open amount
  // before this collection, hence 9000 and not 1000.
  expect(app.request(leaseApi.saveRentAgreementBillPayNew)).toEqual({
    fkAgreementBillId: bill.id,
    payDate: '2026-12-22',
    planAmount: '8000',
    commission: 0,
    payAmount: 8000,
    payStatus: '1',
    payMethod: '0',
    memo: '',
    totalAmountReal: 9000,
    totalAmountSurplus: 9000,
  })
  expect([app.path, bill.initData.mock.calls.length]).toEqual(['pagesB/select/selectBank', 1])

  await bill.open()
  // 9000 - 8000 leaves 1000 open, so 1000.01 is a cent too much and 1000 just fits.
  await collect(app, '1000.01', '全部收款')
  expect(surfaces.toast?.text).toBe('客户支付金额超过未发起金额')
  await app.type('客户支付金额', '1000')
  await app.tap('确认提交')
  await app.tap('确定')

  await bill.open()
  expect(app.screen()).toMatch(/未发起金额\s+￥0.00/)
  await app.tap('撤 回')
  await app.tap('确定')
  expect(app.screen()).toMatch(/未发起金额\s+￥1,000.00/)
  // Two collections and one withdrawal make three calls; the refused 1000.01 makes none.
  expect(bill.initData).toHaveBeenCalledTimes(3) // the lease below shows each change
})

test('before a part is registered as all of a bill, the question names the rest', async () => {
  const app = await start()
  await openRegister(app)
  await collect(app, '900', '全部收款')
  // 9000 - 900 = 8100 is still open, so the bill can't count as fully collected although 全部收款 was
  // chosen.
  expect(app.screen()).toContain('还有8,100.00元未收，确认登记为部分收款?')
})

test('the day of a collection can be chosen up to today', async () => {
  const app = await start()
  await openRegister(app)
  await app.tap('收款登记')
  await app.tap('收款日期')
  // Today is 2026-12-22 in these tests, which makes the 23rd the first day that must not be
  // offered.
  expect(app.screen()).not.toContain('23日')
})

test('a collection is refused when somebody else has just collected, and the typed amount stays', async () => {
  const app = await start()
  const { id } = await openRegister(app)
  await collect(app, '9000', '全部收款')
  // This direct call plays the other user while the question is still open, so the page goes on
  // believing that 9000 is open. After the refusal it shows 9000 - 500 = 8500.
  await leaseApi.saveRentAgreementBillPayNew({ fkAgreementBillId: id, payDate: '2026-12-22', planAmount: 500 })
  await app.tap('确定')
  expect([app.path, surfaces.toast?.text]).toEqual(['pagesB/rentContarct/payRecord', '该账单刚有变动，请核对后重试'])
  expect(app.screen()).toMatch(/未发起金额\s+￥8,500.00[^]*客户支付金额\s+9000/)
})

test('a collection whose answer was lost is not registered again by the next tap', async () => {
  const app = await start()
  const bill = await openRegister(app)
  await collect(app, '4000.5', '部分收款')
  await app.unanswered(app.pullDown)
  app.answer(leaseApi.saveRentAgreementBillPayNew, async (form) => {
    // The replacement removes itself first, so the inner call reaches the service and books the
    // money. Without this line it would call itself endlessly. The error thrown afterwards makes
    // the page see a failed request.
    app.answer(leaseApi.saveRentAgreementBillPayNew)
    await leaseApi.saveRentAgreementBillPayNew(form)
    throw new TypeError('the line was lost')
  })
  await app.tap('确定')
  dispatchEvent(new Event('online')) // doesn't reload the page, so the next tap sends the same request
  await app.wait(1000)
  // The page hasn't learned of the booking yet, so it still shows the full amount and keeps the
  // form.
  expect(app.screen()).toMatch(/未发起金额\s+￥9,000.00[^]*客户支付金额\s+4000.5/)
  await app.tap('确认提交')
  await app.tap('确定')
  await bill.open()
  // 9000 - 4000.5 = 4999.50. A second booking would have left 999.00.
  expect(app.screen()).toMatch(/未发起金额\s+￥4,999.50/)
})

test('a collection without an answer is registered once, also if it is entered again on the next day', async () => {
  const app = await start()
  const bill = await openRegister(app)
  const register = () => registerPart(app)
  await app.unanswered(register)
  await app.back() // from the form
  // The date of the form defaults to today, so the second entry carries another payDate than the
  // first and must still be recognised as the same collection.
  vi.setSystemTime('2026-12-23T08:00')
  await register()
  expect(surfaces.toast?.text).toBe('提交成功')
  await bill.open()
  expect(app.screen()).toMatch(/未发起金额\s+￥4,999.50/)
})

test('a withdrawn collection without an answer can be registered again', async () => {
  const app = await start()
  const bill = await openRegister(app)
  const register = () => registerPart(app)
  await app.unanswered(register)
  await app.back()
  // The service booked the collection although its answer was lost, so the reload shows a receipt
  // that can be withdrawn.
  await app.pullDown()
  await app.unanswered(async () => {
    for (const text of ['撤 回', '确定']) await app.tap(text)
  })
  await app.pullDown()
  expect(app.screen()).toMatch(/未发起金额\s+￥9,000.00/)
  // The same form as before must count as a new collection now. Taken for a repeat of the
  // withdrawn one, it would leave 9,000.00 open.
  await register()
  await bill.open()
  expect(app.screen()).toMatch(/未发起金额\s+￥4,999.50/)
})

test.each([false, true])(
  'a receipt without an answer is registered once after its page was closed; withdrawn before: %s',
  async (takenBack) => {
    const app = await start()
    const bill = await openRegister(app)
    await collect(app, '4000.5', '部分收款')
    await app.unanswered(() => app.tap('确定'))
    // the end of a login closes a page as the end of the app does
    const login = phoneStorage.mobileInfo
    delete phoneStorage.mobileInfo
    relaunch('pagesB/select/selectBank')
    await app.wait(0)
    phoneStorage.mobileInfo = login
    // If the receipt was withdrawn meanwhile, submitting again has to book the money anew;
    // otherwise it must not book it twice. Both cases end at 9000 - 4000.5 = 4999.50.
    if (takenBack) {
      const { data: receipts } = await leaseApi.listAccountRentPay({ fkAgreementBillId: bill.id })
      await newfunctionApi.agreementBillPayCancel({ reqId: receipts[0].id })
    }
    await bill.open()
    // The typed amount is back in the form, so an unanswered collection outlives the page on which
    // it was entered.
    expect(app.screen()).toMatch(/客户支付金额\s+4000.5/)
    for (const text of ['确认提交', '确定']) await app.tap(text)
    expect(surfaces.toast?.text).toBe('提交成功')
    await bill.open()
    expect(app.screen()).toMatch(/未发起金额\s+￥4,999.50/)
  },
)

test('a waiver is refused when more has become open than the page has shown', async () => {
  const app = await start()
  const { id, open } = await openRegister(app)
  // 9000 - 8930 leaves 70 open, the amount that the waiver then names.
  const money = { fkAgreementBillId: id, payDate: '2026-12-22', planAmount: 8930 }
  await leaseApi.saveRentAgreementBillPayNew(money)
  await open()
  await app.tap('免收款')
  expect(app.screen()).toContain('确认免收未发起的70.00元吗?')
  // The receipt is withdrawn behind the open question, so 9000 is open again. Going ahead would
  // waive that instead of the 70.00 that the user agreed to.
  const { data: receipts } = await leaseApi.listAccountRentPay({ fkAgreementBillId: id })
  await newfunctionApi.agreementBillPayCancel({ reqId: receipts[0].id })
  await app.tap('确定')
  expect(surfaces.toast?.text).toBe('该账单刚有变动，请核对后重试')
  expect(app.screen()).toMatch(/未发起金额\s+￥9,000.00/)

  await leaseApi.saveRentAgreementBillPayNew(money)
  await open()
  for (const text of ['免收款', '确定']) await app.tap(text)
  await open()
  expect(app.screen()).toMatch(/免收款\s*经办人：林晓\s+70.00元/)
})

test('a withdrawn collection beyond the end of a lease can be entered again, until the user says that it won’t', async () => {
  const app = await start()
  const { id, open } = await openRegister(app)
  await leaseApi.saveRentAgreementBillPayNew({ fkAgreementBillId: id, payDate: '2026-12-22', planAmount: 9000 })
  const { contractId } = (await leaseBaseApi.getDetailRentAgreementBill({ reqId: id })).data
  await leaseApi.abortRentContract({ id: contractId, abortDate: '2026-01-31' })
  await open()
  for (const text of ['撤 回', '确定']) await app.tap(text)
  // Of the 9000 that is open again, 3000 is still owed for the time up to the new end. The other
  // 6000 had been collected for the time after it and is kept open for another entry.
  expect(app.screen()).toMatch(/2026-01-01 ~ 2026-01-31，其中6,000.00元待重新登记[^]*未发起金额\s+￥9,000.00/)
  // Here 免收款 gives up the 6000 that waits to be entered again, while the 3000 stays due.
  await app.tap('免收款')
  expect(app.screen()).toContain('有6,000.00元待重新登记。其余3,000.00元仍需收款。')
  await app.tap('确定')
  await open()
  expect(app.screen()).toMatch(/2026-01-01 ~ 2026-01-31\s[^]*未发起金额\s+￥3,000.00/)
})

test('a bill with amount 0 can be waived', async () => {
  const app = await start()
  const bill = await openRegister(app, { freeMonthNum: '90' })
  // The pattern runs to the end of the screen, so no 收款登记 follows: there is nothing to collect.
  expect(app.screen()).toMatch(/暂无数据\s+免收款\s*$/)
  await app.tap('免收款')
  await app.tap('确定')
  expect([app.request(newfunctionApi.editRentAgreementBill), app.path]).toEqual([
    { id: bill.id, totalAmountSurplus: 0 },
    'pagesB/select/selectBank',
  ])
  expect((await leaseBaseApi.getDetailRentAgreementBill({ reqId: bill.id })).data.payStatus).toBe(-1)
})

test.each(['replaceAgreementId', 'reletAgreementId'])(
  'the settlement of the former lease can pay a part of a bill (%s)',
  async (link) => {
    const app = await start()
    const old = await signLease()
    const { store } = app.service.root
    const w = app.service.world(phoneStorage.mobileInfo!.token!)!
    const settlement = { contractId: old.id, type: 4, direction: 2, status: 3, totalAmountReal: 500 }
    // The settlement is written straight into the service's store, and must exist before the bill
    // of the new lease is opened.
    store.transaction(() => w.add('RentAgreementBill', settlement))

    const bill = await openRegister(app, { [link]: old.id })
    // The 500 of the settlement is filled in as deduction: 8600 + 500 = 9100 exceeds the 9000 of
    // the bill, while 8500 + 500 meets it exactly.
    await collect(app, '8600', '全部收款')
    expect(surfaces.toast?.text).toBe('(客户支付金额+抵扣金额)超过未发起金额')
    await app.type('客户支付金额', '8500')
    await app.tap('确认提交')
    expect(app.screen()).toContain('确认登记为全部收款?')
    await app.tap('确定')
    await bill.open()
    expect(app.screen()).toMatch(/未发起金额\s+￥0.00[^]*抵扣收款\s+抵扣金额：￥500.00/)
  },
)

test('a refund whose booking was refused, and which may have left, is not proposed as credit', async () => {
  const app = await start()
  const old = await signLease()
  const w = app.service.world(phoneStorage.mobileInfo!.token!)!
  const settlement = { contractId: old.id, type: 4, direction: 2, status: 3, totalAmountReal: 500 }
  const { id } = w.store.transaction(() => w.add('RentAgreementBill', settlement))
  const money = { status: 3, cashDate: w.today, fkAccountId: app.service.sample('account.main') }
  await leaseBaseApi.cashRentAgreementBill({ ...money, ids: [id] })
  const ids = w.by('Payment', 'billId', id).map((payment) => payment.id)
  // The refund is paid out first and then marked as refused, so the money may be gone although the
  // booking failed.
  await newfunctionApi.updateRentFlowStatusByTypeFour({ ids, status: 4, memo: '账户有误' })

  await openRegister(app, { reletAgreementId: old.id })
  // The full 9000 passes only because no deduction was filled in; with 500 proposed, the sum would
  // exceed the bill.
  await collect(app, '9000', '全部收款')
  expect(app.screen()).toMatch(/剩余抵扣金额：500\s+已付款500.00元，.*：账户有误。如确已转出，请勿抵扣/)
  await app.tap('确定')
  expect(surfaces.toast?.text).toBe('提交成功')
})

const open = { totalAmountSurplus: 1000, deductionAmount: 500 }
/**
 * A valid form to start from: 500 paid and 500 deducted make exactly the 1000 that is open.
 */
const form = { ...newCollection(open), planAmount: '500', payStatus: '1' }
// Each change is laid over the valid form. Rows with two faults fix the order in which they are
// reported: a missing state comes before a commission of 600 on 500. A payment of 0 is allowed as
// long as a deduction remains. The row with 1100 raises the credit to 2000, so that the open
// amount is the limit it breaks.
test.each([
  [{}, undefined],
  [{ payDate: '', planAmount: '' }, '请选择收款日期'],
  [{ planAmount: '' }, '请填写客户支付金额'],
  [{ planAmount: '0', deductionAmount: '0' }, '请填写客户支付金额'],
  [{ planAmount: '0' }, undefined],
  [{ planAmount: '-5', commission: '-1' }, '请填写正确的的客户支付金额'],
  [{ commission: '-1', payStatus: undefined }, '请填写正确的的手续费'],
  [{ payStatus: undefined, commission: '600' }, '请选择收款状态'],
  [{ commission: '500.01' }, '手续费不能超过客户支付金额'],
  [{ deductionAmount: '500.5', planAmount: '1200' }, '剩余抵扣金额不足'],
  [{ planAmount: '1200' }, '客户支付金额超过未发起金额'],
  [{ deductionAmount: '1100', deductionTotalAmount: 2000 }, '抵扣金额超过未发起金额'],
  [{ planAmount: '500.01' }, '(客户支付金额+抵扣金额)超过未发起金额'],
  [{ planAmount: '1000', deductionAmount: '' }, undefined],
])('a collection with %j has the fault: %s', (change, fault) => {
  // The list of faults has empty entries for rules that are kept; the first real one is what
  // counts.
  expect(collectionFaults({ ...form, ...change }).find(Boolean)).toBe(fault)
})
