import { appApi } from '../../../src/api/appApi'
import type { AnalysisFigure, ViewingRank } from '../../../src/records/analysis'
import { groupBy } from '../../../src/utils/groupBy'
import { given, select, show } from '../../kernel/kind'
import { serveTo } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import type { World } from '../../kernel/world'
import { followKinds, follows as arranged, namedNow } from '../../model/follows'
import { courseOf } from '../../model/history'
import { seesDeals } from '../../model/people'
import { period, weekday, within } from '../../model/period'
import { byMonth, byYear } from './trends'

type Query = Record<string, any>

const known = ({ createTime }: Doc) => createTime.slice(0, 10) as string
const done = ({ followTime }: Doc) => followTime as string
const count = ({ length }: readonly unknown[]) => ({ count: length })
const mostFirst = (a: readonly unknown[], b: readonly unknown[]) => b.length - a.length

/** Follow-ups up to today. An arranged viewing counts from its day on. */
const follows: typeof arranged = (w, ...asked) =>
  arranged(w, ...asked).filter(({ followTime }) => followTime.slice(0, 10) <= w.today)

/** A client with the first member who looked after them. */
function asWon(w: World, client: Doc): Doc {
  const first = courseOf(client, 'fkEnterpriseEmpId').find(({ value }) => given(value))?.value
  return { ...client, fkEnterpriseEmpId: first, fkEnterpriseEmpName: w.get('EnterpriseEmp', first)?.name }
}

/** Clients by the day on which they were entered, with the member who has won them. */
function clients(w: World, { keyWord, fkPersonId, ...query }: Query = {}): Doc[] {
  const days = period(w.today, query)
  return select('RentTenant', { keyWord }, w)
    .filter((client) => within(known(client), days))
    .map((client) => asWon(w, client))
    .filter(({ fkEnterpriseEmpId }) => !given(fkPersonId) || fkEnterpriseEmpId === String(fkPersonId))
}

/** The number of clients for each of the team's words in a field. */
const clientsBy = (name: string, field: string) => (query: Query, w: World) => {
  const word = (client: Doc) => w.get('RentDict', client[field])?.dictName ?? '未填写'
  return groupBy(clients(w, query), word)
    .sort(mostFirst)
    .map((group) => ({ [name]: word(group[0]!), ...count(group) }))
}

const { viewings, talks, dunning } = followKinds
/** The kinds of follow-ups, by the codes of tabs and lists. */
const kinds: Record<string, readonly number[]> = { 1: viewings, 2: dunning, 3: talks }
const names = { 1: '带看', 3: '沟通', 2: '催款' }
const counted = (w: World, query: Query) =>
  ([1, 3, 2] as const).map((type) => ({
    type,
    typeDesc: names[type],
    count: follows(w, query, kinds[type]).length,
  }))

/** Follow-ups by author. */
const followsBy = (styles: readonly number[]) => (query: Query, w: World) =>
  groupBy(follows(w, query, styles), ({ createId }) => createId).map((group) => ({
    name: group[0]!.createName,
    followlist: group.map((follow) => ({
      ...namedNow(w, follow),
      createTime: done(follow),
      weekName: weekday(done(follow)),
    })),
  }))

serveTo(seesDeals, appApi, {
  statisticsFollowCountAndTenantCount: (query, w): AnalysisFigure[] => [
    { type: 9, typeDesc: '新增客户', ...count(clients(w, query)) },
    ...counted(w, query),
  ],
  /** Ranks all members, even if the page shows only one. */
  statisticsFollowCountAndTenantCountRanking: ({ fkPersonId: _, ...query }, w): ViewingRank[] =>
    groupBy(follows(w, query, viewings), ({ createId }) => createId)
      .sort(mostFirst)
      .map((group) => ({ name: group[0]!.createName, fkEnterpriseEmpId: group[0]!.createId, ...count(group) })),
  detailForFollowOne: followsBy(viewings),
  detailForFollowTwo: followsBy(dunning),
  detailForFollowThreeFour: followsBy(talks),
  detailForTenant: (query, w) =>
    groupBy(clients(w, query), ({ fkEnterpriseEmpId }) => fkEnterpriseEmpId).map((group) => ({
      name: group[0]!.fkEnterpriseEmpName ?? '无维护人员',
      list: group.map((client) => ({
        ...show('RentTenant', client, w),
        createName: client.fkEnterpriseEmpName,
        weekName: weekday(client.createTime),
      })),
    })),
  getDetailRentTenantBysource: clientsBy('source', 'source'),
  getDetailRentTenantBysector: clientsBy('sector', 'sector'),
  getDetailRentTenantBysize: clientsBy('size', 'sizeType'),
  getDetailRentTenantByYear: ({ year }, w) =>
    byYear(year, clients(w), known, count).map((row) => ({ ...row, yearMonth: row.year })),
  getDetailRentTenantByYearMonth: ({ year }, w) => byMonth(year, clients(w), known, count),
  statisticsFollowCountByYear({ year }, w) {
    const of = (styles: readonly number[]) => (some: Doc[]) =>
      some.filter(({ followStyle }) => styles.includes(followStyle)).length
    const [shown, talked, dunned] = [viewings, talks, dunning].map(of)
    return byYear(year, follows(w, {}), done, (some) => ({
      dcount: shown!(some),
      gcount: talked!(some),
      ccount: dunned!(some),
    }))
  },
  statisticsFollowCountByMonth: ({ year, type }, w) =>
    byMonth(year, follows(w, {}, kinds[type]), done, count).map((row) => ({ ...row, yearMnoth: row.year })),
  statisticsFollowCountGroupByEmpName: ({ yearMonth }, w) => counted(w, { yearMonth }).filter((kind) => kind.count),
})
