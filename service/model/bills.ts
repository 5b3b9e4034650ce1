import { minus, round, sum } from '../../src/utils/money'
import { given, searchText } from '../kernel/kind'
import type { Doc, DocOf } from '../kernel/store'
import { refuse, type World } from '../kernel/world'
import { period, within } from './period'
import { roomNames } from './rooms'
import type { Payment } from './stored'
import { subjectPath } from './subjects'

/** What money needs to know of a bill, whatever its kind. */
export interface Bill {
  doc: Doc
  kind: string
  /** 1 the team receives, 2 it pays */
  direction: 1 | 2
  /** confirmed amount */
  real: number
  /** what of it the channel keeps, where that is known beforehand */
  fee?: number
  /** what of it its contract's settlement pays, and what of that has come: all else is under way */
  settled?: { amount: number; paid: number; agreed: boolean }
  /** nobody has to pay it, or what was left of it */
  waived?: boolean
  /** planned day of payment */
  due: string
  /** the first day on which it is late, where that is not the one after it */
  lateFrom?: string
  /** contract, loan or sheet that it comes from */
  masterId: string
  companyId: string
  person: { type: number; id: string; name: string }
  rooms: string[]
  /** subject */
  feeItemId?: string
  /** what work on it is about, one of `taskTypes` */
  task?: string
  /** drafts and waived bills stand in no list of dues and in no total */
  counts: boolean
}

interface Reading extends Omit<Bill, 'doc' | 'kind' | 'due'> {
  /** what its record says by now, where it claims less than was agreed: only what is under way or paid stands beside that */
  less?: { billMemo: string; totalAmountAble?: number }
}
type Read<Of> = (doc: Of, w: World) => Reading
export interface BillRules<Of = Doc> {
  /** its planned day, which can be told without reading the bill: most questions are about few days, and years go by */
  due(doc: Of, w: World): string
  /** the link to where it is read */
  page(doc: Of): string
  /** what money on it is called, and the link to where a payment is read */
  flow: { name: string; page(payment: Payment): string }
  /** the numbers by which reports tell kinds of bills and of flows apart, where it has some */
  codes?: { bill: number; flow: number }
  /** the other records that a bill is read from, such as its contract: the reading is kept until one of them changes */
  masters?(doc: Of, w: World): unknown[]
  /** why no money can be registered on a bill yet */
  barred?(doc: Of, w: World): string | undefined
  /** what follows when payments on a bill have come or gone */
  moved?(doc: Of, w: World): void
  /** what follows when a payment no longer counts on a bill */
  freed?(doc: Of, w: World): void
  /** whether the user may know whom it concerns; without this everybody may */
  known?(doc: Of, w: World): boolean
}
const kinds = new Map<string, BillRules & { read: Read<Doc> }>()

/** Makes a kind one on which money is paid or received. */
export const billKind = <Kind extends string>(kind: Kind, read: Read<DocOf<Kind>>, rules: BillRules<DocOf<Kind>>) =>
  void kinds.set(kind, { read, ...rules } as BillRules & { read: Read<Doc> })

/** To be called whenever payments were removed, returned or lowered. */
export function freed(w: World, payments: readonly Payment[]) {
  for (const { billId } of payments) {
    const { kind = '', doc } = w.find(billId) ?? {}
    if (doc) kinds.get(kind)?.freed?.(doc, w)
    if (doc) kinds.get(kind)?.moved?.(doc, w)
  }
}
/** To be called whenever a payment was registered. */
export const raisedOn = (w: World, { kind, doc }: Bill) => kinds.get(kind)?.moved?.(doc, w)

export const barred = (w: World, { kind, doc }: Bill) => kinds.get(kind)?.barred?.(doc, w)

type Whole = Bill & Reading
const readings = new WeakMap<Doc, { bill: Whole; masters: unknown[] }>()

/** Whom a bill concerns, for those who may not know it. They do not find it by a name either. */
const somebody = { type: 7, id: '', name: '员工' }
export const isHidden = ({ person }: Pick<Bill, 'person'>) => person === somebody

function view(kind: string, doc: Doc, w: World): Bill {
  const bill = asItStands(w, reading(kind, doc, w))
  return kinds.get(kind)!.known?.(doc, w) === false ? { ...bill, person: somebody } : bill
}

function reading(kind: string, doc: Doc, w: World): Whole {
  const { read, due, masters: mastersOf } = kinds.get(kind)!
  const masters = mastersOf?.(doc, w)
  const kept = readings.get(doc)
  if (kept && masters?.every((master, index) => master === kept.masters[index])) return kept.bill
  const traits = read(doc, w)
  const bill = { doc, kind, due: due(doc, w), ...traits, real: round(traits.real) }
  if (masters) readings.set(doc, { bill, masters })
  return bill
}

/** Money that is under way or paid on a bill stands, however little the bill claims by now. */
function asItStands(w: World, whole: Whole): Bill {
  if (!whole.less) return whole // as most do, and copying each takes its time
  const { less, ...bill } = whole
  const { doc } = bill
  const real = Math.max(bill.real, amounts(w, bill).raised)
  const now = { ...doc, ...less, totalAmountReal: real, totalAmountAgreed: doc.totalAmountReal }
  return { ...bill, real, doc: now, counts: bill.counts && real > 0 }
}

/** What a kind of bill says of itself. */
export const billRules = (kind: string): BillRules => kinds.get(kind)!

export const isBill = (kind: string) => kinds.has(kind)

export function billOf(w: World, id: unknown): Bill {
  const found = w.find(id)
  return found && kinds.has(found.kind) ? view(found.kind, found.doc, w) : refuse('账单不存在或已删除')
}

/** The payments on a bill, or on the bills of a contract, a sheet or a group, by the id of any of these. */
export const paymentsUnder = (w: World, id: unknown) =>
  id ? (['billId', 'masterId', 'sheetId', 'groupId'] as const).flatMap((field) => w.by('Payment', field, id)) : []

/** A payment, where it is on a bill of these kinds: money on others is shown by rules of their own. */
export function paymentOn(w: World, kinds: string[], id: unknown): Payment {
  const payment = w.need('Payment', id)
  return kinds.includes(w.find(payment.billId)?.kind ?? '') ? payment : refuse('记录不存在或已删除')
}

/**
 * The bill behind a payment. Its money is that of the company whose account it moved on, whoever the bill belongs to by
 * now, and may have been divided over rooms that the bill does not name.
 */
export function billPaid(w: World, payment: Payment, bill = billOf(w, payment.billId)): Bill {
  const { fkAccountId, rooms = bill.rooms } = payment
  const companyId = w.get('RentAccount', fkAccountId)?.fkCompanyId ?? bill.companyId
  const person = isHidden(bill) ? bill.person : payeeOf(payment, bill)
  const same = companyId === bill.companyId && rooms === bill.rooms && person === bill.person
  return same ? bill : { ...bill, companyId, rooms, person }
}

/** Who gets a payment, or made it: what was under way when an owner sold stays theirs, what is open is the buyer's. */
export const payeeOf = (payment: Payment | undefined, { person }: Pick<Bill, 'person'>): Bill['person'] =>
  payment?.person ?? person

/** by what bills and money are looked for */
export interface Traits extends Pick<Bill, 'companyId' | 'direction' | 'feeItemId' | 'person' | 'rooms'> {
  name?: string
}

/** A subject without those below it, for figures that count it alone. */
export const onlyOf = (subject: unknown) => `only${subject ?? ''}`

const filters: Record<string, (bill: Traits, w: World) => unknown[]> = {
  fkCompanyId: ({ companyId }) => [companyId],
  inOutType: ({ direction }) => [direction],
  fkFeeItemId: ({ feeItemId }, w) => [...subjectPath(w, feeItemId).map(({ id }) => id), onlyOf(feeItemId)],
  objPersonId: ({ person }) => [person.id],
  fkHousingId: ({ rooms }) => rooms,
}

/** Tells the bills that a query asks for, also those behind money that has moved. A subject stands for all below it. */
export function asked(w: World, query: Record<string, any>) {
  const text = searchText(query)
  const wanted = Object.entries(filters).filter(([key]) => given(query[key]))
  return (bill: Traits) =>
    wanted.every(([key, valuesOf]) => valuesOf(bill, w).map(String).includes(String(query[key]))) &&
    (!text || called(w, bill).some((name) => name.includes(text)))
}

/** What people look for it by: whom it concerns, what it is called, and its rooms. */
function called(w: World, { person, name, rooms }: Traits): string[] {
  return [person.name, name, roomNames(w, rooms)].map((text) => String(text ?? ''))
}

/** All bills that count, by their planned day. Every total of dues is a sum over a selection of these. */
export function bills(w: World, query: Record<string, any> = {}, among: Iterable<string> = kinds.keys()): Bill[] {
  const days = period(w.today, query)
  const wanted = asked(w, query)
  return [...among].flatMap((kind) => {
    const { due } = kinds.get(kind)!
    return w
      .all(kind)
      .filter((doc) => !days || within(due(doc, w), days))
      .map((doc) => view(kind, doc, w))
      .filter((bill) => bill.counts && wanted(bill))
  })
}

const totals = (count: (payment: Payment) => number) => (payments: readonly Payment[]) => {
  const live = payments.filter(({ stage }) => stage !== 'returned')
  return { raised: sum(live.map(count)), paid: sum(live.filter(({ cashDate }) => cashDate).map(count)) }
}
/** A deduction counts on the bill that it pays and on the one that it uses up. */
const paying = totals(({ planAmount, deductionAmount }) => sum([planAmount, deductionAmount]))
const using = totals(({ deductionAmount }) => deductionAmount)

/** What of a bill is under way and what has moved. */
export function amounts(w: World, { doc, real, settled, waived }: Pick<Bill, 'doc' | 'real' | 'settled' | 'waived'>) {
  const own = w.fold('Payment', 'billId', doc.id, paying)
  const others = w.fold('Payment', 'deductionBillId', doc.id, using)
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
