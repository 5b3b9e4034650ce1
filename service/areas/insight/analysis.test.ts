/*
 * Compares the figures of the analysis pages with the lists behind them, with each other and with
 * the flows in the books, so that few expected numbers are written out. ask gives the data of a
 * reply, and answer the reply itself, with its recordCount or msg. Most tests share one opened
 * service, so what they add stays there for those that follow, and they measure a difference where
 * they add something. The last two open their own, because they move the clock or replace a
 * tenant's lease.
 */
import { describe, expect, test } from 'vitest'
import { appApi } from '@/api/appApi'
import { leaseApi } from '@/api/leaseApi'
import { leaseBaseApi } from '@/api/leaseBaseApi'
import { newfunctionApi } from '@/api/newfunctionApi'
import type { AnalysisFigure, CompanySignings, SigningRank, ViewingRank } from '@/records/analysis'
import { tenantFields } from '@/records/contract'
import type { FollowCount } from '@/records/follow'
import { sum } from '@/utils/money'
import { someday } from '../../../tests/sample'
import { openService } from '../../../tests/service'
import { flows } from '../../model/flows'

const { ask, answer, id, w } = await openService()

/**
 * The last period brings its own first and last day; the others are given by their code alone.
 */
const periods = [
  { timeType: 1 },
  { timeType: 2 },
  { timeType: 3 },
  { timeType: 4, startTime: '2026-03-10', endTime: '2026-08-20' },
]
/**
 * Adds up one field over the rows, count unless another is named.
 */
const total = (rows: readonly any[], field = 'count') => sum(rows.map((row) => row[field]))
/** all rows of a list in groups */
const rowsOf = (groups: any[]) => groups.flatMap(({ followlist, list }) => followlist ?? list)

test('a new tenant counts for whoever entered them, and not for whom they are handed to', () => {
  const won = (fkPersonId: string) => ask(appApi.statisticsFollowCountAndTenantCount, { fkPersonId })[0].count
  // Both numbers are taken before the tenant is added, since the sample already has clients.
  const [own, colleague] = [w.member!.id, id('staff.leasing')]
  const before = [won(own), won(colleague)]
  const tenant = ask(leaseApi.addRenter, { name: '甲', tel: '13600000000' })
  // The hand-over gets a clock time of its own. The last line of the test sets the clock back to
  // someday, as later tests share this world.
  w.clock.set('2026-12-23')
  ask(leaseApi.updateRenter, { ...tenant, fkEnterpriseEmpId: colleague, fkEnterpriseEmpName: '陈嘉禾' })
  // Only the first keeper gains one. If the present keeper were counted, the colleague would gain
  // it instead.
  expect([won(own), won(colleague)]).toEqual([before[0]! + 1, before[1]])
  w.clock.set(someday)
})

describe.each(periods)('in the period $timeType', (period) => {
  test.each(['', '周敏'])('figures of clients and follow-ups equal the lists behind them %s', (name) => {
    // If no member has the name, the id is undefined and the figures cover all members.
    const fkPersonId = w.by('EnterpriseEmp', 'name', name)[0]?.id
    const query = { ...period, fkPersonId }
    // The keys are the type codes that the figures carry, so each figure leads to its own list.
    const lists: Record<number, any> = {
      1: appApi.detailForFollowOne,
      2: appApi.detailForFollowTwo,
      3: appApi.detailForFollowThreeFour,
      9: appApi.detailForTenant,
    }
    const figures: AnalysisFigure[] = ask(appApi.statisticsFollowCountAndTenantCount, query)
    // Both sides go through the same figures, so their order doesn't matter. Groups are flattened
    // first, because the lists come by member.
    expect(figures.map(({ count }) => count)).toEqual(figures.map(({ type }) => rowsOf(ask(lists[type], query)).length))
    const clients = figures.find(({ type }) => type === 9)!.count
    // Clients without a word in the field form a group of their own, so the shares still add up to
    // the number of clients.
    for (const shares of ['getDetailRentTenantBysource', 'getDetailRentTenantBysize'] as const)
      expect(total(ask(appApi[shares], query))).toBe(clients)
    // The ranking ignores the chosen person, so each ranked member's list is asked for with that
    // member's own id.
    const ranking: ViewingRank[] = ask(appApi.statisticsFollowCountAndTenantCountRanking, query)
    for (const { fkEnterpriseEmpId, count } of ranking)
      expect(rowsOf(ask(appApi.detailForFollowOne, { ...period, fkPersonId: fkEnterpriseEmpId }))).toHaveLength(count!)
  })

  test('figures of signed leases and collected money equal the lists behind them, also for one company', () => {
    // Counts the signed leases and adds up the collected money from two separate lists, in the
    // shape in which the figures come.
    const behind = (query: object) => ({
      count: rowsOf(ask(appApi.statisticsCountAndPersonNewDetailGroupByTime, query)).length,
      amount: total(rowsOf(ask(appApi.statisticsCountAndPersonNewDetailForAmount, query)), 'auditAmount'),
    })
    // The leading undefined asks for all companies together, before each one is asked for by
    // itself.
    const companies = [undefined, ...w.all('RentCompany').map((company) => company.id)]
    for (const fkCompanyId of companies) {
      const query = { ...period, fkCompanyId }
      expect(ask(appApi.statisticsCountAndAmountWithTime, query)).toEqual(behind(query))
      const people: SigningRank[] = ask(appApi.statisticsCountAndPersonNew, query)
      // Each person's line must also match the lists, narrowed to the same person, period and
      // company.
      for (const { fkEnterpriseEmpId, count, amount } of people)
        expect({ count, amount }).toEqual(behind({ ...query, fkEnterpriseEmpId }))
    }
  })
})

test('the figures of a year equal the totals of its months, people and companies', () => {
  // Handlers read different fields of this query: follow-ups by year and by month take year, those
  // by kind take yearMonth. Type 1 limits the monthly follow-ups to viewings.
  const query = { year: 2026, yearMonth: 2026, type: 1 }
  const year = ask(appApi.statisticsCountAndAmountByYear, query).at(-1)
  const months = ask(appApi.statisticsCountAndAmountByMonth, query).at(-1).list
  const people = ask(appApi.statisticsCountAndPerson, query)
  const companies: CompanySignings[] = ask(appApi.statisticsCountAndPersonByCompany, query)
  for (const field of ['count', 'amount']) {
    // Without this, totals that are all 0 would pass as equal.
    expect(year[field]).toBeGreaterThan(0)
    for (const parts of [months, people, companies]) expect(total(parts, field)).toBe(year[field])
  }
  // dcount holds the year's viewings, which the months must add up to.
  const { dcount } = ask(appApi.statisticsFollowCountByYear, query).at(-1)
  expect(total(ask(appApi.statisticsFollowCountByMonth, query).at(-1).list)).toBe(dcount)
  // The first row is that of viewings, since followCounts puts them first.
  expect(ask(appApi.statisticsFollowCountGroupByEmpName, query)[0].count).toBe(dcount)
})

test('with a company chosen, the figures hold its leases and the money that it received', () => {
  const all: CompanySignings[] = ask(appApi.statisticsCountAndPersonByCompany, { yearMonth: 2026 })
  // With a single company, choosing it would prove nothing.
  expect(all.length).toBeGreaterThan(1)
  for (const one of all) {
    const { id: fkCompanyId } = w.by('RentCompany', 'name', one.fkCompanyName)[0]!
    const query = { yearMonth: 2026, fkCompanyId }
    // The chosen company's row must stay the same as in the list of all, and no other may appear.
    expect(ask(appApi.statisticsCountAndPersonByCompany, query)).toEqual([one])
    expect(total(ask(appApi.statisticsCountAndPerson, query), 'amount')).toBe(one.amount)
    // Takes the amount from the books, without the analysis: money received in the period for
    // bills of leases.
    const received = flows(w, { ...query, inOutType: 1 }).filter(({ bill }) => bill.kind === 'RentAgreementBill')
    expect(one.amount).toBe(total(received, 'amount'))
  }
})

test('the calendar of follow-ups counts its own rows, and its month those of the lists', () => {
  const month = { staticType: 12, staticParam: '2026-12' }
  const { list: days }: { list: FollowCount[] } = ask(leaseBaseApi.getPageStaticFollowByYM, month)
  // A day may lack either total, which then counts as 0.
  for (const { totalLook = 0, totalFollow = 0, list } of days) expect(list).toHaveLength(totalLook + totalFollow)
  // The calendar doesn't split people by type, so the lists of both types are joined before they
  // are compared with it.
  const listed = [5, 6].flatMap((objPersonType) => rowsOf(ask(leaseApi.listFollow, { queryType: 53, objPersonType })))
  expect(total(days, 'totalLook') + total(days, 'totalFollow')).toBe(
    listed.filter(({ followTime }) => followTime.startsWith('2026-12')).length,
  )
  const reminders = ask(leaseBaseApi.getPageStaticFollowTwoByYM, month).list
  // Each reminder that the calendar counts must have a row in the month's list.
  expect(ask(leaseBaseApi.getPageStaticFollowTwoByM, month)).toHaveLength(total(reminders, 'totalPrompt'))
})

test('a room’s viewings include all kinds of people, and repair reports of tenants are no follow-ups', () => {
  const homeId = id('room.vacant')
  const rooms = [{ housingId: homeId, housingName: '1' }]
  const person = { objPersonType: 6, objPersonId: id('tenant.main'), objPersonName: '许诺' }
  const form = { ...person, housingIdList: rooms, followTime: '2026-12-22 23:00:00', content: '看房' }
  // Asks for type 5 although the follow-ups below are for type 6, so the count can rise only if a
  // room's list includes other kinds of people.
  const of = (query: object) => answer(leaseApi.listFollow, { pageSize: 30, objPersonType: 5, ...query }) as any
  const before = of({ queryType: 53, homeId, followStyle: 1 }).recordCount
  // Of these two, only style 1 passes the filter of the count below, hence one more and not two.
  for (const followStyle of [1, 3]) ask(leaseApi.addFollow, { ...form, followStyle })
  // This is the repair report: it names a house in houseNames and has no housingIdList. It must
  // not show up among the tenant's follow-ups.
  ask(leaseApi.addFollow, { ...person, houseNames: '101', followStyle: 1, content: '漏水' })
  expect(of({ queryType: 53, homeId, followStyle: 1 }).recordCount).toBe(before + 1)
  const { followList } = ask(leaseApi.detailRenter, { reqId: person.objPersonId })
  // Both have the same followTime, and the one added last comes first. 2026-12-22 is a Tuesday.
  expect(followList.slice(0, 2)).toMatchObject([
    { followStyleDesc: '线上沟通', objPersonTypeDesc: '租客', createName: '林晓' },
    { followStyleDesc: '带看跟进', weekName: '星期二' },
  ])
  expect(followList.some(({ content }: any) => content === '漏水')).toBe(false)
  expect(answer(leaseApi.addFollow, { ...form, followStyle: 1, objPersonId: '' }).msg).toBe('请选择跟进对象')
})

test('a planned viewing is listed at once, but counts only from its day', async () => {
  // Has a service of its own, as the clock moves on and isn't set back.
  const { ask, id, w } = await openService()
  // The figures begin with new clients, so the viewings are at position 1.
  const viewings = () => ask(appApi.statisticsFollowCountAndTenantCount, { timeType: 1 })[1].count
  const before = viewings()
  const whom = { objPersonType: 6, objPersonId: id('tenant.main'), objPersonName: '许诺' }
  ask(leaseApi.addFollow, { ...whom, followStyle: 1, followTime: '2026-12-24 10:00:00', content: '约看' })
  expect(ask(leaseApi.listFollow, { queryType: 50, objPersonType: 6 })[0].list[0].content).toBe('约看')
  expect(viewings()).toBe(before)
  // It is two hours before the viewing, which counts already, because days are compared and not
  // times.
  w.clock.set('2026-12-24 08:00:00')
  expect(viewings()).toBe(before + 1)
})

test('the open bills of a room are those of its present tenant, not of the former one', async () => {
  const { ask, id, w, does } = await openService()
  // Takes the id off, so that the copies added below become leases of their own.
  const { id: former, ...lease } = w.need('RentAgreement', id('lease.overdue'))
  const homeId = lease.housingFormList[0]!.fkHousingId
  const bills = () => ask(newfunctionApi.getPageListAgreementBillByHouse, { homeId })
  const open = bills()
  // If there were no open bills at first, the checks below would hold without proving anything.
  expect(open).not.toEqual([])
  does(() => {
    // it has run out, and nobody has ended it
    w.put('RentAgreement', former, { endDate: '2026-11-30' })
    // renewed under a second record of the same tenant
    const { id: _, ...tenant } = w.need('RentTenant', lease.fkTenantId)
    // The copy has the same fields under a new id, so matching by fkTenantId alone would lose the
    // open bills.
    const again = w.add('RentTenant', tenant)
    w.add('RentAgreement', { ...lease, fkTenantId: again.id, begDate: '2026-12-01' })
  })
  expect(bills()).toEqual(open)
  does(() => {
    // Picks a tenant with another name, whose fields replace the former one's. The lease begins a
    // day after the renewal, and so becomes the room's latest.
    const next = w.all('RentTenant').find(({ name }) => name !== lease.fkTenantName)!
    w.add('RentAgreement', { ...lease, ...tenantFields(next as never), begDate: '2026-12-02' })
  })
  expect(bills()).toEqual([])
})
