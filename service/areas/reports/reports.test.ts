// @vitest-environment node
import { existsSync } from 'node:fs'
import { beforeAll, expect, test } from 'vitest'
import { appApi } from '@/api/appApi'
import { leaseApi } from '@/api/leaseApi'
import { leaseBaseApi } from '@/api/leaseBaseApi'
import { mobileApi } from '@/api/mobileApi'
import { newfunctionApi } from '@/api/newfunctionApi'
import { roleShiftApi } from '../../../src/api/roleShiftApi'
import { workOvertimeApi } from '@/api/workOvertimeApi'
import { readLink } from '@/shell/links'
import { minus, sum } from '@/utils/money'
import { acrossBuildings } from '../../../tests/buildings'
import { unpacked } from '../../../tests/office'
import { openService, type TestService } from '../../../tests/service'
import { flows, type Flow } from '../../model/flows'
import { changeFromToday } from '../../model/history'
import { monthsOfYear } from '../../model/period'

type Row = Record<string, any>

/**
 * Shared by the tests that only compare figures. Those that change records open a service of their
 * own, so the order of the tests does not matter.
 */
let service: TestService
let ask: TestService['ask']
let companies: string[]
beforeAll(async () => {
  service = await openService()
  // Runs on the shared service only; a service that a test opens for itself goes without it.
  acrossBuildings(service)
  ask = service.ask
  companies = ask(leaseApi.listFiliale, { type: 1 }).map(({ id }: Row) => id)
})

/**
 * Uses `sum` of the money helpers instead of a plain `+`, since the results are compared exactly
 * with `toBe`.
 */
const add = (rows: Row[], key: string) => sum(rows.map((row) => row[key]))
/** the three amounts of a line, under whichever names */
const three = (row: Row, ...[received, paid, left]: string[]) => [row[received!], row[paid!], row[left!]]
const staticNames = ['inAmountVal', 'outAmountVal', 'surplusAmountVal']

// Four views of the same money are compared: the year by month, the month by day, the statement of
// the month, and the lists of single days. A filter that reaches only one of them shows up here as
// a difference.
test('the figures of a month equal the totals of its days and flows, and those of the statement', () => {
  const fkCompanyId = ''
  const months: Row[] = ask(leaseBaseApi.getPageStaticFlowByYM, { staticType: 11, staticParam: '2026', fkCompanyId })
  for (const staticParam of ['2026-10', '2026-11', '2026-12']) {
    const month = months.find(({ staticDateStr }) => staticDateStr === staticParam)!
    // The same endpoint gives months for a `staticType` of 11 with a year, and days for 12 with a
    // month.
    const days: Row[] = ask(leaseBaseApi.getPageStaticFlowByYM, { staticType: 12, staticParam, fkCompanyId })
    expect(staticNames.map((name) => add(days, name))).toEqual(three(month, ...staticNames))

    const statement: Row[] = ask(appApi.getAllFlowStaticByMonth, { yearMonth: staticParam, fkCompanyId })
    // The dates are compared along with the amounts, so both views must have the same days in the
    // same order.
    expect(statement.map((day) => [day.time, ...three(day, 'inTotal', 'outTotal', 'surTotal')])).toEqual(
      days.map((day) => [day.staticDateStr, ...three(day, ...staticNames)]),
    )
    for (const day of days) {
      const { staticDateStr } = day
      // This list may gather several payments into one row while the next one shows them singly,
      // so only their sums for each side can be compared, not their rows.
      const gathered: Row[] = ask(leaseBaseApi.getDetailStaticFlowDetailYMD, {
        staticDateStr,
        fkCompanyName: '所属公司',
      })
      // `yearMonth` takes a full day here, which narrows the list to that day.
      const single: Row[] = ask(appApi.getPageStaticFlowByYM, { yearMonth: staticDateStr })
      for (const flows of [gathered, single])
        expect(
          ['收入', '支出'].map((side) =>
            add(
              flows.filter(({ typeDesc }) => typeDesc === side),
              'amount',
            ),
          ),
        ).toEqual([day.inAmountVal, day.outAmountVal])
    }
  }
})

// The year comes as a number and the month as text, and the endpoints have to accept both.
test.each([
  { yearMonth: 2026, queryType: 10 },
  { yearMonth: '2026-11', queryType: 20 },
])('the finance report of $yearMonth agrees with its trend, its subjects and the flows behind them', (period) => {
  for (const tagType of [10, 20])
    for (const type of [1, 2]) {
      const query = { ...period, tagType, type, fkCompanyId: '' }
      const { totalMoney, thisYearListRet, detail } = ask(leaseBaseApi.financeReportForms, query)
      // Without this check, answers that are all empty would agree with each other at zero and the
      // test would prove nothing.
      expect(totalMoney).toBeGreaterThan(0)
      expect(sum(thisYearListRet)).toBe(totalMoney)
      const ranking: Row[] = ask(appApi.financeReportFormsByDetail, query)
      expect(add(ranking, 'money')).toBe(totalMoney)
      // The report holds the first twenty rows of the ranking. `slice` lets the comparison hold
      // for shorter rankings too.
      expect(ranking.slice(0, 20)).toEqual(detail)
      for (const groupType of [10, 20]) {
        const subjects: Row[] = ask(leaseBaseApi.financeItemGroupByYear, { ...query, groupType })
        expect(add(subjects, 'amount')).toBe(totalMoney)
        // The id of each subject must lead back to flows of exactly its amount, under both ways of
        // grouping.
        for (const { id: feeId, amount } of subjects)
          expect(add(ask(workOvertimeApi.financeByItemDetail, { ...query, groupType, feeId }), 'money')).toBe(amount)
      }
    }
  const surplus = ask(leaseBaseApi.financeReportFormsSurplus, { ...period, tagType: 20, type: 3 })
  // Lines for quarters repeat the money of their months, so they would count it twice.
  const lines = surplus.surplusList.filter(({ time }: Row) => !time.includes('季度'))
  expect(add(lines, 'surplusMoney')).toBe(surplus.totalMoney)
})

test('years before a room was deleted or handed over still have it, unless it was a mistake', async () => {
  const { ask, does, id, w } = await openService()
  const fkCompanyId = id('company.main')
  // Number and area of the main company's rooms at the end of three years, as the yearly profit
  // page shows them.
  const counts = () =>
    [2024, 2025, 2026].map((staticParam) => {
      const { houseNum, houseSize } = ask(leaseBaseApi.getPageStaticInOutByHolder, { fkCompanyId, staticParam })
      return [houseNum, houseSize]
    })
  const before = counts()
  // The room has to be free now and to appear in a lease that has ended, since that lease is what
  // shows that it existed in earlier years.
  const free = w.all('RentHousing').filter((room) => room.type === 2 && room.fkCompanyId === fkCompanyId)
  const ended = w.by('RentAgreement', 'status', 3).flatMap(({ housingFormList }) => housingFormList)
  const room = free.find((one) => one.status && ended.some(({ fkHousingId }) => fkHousingId === one.id))!
  // rooms are often entered after their first rent
  does(() => w.put('RentHousing', room.id, { createTime: '2026-12-01 09:00:00', status: 0, removedOn: w.today }))
  const [number, size] = before[2]!
  // Only 2026 loses the room. The two years before keep it, although its `createTime` was just set
  // to December 2026, after both of them.
  expect(counts()).toEqual([before[0], before[1], [number! - 1, minus(size, room.houseSize)]])
  // Another free room goes to the second company from today on, which must not take it out of the
  // main company's earlier years.
  does(() =>
    changeFromToday(w, 'RentHousing', free.find((one) => one !== room)!.id, { fkCompanyId: id('company.second') }),
  )
  // The copy gets an id of its own, so no lease refers to it. Removed on the day it was entered,
  // it is the mistake of the title and may not appear in earlier years.
  does(() => w.add('RentHousing', { ...room, id: undefined, createTime: undefined, status: 0, removedOn: w.today }))
  // 2026 is left out of the comparison, since the handover changes it.
  expect(counts().slice(0, 2)).toEqual(before.slice(0, 2))
})

test('operating figures of companies, quarters, months and buildings agree', () => {
  // The surplus of the year from the finance report, which the sums over companies, buildings and
  // the overview below must all meet.
  const whole = ask(leaseBaseApi.financeReportFormsSurplus, { yearMonth: 2026, queryType: 10, tagType: 20, type: 3 })
  const years: Row[] = companies.map((fkCompanyId) =>
    ask(leaseBaseApi.getPageStaticInOutByHolder, { fkCompanyId, staticParam: 2026, dateRangeType: 0 }),
  )
  expect(add(years, 'amountSurplus')).toBe(whole.totalMoney)
  expect(add(ask(leaseBaseApi.getPageStaticInOutByHolderByAll, { yearMonthVal: 2026 }).data, 'amountSurplus')).toBe(
    whole.totalMoney,
  )
  // This holds only if flows without rooms are kept in a group of their own and a flow over
  // several buildings is divided without loss.
  expect(add(ask(leaseBaseApi.getMonthStaticFeeItemByBuild, { yearMonthVal: 2026 }), 'surplus')).toBe(whole.totalMoney)
  expect(
    add(
      ask(leaseBaseApi.getPageStaticFlowByCompany, { staticType: 20, staticParam: 2026 }).retList,
      'surplusAmountVal',
    ),
  ).toBe(whole.totalMoney)

  for (const { buildList } of ask(leaseBaseApi.getMonthStaticFeeItemByBuildByAll, { yearMonthVal: 2026 }) as Row[]) {
    const earned = buildList.filter(({ surplus }: Row) => surplus > 0)
    // With a precision of 0 the sum may be off by less than a half, which leaves room for rounded
    // shares.
    expect(add(earned, 'rate')).toBeCloseTo(100, 0)
    expect(add(buildList, 'rate')).toBe(add(earned, 'rate')) // a loss is no share
  }

  const [year, fkCompanyId] = [years.at(-1)!, companies.at(-1)]
  expect(add(year.dataList, 'amountSurplus')).toBe(year.amountSurplus)
  // The fourth quarter and its second month, hence November.
  const month = year.dataList[3].dataList[1]
  // The first day chosen lies in December while the month is November. The statement must go by
  // `dateRangeType` and ignore the day.
  const opened = { fkCompanyId, dateRangeType: 5, yearMonthVal: month.yearMonthVal, staticBegTime: '2026-12-01' }
  const detail = ask(leaseBaseApi.getPageStaticFeeItemByHolder, opened)
  expect(three(detail, 'inTotal', 'outTotal', 'surplusTotal')).toEqual(
    three(month, 'amountTwoIn', 'amountTwoOut', 'amountTwoSurplus'),
  )
  // Surplus and tax lines have no subjects below them and are passed over.
  for (const { showItemVal, showItemChild } of detail.showList.filter((item: Row) => item.showItemChild)) {
    expect(add(showItemChild, 'oneAmounts')).toBe(showItemVal)
    for (const { oneFeeId: fkFeeItemOneId, oneAmounts } of showItemChild) {
      // The chosen day is emptied here, because for the list of flows it would replace the period.
      const query = { ...opened, staticBegTime: '' }
      expect(add(ask(leaseBaseApi.getDetailStaticFeeItemByCompany, { ...query, fkFeeItemOneId }), 'amount')).toBe(
        oneAmounts,
      )
    }
  }
})

test('the shareholders’ statement adds up from the opening to the closing balance, item by item', () => {
  // An empty id stands for all companies together.
  for (const fkCompanyId of ['', ...companies])
    for (const dateRangeType of [1, 2, 4]) {
      const query = { fkCompanyId, dateRangeType, staticParam: 2026 }
      const statement = ask(newfunctionApi.getFlowByTypeTwoThree, query)
      const { lastMonthAmount, totalInAmount, totalOutAmount, thisMonthAmount } = statement
      // Opening balance plus income minus expenses must give the closing balance.
      expect(minus(sum([lastMonthAmount, totalInAmount]), totalOutAmount)).toBe(thisMonthAmount)
      for (const { id: feeId, amount } of [...statement.inFeeList, ...statement.outFeeList])
        expect(add(ask(newfunctionApi.financeByItemDetailGroup, { ...query, feeId }), 'money')).toBe(amount)
    }
})

test('money stays with the company that received it when the room or lease moves to another one', async () => {
  const { ask, answer, id, w } = await openService()
  const [main, second] = ['company.main', 'company.second'].map(id)
  const query = { dateRangeType: 4, staticParam: 2026 }
  // Besides returning income and expenses, each call checks that the balances still add up, so
  // this is tested again after every move.
  const statements = () =>
    [main, second].map((fkCompanyId) => {
      const statement = ask(newfunctionApi.getFlowByTypeTwoThree, { ...query, fkCompanyId })
      const { lastMonthAmount, totalInAmount, totalOutAmount, thisMonthAmount } = statement
      expect(minus(sum([lastMonthAmount, totalInAmount]), totalOutAmount)).toBe(thisMonthAmount)
      return [totalInAmount, totalOutAmount]
    })
  const owed = () =>
    [main, second].map((account) => {
      const months: Row[] = ask(leaseBaseApi.getListFlowGraphByAccount, { account, yearMonth: 2026 })
      // Reversed, the latest month comes first and can be split off as `today`. The past months
      // stay in reverse order, which does no harm as they are only compared with each other.
      const [today, ...past] = months.map(({ deposits, placed }) => [deposits, placed]).reverse()
      return { today, past }
    })
  const [before, owedBefore] = [statements(), owed()]
  const lease = w.need('RentAgreement', id('lease.main'))
  const ids = lease.housingFormList.map(({ fkHousingId }: Row) => fkHousingId)
  // All rooms of the lease move together, and the lease is expected to follow them.
  const transfer = { ids, fromFkCompanyId: main, toFkCompanyId: second, adjustPic: 'a.png' }
  expect(answer(mobileApi.saveBatchAdjustHouse, transfer).msg).toBe('操作成功')
  expect(w.need('RentAgreement', lease.id).fkCompanyId).toBe(second)
  const account = { id: id('account.main'), fkCompanyId: second }
  // An account with payments cannot change its company, as its past money would then move along
  // with it.
  expect(answer(leaseApi.updateFundAccount, account).msg).toBe('该账户已有资金往来，不能更换所属公司')
  expect(statements()).toEqual(before)
  const moved = owed()
  // Deposits pass to the second company from the day of the move. The months before still show
  // them with the main one, so only the latest month may differ.
  expect(moved.map(({ past }) => past)).toEqual(owedBefore.map(({ past }) => past))
  expect(moved[0]!.today).not.toEqual(owedBefore[0]!.today)
  const back = { ...transfer, fromFkCompanyId: second, toFkCompanyId: main }
  // The move back happens in the next year, so the months of 2026 must stay as they were after the
  // first move.
  w.clock.set('2027-02-01')
  expect(answer(mobileApi.saveBatchAdjustHouse, back).msg).toBe('操作成功')
  expect(owed()).toEqual(moved)
  // Back to the day of the first move, on which the lease belongs to the second company. The
  // receipt below is booked under that state.
  w.clock.set('2026-12-22')

  const [receipt] = ask(leaseBaseApi.getPageListFlow, { code: 914, fkCompanyId: main })
  // Books the receipt into the second company's account, under the company given. With the main
  // company the account does not fit and the booking is refused.
  const book = (fkCompanyId: unknown) =>
    answer(leaseBaseApi.updateRentFlowAccount, {
      ...receipt,
      fkCompanyId,
      fkAccountId: id('account.second'),
      status: 2,
    })
  expect(book(main).msg).toBe('请选择所属公司的账户')
  expect(book(second).msg).toBe('操作成功')
  expect(ask(leaseApi.detailFlow, { reqId: receipt.id }).fkCompanyId).toBe(second)
  // Only the second company's income grows, by the receipt; its earlier money is unchanged.
  expect(statements()[1]![0]).toBe(sum([before[1]![0], receipt.amount]))
})

test('the assets and debts of all companies add up, and equal the end of their trend', () => {
  const sheet = ask(leaseBaseApi.getPageStaticFlowByCompany, { staticType: 20, staticParam: 2026 })
  // Pairs each total of the sheet with the list in which every company breaks it down.
  const lists = { inAmountVal: 'inFeeList', outAmountVal: 'outFeeList', creditorAmountVal: 'creditorFeeList' }
  for (const [amount, list] of Object.entries(lists))
    expect(sum(sheet.retList.flatMap((company: Row) => company[list].map((row: Row) => row.surplusAmountVal)))).toBe(
      sheet[amount],
    )
  expect(sheet.outAmountVal).toBeGreaterThan(0)
  const trend: Row[] = ask(leaseBaseApi.getListFlowGraphByAccount, { account: '', yearMonth: 2026 })
  const { cash, netAssets, inDebt, outDebt } = trend.at(-1)!
  // The sheet and the trend use different names for the same four figures, so the order of both
  // arrays matters.
  expect([cash, netAssets, inDebt, outDebt]).toEqual(
    ['inAmountVal', 'surplusAmountVal', 'outAmountVal', 'creditorAmountVal'].map((name) => sheet[name]),
  )
  // The cash of every month in the trend must be the closing balance of the shareholders'
  // statement for that month.
  for (const [at, yearMonthVal] of monthsOfYear(2026).entries()) {
    const { thisMonthAmount } = ask(newfunctionApi.getFlowByTypeTwoThree, { dateRangeType: 5, yearMonthVal })
    expect(trend[at]!.cash).toBe(thisMonthAmount)
  }
  // The endpoint takes an account as the ids of company and account joined by a hyphen.
  const accounts = service.w.all('RentAccount').map(({ id, fkCompanyId }) => `${fkCompanyId}-${id}`)
  const ofAccount = (account: string) =>
    ask(leaseBaseApi.getListFlowGraphByAccount, { account, yearMonth: 2026 }).at(-1)?.cash
  expect(sum(accounts.map(ofAccount))).toBe(cash)
  // A year that has not begun yet has no months at all, rather than twelve copies of the latest
  // balance.
  expect(ask(leaseBaseApi.getListFlowGraphByAccount, { account: '', yearMonth: 2030 })).toEqual([])
})

test('a new account changes no month before its first money, and every period adds up', async () => {
  const { ask, id } = await openService()
  const fkCompanyId = id('company.main')
  const cash = (yearMonth: number): number[] =>
    ask(leaseBaseApi.getListFlowGraphByAccount, { account: '', yearMonth }).map((month: Row) => month.cash)
  const before = cash(2026)
  /** the opening balances of all periods with the last months */
  const opened = () =>
    [{ yearMonthVal: '2026-10' }, { yearMonthVal: '2026-11' }, { yearMonthVal: '2026-12' }, {}].map((month) => {
      // The last entry has no month, so it asks for the whole year with a `dateRangeType` of 4.
      const query = { fkCompanyId, dateRangeType: 'yearMonthVal' in month ? 5 : 4, staticParam: 2026, ...month }
      const statement = ask(newfunctionApi.getFlowByTypeTwoThree, query)
      const { lastMonthAmount, totalInAmount, totalOutAmount, thisMonthAmount } = statement
      expect(minus(sum([lastMonthAmount, totalInAmount]), totalOutAmount)).toBe(thisMonthAmount)
      return lastMonthAmount as number
    })
  const openedBefore = opened()
  // How much each figure has risen, month by month or period by period, so the test does not
  // depend on the balances already there.
  const raised = (now: number[], before: number[]) => now.map((amount, at) => minus(amount, before[at]))

  const { id: fkAccountId } = ask(leaseApi.addFundAccount, { fkCompanyId, name: '新开户' })
  const accountFormList = [{ fkAccountId, surplusBank: 1000, picPaths: 'a.png' }]
  ask(leaseBaseApi.addDayAccount, { reconcileDate: '2026-12-22 09:00:00', fkCompanyId, accountFormList })
  // The balance of 1000 counted on 22 December belongs to December alone; the eleven months before
  // stay as they were.
  expect(raised(cash(2026), before)).toEqual([...Array<number>(11).fill(0), 1000])
  // No flow brought the 1000, so it counts as opening balance of the periods in which the account
  // first appears: December and the whole year. Otherwise their sums would not add up.
  expect(raised(opened(), openedBefore)).toEqual([0, 0, 1000, 1000])

  // a transfer of November, entered today, was in the bank's balance
  const transfer = { fromFkAccountId: id('account.main'), toFkAccountId: fkAccountId, transferAmount: 300, commit: 0 }
  ask(leaseApi.addTransfer, { ...transfer, fkCompanyId, financeTime: '2026-11-05', status: 2 })
  // The 300 was part of the 1000 in the bank, so the new account must have opened with 700. In
  // November it holds 700 + 300 while the main account loses 300, which makes 700 more in total,
  // and the same in December.
  expect(raised(cash(2026), before)).toEqual([...Array<number>(10).fill(0), 700, 700])
  // The account's first money is now in November, so the opening balance of 700 moves there, and
  // December begins with it too.
  expect(raised(opened(), openedBefore)).toEqual([0, 700, 700, 700])

  // the first year begins with January, since the page numbers its months
  const [february, march] = cash(2024).slice(1)
  // Months before the first money of 2024 are present with 0, while the year before is empty.
  expect([cash(2024).length, february, march! > 0, cash(2023)]).toEqual([12, 0, true, []])
})

test('nothing is owed for a loan once it is ended, and the months before stay the same', async () => {
  const { ask, answer, w } = await openService()
  const owed = () => {
    const { outAmountVal, creditorAmountVal } = ask(leaseBaseApi.getPageStaticFlowByCompany, { staticParam: 2026 })
    const trend: Row[] = ask(leaseBaseApi.getListFlowGraphByAccount, { account: '', yearMonth: 2026 })
    // The first eleven months are kept apart, since ending a loan today may only change the
    // present.
    return { now: [outAmountVal, creditorAmountVal], before: trend.slice(0, 11) }
  }
  const open = ({ id }: Row) => ask(leaseBaseApi.getDetailRentLend, { reqId: id })
  // Counts a loan only if the first item of its plan was really paid out or received; before that
  // nothing is owed.
  const given = ({ lendBillItemList: [first] }: Row) => /^已[收付]款$/.test(first.statusDesc)
  const running = w.by('RentLend', 'status', 2).map(open).filter(given)
  // Loans of type 1 must make up `outAmountVal`, those of type 2 `creditorAmountVal`. The other
  // type counts as 0.
  const [all, lent] = [1, 2].map((type) => sum(running.map((loan) => (loan.type === type ? loan.planAmountUn : 0))))
  const { now, before } = owed()
  expect(now).toEqual([all, lent])
  const ends = ({ id: reqId }: Row) => answer(workOvertimeApi.lendZZ, { reqId }).code === 200
  // `ends` really ends a loan, so it stands last in the condition and `find` stops at the first
  // success. A loan that cannot be ended is refused and the next one is tried, which leaves
  // exactly one ended.
  const loan = running.find((one) => one.type === 1 && one.planAmountUn && ends(one))!
  expect(owed()).toEqual({ now: [minus(all, loan.planAmountUn), lent], before })
})

test('totals include the money of a disabled company, and money with a later date', async () => {
  const { ask, id } = await openService()
  const funds = () => {
    const { retList, ...totals } = ask(leaseBaseApi.getPageStaticFlowByCompany, { staticType: 20, staticParam: 2026 })
    const trend = ask(leaseBaseApi.getListFlowGraphByAccount, { account: '', yearMonth: 2026 })
    // The names of the companies are compared as well, so a disabled company may not vanish from
    // the list even if the totals stay right.
    return { ...totals, trend, names: retList.map(({ fkCompanyName }: Row) => fkCompanyName) }
  }
  const before = funds()
  ask(leaseApi.updateFiliale, { id: id('company.second'), status: 0 })
  expect(funds()).toEqual(before)

  const query = { yearMonth: '2026-12', tagType: 10, type: 1 }
  const received = () => ask(leaseBaseApi.financeReportForms, query)
  const { totalMoney } = received()
  const [receipt] = ask(leaseBaseApi.getPageListFlow, { code: 914 })
  // The date lies after the present day of the service but within the month asked for, so the
  // money must count in that month.
  const booked = { status: 3, cashDate: '2026-12-30', fkAccountId: id('account.main') }
  ask(leaseBaseApi.receiveRentFlow, { ...booked, ids: [receipt.id] })
  expect(received().totalMoney).toBe(sum([totalMoney, receipt.amount]))
  // The trend has to include the later date as well, or it would fall short of the total.
  expect(sum(received().thisYearListRet)).toBe(received().totalMoney)
})

test('the subjects of a period show the change since the period before', () => {
  // Without dates, a `timeType` of 1 is the present month; 4 takes the days given. November is
  // therefore fetched by its days and compared with the change that December reports.
  const query = { timeType: 1, inOutType: 1, itemLevel: 1 }
  const { List } = ask(appApi.statisticsFlowin, query)
  const november: Row[] = ask(appApi.statisticsFlowin, {
    ...query,
    timeType: 4,
    startTime: '2026-11-01',
    endTime: '2026-11-30',
  }).List
  for (const { oneFeeName, oneAmounts, Dvalue } of List)
    expect(minus(oneAmounts, november.find((row) => row.oneFeeName === oneFeeName)?.oneAmounts)).toBe(Dvalue)
})

test('the totals of a board for this month equal the lists behind them, also with a search', () => {
  const received = ask(newfunctionApi.getStaticAgreementBill, { timeFlag: 1 }).totalYS
  const paid = ask(newfunctionApi.getRentContractBillPayTotalAmont, { timeFlag: 1 }).totalYS
  // The lists behind the boards take 2 for money received and 1 for money paid.
  expect(add(ask(newfunctionApi.getThisMonthFlow, { objectType: 2 }), 'amount')).toBe(received)
  expect(add(ask(newfunctionApi.getThisMonthFlow, { objectType: 1 }), 'amount')).toBe(paid)
  const some = ask(newfunctionApi.getStaticAgreementBill, { timeFlag: 1, keyWord: '东城6' }).totalYS
  expect(add(ask(newfunctionApi.getThisMonthFlow, { objectType: 2, keyWord: '东城6' }), 'amount')).toBe(some)
  // Shows that the search narrows the figure at all; if both endpoints ignored it, they would
  // still agree.
  expect(some).toBeLessThan(received)
  const days: Row[] = ask(leaseApi.getAgreementFlowList, { yearMonth: '2026-12' })
  // The list by day leaves out some types of bills, so this equality also requires the board to
  // leave out the same ones.
  expect(sum(days.map(({ list }) => add(list, 'amount')))).toBe(received)
})

test('the rent due by building adds up to the total, and occupancy equals that of the home page', () => {
  const [owners, { thisYear }, margin] = [1, 2, 3].map((selectType) =>
    ask(workOvertimeApi.operateGraphTwo, { yearMonth: 2026, selectType }),
  )
  const whole = ({ thisYear: [{ list }] }: Row) => add(list, 'totalAmount')
  // What is due to the owners and the margin together make the rent due from tenants.
  expect(sum([whole(owners), whole(margin)])).toBe(whole({ thisYear }))
  const buildings: Row[] = ask(appApi.getRentAmoutBySizeRate, { yearMonth: 2026 })
  expect(buildings.length).toBeGreaterThan(1)
  for (const [month, { totalAmount }] of thisYear[0].list.entries())
    expect(sum(buildings.map(({ list }) => list[month]))).toBe(totalAmount)
  const rates: Row[] = ask(appApi.getRentHousingAgreementRate, { yearMonth: 2026 })
  expect(rates).toHaveLength(12)
  // The home page gives its rate as text with a percent sign, the yearly view a bare number.
  expect(`${rates.at(-1)!.usingRate}%`).toBe(ask(leaseApi.getRentHousingAgreementRate)[0].usingRate)
  expect(rates.every(({ usingRate }) => usingRate > 0 && usingRate < 100)).toBe(true)
  // A year without any leases must give 0 and not fail on the division.
  expect(ask(appApi.getRentHousingAgreementRate, { yearMonth: 2023 })[0].usingRate).toBe(0)
})

test('a payment over several bills is one row of its day, and links to its flows', () => {
  const days: Row[] = ask(leaseBaseApi.getPageStaticFlowByYM, { staticType: 12, staticParam: '2026-12' })
  const rows: Row[] = days.flatMap(({ staticDateStr }) =>
    ask(leaseBaseApi.getDetailStaticFlowDetailYMD, { staticDateStr, fkCompanyName: '所属公司' }),
  )
  // The code 6 marks rows that gather several payments.
  const gathered = rows.filter(({ fromFlowTableCode }) => fromFlowTableCode === 6)
  expect(gathered.length).toBeGreaterThan(0)
  for (const { linkUrl, staticAmountVal: amount } of gathered) {
    // The link names the day `cashDate`, while the endpoint behind its page expects it as
    // `yearMonth`; the rest of the query is passed on as it is.
    const { cashDate: yearMonth, ...query } = readLink(linkUrl).query
    const members: Row[] = ask(appApi.getFlowNewMonthDetailListBySix, { yearMonth, ...query })
    // A single member would mean that the row gathers nothing and the sum below proves little.
    expect(members.length).toBeGreaterThan(1)
    expect(add(members, 'staticAmountVal')).toBe(amount)
  }
})

test('a day shows its first twenty flows only, unless there is a filter', async () => {
  const { w, ask, does } = await openService()
  const payment = w.all('Payment').findLast(({ cashDate }) => cashDate)!
  // With 25 copies on one day the limit of twenty is exceeded, whatever the day held before.
  does(() => Array.from({ length: 25 }, () => w.add('Payment', { ...payment })))
  const dayOf = (query: object) =>
    ask(appApi.getAllFlowStaticByMonth, { yearMonth: payment.cashDate!.slice(0, 7), ...query }).find(
      ({ time }: Row) => time === payment.cashDate,
    )
  // A `sizeModel` of 1 tells the page that the day was cut short, 0 that it is complete.
  expect(dayOf({})).toMatchObject({ sizeModel: 1, dataList: { length: 20 } })
  expect(dayOf({ inOutType: payment.type })).toMatchObject({ sizeModel: 0 })
  expect(dayOf({ transfers: 1 })).toMatchObject({ sizeModel: 0 }) // where flows can be deleted
})

test('a flow for several rooms is shown whole where it can be deleted, and divided elsewhere', () => {
  const flow = flows(service.w).find(({ bill }) => bill.rooms.length > 1)!
  // Asks for one of the flow's rooms only, which is when its amount is divided. With `transfers`
  // the flow can be deleted, and deleting removes all of it, so the full amount is shown.
  const shown = (query: object) =>
    ask(appApi.getAllFlowStaticByMonth, { yearMonth: flow.date.slice(0, 7), houseId: flow.bill.rooms[0], ...query })
      .flatMap(({ dataList }: Row) => dataList)
      .find(({ flowId }: Row) => flowId === flow.id).staticAmountVal
  expect(shown({ transfers: 1 })).toBe(flow.amount)
  expect(shown({})).toBeLessThan(flow.amount)
})

test.each([
  ['流水-全部公司-2026-12-08', workOvertimeApi.getExcel, { yearMonthDay: '2026-12-08', fkCompanyId: null }],
  ['流水-恒居租赁-2026-12-01至2026-12-31', workOvertimeApi.getExcelByQuery, { yearMonth: '2026-12', fkCompanyId: '1' }],
  ['股东利润-恒居租赁-2026-12-01至2026-12-31', newfunctionApi.getFlowByTypeTwoThreeExcel, { fkCompanyId: '1' }],
] as const)('the spreadsheet %s names its company and period, and ends with its total', (name, endpoint, query) => {
  const company = service.w.need('RentCompany', service.id('company.main'))
  // The id "1" in the table above only means that a company is given, and is replaced by the real
  // one. With null nothing is added, and the sheet covers all companies.
  const path = ask(endpoint, { ...query, ...(query.fkCompanyId && { fkCompanyId: company.id }) })
  expect(path).toContain(`${name}.xlsx`)
  // A spreadsheet of this format is a zip archive, so its first sheet is unpacked and read as XML.
  const sheet = unpacked(service.w.files.read(path)!.bytes, 'xl/worksheets/sheet1.xml')
  expect(sheet).toContain(query.fkCompanyId ? company.name : '全部公司')
  const ofFlows = name.startsWith('流水')
  // The pattern leaves no room for a type attribute, so the cell must hold a plain number and not
  // text.
  if (ofFlows) expect(sheet).toMatch(/<c r="A6" s="1"><v>463\d\d<\/v>/)
  const amounts = Array.from(sheet.matchAll(/s="2"><v>([-\d.]+)/g), ([, amount]) => Number(amount))
  const { thisMonthAmount } = ask(newfunctionApi.getFlowByTypeTwoThree, { fkCompanyId: company.id })
  // A sheet of flows ends with the sum of the amounts above it, the shareholders' statement with
  // its closing balance.
  expect(amounts.at(-1)).toBe(ofFlows ? sum(amounts.slice(0, -1)) : thisMonthAmount)
})

test('wages of colleagues are shown without names to members who may not see them', () => {
  const query = { yearMonth: '2026-11' }
  const member = service.signIn('member')
  const wages = (who: Pick<TestService, 'ask'>, more = {}): Row[] =>
    who
      .ask(appApi.getPageStaticFlowByYM, { ...query, ...more })
      .filter((row: Row) => row.fromFlowTableName === '工资流水')
  const [named, hidden] = [wages(service), wages(member)]
  // Members may still see their own wages by name, so their own name is not among those that must
  // be hidden.
  const others = named.map(({ objPersonName }) => objPersonName).filter((name) => name !== member.w.member!.name)
  // Only names are withheld. The amounts stay, so totals are the same for everybody.
  expect(add(hidden, 'amount')).toBe(add(named, 'amount'))
  expect(hidden.filter(({ objPersonName }) => others.includes(objPersonName))).toEqual([])
  // A search must not find wages by a hidden name either, since a hit would tell whose they are.
  expect(wages(member, { keyWord: others[0] })).toEqual([])
})

test('remarks on wages of colleagues are hidden where payments are shown together', async () => {
  const { signIn, w, does } = await openService()
  const member = signIn('member')
  // For this member the flows already carry the word 员工 in place of a colleague's name.
  const hidden = flows(member.w).filter(({ bill }) => bill.person.name === '员工')
  const [{ date, bill }, ...others] = hidden as [Flow, ...Flow[]]
  // Two payments to the same colleague on the same day, which the list shows together.
  const paid = [hidden[0]!, others.find((flow) => flow.date === date && flow.bill.masterId === bill.masterId)!]
  // from two accounts, so that they are two flows
  const accounts = w.by('RentAccount', 'fkCompanyId', bill.companyId)
  does(() => paid.forEach(({ id }, at) => w.put('Payment', id, { memo: '扣除迟到', fkAccountId: accounts[at]!.id })))
  const rows: Row[] = member.ask(leaseBaseApi.getDetailStaticFlowDetailYMD, {
    startTime: date,
    endTime: date,
    fkCompanyName: '全部',
  })
  // Two payments to one person count as one colleague, and the remark is empty although both
  // payments have the same one.
  expect(rows.map(({ objPersonName, memo }) => [objPersonName, memo])).toContainEqual(['1名员工', ''])
})

test('wages shown as one flow are deleted together', async () => {
  const { ask, signIn, w } = await openService()
  const fkRoleId = signIn('member').w.member!.roleIds[0]
  ask(roleShiftApi.addRoleFunction, { fkRoleId, fkFunctionIdList: ['删除流水'] })
  // Signed in again after the role has changed, so that the new right is in force.
  const member = signIn('member')
  const wages = (): Row[] =>
    member
      .ask(appApi.getAllFlowStaticByMonth, { yearMonth: '2026-11' })
      .flatMap(({ dataList }: Row) => dataList)
      .filter(({ objPersonName }: Row) => /名员工$/.test(objPersonName))
  const [row, ...others] = wages() as [Row, ...Row[]]
  const before = w.all('Payment').length
  member.ask(workOvertimeApi.delOhterFlow, { note: '重复', reqId: row.flowId, type: row.fromFlowTableCode })
  // A row named 3名员工, for example, must take three payments with it, and the other rows must stay
  // as they are.
  expect([wages(), before - w.all('Payment').length]).toEqual([others, parseInt(row.objPersonName)])
})

test('every bill and every flow links to an existing page', () => {
  // The page is large enough to hold all rows, so that rare kinds of bills and flows are covered
  // too.
  const query = { pageSize: 10000 }
  const rows = [...ask(appApi.detailAllBill, query), ...ask(appApi.detailAllFlow, query)].flatMap(
    ({ billRespones, list }: Row) => billRespones ?? list,
  )
  const pages = new Set(rows.map(({ linkUrl }: Row) => readLink(linkUrl).path))
  // Guards against a list with few kinds of links, for which the check below would mean little.
  expect(pages.size).toBeGreaterThan(12)
  // The missing pages are collected instead of counted, so a failure names them.
  expect([...pages].filter((page) => !existsSync(`src${page}.vue`))).toEqual([])
})
