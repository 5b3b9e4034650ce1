import { minus, round, sum } from '../../src/utils/money'
import { comparableText, isFound, isGiven, searchText } from '../kernel/kind'
import type { Doc, DocOf } from '../kernel/store'
import { cachedForRequest, refuse, type Records, type World } from '../kernel/world'
import { isWithin, period } from './period'
import { roomNames } from './rooms'
import type { Payment } from './stored'
import { subjectOf, subjectPath } from './subjects'

/** The common view of all kinds of bills, for everything that handles money. */
export interface Bill {
  doc: Doc
  kind: string
  /** 1 the team receives, 2 it pays */
  direction: 1 | 2
  /** confirmed amount */
  real: number
  /** the channel's fee, if it is known in advance */
  fee?: number
  /** the amount that the contract's settlement pays, and the part of that which has been paid; the rest is under way */
  settled?: { amount: number; paid: number; agreed: boolean }
  /** true if the bill, or its open rest, was waived */
  waived?: boolean
  /** planned day of payment */
  due: string
  /** the first overdue day, if that isn't the day after `due` */
  lateFrom?: string
  /** id of its contract, loan, sheet or dividend */
  masterId: string
  companyId: string
  person: { type: number; id: string; name: string }
  rooms: string[]
  /** subject */
  feeItemId?: string
  /** the topic of its tasks, one of `taskTypes` */
  task?: string
  /** false for drafts and waived bills, which are in no list or total of dues */
  counts: boolean
}

interface Reading extends Omit<Bill, 'doc' | 'kind' | 'due'> {
  /** fields to show in place of the stored ones, since less may be due now than was agreed */
  less?: { billMemo: string; totalAmountAble?: number }
}
type Read<Of> = (doc: Of, w: World) => Reading
export interface BillRules<Of = Doc> {
  /** the planned day; a function of its own, since most queries filter by date and should not read every bill */
  due(doc: Of, w: World): string
  /** the link to its page */
  page(doc: Of): string
  /** what to add to that link so that the user can correct the bill there, if it was refused and they may */
  correction?(doc: Of, w: World): string
  /** the name of its payments, and the link to a payment's page */
  flow: { name: string; page(payment: Payment): string }
  /** the codes of this kind of bill and of its flows in reports, if it has any */
  codes?: { bill: number; flow: number }
  /** other records on which the view of a bill depends, such as its contract; it is cached until one of them changes */
  masters?(doc: Of, w: World): unknown[]
  /** returns the reason if no payment can be registered yet */
  barred?(doc: Of, w: World): string | undefined
  /** runs after payments on a bill were added or removed */
  moved?(doc: Of, w: World): void
  /** runs after a payment on a bill stopped counting; `payment` is as it was before */
  freed?(doc: Of, w: World, payment: Payment): void
  /** whether the user may see the person concerned; by default everybody may */
  known?(doc: Of, w: World): boolean
  /** stands in for that person otherwise, by default a colleague */
  stranger?: keyof typeof strangers
}
const billKinds = new Map<string, BillRules & { read: Read<Doc> }>()

export const declareBills = <Kind extends string>(kind: Kind, read: Read<DocOf<Kind>>, rules: BillRules<DocOf<Kind>>) =>
  void billKinds.set(kind, { read, ...rules } as BillRules & { read: Read<Doc> })

/**
 * Updates the bills after payments were removed, returned or lowered. Must be called each time, with the payments as
 * they were before.
 */
export function updateFreedBills(w: World, payments: readonly Payment[]) {
  for (const payment of payments) {
    const { kind = '', doc } = w.find(payment.billId) ?? {}
    if (doc) billKinds.get(kind)?.freed?.(doc, w, payment)
    if (doc) billKinds.get(kind)?.moved?.(doc, w)
  }
}
/** Updates a bill after a payment was registered. Must be called each time. */
export const updateBill = (w: World, { kind, doc }: Bill) => billKinds.get(kind)?.moved?.(doc, w)

export const paymentFault = (w: World, { kind, doc }: Bill) => billKinds.get(kind)?.barred?.(doc, w)

type UnreducedBill = Bill & Reading
const readings = new WeakMap<Doc, { bill: UnreducedBill; masters: unknown[] }>()

/**
 * Stand in for the person on a bill if the user may not see who it is. A search for the name doesn't find the bill
 * either.
 */
const strangers = { colleague: { type: 7, id: '', name: '员工' }, shareholder: { type: 10, id: '', name: '股东' } }
export const hidesPerson = ({ person }: Pick<Bill, 'person'>) =>
  person === strangers.colleague || person === strangers.shareholder

function visibleBill(kind: string, doc: Doc, w: World): Bill {
  const bill = reducedBill(w, readBill(kind, doc, w))
  const { known, stranger = 'colleague' } = billKinds.get(kind)!
  return known?.(doc, w) === false ? { ...bill, person: strangers[stranger] } : bill
}

function readBill(kind: string, doc: Doc, w: World): UnreducedBill {
  const { read, due, masters: mastersOf } = billKinds.get(kind)!
  const masters = mastersOf?.(doc, w)
  const kept = readings.get(doc)
  if (kept && masters?.every((master, index) => master === kept.masters[index])) return kept.bill
  const traits = read(doc, w)
  const bill = { doc, kind, due: due(doc, w), ...traits, real: round(traits.real) }
  if (masters) readings.set(doc, { bill, masters })
  return bill
}

/** If less is due now than was agreed, reduces the bill, but not below the amount that is paid or under way. */
function reducedBill(w: World, whole: UnreducedBill): Bill {
  if (!whole.less) return whole // the usual case; copying every bill would be slow
  const { less, ...bill } = whole
  const { doc } = bill
  const real = Math.max(bill.real, amounts(w, bill).raised)
  const now = { ...doc, ...less, totalAmountReal: real, totalAmountAgreed: doc.totalAmountReal }
  return { ...bill, real, doc: now, counts: bill.counts && real > 0 }
}

/**
 * The open amount that a bill claims only because payments were withdrawn after its contract's end, so that they can be
 * entered again.
 */
export function reopenedAmount(w: World, kind: string, id: string) {
  const stored = w.need(kind, id)
  if (!stored.reopened) return 0
  const open = (doc: Doc) => amounts(w, reducedBill(w, readBill(kind, doc, w))).open
  return minus(open(stored), open({ ...stored, reopened: 0 }))
}

export const billRules = (kind: string): BillRules => billKinds.get(kind)!

export const isBill = (kind: string) => billKinds.has(kind)

export function billOf(w: World, id: unknown): Bill {
  const found = w.find(id)
  return found && billKinds.has(found.kind) ? visibleBill(found.kind, found.doc, w) : refuse('账单不存在或已删除')
}

/** The payments on a bill, or on all bills of a contract, sheet or group, by the id of any of these. */
export const paymentsUnder = (w: World, id: unknown) =>
  id ? (['billId', 'masterId', 'sheetId', 'groupId'] as const).flatMap((field) => w.by('Payment', field, id)) : []

const withoutReturned = (payments: readonly Payment[]) => payments.filter(({ stage }) => stage !== 'returned')
/** The payments on a bill, except for returned ones, whose amount is open again. */
export const livePayments = (w: World, billId: unknown): readonly Payment[] =>
  w.fold('Payment', 'billId', billId, withoutReturned)

/** Whether a payment was deleted or returned. Sheets keep both as `returned`. */
export const isPaymentGone = (w: Records, id: unknown) => (w.get('Payment', id)?.stage ?? 'returned') === 'returned'

/** A payment on a bill of these kinds. Refuses others, which have access rules of their own. */
export function paymentOn(w: World, kinds: string[], id: unknown): Payment {
  const payment = w.need('Payment', id)
  return kinds.includes(w.find(payment.billId)?.kind ?? '') ? payment : refuse('记录不存在或已删除')
}

/**
 * The bill of a payment, with the payment's own company, rooms and person: the company is that of the account on which
 * it moved, and the amount may have been divided over rooms that the bill doesn't name.
 */
export function billOfPayment(w: World, payment: Payment, bill = billOf(w, payment.billId)): Bill {
  const { fkAccountId, rooms = bill.rooms } = payment
  const companyId = w.get('RentAccount', fkAccountId)?.fkCompanyId ?? bill.companyId
  const person = hidesPerson(bill) ? bill.person : payeeNow(w, payment, bill)
  const same = companyId === bill.companyId && rooms === bill.rooms && person === bill.person
  return same ? bill : { ...bill, companyId, rooms, person }
}

/**
 * The payee or payer of a payment. After an owner has sold, payments under way stay with the former owner, and the open
 * amount goes to the buyer.
 */
export const payeeOf = (payment: Payment | undefined, { person }: Pick<Bill, 'person'>): Bill['person'] =>
  payment?.person ?? person

/** The name may have been corrected since it was stored. */
export const withCurrentName = <Person extends Bill['person']>(w: World, person: Person): Person => ({
  ...person,
  name: w.find(person.id)?.doc.name ?? person.name,
})

/** the type of a property company as the person concerned */
const propertyCompany = 20

/** Like `payeeOf`, but names a property company that gets the owner's fees, and a former owner by their current name. */
export function payeeNow(w: World, payment: Payment | undefined, bill: Pick<Bill, 'person'>): Bill['person'] {
  const company = payment?.payeeId && w.get('RentCompany', payment.payeeId)
  if (company) return { type: propertyCompany, id: company.id, name: company.name }
  return payment?.person ? withCurrentName(w, payment.person) : bill.person
}

/** The minute and the remark of a decision on a payment. Payments that are decided on together have both in common. */
const remarkKey = ({ paymentId, memo, createTime }: Doc) => paymentId && memo && `${createTime.slice(0, 16)} ${memo}`

const secondOf = ({ createTime }: Doc) => Number(createTime.slice(17))

/** the seconds at which a remark was made on the payments of people whom the user may not see, by `remarkKey` */
const hiddenRemarks = cachedForRequest((_: World) => new Map<string, number[]>())

/**
 * Whether the remark of a decision was also made on payments that the user may not see. It may list what everybody gets.
 * Compares the decisions, since a payment loses its pictures and its remark when it is refused or deleted.
 */
export function hasSecretRemark(w: World, decision: Doc) {
  const remark = remarkKey(decision)
  if (!remark) return false
  const known = hiddenRemarks(w)
  const isSecret = ({ docId }: Doc) => w.find(docId) && hidesPerson(billOf(w, docId))
  if (!known.has(remark)) known.set(remark, w.by('Decision', remarkKey, remark).filter(isSecret).map(secondOf))
  // cashiers often type the same for the next payment, which takes them longer
  return known.get(remark)!.some((second) => Math.abs(second - secondOf(decision)) < 5)
}

/** whether somebody whom the user may not see was paid with a picture, by its path */
const hiddenPictures = cachedForRequest((_: World) => new Map<string, boolean>())

/**
 * The pictures and the remark of a payment. Both are empty if the same picture or remark also belongs to the payment of
 * somebody whom the user may not see: one that is paid for a whole wage sheet shows everybody's wages.
 */
export function vouchersOf(w: World, { id, picPaths, memo }: Pick<Payment, 'id' | 'picPaths' | 'memo'>) {
  const none = { picPaths: '', memo: '' }
  const isBooking = ({ desk, status }: Doc) => desk === 'book' && status === 3
  const booking = memo && w.by('Decision', 'paymentId', id).findLast(isBooking)
  if (booking && hasSecretRemark(w, booking)) return none
  if (!picPaths) return { picPaths, memo }
  const known = hiddenPictures(w)
  if (!known.has(picPaths))
    known.set(
      picPaths,
      w.by('Payment', 'picPaths', picPaths).some(({ billId }) => hidesPerson(billOf(w, billId))),
    )
  return known.get(picPaths) ? none : { picPaths, memo }
}

/** the fields by which bills and payments are searched */
export interface BillTraits extends Pick<Bill, 'companyId' | 'direction' | 'feeItemId' | 'person' | 'rooms'> {
  name?: string
}

/** The query value for a subject without those below it, for totals of that subject alone. */
export const subjectAlone = (subject: unknown) => `only${subject ?? ''}`

const filters: Record<string, (bill: BillTraits, w: World) => unknown[]> = {
  fkCompanyId: ({ companyId }) => [companyId],
  inOutType: ({ direction }) => [direction],
  fkFeeItemId: ({ feeItemId }, w) => [...subjectPath(w, feeItemId).map(({ id }) => id), subjectAlone(feeItemId)],
  objPersonId: ({ person }) => [person.id],
  fkHousingId: ({ rooms }) => rooms,
}

/** A subject includes all below it. */
export function billFilter(w: World, query: Record<string, any>) {
  const text = searchText(query)
  const wanted = Object.entries(filters).filter(([key]) => isGiven(query[key]))
  return (bill: BillTraits) =>
    wanted.every(([key, valuesOf]) => valuesOf(bill, w).map(String).includes(String(query[key]))) &&
    (!text || isFound(billTexts(w, bill, text), text))
}

/** The texts that a search looks in: person, name, rooms and subject. */
function billTexts(w: World, { person, name, rooms, feeItemId }: BillTraits, text: string) {
  // a single character is mostly a surname, such as 金, which many subjects contain
  const subject = comparableText(text).length > 1 && subjectOf(w, feeItemId)?.name
  return [person.name, name, roomNames(w, rooms), subject || '']
}

/**
 * All bills that count and match a query, whose period means the planned day. Every total of dues sums up a selection
 * of these. `some` selects stored bills before they are read, which is much faster.
 */
export function bills(
  w: World,
  query: Record<string, any> = {},
  among: Iterable<string> = billKinds.keys(),
  some = (_: Doc) => true,
): Bill[] {
  const days = period(w.today, query)
  const wanted = billFilter(w, query)
  return [...among].flatMap((kind) => {
    const { due } = billKinds.get(kind)!
    return w
      .all(kind)
      .filter((doc) => some(doc) && (!days || isWithin(due(doc, w), days)))
      .map((doc) => visibleBill(kind, doc, w))
      .filter((bill) => bill.counts && wanted(bill))
  })
}

const totalsBy = (count: (payment: Payment) => number) => (payments: readonly Payment[]) => {
  const live = withoutReturned(payments)
  return { raised: sum(live.map(count)), paid: sum(live.filter(({ cashDate }) => cashDate).map(count)) }
}
/** A deduction counts both on the bill that it pays and on the one that it uses up. */
const paymentTotals = totalsBy(({ planAmount, deductionAmount }) => sum([planAmount, deductionAmount]))
const deductionTotals = totalsBy(({ deductionAmount }) => deductionAmount)

/** The amounts of a bill: `raised` is registered, whether paid or under way, and `open` is the rest. */
export function amounts(w: World, { doc, real, settled, waived }: Pick<Bill, 'doc' | 'real' | 'settled' | 'waived'>) {
  const own = w.fold('Payment', 'billId', doc.id, paymentTotals)
  const others = w.fold('Payment', 'deductionBillId', doc.id, deductionTotals)
  const raised = sum([own.raised, others.raised, settled?.amount ?? 0])
  const open = minus(real, raised)
  return {
    raised,
    open,
    paid: sum([own.paid, others.paid, settled?.paid ?? 0]),
    /** -1 waived, 0 nothing raised, 1 a part, 2 nothing open */
    payStatus: waived && !real && !raised ? -1 : !raised ? 0 : open <= 0 ? 2 : 1,
  }
}
