import { expect, test, vi } from 'vitest'
import { leaseBaseApi } from '@/api/leaseBaseApi'
import { phoneStorage } from '@/platform/storage'
import type { RentLendBill } from '@/records/loan'
import { surfaces } from '@/shell/feedback'
import { restorePages, stack } from '@/shell/stack'
import { openApp } from '../../../tests/app'

type App = Awaited<ReturnType<typeof openApp>>

/** The messages about missing fields, in the order of the form, with the user's answers. */
const questions: [toast: string, answer: (app: App) => Promise<void>][] = [
  ['请选择所属公司', async (app) => (await app.tap('所属公司'), app.tap('上海恒居房屋租赁有限公司'))],
  [
    '请选择借款对象',
    async (app) => {
      for (const text of ['借款对象', '其他', '沪东办公家具厂']) await app.tap(text)
    },
  ],
  ['请填写借款本金', (app) => app.type('借款本金', '5000')],
  ['请填写借款期数', (app) => app.type('借款期数', '2.5')],
  ['请填写年利率', (app) => app.type('年利率', '0')],
  ['请填写账单日', (app) => app.type('账单日', '45')],
]

test('a loan can be saved only after its repayment plan was shown', async () => {
  const app = await openApp('pagesC/borrow/borrow')
  await app.tap('记一笔')
  await app.tap('借出')
  for (const [toast, answer] of questions) {
    await app.tap('下一步')
    expect(surfaces.toast?.text).toBe(toast)
    await answer(app)
  }
  await app.type('开户行', '工商银行')
  await app.type('还款日月数', '1')
  await app.type('还款日号数', '5')
  await app.tap('不提醒')

  app.answer(leaseBaseApi.createRentLendBill, { code: 500, msg: '系统繁忙' })
  await app.tap('下一步')
  expect(app.request(leaseBaseApi.createRentLendBill)).toMatchObject({
    type: '2',
    fkCompanyName: expect.any(String),
    objPersonType: 10,
    objPersonName: '沪东办公家具厂',
    begDate: '2026-12-22',
    endDate: '2027-02-21',
    applyAmount: '5000',
    monthVal: '2.5',
    billDayVal: '31',
    payConfigType: '2',
    payConfigValDay: '',
    payConfigValMonth: '1',
    payConfigFixedDay: '5',
    callConfigType: '',
    callConfigValDay: '7',
    objPersonAccountMemo: '工商银行',
    rangeDate: [],
  })
  app.answer(leaseBaseApi.createRentLendBill)
  await app.tap('提 交')
  expect(app.request(leaseBaseApi.addRentLend)).toBeUndefined()
  expect(app.screen()).toContain('￥5,000.00')
  await app.tap('提 交')
  vi.advanceTimersByTime(1)
  ;[...document.querySelectorAll<HTMLElement>('[role=dialog] button')].at(-1)!.click()
  await app.settle()
  expect(app.screen()).toContain('操作成功')
  expect(phoneStorage.typed).not.toEqual({}) // if the app ends now, it comes back to this page, and must not save another one
  await vi.advanceTimersByTimeAsync(500)
  await app.settle()
  expect(phoneStorage.typed).toEqual({})
  expect(app.request(leaseBaseApi.addRentLend).lendBillItemList).toHaveLength(2)
  expect(app.path).toBe('pagesC/borrow/borrow')

  // the lists open on the loan's new state
  for (const text of ['和沪东办公家具厂', '￥5,000.00', '锁定', '确定']) await app.tap(text)
  expect([app.path, app.screen()]).toEqual(['pagesC/borrow/borrowList', expect.stringContaining('￥5,000.00')])
  await app.back()
  expect(app.screen()).toContain('和沪东办公家具厂')
})

test.each([
  ['继续提交', 1],
  ['重新填写', 2],
])('a loan without an answer is offered when its form is opened again: %s leaves %i loans', async (choice, times) => {
  const app = await openApp('pagesC/borrow/borrow')
  const save = async () => {
    for (const text of ['提 交', '确定']) await app.tap(text)
  }
  const fill = async () => {
    for (const [, answer] of questions) await answer(app)
  }
  await app.tap('记一笔')
  await fill()
  await app.tap('下一步')
  await app.unanswered(save)
  for (let page = 0; page < 2; page++) await app.back()
  await app.tap('记一笔')
  await app.tap(choice)
  if (times === 2) await fill()
  await app.tap('下一步')
  await save()
  expect(app.path).toBe('pagesC/borrow/borrow')
  const loans = app.service.world(phoneStorage.mobileInfo!.token)!.all('RentLend')
  expect(loans.filter(({ applyAmount }) => Number(applyAmount) === 5000)).toHaveLength(times)
})

/** Fills in a loan and sends it, but its answer is lost. */
async function loseAnswer() {
  const app = await openApp('pagesC/borrow/borrow')
  await app.tap('记一笔')
  for (const [, answer] of questions) await answer(app)
  await app.tap('下一步')
  await app.unanswered(async () => {
    for (const text of ['提 交', '确定']) await app.tap(text)
  })
  return app
}

test('a loan whose answer was lost is not sent again without a warning, even if it was changed', async () => {
  const app = await loseAnswer()
  for (const text of ['上一步', '确定']) await app.tap(text)
  await app.type('借款本金', '6000')
  for (const text of ['下一步', '提 交']) await app.tap(text)
  expect(app.screen()).toContain('可能已经保存')
})

test('a loan without an answer whose second page is open after a reload asks on its first page', async () => {
  const app = await loseAnswer()
  restorePages(stack.map(({ info, query }) => ({ path: info.path, query })))
  await app.wait(0)
  expect(app.screen()).toContain('上一步')
  expect(app.screen()).not.toContain('继续提交')
  for (const text of ['上一步', '确定', '继续提交', '下一步', '提 交', '确定']) await app.tap(text)
  expect(app.path).toBe('pagesC/borrow/borrow')
  const loans = app.service.world(phoneStorage.mobileInfo!.token)!.all('RentLend')
  expect(loans.filter(({ applyAmount }) => Number(applyAmount) === 5000)).toHaveLength(1)
})

test('a renewed loan starts with the old values, and shows its minimum principal when empty', async () => {
  const app = await openApp('pagesC/borrow/borrow')
  await app.open('/pagesC/borrow/detail', { id: app.service.sample('loan.settled'), type: 1, showOpt: 2 })
  await app.tap('续 签')
  await app.type('借款本金', '')
  expect(app.screen()).toContain('90000')
  await app.type('借款期数', '6')
  await app.tap('下一步')
  expect(app.request(leaseBaseApi.createRentLendBill)).toMatchObject({
    applyAmount: 90000,
    monthVal: '6',
    repayMethod: 4,
  })
  await app.tap('提 交')
  await app.tap('确定')
  expect(app.path).toBe('pagesC/borrow/detail')
})

test('an early repayment keeps what was typed until the service accepts it', async () => {
  const app = await openApp('pagesC/borrow/borrow')
  const id = app.service.sample('loan.taken')
  await app.open('/pagesC/borrow/detail', { id, type: 1, showOpt: 2 })
  await app.tap('提前还款')
  await app.tap('部分还款')
  await app.type('提前还款本金', '200000.01')
  await app.tap('确认提交')
  expect(surfaces.toast?.text).toBe('提前还款本金不能超过剩余本金')
  await app.tap('全部还款')
  await app.tap('提前还款日期')
  await app.tap('确认')

  app.answer(leaseBaseApi.dealRentLendBill, { code: 500, msg: '系统繁忙' })
  await app.tap('确认提交')
  await app.tap('确定')
  app.answer(leaseBaseApi.dealRentLendBill)
  await app.tap('确认提交')
  await app.tap('确定')
  expect(app.request(leaseBaseApi.dealRentLendBill)).toMatchObject({
    repayType: '1',
    repayAmount: 200000,
    surplusAmount: 200000,
    repayDate: '2026-12-22',
    repayMethod: 2,
    repayInterest: 0,
    repayDamages: 0,
    surplusMonth: '',
  })
  expect(app.screen()).toMatch(/提前还款账单\n?[^]*待审核/)
})

test('a payment shows what others have changed on its bill, and can be sent by the next tap', async () => {
  const app = await openApp('pagesC/borrow/borrow')
  const { root, sample } = app.service
  const id = sample('loan.taken')
  await app.open('/pagesC/borrow/detail', { id, type: 1, showOpt: 2 })
  await app.tap('去支付')
  await app.type('备注', '按合约')
  const w = root.of(sample('team.main'))
  const bills = w.by('RentLendBill', 'lendId', id)
  const now = { interest: 12.34, amountReal: 99999 }
  root.store.transaction(() => bills.forEach((bill) => w.put('RentLendBill', bill.id, now)))

  for (const text of ['确认支付', '确定']) await app.tap(text)
  expect(app.screen()).toMatch(/账单利息：\s*￥12.34[^]*按合约/)
  for (const text of ['确认支付', '确定']) await app.tap(text)
  expect(surfaces.toast?.text).toBe('操作成功')
  expect(app.request(leaseBaseApi.updateRentLendBillPayCreateDate)).toMatchObject(now)
})

test('a collection for a loan needs its principal and interest, and is registered once', async () => {
  const app = await openApp('pagesC/borrow/borrow')
  const { data } = await leaseBaseApi.getDetailRentLend({ reqId: app.service.sample('loan.given') })
  const bill = (data.lendBillItemList as RentLendBill[]).find(({ type, payStatus }) => type === 4 && !payStatus)!
  await app.open('/pagesC/borrow/payRecord', { id: bill.id })
  await app.tap('收款登记申请')
  await app.type('请输入手续费', '0.5')
  for (const [toast, name, amount] of [
    ['请填写到账金额本金', '到账金额本金', String(bill.planAmount - 0.5)],
    ['请填写到账金额利息', '到账金额利息', String(bill.interest)],
  ] as const) {
    await app.tap('确认提交')
    expect(surfaces.toast?.text).toBe(toast)
    await app.type(name, amount)
  }
  await app.tap('确认提交')
  await app.tap('确定')
  expect(app.request(leaseBaseApi.saveRentLendBillPay)).toMatchObject({
    fkLendBillId: bill.id,
    payStatus: 2,
    planAmount: bill.amountReal,
    commission: '0.5',
    type: 4,
    payAmount: bill.amountReal - 0.5,
    orgPlanAmount: bill.planAmount,
    totalAmountPayUn: bill.amountReal,
  })
  expect(app.screen()).toContain('待审核')
  expect(app.screen()).not.toContain('收款登记申请')
})

test('a withdrawn collection goes back if its bill is gone with it', async () => {
  const app = await openApp('pagesC/borrow/borrow')
  const { root, sample } = app.service
  const id = sample('loan.given')
  const w = root.of(sample('team.main'))
  const bill = w.by('RentLendBill', 'lendId', id).find(({ type, amountReal }) => type === 4 && amountReal)!
  root.store.transaction(() => {
    for (const payment of w.by('Payment', 'masterId', id)) w.remove('Payment', payment.id)
    w.put('RentLend', id, { status: 4 })
  })
  const { planAmount: payAmountPlan, interest: payAmountInterest, amountReal: planAmount } = bill
  const money = { fkLendBillId: bill.id, payDate: '2026-12-22', planAmount, payAmountPlan, payAmountInterest }
  await leaseBaseApi.saveRentLendBillPay(money)
  await app.open('/pagesC/borrow/detail', { id, type: 2, showOpt: 2 })
  await app.open('/pagesC/borrow/payRecord', { id: bill.id })
  for (const text of ['撤 回', '确定']) await app.tap(text)
  expect([app.path, surfaces.toast?.text]).toEqual(['pagesC/borrow/detail', '撤回成功'])
})

test('a refused collection for the wrong instalment can be withdrawn where it is corrected', async () => {
  const app = await openApp('pagesC/batch/borrow/returnReceive/index')
  const { root, sample } = app.service
  const w = root.of(sample('team.main'))
  const bills = w.by('RentLendBill', 'lendId', sample('loan.given'))
  const bill = bills.findLast(({ type, amountReal }) => type === 4 && amountReal)!
  const money = { fkLendBillId: bill.id, payDate: '2026-12-22', planAmount: 12.34, payAmountPlan: 12.34 }
  await leaseBaseApi.saveRentLendBillPay(money)
  const ids = [w.by('Payment', 'billId', bill.id).at(-1)!.id]
  await leaseBaseApi.receiveRentLendFlow({ ids, status: 4, memo: '账单选错了' })
  await app.pullDown()
  for (const text of ['￥12.34', '撤 回']) await app.tap(text)
  expect(app.screen()).toContain(`确认撤回${bill.curMonthVal}期、${bill.billName}的收款?`)
  await app.tap('确定')
  expect([app.path, app.screen()]).toEqual([
    'pagesC/batch/borrow/returnReceive/index',
    expect.not.stringContaining('12.34'),
  ])
})
