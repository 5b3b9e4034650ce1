// @vitest-environment node
import { expect, test } from 'vitest'
import { appApi } from '../src/api/appApi'
import type { Endpoint } from '../src/api/endpoints'
import { leaseApi } from '../src/api/leaseApi'
import { leaseBaseApi } from '../src/api/leaseBaseApi'
import { newfunctionApi } from '../src/api/newfunctionApi'
import { workOvertimeApi } from '../src/api/workOvertimeApi'
import { groupBy } from '../src/utils/groupBy'
import { sum } from '../src/utils/money'
import { acrossBuildings } from '../tests/buildings'
import { openService, type TestService } from '../tests/service'
import type { Doc } from './kernel/store'
import { amounts, barred, bills, type Bill } from './model/bills'
import { move, raise } from './model/payments'

type Report = readonly [endpoint: Endpoint<any>, query: object]

const year = 2026
const month = '2026-12'

/** Reports of contracts' bills, which can also be asked about one building. */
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

/** Reports of decoration, which can also be asked about one project. */
const ofProjects: Report[] = [
  [appApi.accumulate, {}],
  [appApi.costAnalysis, {}],
  [appApi.fanChart, { groupType: 3 }],
  [appApi.notPayFanChart, { groupType: 3 }],
  [appApi.novationByObjRanking, {}],
  [leaseBaseApi.getPageStaticNovationByCFIPerson, { dataBelong: 1 }],
]

/** All reports, as their pages ask for them. Whatever a new one tells, it keeps the rules below. */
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

/** What is still to be done, and what of it is under way. */
const boards: Report[] = [
  [leaseBaseApi.getSticListAuditCollect, { billType: 3 }],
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

/** Shares and averages don't add up, nor do years, nor the largest flows of each. */
const apart = /percent|rate$|average|price$|^(year|detail)$/i

function figures(answer: unknown, name = ''): [name: string, amount: number][] {
  if (typeof answer === 'number') return [[name, answer]]
  if (typeof answer !== 'object') return []
  return Object.entries(answer ?? {})
    .filter(([key]) => !apart.test(key))
    .flatMap(([key, value]) => figures(value, Array.isArray(answer) ? name : key))
}

/** What the figures of answers come to, by their names. */
const told = (answers: unknown) =>
  Object.fromEntries(
    groupBy(figures(answers), ([name]) => name).map((some) => [some[0]![0], sum(some.map(([, amount]) => amount))]),
  )

test('what reports say of each company, building and project comes to what they say of all', async () => {
  const service = await openService()
  acrossBuildings(service)
  const { ask, w, does } = service
  const projects = w.all('RentProject')
  const projectAt = (at: number) => ({ fkProjectId: projects[at % projects.length]!.id })
  does(() => w.all('RentNovationBill').forEach(({ id }, at) => w.put('RentNovationBill', id, projectAt(at))))
  const compare = (some: Report[], parts: readonly Doc[], only: (id: string) => object) => {
    for (const [endpoint, query] of some) {
      const [all, ...each] = ['', ...parts.map(({ id }) => id)].map((id) => ask(endpoint, { ...query, ...only(id) }))
      expect(Object.values(told(all)).some(Boolean), endpoint.path).toBe(true)
      expect(told(each), endpoint.path).toEqual(told(all))
    }
  }
  // pages name a company in three ways
  compare([...reports, ...boards], w.by('RentCompany', 'type', 1), (id) => ({
    fkCompanyId: id,
    companyId: id,
    account: id,
  }))
  compare(ofRooms, w.all('RentBuilding'), (fkBuildingId) => ({ fkBuildingId }))
  compare(ofProjects, projects, (fkProjectId) => ({ fkProjectId }))
})

/** Bills on which money can be registered. */
const open = ({ w }: TestService, kind?: string) =>
  bills(w, {}, kind ? [kind] : undefined).filter((bill) => amounts(w, bill).open > 1 && !barred(w, bill))

/** A little of what is open is paid today. */
const pay = ({ w, does }: TestService, some: Bill[]) =>
  does(() => {
    for (const { doc, companyId } of some) {
      raise(w, doc.id, { planAmount: 1 })
      const fkAccountId = w.by('RentAccount', 'fkCompanyId', companyId)[0]!.id
      move(w, 'book', [doc.id], { agree: true, cashDate: w.today, fkAccountId })
    }
  })

/** What reports tell under some names. */
const toldUnder = (names: RegExp, { ask }: TestService, some: Report[]) =>
  some.map(([endpoint, query]) => [
    endpoint.path,
    Object.entries(told(ask(endpoint, query))).filter(([name]) => names.test(name)),
  ])

/** Boards tell of what is under way too, but not under these names. */
const paid = /ok$|^(auditAmount|totalYS)$/i

test('money that is only under way counts as paid nowhere', async () => {
  const service = await openService()
  const { ask, w, does } = service
  const answers = () => [
    ...reports.map(([endpoint, query]) => [endpoint.path, ask(endpoint, query)]),
    ...toldUnder(paid, service, boards),
  ]
  const before = answers()
  const [{ id: sheetId }] = ask(leaseBaseApi.getPageListRentCollect, { collectQueryStatus: 2, billType: 3 })
  does(() => {
    for (const some of groupBy(open(service), ({ kind, doc }) => `${kind} ${doc.type}`))
      some.slice(0, 4).forEach(({ doc }, at) => raise(w, doc.id, { planAmount: 0.5, ...(at % 2 && { sheetId }) }))
  })
  expect(answers()).toEqual(before)
})

test('what comes in is nowhere told as what goes out', async () => {
  const service = await openService()
  const out = () => toldUnder(/out/i, service, reports)
  const before = out()
  pay(service, open(service, 'RentAgreementBill').slice(0, 5))
  expect(out()).toEqual(before)
})

test('what companies hold and owe in the evening is what they hold and owe the next morning', async () => {
  const service = await openService()
  const { ask, w } = service
  pay(service, open(service, 'RentLendBill'))
  const position = () => ask(leaseBaseApi.getPageStaticFlowByCompany)
  const evening = position()
  w.clock.set('2026-12-23')
  expect(position()).toEqual(evening)
})

test('what stands above a list is about all of it, however little is shown', async () => {
  const { answer } = await openService()
  for (const [endpoint, query] of [...reports, ...boards]) {
    const above = (pageSize: number) => {
      const { data, recordCount, recordAmount } = answer(endpoint, { ...query, pageSize })
      return [endpoint.path, data.amount, recordAmount, recordCount]
    }
    expect(above(1)).toEqual(above(1000))
  }
})
