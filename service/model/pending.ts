import type { WorkGroup, WorkRow } from '../../src/records/work'
import { groupBy } from '../../src/utils/groupBy'
import { round, sum } from '../../src/utils/money'
import { given, searchText } from '../kernel/kind'
import type { Doc } from '../kernel/store'
import type { World } from '../kernel/world'
import { levelsOf, mayDecide, moneyProcess, states } from './approvals'
import { amounts, billOf, type Bill } from './bills'
import type { Stage } from './payments'
import { subjectOf } from './subjects'

/** One thing that somebody has to do something about. */
export interface Waiting extends Pick<Bill, 'direction' | 'companyId' | 'person' | 'feeItemId'> {
  /** what it is called where it has no subject */
  name: string
  amount: number
  date: string
  /** when it came to where it waits now */
  since: string
}

interface Queue {
  /** what is to be done: agree to it, move the money, or check what was moved */
  step: 'audit' | 'book' | 'review'
  /** the page that handles it, and what it is called there */
  name: string
  link: string
  /** what waits in it for the user */
  rows(w: World): Waiting[]
}
export interface Work extends Waiting {
  queue: Queue
}
const queues: Queue[] = []

/**
 * Makes the work of a queue known to all lists, counts and messages of what waits:
 * `queue({ step: 'audit', name: '装修账单审核', link: '/pagesD/auditBill/index', rows: documentsOf('RentNovationBill') })`
 */
export const queue = (entry: Queue) => void queues.push(entry)

const waiting = (w: World, bill: Bill, amount = bill.real, payment?: Doc): Waiting => {
  const { doc, direction, companyId, person, feeItemId, due } = bill
  const course = payment ? w.by('Decision', 'paymentId', payment.id) : w.by('Decision', 'docId', doc.id)
  return {
    direction,
    companyId,
    person,
    feeItemId,
    amount,
    name: doc.billName ?? '',
    date: payment?.payDate || due,
    since: course.at(-1)?.createTime ?? doc.createTime,
  }
}

/** Bills of a kind whose approval has come to the user. */
export const documentsOf = (kind: string) => (w: World) =>
  w
    .by(kind, 'status', states.pending)
    .filter((doc) => mayDecide(w, doc.levels[doc.curAuditLevel - 1]))
    .map((doc) => waiting(w, billOf(w, doc.id)))

/** Approved settlements of a kind that the user may pay or receive, as far as they are open. */
export const settlementsOf = (kind: string) => (w: World) =>
  w
    .by(kind, 'status', states.agreed)
    .map((doc) => billOf(w, doc.id))
    .filter(({ direction }) => {
      const booking = levelsOf(w, moneyProcess(direction)).find(({ flowFlag }) => flowFlag)
      return mayDecide(w, booking)
    })
    .map((bill) => waiting(w, bill, amounts(w, bill).open))
    .filter(({ amount }) => amount > 0)

/** Payments on bills of a kind that have come to the user at a stage; where several pages share a kind, those that fit. */
export const paymentsOf =
  (kind: string, stage: Stage, fits: (bill: Bill) => boolean = () => true) =>
  (w: World) =>
    w
      .by('Payment', 'stage', stage)
      .filter((payment) => mayDecide(w, payment.levels[payment.level]))
      .map((payment): [Bill, Doc] => [billOf(w, payment.billId), payment])
      .filter(([bill]) => bill.kind === kind && fits(bill))
      .map(([bill, payment]) => waiting(w, bill, payment.planAmount, payment))

const subjectName = (w: World, { feeItemId, name }: Waiting): string => subjectOf(w, feeItemId)?.name ?? name

/** Everything that waits for the user, the oldest first. There is no other source for it. */
export function pending(w: World, query: { step?: Queue['step'] } & Record<string, unknown> = {}): Work[] {
  const text = searchText(query)
  return queues
    .filter(({ step }) => !query.step || step === query.step)
    .flatMap((entry) => entry.rows(w).map((row) => ({ ...row, queue: entry })))
    .filter((work) => !given(query.fkCompanyId) || work.companyId === String(query.fkCompanyId))
    .filter((work) => [work.queue.name, work.person.name, subjectName(w, work)].some((field) => field.includes(text)))
    .sort((a, b) => (a.date < b.date ? -1 : a.date > b.date ? 1 : 0))
}

/** Leads to the queue, and there to one subject, counterpart or day alone. More can always be added with "&". */
const linkOf = ({ link }: Queue, narrowed: Record<string, unknown> = {}) =>
  Object.entries(narrowed)
    .filter(([, value]) => given(value))
    .reduce(
      (all, [key, value]) => `${all}&${key}=${encodeURIComponent(String(value))}`,
      link + (link.includes('?') ? '' : '?'),
    )

const total = (works: Work[]) => round(sum(works.map((work) => work.amount)))

/** One line for each queue in which something waits. */
export const byQueue = (works: Work[]) =>
  groupBy(works, ({ queue }) => queue).map((some) => ({
    itemName: some[0]!.queue.name,
    staticCount: some.length,
    linkUrl: linkOf(some[0]!.queue),
  }))

/** Summed up by subject (1), counterpart (2) or day (3), what comes in apart from what goes out. */
export function summedUp(w: World, works: Work[], groupType: unknown): WorkGroup[] {
  const type = Number(groupType) || 1
  const ways: Record<number, (work: Work) => { id?: string; name: string; key?: string }> = {
    1: (work) => ({ id: work.feeItemId, name: subjectName(w, work), key: 'fkFeeItemId' }),
    2: ({ person }) => ({ ...person, key: 'objPersonId' }),
    3: ({ date }) => ({ id: date, name: date }),
  }
  const by = ways[type] ?? ways[1]!
  const row = (some: Work[]): WorkRow => {
    const { id, name, key } = by(some[0]!)
    return {
      groupName: name,
      groupMemo: some[0]!.queue.name,
      staticCount: some.length,
      staticAmount: total(some),
      linkUrl: linkOf(some[0]!.queue, { groupType: type, groupObjId: id, ...(key && { [key]: id }) }),
    }
  }
  return ([1, 2] as const)
    .map((direction) => works.filter((work) => work.direction === direction))
    .filter((some) => some.length)
    .map((some) => ({
      groupOne: some[0]!.direction,
      groupOneDesc: some[0]!.direction === 1 ? '收入' : '支出',
      groupOneTotalAmount: total(some),
      groupOneTotalCount: some.length,
      groupOneList: groupBy(some, (work) => `${work.queue.link} ${by(work).id}`).map(row),
    }))
}
