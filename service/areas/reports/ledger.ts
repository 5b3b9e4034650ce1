import dayjs from 'dayjs'
import { groupBy } from '../../../src/utils/groupBy'
import { minus, sum } from '../../../src/utils/money'
import { isGiven } from '../../kernel/kind'
import type { World } from '../../kernel/world'
import { billRules, hidesPerson, vouchersOf } from '../../model/bills'
import { companyName } from '../../model/companies'
import { flows, type Flow } from '../../model/flows'
import { linkTo } from '../../model/link'
import { period, type Days } from '../../model/period'
import { roomNames } from '../../model/rooms'
import { subjectPath } from '../../model/subjects'
import { earnings } from './earnings'

type Query = Record<string, any>

const endedLoanName = '终止借款'
const isLoanEnded = ({ bill, payment }: Flow) => bill.kind === 'RentLendBill' && payment.id === bill.doc.id

/**
 * The subject of settlements, one for each direction. They have none of their own, since they cover several. What was
 * let off of a loan has one, too.
 */
const settlementSubject = (flow: Flow) =>
  isLoanEnded(flow)
    ? { id: `settled${flow.direction}-loan`, name: endedLoanName }
    : { id: `settled${flow.direction}`, name: '结算' }

/** The subject of a flow on a level from 1, the widest, to 3, the closest. */
const subjectOn = (w: World, flow: Flow, level: number) => {
  const path = subjectPath(w, flow.bill.feeItemId)
  return path[level - 1] ?? path.at(-1) ?? settlementSubject(flow)
}

/** A flow, or several joined ones with their `parts`, of which the user may see only the total. */
export type JoinedFlow = Flow & { parts?: Flow[] }

/**
 * The name and the link of a flow. What a settlement keeps without any payment leads to the settlement, and what was let
 * off of a loan to the loan. Joined flows have no link.
 */
function flowSource(row: JoinedFlow) {
  const { bill, payment, parts } = row
  const { kind, doc, direction } = bill
  if (isLoanEnded(row))
    return { name: endedLoanName, linkUrl: linkTo('/pagesC/borrow/detail', { id: doc.lendId, type: direction }) }
  const { page, flow, codes } = billRules(kind)
  return payment.id === doc.id
    ? { name: '结算账单', linkUrl: page(doc) }
    : { name: flow.name, code: codes?.flow, linkUrl: parts ? '' : flow.page(payment) }
}

/** A flow with all field names that pages use. */
export function flowRow(w: World, flow: JoinedFlow) {
  const { id, date, direction, amount, final, bill, payment } = flow
  const { name, code, linkUrl } = flowSource(flow)
  const rooms = roomNames(w, bill.rooms)
  const subject = subjectOn(w, flow, 3).name as string
  const { billMemo, billActive } = bill.doc
  const memo = flow.parts ? '' : vouchersOf(w, payment).memo || billMemo || billActive || ''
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
    memo,
    mome: memo,
    fkCompanyName: companyName(w, bill.companyId),
    finalAuditFlag: Number(final),
    ...(bill.kind === 'RentTransfer' && { isFee: true }),
  }
}

/**
 * Joins wages into whole sheets, and the parts of shareholders into whole dividends, for users who may not see those of
 * others. Totals always include them.
 */
export const joinHiddenFlows = (found: Flow[]) =>
  groupBy(found, ({ id, date, bill, payment }) =>
    hidesPerson(bill) ? [bill.masterId, bill.feeItemId, date, payment.fkAccountId].join() : id,
  ).map((some): JoinedFlow => {
    const [flow] = some as [Flow]
    if (!hidesPerson(flow.bill)) return flow
    const { person } = flow.bill
    const persons = new Set(some.map(({ bill }) => bill.doc.id)).size // each has a bill, which may be paid in parts
    const bill = { ...flow.bill, person: { ...person, name: `${persons}名${person.name}` } }
    return { ...flow, amount: total(some), final: some.every(({ final }) => final), bill, parts: some }
  })

/** The flows that match a query, whose filters have various names. */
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
  if (settlements) return found.filter((flow) => !flow.bill.feeItemId && settlementSubject(flow).id === subject)
  return joinHiddenFlows(found)
}

/** Income and costs that match a query. Loans and deposits are neither, since they are returned. */
export const earningsFor = (w: World, query: Query) => flowsFor(w, query, earnings)

/** The id of a subject's figure. It includes the direction, since some subjects have income and costs. */
export const earningsId = (side: 1 | 2, subject: string) => `earned${side}-${subject}`
export const earningsIdPattern = /^earned([12])-(.+)$/

export const total = (rows: readonly Pick<Flow, 'amount'>[]) => sum(rows.map(({ amount }) => amount))

/** The totals received and paid, and their difference. */
export function flowTotals(rows: readonly Pick<Flow, 'amount' | 'direction'>[]) {
  const [received, paid] = [1, 2].map((side) => total(rows.filter(({ direction }) => direction === side)))
  return { received: received!, paid: paid!, left: minus(received, paid) }
}

/** Like `flowTotals`, with the field names of most pages. */
export function flowTotalFields(rows: readonly Flow[]) {
  const { received: inAmountVal, paid: outAmountVal, left: surplusAmountVal } = flowTotals(rows)
  return { inAmountVal, outAmountVal, surplusAmountVal }
}

/** The largest first. */
export const subjectTotals = (w: World, rows: readonly Flow[], level: number) =>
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

/** The days of a query, by default this month's. */
export const reportDays = (w: World, query: Query): Days => period(w.today, query) ?? period(w.today, { timeType: 1 })!

/** Of the same length, in months if these are whole. */
export function previousPeriod([first, last]: Days): Days {
  const [from, after] = [dayjs(first), dayjs(last).add(1, 'day')]
  const unit = from.date() === 1 && after.date() === 1 ? 'month' : 'day'
  const end = from.subtract(1, 'day').format('YYYY-MM-DD')
  return [from.subtract(after.diff(from, unit), unit).format('YYYY-MM-DD'), end]
}

/** The year that a query names, by whichever key, else this one. */
export const yearOf = (w: World, { yearMonth, staticParam }: Query) =>
  String([yearMonth, staticParam].find(isGiven) ?? w.today).slice(0, 4)
