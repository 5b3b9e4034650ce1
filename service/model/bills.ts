import { minus, round, sum } from '../../src/utils/money'
import { given, searchText } from '../kernel/kind'
import type { Doc } from '../kernel/store'
import { refuse, type World } from '../kernel/world'
import { period, within } from './period'

/** What money needs to know of a bill, whatever its kind. */
export interface Bill {
  doc: Doc
  kind: string
  /** 1 the team receives, 2 it pays */
  direction: 1 | 2
  /** confirmed amount */
  real: number
  /** planned day of payment */
  due: string
  /** contract, loan or sheet that it comes from */
  masterId: string
  companyId: string
  person: { type: number; id: string; name: string }
  rooms: string[]
  /** subject */
  feeItemId?: string
  /** drafts and waived bills stand in no list of dues and in no total */
  counts: boolean
}

type Read = (doc: Doc, w: World) => Omit<Bill, 'doc' | 'kind'>
const kinds = new Map<string, Read>()

/** Makes a kind one on which money is paid or received. */
export const billKind = (kind: string, read: Read) => void kinds.set(kind, read)

const view = (kind: string, doc: Doc, w: World): Bill => ({ doc, kind, ...kinds.get(kind)!(doc, w) })

export function billOf(w: World, id: unknown): Bill {
  const found = w.find(id)
  return found && kinds.has(found.kind) ? view(found.kind, found.doc, w) : refuse('账单不存在或已删除')
}

/** What people call something that was handed in, and whom it concerns. */
export function titleOf(w: World, id: unknown): string {
  const { kind = '', doc } = w.find(id) ?? {}
  const name = doc?.billName ?? doc?.name ?? '单据'
  const person = doc && kinds.has(kind) ? view(kind, doc, w).person.name : ''
  return person ? `${name}（${person}）` : name
}

/** Tells the bills that a query asks for, also those behind money that has moved. */
export function asked(query: Record<string, any>) {
  const text = searchText(query)
  const is = (key: string, ...values: unknown[]) =>
    !given(query[key]) || values.map(String).includes(String(query[key]))
  return ({ companyId, direction, feeItemId, person, rooms }: Bill) =>
    is('fkCompanyId', companyId) &&
    is('inOutType', direction) &&
    is('fkFeeItemId', feeItemId) &&
    is('objPersonId', person.id) &&
    is('fkHousingId', ...rooms) &&
    String(person.name ?? '').includes(text)
}

/** All bills that count, by their planned day. Every total of dues is a sum over a selection of these. */
export function bills(w: World, query: Record<string, any> = {}, among: Iterable<string> = kinds.keys()): Bill[] {
  const days = period(w.today, query)
  return [...among]
    .flatMap((kind) => w.all(kind).map((doc) => view(kind, doc, w)))
    .filter((bill) => bill.counts && within(bill.due, days))
    .filter(asked(query))
}

const live = ({ stage }: Doc) => stage !== 'returned'
const moved = ({ cashDate }: Doc) => Boolean(cashDate)

/** A deduction counts on the bill that it pays and on the one that it uses up. */
const total = (paying: Doc[], using: Doc[]) =>
  sum([
    ...paying.flatMap(({ planAmount, deductionAmount }) => [planAmount, deductionAmount]),
    ...using.map(({ deductionAmount }) => deductionAmount),
  ])

/** What of a bill is under way and what has moved. */
export function amounts(w: World, { doc, real }: Pick<Bill, 'doc' | 'real'>) {
  const paying = w.by('Payment', 'billId', doc.id).filter(live)
  const using = w.by('Payment', 'deductionBillId', doc.id).filter(live)
  const raised = total(paying, using)
  const open = round(minus(real, raised))
  return {
    raised,
    open,
    paid: total(paying.filter(moved), using.filter(moved)),
    /** -1 waived, 0 nothing raised, 1 a part, 2 nothing open */
    payStatus: doc.waived ? -1 : !raised ? 0 : open <= 0 ? 2 : 1,
  }
}
