/*
 * Answers the analysis pages with numbers of clients and follow-ups and with the lists behind
 * them. Numbers and lists draw on the same two sources, clients and pastFollows, so they agree for
 * the same query. A client is dated by its entry and credited to its first keeper, a follow-up by
 * its followTime and credited to its author. Rows are selected first and then grouped by member,
 * word, kind, month or year.
 */
import { appApi } from '../../../src/api/appApi'
import type { AnalysisFigure, ViewingRank } from '../../../src/records/analysis'
import { groupBy } from '../../../src/utils/groupBy'
import { isGiven, select, show } from '../../kernel/kind'
import { serveTo } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import type { World } from '../../kernel/world'
import { follows, styleGroups, withCurrentNames } from '../../model/follows'
import { fieldHistory } from '../../model/history'
import { seesDeals } from '../../model/people'
import { isWithin, period, weekday } from '../../model/period'
import { countsByMonth, countsByYear } from './trends'

type Query = Record<string, any>

/**
 * The first ten characters are the date, so the time of day plays no part in the choice of a
 * period.
 */
const enteredOn = ({ createTime }: Doc) => createTime.slice(0, 10) as string
const followedAt = ({ followTime }: Doc) => followTime as string
const count = ({ length }: readonly unknown[]) => ({ count: length })
/**
 * Puts the larger group first.
 */
const mostFirst = (a: readonly unknown[], b: readonly unknown[]) => b.length - a.length

/** An arranged viewing counts from its day on. */
const pastFollows: typeof follows = (w, ...asked) =>
  follows(w, ...asked).filter(({ followTime }) => followTime.slice(0, 10) <= w.today)

/**
 * Returns a copy that names the first keeper given in the field's history, so a later hand-over
 * doesn't move the client to another member. If there never was one, both fields are undefined.
 */
function withFirstKeeper(w: World, client: Doc): Doc {
  const first = fieldHistory(client, 'fkEnterpriseEmpId').find(({ value }) => isGiven(value))?.value
  return { ...client, fkEnterpriseEmpId: first, fkEnterpriseEmpName: w.get('EnterpriseEmp', first)?.name }
}

/** Clients by the day on which they were entered, with the member who has won them. */
function clients(w: World, { keyWord, fkPersonId, ...query }: Query = {}): Doc[] {
  const days = period(w.today, query)
  // Only the keyword goes to select. The person is compared after withFirstKeeper, since the
  // stored field holds the present keeper.
  return select('RentTenant', { keyWord }, w)
    .filter((client) => isWithin(enteredOn(client), days))
    .map((client) => withFirstKeeper(w, client))
    .filter(({ fkEnterpriseEmpId }) => !isGiven(fkPersonId) || fkEnterpriseEmpId === String(fkPersonId))
}

/** The number of clients for each of the team's words in a field. */
const countClientsBy = (name: string, field: string) => (query: Query, w: World) => {
  // Clients without a known word share the group 未填写, so that the groups add up to all clients.
  // Grouping goes by the word, so two entries with the same word become one.
  const word = (client: Doc) => w.get('RentDict', client[field])?.dictName ?? '未填写'
  return groupBy(clients(w, query), word)
    .sort(mostFirst)
    .map((group) => ({ [name]: word(group[0]!), ...count(group) }))
}

const { viewings, talks, dunning } = styleGroups
/** The kinds of follow-ups, by the codes of tabs and lists. */
const stylesByType: Record<string, readonly number[]> = { 1: viewings, 2: dunning, 3: talks }
const typeNames = { 1: '带看', 3: '沟通', 2: '催款' }
/**
 * The array fixes the order, with viewings first; an object's number keys would come as 1, 2, 3.
 */
const followCounts = (w: World, query: Query) =>
  ([1, 3, 2] as const).map((type) => ({
    type,
    typeDesc: typeNames[type],
    count: pastFollows(w, query, stylesByType[type]).length,
  }))

/**
 * Groups by the author's id, so that two members with the same name stay apart. In the rows,
 * createTime holds the time of the follow-up, not that of its entry.
 */
const followsByAuthor = (styles: readonly number[]) => (query: Query, w: World) =>
  groupBy(pastFollows(w, query, styles), ({ createId }) => createId).map((group) => ({
    name: group[0]!.createName,
    followlist: group.map((follow) => ({
      ...withCurrentNames(w, follow),
      createTime: followedAt(follow),
      weekName: weekday(followedAt(follow)),
    })),
  }))

serveTo(seesDeals, appApi, {
  statisticsFollowCountAndTenantCount: (query, w): AnalysisFigure[] => [
    { type: 9, typeDesc: '新增客户', ...count(clients(w, query)) },
    ...followCounts(w, query),
  ],
  /** Ranks all members, even if the page shows only one. */
  statisticsFollowCountAndTenantCountRanking: ({ fkPersonId: _, ...query }, w): ViewingRank[] =>
    groupBy(pastFollows(w, query, viewings), ({ createId }) => createId)
      .sort(mostFirst)
      .map((group) => ({ name: group[0]!.createName, fkEnterpriseEmpId: group[0]!.createId, ...count(group) })),
  detailForFollowOne: followsByAuthor(viewings),
  detailForFollowTwo: followsByAuthor(dunning),
  detailForFollowThreeFour: followsByAuthor(talks),
  // Clients who never had a keeper form one group, named 无维护人员. In the rows, createName is the
  // first keeper's name.
  detailForTenant: (query, w) =>
    groupBy(clients(w, query), ({ fkEnterpriseEmpId }) => fkEnterpriseEmpId).map((group) => ({
      name: group[0]!.fkEnterpriseEmpName ?? '无维护人员',
      list: group.map((client) => ({
        ...show('RentTenant', client, w),
        createName: client.fkEnterpriseEmpName,
        weekName: weekday(client.createTime),
      })),
    })),
  getDetailRentTenantBysource: countClientsBy('source', 'source'),
  getDetailRentTenantBysector: countClientsBy('sector', 'sector'),
  getDetailRentTenantBysize: countClientsBy('size', 'sizeType'),
  // Repeats the year as yearMonth, so that a row has it under both names.
  getDetailRentTenantByYear: ({ year }, w) =>
    countsByYear(year, clients(w), enteredOn, count).map((row) => ({ ...row, yearMonth: row.year })),
  getDetailRentTenantByYearMonth: ({ year }, w) => countsByMonth(year, clients(w), enteredOn, count),
  statisticsFollowCountByYear({ year }, w) {
    // Builds a counter for one group of styles. The three counters run over the same follow-ups of
    // a year, so these are fetched just once.
    const countOf = (styles: readonly number[]) => (some: Doc[]) =>
      some.filter(({ followStyle }) => styles.includes(followStyle)).length
    const [shown, talked, dunned] = [viewings, talks, dunning].map(countOf)
    return countsByYear(year, pastFollows(w, {}), followedAt, (some) => ({
      dcount: shown!(some),
      gcount: talked!(some),
      ccount: dunned!(some),
    }))
  },
  // The type narrows the follow-ups to one group of styles before they are counted by month.
  statisticsFollowCountByMonth: ({ year, type }, w) =>
    countsByMonth(year, pastFollows(w, {}, stylesByType[type]), followedAt, count).map((row) => ({
      ...row,
      yearMnoth: row.year,
    })),
  // Gives a row for each kind of follow-up, not for each member. A kind without any is left out,
  // while statisticsFollowCountAndTenantCount lists it with 0.
  statisticsFollowCountGroupByEmpName: ({ yearMonth }, w) =>
    followCounts(w, { yearMonth }).filter((kind) => kind.count),
})
