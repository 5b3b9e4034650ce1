/*
 * Counts signed leases and the money collected on leases, by member, company, day, month or year.
 * Both are first turned into a `Success`, which pairs a date with the lease as it stood then, so
 * later changes of the lease don't move past results to another member. `selectSuccesses` gathers
 * and filters them, and the handlers group the result and pass the groups to `successTotals`.
 * Totals, ranks and shares thus rest on the same rule.
 */
import { appApi } from '../../../src/api/appApi'
import type { CollectedAmount, CompanySignings, SignedLease, SigningRank } from '../../../src/records/analysis'
import { contractStates } from '../../../src/records/contract'
import { groupBy } from '../../../src/utils/groupBy'
import { sum } from '../../../src/utils/money'
import { isGiven, show } from '../../kernel/kind'
import { serveTo } from '../../kernel/serve'
import type { World } from '../../kernel/world'
import { companyName } from '../../model/companies'
import { sides } from '../../model/contractBills'
import { contracts } from '../../model/contracts'
import { flows, type Flow } from '../../model/flows'
import { asOf } from '../../model/history'
import { seesDeals } from '../../model/people'
import { isWithin, period, weekday } from '../../model/period'
import { roomNames } from '../../model/rooms'
import type { Contract } from '../../model/stored'
import { subjectOf } from '../../model/subjects'
import { countsByMonth, countsByYear } from './trends'

type Query = Record<string, any>

/** A signed lease, or money collected on one. Both count for the member responsible for the lease on that day. */
interface Success {
  /**
   * The day of signing, or the day on which the money was collected.
   */
  date: string
  /** the lease as of that day */
  lease: Contract
  /**
   * Missing for a signing, which is how the two are told apart.
   */
  flow?: Flow
}

const successes = {
  signed(w: World, query: Query): Success[] {
    const days = period(w.today, query)
    // Drafts are left out by the current state of the lease, but the company is compared after
    // `asOf`. A lease that has since moved to another company still counts for the one it was
    // signed with.
    return contracts(w, 'lease', { keyWord: query.keyWord })
      .filter(({ status, signDate }) => status !== contractStates.draft && isWithin(signDate, days))
      .map((lease) => ({ lease: asOf(lease, lease.signDate), date: lease.signDate }))
      .filter(({ lease }) => !isGiven(query.fkCompanyId) || lease.fkCompanyId === String(query.fkCompanyId))
  },
  // Period and company are left to `flows`, which gets the whole query. Other bills may bring
  // money in the same direction, so the kind of bill is checked as well.
  collected: (w: World, query: Query): Success[] =>
    flows(w, { ...query, inOutType: sides.lease.direction })
      .filter(({ bill }) => bill.kind === sides.lease.bill)
      .map((flow) => ({
        lease: asOf(w.need(sides.lease.kind, flow.bill.masterId), flow.date),
        date: flow.date,
        flow,
      })),
}

/** The signings and collections that match a query, of all members or one. */
function selectSuccesses(
  w: World,
  kinds: (keyof typeof successes)[],
  { fkEnterpriseEmpId, ...query }: Query,
): Success[] {
  const found = kinds.flatMap((kind) => successes[kind](w, query))
  // The member is the one responsible on the day of the success, so a lease that has changed hands
  // can count for two members at different times.
  return isGiven(fkEnterpriseEmpId) ? found.filter(({ lease }) => lease.fkDefEmpId === fkEnterpriseEmpId) : found
}
const allSuccesses = (w: World, query: Query) => selectSuccesses(w, ['signed', 'collected'], query)

/**
 * Two signings and payments of 1000 and 500 give a count of 2 and an amount of 1500. Signings
 * bring no amount, so `sum` has to cope with undefined.
 */
const successTotals = (some: readonly Success[]) => ({
  count: some.filter(({ flow }) => !flow).length,
  amount: sum(some.map(({ flow }) => flow?.amount)),
})
/** The company that received the money, or else that of the lease. */
const companyIdOf = ({ lease, flow }: Success): string => flow?.bill.companyId ?? lease.fkCompanyId
const dateOf = ({ date }: Success) => date

/**
 * Leases without a responsible member form a group of their own, with a fixed caption and no id. A
 * member who only collected money appears with a count of 0.
 */
const totalsByMember = (some: readonly Success[]): Required<SigningRank>[] =>
  groupBy(some, ({ lease }) => lease.fkDefEmpId).map((group) => ({
    personName: group[0]!.lease.fkDefEmpName ?? '无维护人员',
    fkEnterpriseEmpId: group[0]!.lease.fkDefEmpId ?? '',
    ...successTotals(group),
  }))
const byCount = (a: Required<SigningRank>, b: Required<SigningRank>) => b.count - a.count
/**
 * Amounts are converted before they are compared, since as text '900' would come after '1000'.
 */
const byAmount = (a: Required<SigningRank>, b: Required<SigningRank>) => Number(b.amount) - Number(a.amount)

/** Newest first. */
const listByDay =
  <Row>(kind: keyof typeof successes, row: (success: Success, w: World) => Row) =>
  (query: Query, w: World) =>
    groupBy(
      selectSuccesses(w, [kind], query).sort((a, b) => (a.date < b.date ? 1 : -1)),
      dateOf,
    ).map((group) => ({ group: `${group[0]!.date} ${weekday(group[0]!.date)}`, list: group.map((one) => row(one, w)) }))

serveTo(seesDeals, appApi, {
  // The one total here that keeps the filter by member; the rankings below remove it.
  statisticsCountAndAmountWithTime: (query, w) => successTotals(allSuccesses(w, query)),
  // shares and ranks always compare all members
  statisticsCountAndPersonNew: ({ fkEnterpriseEmpId: _, ...query }, w) =>
    totalsByMember(allSuccesses(w, query)).sort(byCount),
  // The same rows as above, ordered by money instead of signings.
  statisticsCountAndPersonRank: ({ fkEnterpriseEmpId: _, ...query }, w) =>
    totalsByMember(allSuccesses(w, query)).sort(byAmount),
  statisticsCountAndPersonNewDetailGroupByTime: listByDay('signed', ({ lease }, w): SignedLease => ({
    id: lease.id,
    reletFlag: isGiven(lease.reletAgreementId) ? 1 : 0,
    houseNames: roomNames(w, lease.housingFormList),
    name: show(sides.lease.kind, lease, w).fkTenantName,
    priceIssue: lease.priceIssue!,
    fkCompanyName: w.get('RentCompany', lease.fkCompanyId)?.name,
    createName: lease.fkDefEmpName,
    createTime: lease.createTime,
  })),
  statisticsCountAndPersonNewDetailForAmount: listByDay('collected', ({ lease, flow }, w): CollectedAmount => ({
    id: flow!.bill.doc.id,
    houseName: roomNames(w, lease.housingFormList),
    objPersonName: flow!.bill.person.name,
    fkFeeItemName: subjectOf(w, flow!.bill.feeItemId)?.name,
    billDate: flow!.bill.doc.billDate,
    auditAmount: flow!.amount,
    createName: flow!.payment.createName,
    createTime: flow!.payment.createTime,
  })),
  // Passes on just the month and the company, so other fields of the request have no effect.
  statisticsCountAndPerson: ({ yearMonth, fkCompanyId }, w) =>
    totalsByMember(allSuccesses(w, { yearMonth, fkCompanyId })).sort(byCount),
  // Money counts for the company of its bill, even if the lease belongs to another. Within a
  // company the members are counted from its own group, so their counts add up to the company's.
  statisticsCountAndPersonByCompany: ({ yearMonth, fkCompanyId }, w): CompanySignings[] =>
    groupBy(allSuccesses(w, { yearMonth, fkCompanyId }), companyIdOf).map((group) => ({
      fkCompanyName: companyName(w, companyIdOf(group[0]!)),
      ...successTotals(group),
      list: totalsByMember(group).sort(byCount),
    })),
  // No period goes into the query; the year is handed to `countsByYear`, which sorts the successes
  // by their date. `time` repeats the year under a second name.
  statisticsCountAndAmountByYear: ({ year, fkCompanyId }, w) =>
    countsByYear(year, allSuccesses(w, { fkCompanyId }), dateOf, successTotals).map((row) => ({
      ...row,
      time: row.year,
    })),
  // Takes the same successes as the yearly figures, but divides them by month.
  statisticsCountAndAmountByMonth: ({ year, fkCompanyId }, w) =>
    countsByMonth(year, allSuccesses(w, { fkCompanyId }), dateOf, successTotals),
})
