/*
 * Works the lease service through its endpoints and checks that figures reached in different ways
 * agree: the workbench, the boards with their tabs, and the lists behind them. The helpers flatten
 * periods into bills and add up open amounts, and compare holds these sums against the totals that
 * the service reports. Every test opens a service of its own. Where a test saves something, it
 * reads the outcome afterwards, so the order of calls within a test matters. The later tests show
 * how one collection is split over bills and companies, and when it is refused.
 */
import { expect, test } from 'vitest'
import { leaseApi } from '@/api/leaseApi'
import { leaseBaseApi } from '@/api/leaseBaseApi'
import { newfunctionApi } from '@/api/newfunctionApi'
import { billTypes } from '@/records/billPlan'
import type { DueBill, DuePeriod } from '@/records/due'
import { addDays } from '@/records/term'
import { showAmount, sum } from '@/utils/money'
import { someday } from '../../../tests/sample'
import { openService, type TestService } from '../../../tests/service'

const open = (periods: DuePeriod[]) => periods.flatMap(({ itemList }) => itemList)
const total = (bills: DueBill[]) => sum(bills.map(({ totalAmountSurplus }) => totalAmountSurplus))

const receivable = ({ ask }: Pick<TestService, 'ask'>, query: object = {}) =>
  open(ask(newfunctionApi.getShowPannelStaticAgreementBillNew, query).dataList)
/**
 * Only ask is required, so a test that has already taken ask out of its service can pass { ask }
 * instead of the whole.
 */
const payable = ({ ask }: Pick<TestService, 'ask'>, query: object) =>
  open(ask(newfunctionApi.getSelListRentContractBillPayOther, query).dataList)

/** Compares all figures of open amounts with the lists behind them. */
function compare(service: TestService, timeFlag: number) {
  const { ask } = service
  // The workbench numbers the same two ranges differently: type 1 goes with timeFlag 5, and type 0
  // with timeFlag 1.
  const due = ask(newfunctionApi.getListStaticAgreementBillData, { type: timeFlag === 5 ? 1 : 0 })

  const bills = receivable(service, { timeFlag })
  // Asking for one bill type at a time must add up to the unfiltered total. A bill that falls
  // under none of these types, or under two, would show as a difference.
  const kinds = [1, 2, 3, 5, 7].map((billType) => total(receivable(service, { timeFlag, billType })))
  const { records } = ask(leaseBaseApi.getShowPannelStaticAgreementBillNew, { timeFlag, payStatus: 1 }).dataList
  const { monthAmount, nextMonthAmount } = ask(leaseBaseApi.getShowPannelStaticAgreementBilltotal)
  const received = [
    ask(newfunctionApi.getStaticAgreementBill, { timeFlag }).totalNot,
    sum(kinds),
    total(records),
    timeFlag === 5 ? nextMonthAmount : monthAmount,
  ]
  // The workbench sends its amounts formatted, so the total of the list passes through showAmount
  // first.
  expect([showAmount(total(bills)), bills.length]).toEqual([due.amountShoundIn, due.shoundInAllNum])
  expect(received).toEqual(received.map(() => total(bills)))
  // The number in zero counts the bills of all types, although the query names billType 2.
  expect(ask(newfunctionApi.getStaticAgreementBillNum, { timeFlag, billType: 2 }).zero).toBe(bills.length)

  // The payable side has two lists, one for each billType, while the workbench, totalNot and the
  // overview give a single amount for both together.
  const owed = [2, 1].flatMap((billType) => payable(service, { timeFlag, billType }))
  const { totalNot } = ask(newfunctionApi.getRentContractBillPayTotalAmont, { timeFlag, billType: 2 })
  const { totalOne, totalTwo } = ask(leaseApi.getSelListRentContractBillPayOtherTotalCount, { timeFlag })
  expect([showAmount(total(owed)), owed.length]).toEqual([due.amountShoundOut, due.shoundOutAllNum])
  const overview = ask(leaseBaseApi.getPageStaticContractBillTotalYeraAndM, { billType: 2 })
  expect([totalNot, totalOne + totalTwo]).toEqual([total(owed), owed.length])
  expect(timeFlag === 5 ? overview.monthTotal : overview.yearTotal).toBe(total(owed))
}

/**
 * Each bill is sent as it was listed, with the open amount it had then. The test with two users
 * depends on such an outdated copy. The amount is separate, so that a test can pay less than the
 * bills owe.
 */
const collection = (bills: DueBill[], amountPlan: number) => ({
  formList: bills.map((bill) => ({ ...bill, fkAgreementBillId: bill.id })),
  payDate: '2026-12-22',
  amountPlan,
  commission: 0,
  name: '年底收款',
})

test('the workbench, the boards and their lists agree to the cent after every step of a payment', async () => {
  const service = await openService()
  const { ask } = service
  const collect = (bills: DueBill[], amount: number) =>
    ask(newfunctionApi.saveRentAgreementBillPayNew, collection(bills, amount))
  const returned = () => ask(leaseApi.listAccountRentPay, { queryType: 71 })[0]
  const sheet = (bills: DueBill[]) => ({
    summaryName: '十二月租金',
    billType: 2,
    objPersonType: 5,
    status: 1,
    childList: bills.map(({ id, totalAmountSurplus }) => ({ id, newAmount: totalAmountSurplus })),
  })
  // These are functions because each must read the lists at its own turn, after the earlier ones
  // have changed them. The first does nothing, so the initial state is compared, too. The third
  // leaves exactly one cent open over four bills, which would expose a rounding difference between
  // the figures.
  const moments: (() => unknown)[] = [
    () => undefined,
    () => collect(receivable(service).slice(0, 1), 33.33),
    () => collect(receivable(service).slice(0, 4), total(receivable(service).slice(0, 4)) - 0.01),
    () => {
      const [{ id }] = ask(leaseBaseApi.getPageList, { status: 0 })
      return ask(leaseBaseApi.receiveRentFlowNew, { ids: [id], status: '4', cashDate: '' })
    },
    () => ask(leaseBaseApi.editRentAgreementBillPay, { ...returned(), billId: returned().id, planAmount: 10.1 }),
    () => ask(newfunctionApi.editRentAgreementBill, { id: receivable(service, { timeFlag: 5 })[0]!.id }),
    () => ask(newfunctionApi.saveContractBillPayPart, sheet(payable(service, { billType: 2 }).slice(0, 2))),
    () => {
      const [{ id }] = ask(leaseBaseApi.getPageListRentCollect, { collectQueryStatus: 1, billType: 2 })
      return ask(leaseApi.saveCollectProperty, { fkCollectId: id, operaType: 3 })
    },
  ]
  for (const happen of moments) {
    happen()
    for (const timeFlag of [1, 5]) compare(service, timeFlag)
  }
})

test('a search on the payment board narrows the totals on its tabs, too', async () => {
  const { ask } = await openService()
  // The name comes from the list itself, so the search is sure to have a match.
  const [{ tenantName: name }] = ask(newfunctionApi.getSelListRentContractBillPayOther, { billType: 2 }).dataList
  const owed = [2, 1].map((billType) => payable({ ask }, { billType, name }).length)
  const { totalTwo, totalOne } = ask(leaseApi.getSelListRentContractBillPayOtherTotalCount, { billType: 2, name })
  expect([totalTwo, totalOne]).toEqual(owed)
})

test.each([someday, '2026-12-28'])(
  'on %s, each overdue bill and each due within a week is on one tab',
  async (today) => {
    const service = await openService('admin', today)
    const { ask } = service
    // No lower limit on the date keeps overdue bills in. On December 28 the week reaches January
    // 4, so the bills of the next month (timeFlag 5) have to be included before filtering.
    const due = [1, 5]
      .flatMap((timeFlag) => receivable(service, { timeFlag }))
      .filter(({ payDateCreate }) => payDateCreate! <= addDays(today, 7))
    const [soon, late] = [1, 2].map((timeType) => receivable(service, { timeType }))
    const ids = (bills: DueBill[]) => bills.map(({ id }) => id).sort()
    // The two tabs are joined without removing duplicates, so a bill on both tabs fails here just
    // as one on neither does.
    expect(ids([...soon!, ...late!])).toEqual(ids(due))
    expect(ask(newfunctionApi.getStaticAgreementBill, { timeType: 1 }).totalNot).toBe(total(soon!))
    expect(ask(newfunctionApi.getStaticAgreementBillNum, { timeType: 1 }).zero).toBe(soon!.length)
  },
)

test('a collection is refused when somebody else has just collected one of its bills', async () => {
  const service = await openService()
  const [first, second] = [service, service.signIn('member')]
  // The first user's list must be read before the second user collects, or it would not be
  // outdated.
  const bills = receivable(first).slice(0, 3)
  // The second amount is exactly what remains after the first 100, so a refusal cannot come from
  // paying too much.
  const [one, rest] = [collection(bills.slice(0, 1), 100), collection(bills, total(bills) - 100)]
  expect(second.answer(newfunctionApi.saveRentAgreementBillPayNew, one).code).toBe(200)
  // the open amount would suffice, but the user doesn't know about the other collection
  const late = first.answer(newfunctionApi.saveRentAgreementBillPayNew, rest)
  expect(late.msg).toMatch(/^[^、]+的.+账单刚有变动，请核对后重试$/)
  // Only the 100 of the first collection is gone, so the refused one has left nothing behind.
  expect(total(receivable(first).filter(({ id }) => bills.some((bill) => bill.id === id)))).toBe(total(bills) - 100)
})

test('a payment over several bills fills them in order, and each company receives its own part', async () => {
  const service = await openService()
  const { ask, w } = service
  const all = [...receivable(service), ...receivable(service, { timeFlag: 5 })]
  const companies = [...new Set(all.map(({ fkCompanyIdAgreement }) => fkCompanyIdAgreement))]
  // One bill for each company, in the order in which the companies first appear.
  const bills = companies.map((id) => all.find(({ fkCompanyIdAgreement }) => fkCompanyIdAgreement === id)!)
  const last = bills.at(-1)!
  // Enough for all bills but the last, and 1 for that one. With open amounts of 100, 200 and 300
  // this would be 600 - 300 + 1 = 301, split into 100, 200 and 1.
  ask(newfunctionApi.saveRentAgreementBillPayNew, {
    ...collection(bills, total(bills) - last.totalAmountSurplus + 1),
    commission: 0.5,
  })
  const payments = bills.map(({ id }) => w.by('Payment', 'billId', id).at(-1)!)
  expect(payments.map(({ planAmount }) => planAmount)).toEqual([
    ...bills.slice(0, -1).map(({ totalAmountSurplus }) => totalAmountSurplus),
    1,
  ])
  // The commission is taken off once for the whole collection, not once for each company.
  expect(sum(payments.map(({ payAmount }) => payAmount))).toBe(sum(payments.map(({ planAmount }) => planAmount)) - 0.5)
  expect(new Set(payments.map(({ groupId }) => groupId)).size).toBe(companies.length)
})

test('collections without a name are called after their tenants, in each company after its own', async () => {
  const service = await openService()
  const { ask } = service
  const tenants = ['贺知远', '裴小满', '彭子豪', '白露', '金敏子', '任远', '姜一宁']
  const bills = receivable(service).filter(({ fkTenantNameAgreement: name }) => tenants.includes(name!))
  ask(newfunctionApi.saveRentAgreementBillPayNew, { ...collection(bills, total(bills)), name: '' })
  const names = ask(newfunctionApi.getcollectList, { submitFlag: 1 }).map(({ name }: { name: string }) => name)
  // Up to two names are written out here, while five tenants are cut to three names and their
  // number. Other collections may be listed as well, hence arrayContaining.
  expect(names).toEqual(expect.arrayContaining(['贺知远、裴小满、彭子豪等5人', '任远、姜一宁']))
})

test('a rent that came on an earlier day is collected with its late charges of that day', async () => {
  const service = await openService()
  const { ask, answer } = service
  const { itemList: bills } = ask(newfunctionApi.getShowPannelStaticAgreementBillNew).dataList.find(
    ({ itemList }: DuePeriod) => itemList.some(({ type }) => type === billTypes.late),
  ) as DuePeriod
  // The late charges are left out of this pair because their amount depends on the day of payment:
  // 20 days at 20 make the 400 below.
  const [rent, october] = bills
  // 20 a day, until November 20
  const due = rent!.totalAmountSurplus + october!.totalAmountSurplus + 400
  const collect = (amountPlan: number) =>
    answer(newfunctionApi.saveRentAgreementBillPayNew, { ...collection(bills, amountPlan), payDate: '2026-11-20' }).msg
  // The excess is measured against the debt of November 20, and the refusal must leave the bills
  // untouched for the next call to succeed.
  expect(collect(due + 80)).toBe('客户支付金额比未发起金额多80元，请核对')
  expect(collect(due)).toBe('操作成功')
  // Nothing stays open, not even late charges for the days after November 20.
  expect(receivable(service).filter(({ id }) => bills.some((bill) => bill.id === id))).toEqual([])
})
