import dayjs from 'dayjs'
import { groupBy } from '../../../src/utils/groupBy'
import { minus, sum } from '../../../src/utils/money'
import { given } from '../../kernel/kind'
import type { World } from '../../kernel/world'
import { billRules, isHidden } from '../../model/bills'
import { flows, type Flow } from '../../model/flows'
import { period, type Days } from '../../model/period'
import { roomNames } from '../../model/rooms'
import { subjectPath } from '../../model/subjects'
import { earnings } from './earnings'

type Query = Record<string, any>

/** A settlement is for several things at once, and stands under a subject of its own on either side. */
const settled = ({ direction }: Flow) => ({ id: `settled${direction}`, name: '结算' })

/** What money was for, on a level of subjects: 1 the widest, 3 the closest. */
const subjectOn = (w: World, flow: Flow, level: number) => {
  const path = subjectPath(w, flow.bill.feeItemId)
  return path[level - 1] ?? path.at(-1) ?? settled(flow)
}

/** What money is called, and where it is read. A settlement that left nothing to pay stands for what it kept. */
function source({ bill: { kind, doc }, payment }: Flow) {
  const { page, flow, codes } = billRules(kind)
  return payment.id === doc.id
    ? { name: '结算账单', linkUrl: page(doc) }
    : { name: flow.name, code: codes?.flow, linkUrl: flow.page(payment) }
}

/** Money that has moved, under all the names by which pages know it. */
export function flowRow(w: World, flow: Flow) {
  const { id, date, direction, amount, final, bill, payment } = flow
  const { name, code, linkUrl } = source(flow)
  const rooms = roomNames(w, bill.rooms)
  const subject = subjectOn(w, flow, 3).name as string
  return {
    id,
    flowId: id,
    fromFlowTableCode: code,
    fromFlowTableName: name,
    linkUrl,
    appUrl: linkUrl,
    type: direction,
    typeDesc: direction === 1 ? '收入' : '支出',
    amount,
    staticAmountVal: amount,
    money: amount,
    fkHousingName: rooms,
    houseNames: rooms,
    houseName: rooms,
    fkHouseName: rooms,
    objPersonName: bill.person.name,
    personName: bill.person.name,
    fkFeeItemName: subject,
    feeName: subject,
    staticFeeItemName: subject,
    cashDate: date,
    time: date,
    createName: payment.createName ?? '',
    createTime: payment.createTime,
    memo: payment.memo ?? '',
    mome: payment.memo ?? '',
    fkCompanyName: w.get('RentCompany', bill.companyId)?.name ?? '',
    finalAuditFlag: Number(final),
    ...(bill.kind === 'RentTransfer' && { isFee: true }),
  }
}

/** Wages stand in every total, but what one colleague got is told only to those who may know: others see whole sheets. */
export const discreet = (found: Flow[]) =>
  groupBy(found, ({ id, date, bill, payment }) =>
    isHidden(bill) ? [bill.masterId, bill.feeItemId, date, payment.fkAccountId].join() : id,
  ).map((some): Flow & { parts?: Flow[] } => {
    const [flow] = some as [Flow]
    if (!isHidden(flow.bill)) return flow
    const bill = { ...flow.bill, person: { ...flow.bill.person, name: `${some.length}名员工` } }
    return { ...flow, amount: total(some), final: some.every(({ final }) => final), bill, parts: some }
  })

/** Pages name these filters in their own way. */
export const flowsFor = (
  w: World,
  { personId, itemId, houseId, feeId, ...query }: Query,
  select: typeof earnings = flows,
) => {
  const subject = String(feeId || itemId || query.fkFeeItemId || '')
  const settlements = subject.startsWith('settled')
  const found = select(w, {
    ...query,
    objPersonId: personId,
    fkHousingId: houseId,
    fkFeeItemId: settlements ? '' : subject,
  })
  if (settlements) return found.filter((flow) => !flow.bill.feeItemId && settled(flow).id === subject)
  return discreet(found)
}

/** What was earned and spent. Loans and deposits are neither: they go back one day. */
export const earningsFor = (w: World, query: Query) => flowsFor(w, query, earnings)

/** A figure of them asks for what lies behind it by its side as well as its subject, since some subjects stand on both. */
export const earnedUnder = (side: 1 | 2, subject: string) => `earned${side}-${subject}`
export const ofEarnings = /^earned([12])-(.+)$/

export const total = (rows: readonly Pick<Flow, 'amount'>[]) => sum(rows.map(({ amount }) => amount))

/** What was received and paid, and what is left of it. */
export function balanceOf(rows: readonly Pick<Flow, 'amount' | 'direction'>[]) {
  const [received, paid] = [1, 2].map((side) => total(rows.filter(({ direction }) => direction === side)))
  return { received: received!, paid: paid!, left: minus(received, paid) }
}

/** The same under the names that most pages read. */
export function amountsOf(rows: readonly Flow[]) {
  const { received: inAmountVal, paid: outAmountVal, left: surplusAmountVal } = balanceOf(rows)
  return { inAmountVal, outAmountVal, surplusAmountVal }
}

/** Flows by what they were for, the largest subject first. */
export const bySubject = (w: World, rows: readonly Flow[], level: number) =>
  groupBy(
    rows.map((flow) => ({ flow, subject: subjectOn(w, flow, level) })),
    ({ subject }) => subject.id,
  )
    .map((group) => ({
      id: group[0]!.subject.id as string,
      name: group[0]!.subject.name as string,
      count: group.length,
      amount: total(group.map(({ flow }) => flow)),
    }))
    .sort((a, b) => b.amount - a.amount)

/** A part of a whole in percent, to one decimal. */
export const percent = (part: number, whole: number) => (whole ? Math.round((part / whole) * 1000) / 10 : 0)

/** The days of a query that must be about some: without any they are this month's. */
export const daysOf = (w: World, query: Query): Days => period(w.today, query) ?? period(w.today, { timeType: 1 })!

/** As many months, or days, as lie before a period. */
export function before([first, last]: Days): Days {
  const [from, after] = [dayjs(first), dayjs(last).add(1, 'day')]
  const unit = from.date() === 1 && after.date() === 1 ? 'month' : 'day'
  const end = from.subtract(1, 'day').format('YYYY-MM-DD')
  return [from.subtract(after.diff(from, unit), unit).format('YYYY-MM-DD'), end]
}

/** The year that a query names, by whichever key, else this one. */
export const yearOf = (w: World, { yearMonth, staticParam }: Query) =>
  String([yearMonth, staticParam].find(given) ?? w.today).slice(0, 4)
