// @vitest-environment node
import { expect, test } from 'vitest'
import { appApi } from '../src/api/appApi'
import type { Endpoint } from '../src/api/endpoints'
import { leaseApi } from '../src/api/leaseApi'
import { leaseBaseApi } from '../src/api/leaseBaseApi'
import { newfunctionApi } from '../src/api/newfunctionApi'
import { workOvertimeApi } from '../src/api/workOvertimeApi'
import { depositSubjects } from '../src/records/contract'
import { roomStates } from '../src/records/room'
import { groupBy } from '../src/utils/groupBy'
import { minus, round, sum } from '../src/utils/money'
import { acrossBuildings } from '../tests/buildings'
import { openService, type TestService } from '../tests/service'
import type { Doc } from './kernel/store'
import { amounts, billOf, bills, paymentFault, type Bill } from './model/bills'
import { deleteDraft } from './model/contracts'
import { decidePayments, registerPayment } from './model/payments'
import { depositOf } from './model/refunds'

/**
 * The query holds just what a page sends by itself. Tests spread further fields over it, such as a
 * company's id or a page size, so one entry here serves several tests.
 */
type Report = readonly [endpoint: Endpoint<any>, query: object]

/**
 * Reports take their period in two forms, a whole year as a number or a month as text. The month
 * is also the start of the range of due dates in the test of payments, so both have to fit the day
 * on which the sample's clock stands.
 */
const year = 2026
const month = '2026-12'

/** Reports of contracts' bills, which can also be filtered by building. */
const ofRooms: Report[] = [
  [appApi.depositReport, { groupType: 1 }],
  [appApi.depositReport, { groupType: 2 }],
  [appApi.depositReportGroupByYear, { groupType: 1 }],
  [appApi.depositReportGroupByBuilding, { groupType: 1 }],
  [appApi.getRentAmoutBySizeRate, { yearMonth: year }],
  [leaseBaseApi.getPageStaticAgreementBillByOwner, { billYear: year }],
  [leaseBaseApi.getPageStaticContractBillByOwner, { billYear: year, billType: 2 }],
  [leaseBaseApi.getPageStaticContractBill, { billYear: year, billType: 3 }],
  [leaseBaseApi.getPageStaticContractBillByAllBuild, { billYear: year }],
  [leaseBaseApi.getPageStaticContractBillByThisMonth, { billYear: year }],
]

/** Reports of decoration, which can also be filtered by project. */
const ofProjects: Report[] = [
  [appApi.accumulate, {}],
  [appApi.costAnalysis, {}],
  [appApi.fanChart, { groupType: 3 }],
  [appApi.notPayFanChart, { groupType: 3 }],
  [appApi.novationByObjRanking, {}],
  [leaseBaseApi.getPageStaticNovationByCFIPerson, { dataBelong: 1 }],
]

/** All reports, with the queries of their pages. A new one needs a line here, and has to keep the rules below. */
const reports: Report[] = [
  ...ofRooms,
  ...ofProjects,
  [appApi.costStatistics, {}],
  [appApi.detailAllFlow, { yearMonth: year }],
  [appApi.flowDetailGroupByObj, { yearMonth: month, type: 1 }],
  [appApi.flowOwnerGroutByObj, { yearMonth: month, type: 2 }],
  [appApi.getAllFlowStaticByMonth, { yearMonth: month }],
  [appApi.statisticsFlowin, { timeType: 3, inOutType: 1, itemLevel: 1 }],
  [appApi.statisticsCountAndAmountWithTime, { timeType: 3 }],
  [appApi.statisticsCountAndPerson, { yearMonth: year }],
  [appApi.statisticsCountAndPersonByCompany, { yearMonth: year }],
  [appApi.statisticsCountAndPersonNew, { timeType: 3 }],
  [appApi.statisticsCountAndAmountByYear, { year }],
  [appApi.statisticsCountAndAmountByMonth, { year }],
  [leaseApi.getAgreementFlowList, { yearMonth: year }],
  [leaseApi.getContractFlowList, { yearMonth: year }],
  [leaseBaseApi.financeReportForms, { yearMonth: year, tagType: 10, type: 1 }],
  [leaseBaseApi.financeReportFormsSurplus, { yearMonth: month, tagType: 20, type: 3 }],
  [leaseBaseApi.financeItemGroupByYear, { yearMonth: year, tagType: 20, type: 2 }],
  [leaseBaseApi.getListFlowGraphByAccount, { yearMonth: year }],
  [leaseBaseApi.getMonthStaticFeeItemByBuild, { yearMonthVal: year }],
  [leaseBaseApi.getMonthStaticFeeItemByBuildByAll, { yearMonthVal: year }],
  [leaseBaseApi.getPageListRentOtherFeeTotal, { year }],
  [leaseBaseApi.getPageStaticFeeItemByHolder, { dateRangeType: 4, staticParam: year }],
  [leaseBaseApi.getPageStaticFlowByYM, { staticType: 11, staticParam: year }],
  [leaseBaseApi.getPageStaticInOutByHolder, { staticParam: year }],
  [leaseBaseApi.getPageStaticInOutByHolderByAll, { yearMonthVal: year }],
  [leaseBaseApi.getPageStaticRentOtherFlow, { staticParam: month }],
  [leaseBaseApi.getPageStaticRentReconcile, { staticParam: month }],
  [leaseBaseApi.getRentLendStaticByObjPerson, {}],
  [leaseBaseApi.getWageAll, { yearMonthVal: year }],
  [leaseBaseApi.getWageGroupByTimeNotFinal, {}],
  [leaseBaseApi.getWageGroupByTimeyesFinal, {}],
  [newfunctionApi.getFlowByTypeTwoThree, { dateRangeType: 4, staticParam: year }],
  [newfunctionApi.getThisMonthFlow, { objectType: 1 }],
  [newfunctionApi.taxStatistics, { billYear: year }],
  [newfunctionApi.taxStatisticsBill, { billYear: year }],
  [workOvertimeApi.getNovationBillAll, { yearMonth: year, queryType: 10 }],
  [workOvertimeApi.operateGraph, { yearMonth: year }],
  [workOvertimeApi.operateGraphTwo, { yearMonth: year, selectType: 3 }],
  [workOvertimeApi.sticsInvoice, { billYear: year }],
  [workOvertimeApi.sticsInvoiceYearByNot, { billYear: year }],
]

/** Boards of open and pending work. */
const boards: Report[] = [
  [leaseBaseApi.getSticListAuditCollect, { billType: 3 }],
  [leaseBaseApi.getPageListRentCollectBystic, {}],
  [leaseBaseApi.getRentLendBillStatic, {}],
  [leaseBaseApi.getPageStaticContractBillTotalYeraAndM, { billType: 2 }],
  [leaseBaseApi.getPageStaticContractBillItemDetail, { billType: 2, queryType: 2 }],
  [leaseBaseApi.getPageStaticNovationByCFIPerson, { dataBelong: 2 }],
  [leaseBaseApi.getShowPannelStaticAgreementBill, { timeFlag: 3 }],
  [leaseBaseApi.getShowPannelStaticContractBill, { timeFlag: 3 }],
  [leaseBaseApi.getShowPannelStaticAgreementBillNew, { timeFlag: 1 }],
  [leaseBaseApi.getShowPannelStaticAgreementBilltotal, {}],
  [newfunctionApi.getShowPannelStaticAgreementBillNew, { timeFlag: 1 }],
  [newfunctionApi.getSelListRentContractBillPayOther, { timeFlag: 1, billType: 2 }],
  [newfunctionApi.getRentContractBillPayTotalAmont, { timeFlag: 1 }],
  [newfunctionApi.getStaticAgreementBill, { timeFlag: 1 }],
]

/** Figures that don't add up: shares, averages, years, and the largest flows of each. */
const apart = /percent|rate$|average|price$|^(year|detail)$/i

/**
 * Walks an answer recursively and pairs each number with the nearest key above it. Items of an
 * array take the array's name, as their indexes say nothing: { rows: [{ paid: 5 }, { paid: 7 }],
 * counts: [1, 2] } gives paid 5, paid 7, counts 1 and counts 2. Text, booleans and undefined give
 * nothing, which is why a figure answered as text stays out of the sums.
 */
function figures(answer: unknown, name = ''): [name: string, amount: number][] {
  if (typeof answer === 'number') return [[name, answer]]
  if (typeof answer !== 'object') return []
  // The type of null is 'object' too, so null gets this far and has to become an empty object, as
  // Object.entries would throw on it. A key that matches `apart` is dropped together with
  // everything below it.
  return Object.entries(answer ?? {})
    .filter(([key]) => !apart.test(key))
    .flatMap(([key, value]) => figures(value, Array.isArray(answer) ? name : key))
}

/** The totals of all figures in some answers, by name. */
const told = (answers: unknown) =>
  Object.fromEntries(
    groupBy(figures(answers), ([name]) => name).map((some) => [some[0]![0], sum(some.map(([, amount]) => amount))]),
  )

// Asks each report once for everything and once for each part, then compares the sums by name.
// Records that belong to no part, or to two of them, make the sums differ, so the data has to be
// spread over buildings and projects first.
test('the reports of all companies, buildings and projects add up to the overall report', async () => {
  const service = await openService()
  acrossBuildings(service)
  const { ask, w, does } = service
  const projects = w.all('RentProject')
  const projectAt = (at: number) => ({ fkProjectId: projects[at % projects.length]!.id })
  // Deals the bills out to the projects in turn: with three projects, bills 0 to 4 go to projects
  // 0, 1, 2, 0 and 1. Without this, a bill that has no project would count in the total but in
  // none of the parts.
  does(() => w.all('RentNovationBill').forEach(({ id }, at) => w.put('RentNovationBill', id, projectAt(at))))
  const hint = "If a figure can't be added up, such as an average, answer it as text or under a name in `apart`"
  const compare = (name: string, some: Report[], parts: readonly Doc[], only: (id: string) => object) => {
    for (const [endpoint, query] of some) {
      // The first answer is the overall one, and the rest are those of the parts, in the order of
      // `parts`. What `only` returns is spread last, so its filter wins over a field of the same
      // name in the query.
      const [all, ...each] = ['', ...parts.map(({ id }) => id)].map((id) => ask(endpoint, { ...query, ...only(id) }))
      // Keeps the comparison below from passing on nothing: a report whose figures are all zero or
      // absent would equal the sum of its parts whatever its filter did.
      expect(Object.values(told(all)).some(Boolean), endpoint.path).toBe(true)
      // The answers of the parts go in as one array, so `told` adds them up across parts: 300 for
      // one company and 200 for another under the same name have to equal 500 in the overall
      // answer. A name that appears on one side only fails as well, unless it was left out as
      // `apart`.
      expect(told(each), `${endpoint.path}: the ${name} don't add up to the total. ${hint}`).toEqual(told(all))
    }
  }
  // pages name a company in three ways
  compare('companies', [...reports, ...boards], w.by('RentCompany', 'type', 1), (id) => ({
    fkCompanyId: id,
    companyId: id,
    account: id,
  }))
  // Just the reports in `ofRooms` are split by building, and those in `ofProjects` by project. A
  // report that ignores the filter would answer the full total for each part and fail as soon as
  // there are two parts.
  compare('buildings', ofRooms, w.all('RentBuilding'), (fkBuildingId) => ({ fkBuildingId }))
  compare('projects', ofProjects, projects, (fkProjectId) => ({ fkProjectId }))
})

/** Bills on which money can be registered. */
const open = ({ w }: TestService, kind?: string) =>
  bills(w, {}, kind ? [kind] : undefined).filter((bill) => amounts(w, bill).open > 1 && !paymentFault(w, bill))

/** Pays a little of some open bills today. */
const pay = ({ w, does }: TestService, some: Bill[]) =>
  does(() => {
    for (const { doc, companyId } of some) {
      // The amount of 1 is below what is open on the bills that `open` selects, so they stay
      // partly open after the payment. Registering has to come first, since the decision below
      // needs a payment to decide on.
      registerPayment(w, doc.id, { planAmount: 1 })
      // Takes the first account of the bill's own company, so that the money lands in the same
      // company as the bill. A company without an account would make this throw.
      const fkAccountId = w.by('RentAccount', 'fkCompanyId', companyId)[0]!.id
      decidePayments(w, 'book', [doc.id], { agree: true, cashDate: w.today, fkAccountId })
    }
  })

/** The figures of reports under some names. */
const toldUnder = (names: RegExp, { ask }: TestService, some: Report[]) =>
  some.map(([endpoint, query]) => [
    endpoint.path,
    Object.entries(told(ask(endpoint, query))).filter(([name]) => names.test(name)),
  ])

/** The names under which boards show only paid amounts, not pending ones. */
const paid = /ok$|^(auditAmount|totalYS)$/i

// Registers payments without deciding on them and expects the same answers as before. Reports are
// compared whole, boards just by the names in `paid`, because boards may show pending amounts
// under other names.
test('money under way does not count as paid in any report', async () => {
  const service = await openService()
  const { ask, w, does } = service
  const answers = () => [
    ...reports.map(([endpoint, query]) => [endpoint.path, ask(endpoint, query)]),
    ...toldUnder(paid, service, boards),
  ]
  const before = answers()
  const [{ id: sheetId }] = ask(leaseBaseApi.getPageListRentCollect, { collectQueryStatus: 2, billType: 3 })
  does(() => {
    // Takes up to four bills of each kind and type, so that a report which treats one type
    // differently is covered too. Those at positions 1 and 3 go on the collection sheet and those
    // at 0 and 2 don't; for the latter, at % 2 is 0, and spreading 0 adds no field. Half a unit
    // fits on each bill, as `open` asks for more than 1.
    for (const some of groupBy(open(service), ({ kind, doc }) => `${kind} ${doc.type}`))
      some
        .slice(0, 4)
        .forEach(({ doc }, at) => registerPayment(w, doc.id, { planAmount: 0.5, ...(at % 2 && { sheetId }) }))
  })
  expect(answers()).toEqual(before)
})

test('income never counts as expenses in any report', async () => {
  const service = await openService()
  const out = () => toldUnder(/out/i, service, reports)
  const before = out()
  // Up to five bills of one incoming kind get a payment of 1 each. A report that took this money
  // for expenses would change a figure with "out" in its name, and the comparison below would show
  // its path and name.
  pay(service, open(service, 'RentAgreementBill').slice(0, 5))
  expect(out()).toEqual(before)
})

test('a payment counts as paid in the reports, and no longer as open', async () => {
  const service = await openService()
  // Hides the outer `told` within this test. It puts path and name into one key, so that equal
  // names in different reports stay apart when the pairs become an object.
  const told = (names: RegExp) =>
    toldUnder(names, service, reports).flatMap(([path, some]) =>
      (some as [string, number][]).map(([name, amount]) => [`${String(path)} ${name}`, amount] as const),
    )
  const [paid, unpaid] = [told(/ok$/i), Object.fromEntries(told(/un$/i))]
  // Dates are text in the form year, month, day, so comparing them as text gives their order in
  // time. The range runs from the first of the month to today, which leaves out bills that are
  // overdue from earlier months or due later.
  const today = open(service).filter(({ due }) => due >= `${month}-01` && due <= service.w.today)
  for (const some of groupBy(today, ({ kind, doc }) => `${kind} ${doc.type}`)) pay(service, some.slice(0, 2))
  const now = Object.fromEntries(told(/ok$/i))
  // No paid figure may shrink through a payment. That alone would also hold if nothing moved, so
  // the next check names reports in which a figure has to grow.
  expect(paid.filter(([name, amount]) => now[name]! < amount)).toEqual([])
  const grown = paid.filter(([name, amount]) => now[name]! > amount).map(([name]) => name)
  // The names are joined in the order of `reports`, and the pattern wants its three parts in that
  // order. Moving entries within that list can therefore break this check although the figures are
  // right.
  expect(grown.join()).toMatch(/AgreementBill.*Novation.*Lend/)
  expect(told(/un$/i).filter(([name, amount]) => amount > unpaid[name]!)).toEqual([])
})

/** A new record, and the figure that counts it. */
const counted: [kind: string, fields: object, report: Endpoint<any>, figure: string][] = [
  ['RentInvoiceApply', { type: 1, status: 3, invoiceDate: '2026-12-21' }, workOvertimeApi.sticsInvoice, 'amountOrd'],
  ['RentInvoiceApply', { type: 2, status: 3, invoiceDate: '2026-12-21' }, workOvertimeApi.sticsInvoice, 'amountMaj'],
  ['RentHousing', { agreementStatus: roomStates.vacant }, newfunctionApi.getRentHousingStatic, 'twoNumVal'],
  ['RentHousing', { agreementStatus: roomStates.reserved }, newfunctionApi.getRentHousingStatic, 'threeNumVal'],
  ['RentHousing', { agreementStatus: roomStates.let }, newfunctionApi.getRentHousingStatic, 'fourNumVal'],
]
/**
 * Names of figures that cover several types at once. They rightly move along with the figure of
 * one type, so the test below leaves them out.
 */
const ofAll = /all$|total|quarter|^one/i

test('invoices and rooms count in the figure of their own type', async () => {
  const { ask, does, w } = await openService()
  for (const [kind, fields, report, figure] of counted) {
    const figures = () => told(ask(report, { billYear: year }))
    const before = figures()
    // An existing record serves as a template, so that the new one has the fields that reports
    // read. The order of the spreads matters: the fixed amounts replace those of the template, and
    // `fields` comes last to set the type or state under test.
    does(() => w.add(kind, { ...w.all(kind)[0], id: undefined, totalAmount: 100, amount: 100, payDate: '', ...fields }))
    const moved = Object.entries(figures()).filter(([name, amount]) => amount !== before[name] && !ofAll.test(name))
    // The list has to hold exactly one name. A record that counts nowhere gives an empty list, and
    // one that counts under a second type gives two names; both fail.
    expect(moved.map(([name]) => name)).toEqual([figure])
  }
})

test('drafts are in no report, nor among signed contracts', async () => {
  const { ask, does, id, w } = await openService()
  const signed = [leaseApi.getShowPannelStatic102Agreement, leaseApi.getShowPannelStatic102Contract]
  const all = () => [
    ...[...reports, ...boards].map(([endpoint, query]) => [endpoint.path, ask(endpoint, query)]),
    ...signed.map((endpoint) => [endpoint.path, ask(endpoint, { timeFlag: 3 })]),
  ]
  const before = all()
  // Compares from the other side: instead of adding drafts, it removes the two that the sample
  // has. Had a report or a list of signed contracts included one of them, its answer would change.
  does(() => {
    deleteDraft(w, 'lease', id('lease.draft'))
    deleteDraft(w, 'owner', id('contract.draft'))
  })
  expect(all()).toEqual(before)
})

test('the assets and debts of companies are the same in the evening and the next morning', async () => {
  const service = await openService()
  const { ask, w } = service
  // Makes sure that money has moved on loans today. A position that counts today's payments
  // differently from those of past days would then change when the clock moves on.
  pay(service, open(service, 'RentLendBill'))
  const position = () => ask(leaseBaseApi.getPageStaticFlowByCompany)
  const evening = position()
  w.clock.set('2026-12-23')
  expect(position()).toEqual(evening)
})

test('totals above a list include all of its rows, however few are loaded', async () => {
  const { answer } = await openService()
  for (const [endpoint, query] of [...reports, ...boards]) {
    const above = (pageSize: number) => {
      const { data, recordCount, recordAmount } = answer(endpoint, { ...query, pageSize })
      return [endpoint.path, data.amount, recordAmount, recordCount]
    }
    // A total that is added up from the loaded rows would differ between a page of 1 and a page of
    // 1000. Reports without such totals give undefined for both sizes and pass.
    expect(above(1)).toEqual(above(1000))
  }
})

/** A way for money to move, its effect on profit and, where that differs, on the companies' worth. */
type Way = [name: string, way: () => unknown, earned: number, worth?: number]

// Runs the ways one after another on the same records and measures each against a snapshot taken
// just before it. Later ways build on earlier ones, such as instalments on a loan that was taken
// up before, so their order is part of the test.
test('profit and net worth depend on the kind of money, whichever form it was entered in', async () => {
  const service = await openService()
  const { ask, w, does, id } = service
  const [fkCompanyId, fkAccountId] = [id('company.main'), id('account.main')]
  const moved = { agree: true, status: 3, memo: '', cashDate: w.today, fkAccountId }

  // Registers a payment, puts it straight into the stage 'book' without the steps before it, and
  // then decides on it there. The id inside is that of the payment and hides the function for
  // sample ids.
  const book = (billId: string, planAmount = 1000, fields: object = {}) =>
    does(() => {
      const { id } = registerPayment(w, billId, { planAmount, ...fields })
      w.put('Payment', id, { stage: 'book' })
      decidePayments(w, 'book', [id], moved)
    })
  /** a payment on a bill that was raised by its amount */
  const contract = (kind: string, type: number, commission = 0) => {
    const { doc } = bills(w, {}, [kind]).find(
      (bill) => bill.doc.type === type && !w.find(bill.masterId)!.doc.abortDate,
    )!
    // Raises the bill by the 100 that is paid next, so there is room for the payment even if the
    // bill was settled already. With a commission of 6, the ways below expect 94 of rent, and a
    // loss of 6 on a deposit.
    does(() => w.put(kind, doc.id, { totalAmountReal: sum([w.need(kind, doc.id).totalAmountReal, 100]) }))
    book(doc.id, 100, { commission })
  }

  const subject = (name: string, type: 1 | 2) =>
    w.all('RentFeeItem').find((one) => one.name === name && one.type === type)!.id
  /** a subject that the team has added */
  const own = (name: string, above: string, type: 1 | 2) =>
    does(() => w.add('RentFeeItem', { name, type, level: 3, parentId: subject(above, type) })).name as string
  // Picks somebody without any loan, so that money entered as other income or as a request can't
  // be matched with a loan from the sample. The loans made in this test all belong to this person.
  const person = w.all('RentPeople').find((one) => !w.by('RentLend', 'objPersonId', one.id).length)
  const somebody = { objPersonType: 10, objPersonId: person!.id, objPersonName: person!.name }
  /** a payment entered as other income (1) or as a payment request (2) */
  const other = (type: 1 | 2, name: string) => {
    const bill = { ...somebody, type, fkCompanyId, fkFeeItemId: subject(name, type), billDate: w.today, status: 3 }
    book(does(() => w.add('RentOtherBill', { ...bill, applyAmount: 1000, otherAmount: 0 })).id)
  }

  /** a loan with 1,000 a month and 120 for interest */
  const lend = (type: 1 | 2) => {
    // 12,000 over 12 months is 1,000 a month, and 12 percent a year is 1 percent a month, or 120
    // on the whole amount. An instalment is thus 1,120, of which only the 120 touches profit.
    const terms = {
      begDate: '2026-10-01',
      applyAmount: 12000,
      monthVal: 12,
      rateYear: 12,
      repayMethod: 5,
      billDayVal: 1,
    }
    const { id: reqId } = ask(leaseBaseApi.addRentLend, { type, fkCompanyId, ...somebody, ...terms, payConfigType: 1 })
    ask(leaseBaseApi.lockRentLend, { reqId })
    // Reads the bills after the loan is locked. The first one stands for the 12,000 that is handed
    // over, and the next one for the first instalment.
    const [first, next] = w.by('RentLendBill', 'lendId', reqId).map((bill) => bill.id)
    return { first: first!, next: next!, end: () => ask(workOvertimeApi.lendZZ, { reqId }) }
  }
  // Both loans exist before the first snapshot and before `owed` is read, so that creating them is
  // not measured as part of a way.
  const [borrowed, lent] = [lend(1), lend(2)]

  const transfer = (commit: number) => {
    const to = w.by('RentAccount', 'fkCompanyId', fkCompanyId).find((account) => account.id !== fkAccountId)!
    const accounts = { fkCompanyId, fromFkAccountId: fkAccountId, toFkAccountId: to.id }
    ask(leaseApi.addTransfer, { ...accounts, transferAmount: 1000, commit, financeTime: w.today, status: 2 })
  }

  // Running leases with a deposit above 2,000 whose bills of type 1 have nothing open. A deposit
  // that is still partly owed would upset the amounts that `settle` expects to keep and return.
  const leases = w
    .by('RentAgreement', 'status', 2)
    .filter(
      ({ id, abortDate, endDate }) =>
        !abortDate &&
        endDate > w.today &&
        depositOf(w, 'lease', id) > 2000 &&
        w
          .by('RentAgreementBill', 'contractId', id)
          .every((bill) => bill.type !== 1 || !amounts(w, billOf(w, bill.id)).open),
    )
  /** Ends a lease and keeps a part of its deposit. */
  const settle = (name: string, keeps?: number) => {
    // Takes the lease off the list, so each call ends another one. `kept` below depends on this:
    // it reads the deposit of leases[1], which is the one that the second call gets.
    const lease = leases.shift()!
    const deposit = depositOf(w, 'lease', lease.id)
    ask(leaseApi.updateRentAgreementStatus, { reqId: lease.id, abortDate: w.today })
    ask(newfunctionApi.createRentAgreementBillAbort, {
      id: lease.id,
      abortDate: w.today,
      inFeeItemList: [{ id: subject(name, 1), name, amount: keeps ?? deposit }],
      outFeeItemList: [{ id: depositSubjects.paid, name: '押金', amount: deposit }],
    })
    // The settlement has just been added, so it is the last bill in the records. Adding another
    // bill in between would make the steps below act on the wrong one.
    const ids = [w.all('RentAgreementBill').at(-1)!.id]
    ask(leaseBaseApi.auditRentAgreementBill, { ...moved, ids })
    // With a deposit of 3,000 of which 200 is kept, 2,800 has to be paid out. If the whole deposit
    // is kept, income and return cancel out, no money moves, and the audit alone completes the
    // settlement.
    if (keeps) ask(leaseBaseApi.cashRentAgreementBill, { ...moved, ids })
  }

  /** Cancels a reservation whose client didn't come, and returns all but this amount. */
  const forfeit = (kept: number) => {
    const reservation = w.need('PredetermineHome', id('reservation.late'))
    // The request takes the amount to give back, not the one to keep: of 2,000 collected with 500
    // kept, it is 1,500.
    const amount = minus(reservation.collectionMoney as string, kept)
    ask(newfunctionApi.defaultPredetermineHome, { id: reservation.id, cashDate: w.today, amount })
    const ids = [w.all('RentOtherBill').at(-1)!.id]
    ask(leaseBaseApi.auditRentOtherBill, { ...moved, ids })
    ask(leaseBaseApi.receiveRentOtherFlow, { ...moved, ids })
  }

  const kept = depositOf(w, 'lease', leases[1]!.id)
  const ways: Way[] = [
    ['rent', () => contract('RentAgreementBill', 2), 100],
    ['rent of which the channel keeps some', () => contract('RentAgreementBill', 2, 6), 94],
    ['rent for an owner', () => contract('RentContractBill', 2), -100],
    ['a tenant’s deposit', () => contract('RentAgreementBill', 1), 0],
    ['a deposit of which the channel keeps some', () => contract('RentAgreementBill', 1, 6), -6],
    ['a deposit that somebody leaves for a key', () => other(1, own('门禁卡押金', '押金收入', 1)), 0],
    ['and gets back', () => other(2, own('退门禁卡押金', '押金支出', 2)), 0],
    ['a deposit for decoration', () => other(1, own('装修保证金', '停车费', 1)), 0],
    ['what is kept of a deposit', () => settle('提前退租违约金', 200), 200],
    ['a deposit that is kept whole', () => settle('押金收入'), kept],
    ['what is kept of earnest money', () => forfeit(500), 500],
    ['a loan taken up', () => book(borrowed.first, 12000), 0],
    ['an instalment of it', () => book(borrowed.next, 1120), -120],
    ['a part of it that goes back through a request', () => other(2, '归还借款'), 0],
    ['what is let off of it', () => borrowed.end(), 10000],
    ['a loan given', () => book(lent.first, 12000), 0],
    ['an instalment of that', () => book(lent.next, 1120, { payAmountPlan: 1000, payAmountInterest: 120 }), 120],
    ['a part of that which comes back as other income', () => other(1, '收回借款'), 0],
    ['what is lost of it', () => lent.end(), -10000],
    ['a founder’s loan', () => other(1, '借入本金'), 0],
    ['an instalment of it, when it has got a plan', () => book(lend(1).next, 1120), -120],
    ['another one', () => other(1, '借入本金'), 0],
    ['a loan paid back', () => other(2, '归还借款'), 0],
    ['money lent', () => other(2, '借出本金'), 0],
    ['money got back', () => other(1, '收回借款'), 0],
    ['interest', () => other(2, '利息支出'), -1000],
    ['what is paid to shareholders', () => other(2, '股东分红'), 0, -1000],
    ['what is received as one', () => other(1, '投资分红'), 1000],
    ['taxes', () => other(2, '税费'), -1000],
    ['what a colleague claims back', () => other(2, '员工报销'), -1000],
    ['a transfer', () => transfer(0), 0],
    ['a transfer of which the bank keeps some', () => transfer(5), -5],
  ]

  const query = { yearMonth: year, staticParam: year, dateRangeType: 4 }
  // Six reports that arrive at the same profit by different routes, some as one total and some as
  // a sum over rows. One shared query serves them, as it carries the period under each of the
  // names they read.
  const profits = () => ({
    股东利润统计: ask(leaseBaseApi.getPageStaticFeeItemByHolder, query).surplusTotal,
    营业收支统计: ask(leaseBaseApi.getPageStaticInOutByHolder, query).amountSurplus,
    团队财报: sum(ask(leaseBaseApi.getPageStaticInOutByHolderByAll, query).data.map((one: Doc) => one.amountSurplus)),
    财务报表: ask(leaseBaseApi.financeReportFormsSurplus, { ...query, tagType: 20, type: 3 }).totalMoney,
    楼盘盈亏: sum(ask(leaseBaseApi.getMonthStaticFeeItemByBuild, query).map((one: Doc) => one.surplus)),
    账户余额表: sum(
      ask(leaseBaseApi.getPageStaticFlowByCompany, query).retList.map((one: Doc) => one.surplusAmountVal),
    ),
  })
  const position = () => ask(leaseBaseApi.getPageStaticFlowByCompany, query)
  const worth = () => position().surplusAmountVal as number
  const loans = () => [position().outAmountVal, position().creditorAmountVal]
  const owed = loans()
  // A way without a fourth value changes worth by as much as profit. The default applies to
  // undefined alone, so an explicit 0 would count; payouts to shareholders use it to lower worth
  // by 1,000 while profit stays.
  for (const [name, way, earned, more = earned] of ways) {
    const before = { profits: Object.entries(profits()), worth: worth() }
    way()
    const told = before.profits.map(([report, amount]) => [report, sum([amount, earned])])
    expect(profits(), name).toEqual(Object.fromEntries(told))
    expect(worth(), `worth after ${name}`).toBe(sum([before.worth, more]))
  }
  // Loans end where they began. Of the 12,000 borrowed, 1,000 goes back by instalment and 1,000
  // through a request, which leaves the 10,000 that is let off; the loan given mirrors this. Each
  // loan of 1,000 entered as other income or as a request is paid back by a later way, one of them
  // by the 1,120 instalment.
  expect(loans(), 'loans that were paid back or let off').toEqual(owed)

  // with a tax rate, the paid taxes don't count
  const { dataList } = ask(newfunctionApi.taxStatistics, { billYear: year })
  // Adds up just the rows whose label contains the character for a quarter, so that rows for other
  // periods don't count the same tax again.
  const taxes = sum(dataList.filter(({ month }: Doc) => month.includes('季')).map(({ total }: Doc) => total))
  const { inTotal, surplusTotal, showList } = ask(leaseBaseApi.getPageStaticFeeItemByHolder, { ...query, taxRate: '5' })
  // The surplus already has the paid taxes taken off, so they are added back before tax is
  // computed at the rate. With a surplus of 5,000, paid taxes of 1,000 and an income of 40,000,
  // the last item is 5,000 + 1,000 - 2,000 = 4,000.
  expect(showList.at(-1).showItemVal).toBe(minus(sum([surplusTotal, taxes]), round(inTotal * 0.05)))
})
