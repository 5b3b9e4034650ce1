/*
 * Guards the reports on past months against changes that shift money or counts from one owner to
 * another. `told` asks the service for its reports and files each amount under a figure and its
 * owner. `pastStays` takes such a snapshot at once and returns a check that takes another,
 * compares the two and keeps the newer. So it has to be called before the first change, and each
 * check covers only what happened since the previous one.
 */
import { expect } from 'vitest'
import { appApi } from '../src/api/appApi'
import { leaseBaseApi } from '../src/api/leaseBaseApi'
import { workOvertimeApi } from '../src/api/workOvertimeApi'
import type { CompanySignings } from '../src/records/analysis'
import { groupBy } from '../src/utils/groupBy'
import { sum } from '../src/utils/money'
import { flows } from '../service/model/flows'
import { monthsOfYear } from '../service/model/period'
import type { TestService } from './service'

/** amounts by the company, building or colleague that they belong to */
type Shares = Record<string, number>

/** The figures of reports for the past months of the year. */
function told({ w, ask }: TestService, year: string) {
  const companies = w.by('RentCompany', 'type', 1)
  const figures: Record<string, Shares> = {}
  // Zero amounts are left out, so a share that drops to zero vanishes from its figure, and a
  // figure without any shares is missing altogether.
  const tell = (figure: string, whose: string, amount: number) => {
    if (amount) (figures[figure] ??= {})[whose] = amount
  }

  for (const { id: fkCompanyId } of companies) {
    for (const { typeDesc, list } of ask(workOvertimeApi.operateGraph, { yearMonth: year, fkCompanyId }))
      for (const { yearMonth, totalAmount } of list) tell(`${typeDesc} ${yearMonth}`, fkCompanyId, totalAmount)
    for (const { yearMonth, usingRate } of ask(appApi.getRentHousingAgreementRate, { yearMonth: year, fkCompanyId }))
      tell(`occupancy ${yearMonth}`, fkCompanyId, usingRate)
    for (const { time, deposits, placed } of ask(leaseBaseApi.getListFlowGraphByAccount, {
      account: fkCompanyId,
      yearMonth: year,
    })) {
      const month = monthsOfYear(year)[parseInt(time) - 1]
      tell(`deposits owed ${month}`, fkCompanyId, deposits)
      tell(`deposits placed ${month}`, fkCompanyId, placed)
    }
  }
  const months = monthsOfYear(year).filter((month) => month < w.today.slice(0, 7))
  for (const yearMonth of months.slice(-2)) {
    for (const rows of groupBy(flows(w, { yearMonth }), ({ bill, direction }) => `${bill.companyId} ${direction}`))
      tell(`money ${yearMonth}`, `${rows[0]!.bill.companyId} ${rows[0]!.direction}`, sum(rows.map((row) => row.amount)))
    const signings: CompanySignings[] = ask(appApi.statisticsCountAndPersonByCompany, { yearMonth })
    for (const { fkCompanyName, list = [] } of signings)
      for (const { fkEnterpriseEmpId, count = 0, amount } of list) {
        tell(`signings ${yearMonth}`, `${fkCompanyName} ${fkEnterpriseEmpId}`, count)
        tell(`collected ${yearMonth}`, `${fkCompanyName} ${fkEnterpriseEmpId}`, Number(amount))
      }
  }
  // Relies on each figure's name ending in its month, such as `occupancy 2026-03`: the last seven
  // characters decide whether it is kept. This drops the current month and later ones, whose
  // figures may still change.
  return Object.fromEntries(Object.entries(figures).filter(([figure]) => months.includes(figure.slice(-7))))
}

/**
 * Checks that the figures of past months stay where they belong. Only changes of their total, as by booking a payment
 * or ending a lease earlier, may move them. The number of let rooms never changes.
 */
export function pastStays(service: TestService) {
  const year = service.w.today.slice(0, 4)
  let before = told(service, year)
  return () => {
    const now = told(service, year)
    const whole = (shares: Shares) => sum(Object.values(shares))
    for (const [figure, shares] of Object.entries(before)) {
      // With shares of 3000 and 1000, a change to 2000 and 2000 keeps the total of 4000 and fails,
      // while 3500 and 1000 passes as a real change.
      if (figure.startsWith('occupancy') || whole(shares) === whole(now[figure] ?? {}))
        expect(now[figure], figure).toEqual(shares)
    }
    before = now
  }
}
