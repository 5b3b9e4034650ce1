// @vitest-environment node
import { expect, test } from 'vitest'
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { mobileApi } from '../../../src/api/mobileApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { workOvertimeApi } from '../../../src/api/workOvertimeApi'
import { sum } from '../../../src/utils/money'
import { openService } from '../../../tests/service'

type Row = Record<string, any>
/**
 * Shared by the tests that only read. The test of a sale changes records and therefore opens a
 * service of its own.
 */
const { ask, answer, id, w } = await openService()
const year = 2026
const total = (rows: Row[], field: string) => sum(rows.map((row) => row[field]))
const building = w.all('RentBuilding').find(({ name }) => name === '梧桐里')!.id

/**
 * Pairs each report with the list behind it. `state` names the query field that selects paid or
 * open bills, and `fields` gives the column of the list to add up for the total, the paid and the
 * open figure, in this order. Owners' bills use one column for all three, so there the state alone
 * tells the figures apart.
 */
const reports = [
  {
    name: 'tenants',
    report: leaseBaseApi.getPageStaticAgreementBillByOwner,
    list: leaseBaseApi.getPageStaticAgreementBillItemDetail,
    query: {},
    state: 'status',
    fields: ['totalAmountAble', 'auditAmount', 'totalAmountReal'],
  },
  ...[2, 3].map((billType) => ({
    name: `owners, ${billType}`,
    report: leaseBaseApi.getPageStaticContractBillByOwner,
    list: leaseBaseApi.getPageStaticContractBillItemDetail,
    query: { billType },
    state: 'auditStatus',
    fields: ['amount', 'amount', 'amount'],
  })),
]
const filters = [{}, { fkCompanyId: id('company.second') }, { fkBuildingId: building }]

test.each(reports)('bills of a year ($name): each figure equals its list', ({ report, list, ...kind }) => {
  for (const filter of filters) {
    const query = { ...kind.query, ...filter, billYear: year }
    const whole = ask(report, query)
    const months: Row[] = whole.dataList.flatMap(({ dataList }: Row) => dataList)
    // A report without months would pass all the sums below, as zero equals zero.
    expect(months.length).toBeGreaterThan(1)
    for (const [index, figure] of ['amountTotal', 'amountOk', 'amountUn'].entries()) {
      expect(total(months, figure)).toBe(whole[figure])
      // `dataList` is nested: the outer rows group the months, and both levels must give the same
      // whole.
      expect(total(whole.dataList, figure)).toBe(whole[figure])
      for (const { yearMonthVal, ...month } of months) {
        // The position of the figure picks the state: none for the total, 1 for what is paid, 0
        // for what is open.
        const state = [undefined, 1, 0][index]
        const rows = ask(list, { ...query, billYearMonth: yearMonthVal, yearMonthVal, [kind.state]: state })
        // The month is compared along with the sum so that a failure names it.
        expect([yearMonthVal, total(rows, kind.fields[index]!)]).toEqual([yearMonthVal, month[figure]])
      }
    }
  }
})

test('in the list of what tenants have paid, a part of a bill counts as received', () => {
  const rows: Row[] = ask(leaseBaseApi.getPageStaticAgreementBillItemDetail, { billYear: year, status: 1 })
  // `totalAmountReal` is the open part, so such a row is a bill paid only in part. Without one in
  // the list, the next check would prove nothing about partial payments.
  expect(rows.some(({ totalAmountReal }) => totalAmountReal > 0)).toBe(true)
  expect(rows.filter(({ finalAuditFlag }) => finalAuditFlag !== 1)).toEqual([])
})

test('after a sale each company keeps what it was paid, and the buyer gets the open bills', async () => {
  const { ask, id, w } = await openService()
  const [main, second] = ['company.main', 'company.second'].map(id)
  const months = (fkCompanyId?: string) =>
    ask(leaseBaseApi.getPageStaticAgreementBillByOwner, { billYear: year, fkCompanyId })
  // The first two reports are those of the seller and the buyer, the third one covers both
  // together.
  const before = [main, second, ''].map(months)
  const lease = w.need('RentAgreement', id('lease.main'))
  // All rooms of the lease change hands in one request.
  const ids = lease.housingFormList.map(({ fkHousingId }: Row) => fkHousingId)
  ask(mobileApi.saveBatchAdjustHouse, { ids, fromFkCompanyId: main, toFkCompanyId: second, adjustPic: 'a.png' })
  const after = [main, second, ''].map(months)
  expect(after.map(({ amountOk }) => amountOk)).toEqual(before.map(({ amountOk }) => amountOk))
  // Shows that the sale did move open bills. If nothing had moved, the other comparisons would
  // hold as well.
  expect(after[0].amountUn).toBeLessThan(before[0].amountUn)
  expect(sum([after[0].amountTotal, after[1].amountTotal])).toBe(after[2].amountTotal)
  // Compares the whole report with its months, not just the totals: a sale within the team may
  // shift nothing between months.
  expect(after[2]).toEqual(before[2])
})

test('property fees: overview, buildings, months and their bills agree', () => {
  for (const fkCompanyId of ['', id('company.second')]) {
    const query = { fkCompanyId, billType: 3, billYear: year }
    const overview = ask(leaseBaseApi.getPageStaticContractBillTotalYeraAndM, query)

    const buildings = ask(leaseBaseApi.getPageStaticContractBillByAllBuild, query)
    expect(buildings.total).toBe(overview.yearTotal)
    // Goes one level down: the amount of each building must equal the sum of the bills listed for
    // it.
    for (const { fkBuildingId, staticAmountVal } of buildings.list) {
      const rows = ask(leaseBaseApi.getPageStaticContractBillByAllBuildDetail, { ...query, fkBuildingId })
      expect(total(rows, 'staticAmountVal')).toBe(staticAmountVal)
    }

    const overdue = ask(leaseBaseApi.getPageStaticContractBillByThisMonth, query)
    // Rules out that the two totals agree merely because nothing is overdue.
    expect(overdue.totalUn).toBeGreaterThan(0)
    expect(overdue.totalUn).toBe(overview.monthTotal)
    // The month shown in a row is sent back as the filter for its bills.
    for (const { staticDateStr: billYearMonth, staticAmountVal } of overdue.list) {
      const rows = ask(leaseBaseApi.getPageStaticContractBillByThisMonthDetail, { ...query, billYearMonth })
      expect(total(rows, 'staticAmountVal')).toBe(staticAmountVal)
    }
  }
})

test('the rents of next month equal the total in the overview', () => {
  const query = { billType: 2, queryType: 2, pageNo: 1, pageSize: 30 }
  const { monthTotal } = ask(leaseBaseApi.getPageStaticContractBillTotalYeraAndM, query)
  // Uses `answer` because `recordCount` stands beside the data in the reply.
  const { data, recordCount } = answer(leaseBaseApi.getPageStaticContractBillItemDetail, query)
  // Ensures that the page of 30 holds all the bills. With more of them, the sum below would cover
  // only the first page.
  expect(recordCount).toBe(data.length)
  expect(total(data, 'amount')).toBe(monthTotal)
})

test('sheets of property fees by month add up to the total above their list', () => {
  // `total` is renamed because the helper of that name is needed below.
  const { total: all, totalun } = ask(leaseBaseApi.getPageListRentCollectBystic)
  const months = ask(leaseBaseApi.getSticListAuditCollect, { billType: 3, billYear: year })
  expect(all).toBeGreaterThan(0)
  expect([total(months, 'total'), total(months, 'totalun')]).toEqual([all, totalun])
})

test('the totals of payment requests, pending invoices and wages equal the lists behind them', () => {
  // List 2 holds the paid parts, which the totals call `ordinary`, and list 1 the open parts,
  // called `monopolize`. A request paid in part adds to both.
  for (const { companyId, ordinary, monopolize } of ask(leaseBaseApi.getPageListRentOtherFeeTotal, { year }))
    for (const [type, amount] of [
      [2, ordinary],
      [1, monopolize],
    ])
      expect(total(ask(leaseBaseApi.getPageListRentOtherFeeTotalByList, { companyId, year, type }), 'applyAmount')).toBe(amount) // prettier-ignore

  for (const { time: fkCompanyName, amountAll } of ask(workOvertimeApi.sticsInvoiceYearByNot, { billYear: year })) {
    // The rows carry the company's name in `time`, and the list is filtered by that name.
    const invoices = ask(leaseBaseApi.getPageStaticInvoiceApplyByNoItemDetail, { fkCompanyName, billYear: year })
    expect(total(invoices, 'totalAmount')).toBe(amountAll)
  }

  const { yearTotal, monthTotal } = ask(leaseBaseApi.getWageByYearNotFinal)
  expect(total(ask(leaseBaseApi.getWageGroupByTimeyesFinal), 'money')).toBe(yearTotal)
  expect(total(ask(leaseBaseApi.getWageGroupByTimeNotFinal), 'money')).toBe(monthTotal)
})

test('taxes are payment requests, counted under their subject as paid or open', () => {
  const columns = { 增值税及附加: 'taxOne', 企业所得税: 'taxTwo', 税费: 'taxThree' }
  for (const fkCompanyId of ['', id('company.second')]) {
    // One report has the paid parts and the other the unpaid ones. Only their rows together reach
    // the full amount of a request: 300 paid and 200 open make 500.
    const months = [newfunctionApi.taxStatistics, newfunctionApi.taxStatisticsBill].flatMap((report) => {
      const { dataList }: { dataList: Row[] } = ask(report, { fkCompanyId, billYear: year })
      expect(dataList.length).toBeGreaterThan(0)
      // Drops the lines of the quarters, which repeat the sums of their months and would double
      // every amount.
      return dataList.filter(({ month }) => month.endsWith('月'))
    })
    // Counts from the stored records, without the code that divides bills into parts, so the
    // expected sums are independent of the reports.
    const bills = w
      .all('RentOtherBill')
      .filter((bill) => bill.billDate?.startsWith(String(year)) && (!fkCompanyId || bill.fkCompanyId === fkCompanyId))
    for (const [subject, column] of Object.entries(columns)) {
      const taxes = bills.filter(({ fkFeeItemName }) => fkFeeItemName === subject)
      // The subject is passed as the message, to tell which of the three columns is wrong.
      expect(total(months, column), subject).toBe(total(taxes, 'applyAmount'))
    }
  }
})
