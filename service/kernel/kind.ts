import { sum, type Amount } from '../../src/utils/money'
import { telOf } from '../../src/utils/tel'
import { builtInKinds, refuse, type World } from './world'
import { reply } from './serve'
import { wrongShape } from './values'
import type { Doc, DocOf, Stored } from './store'

interface Kind<Of = Doc> {
  /** the fields that a search looks in */
  search?: string[]
  /** query keys that filter a list, besides `status` and every fk…Id */
  filters?: string[]
  /** stored fields that only the service writes */
  own?: string[]
  /** returns a message if a record can't be saved */
  check?(doc: Of, w: World): string | undefined | false
  /** computed fields, added whenever a record is read */
  view?(doc: Of, w: World): object
  /** confidential fields, and whether the user may read them, in all records of the kind or in this one */
  closed?: [fields: string[], mayRead: (w: World, doc: Of) => boolean]
  /** the kinds that refer to this one, or '*' for all, with the referring fields: a record in use can't be deleted */
  usedBy?: Record<string, string | string[]>
  /** whether a part of another record refers to this one, such as a line of a form */
  inLines?(doc: Of, w: World): boolean
  /**
   * If true, `status` 0 means "no longer in use", and lists include such records unless the query has a `status`; else
   * it means "deleted".
   */
  showAll?: boolean
  /** some records are built in (`storeBuiltIn`) and belong to all teams */
  builtIn?: boolean
}

const kinds = new Map<string, Kind>()
const kindRules = (name: string) => kinds.get(name) ?? {}

export function declareKind<Name extends string>(name: Name, rules: Kind<DocOf<Name>>) {
  kinds.set(name, rules as Kind)
  if (rules.builtIn) builtInKinds.add(name)
}

/** The confidential fields of a record that the user may not read, each as `null`: what is empty is just missing. */
function hiddenFields(name: string, doc: Doc, w: World): Record<string, null> {
  const [fields, mayRead] = kindRules(name).closed ?? []
  return !fields || mayRead!(w, doc) ? {} : Object.fromEntries(fields.map((field) => [field, null]))
}

/** A stored record, or a row made of one, without what the user may not read. For answers that `show` doesn't make. */
export const maskedRecord = <Row extends Stored>(w: World, row: Row): Row => ({
  ...row,
  ...hiddenFields(w.store.place(row.id)?.kind ?? '', row, w),
})

/**
 * The fields of a form without those that its user may not read: the form shows them as empty, and must not overwrite
 * them.
 */
export function changeableFields<Fields extends object>(w: World, before: Stored, form: Fields): Partial<Fields> {
  const closed = hiddenFields(w.store.place(before.id)?.kind ?? '', before, w)
  return Object.fromEntries(Object.entries(form).filter(([key]) => !(key in closed))) as Partial<Fields>
}

/** Forms also send the text 'undefined' for what is empty. */
export const isGiven = (value: unknown) =>
  value !== undefined && value !== null && value !== '' && value !== 'undefined'

/** A list that replaces the stored one. If it is missing the request is refused, since it would delete everything. */
export const wholeSet = (sent: unknown): string[] =>
  Array.isArray(sent) ? [...new Set(sent.map(String))] : refuse(wrongShape)

/** The record with only the fields of these names. */
export const pick = (record: object, names: readonly string[]): Record<string, any> =>
  Object.fromEntries(Object.entries(record).filter(([key]) => names.includes(key)))

/**
 * The names of the fields marked `true`, for `pick`, since forms send back whole records of which they edit only a
 * part. Every field has to be marked, so that a new one isn't silently dropped:
 * `fieldsOf<keyof Stock>({ memo: true, id: false })`.
 */
export const fieldsOf = <Field extends string>(fields: Record<Field, boolean>): string[] =>
  Object.keys(fields).filter((name) => fields[name as Field])

export const searchText = (query: Record<string, any>): string =>
  String(['keyWord', 'keyWords', 'keyword', 'houseName', 'name'].map((key) => query[key]).find(isGiven) ?? '').trim()

/** letters with a stroke, which `normalize` doesn't separate like an accent */
const plainLetters: Record<string, string> = { Đ: 'D', Ð: 'D', Ø: 'O', Ł: 'L' }
const foldedTexts = new Map<string, string>()
let foldedLength = 0
/**
 * A text without what people type differently: case, width, accents, spaces, invisible characters, and the kinds of
 * apostrophes and dots. Keeps up to 4 million characters, since each search folds the same names again.
 */
export function comparableText(value: unknown): string {
  const text = String(value ?? '')
  const known = foldedTexts.get(text)
  if (known !== undefined) return known
  const plain = text
    .replaceAll('´', "'") // else it becomes a space with an accent
    .normalize('NFKD')
    .replace(/[\s\p{Default_Ignorable_Code_Point}\u0300-\u036f]/gu, '')
    .toUpperCase()
    .replace(/[‘’‛`ʹʻʼʽ′]/g, "'")
    .replace(/[·•‧∙⋅・。]/g, '.')
    .replace(/[ĐÐØŁ]/g, (letter) => plainLetters[letter]!)
  foldedLength += text.length
  if (foldedLength > 4_000_000) {
    foldedTexts.clear()
    foldedLength = text.length
  }
  foldedTexts.set(text, plain)
  return plain
}

/**
 * Whether one of these texts contains the typed one, in any spelling that `comparableText` evens out, or the mobile
 * number that was typed. All do if it is empty.
 */
export function isFound(texts: readonly unknown[], typed: unknown): boolean {
  const wanted = comparableText(typed)
  // `telOf` returns shorter texts as they are, and would slow down searches through thousands of rows
  const tel = wanted.length > 11 ? telOf(wanted) : wanted
  return !wanted || texts.some((text) => comparableText(text).includes(wanted) || comparableText(text).includes(tel))
}

/** The rows on the queried page; all of them without `pageSize`. */
export function rowsOnPage<Row>(rows: readonly Row[], query: Record<string, any>): Row[] {
  const size = Math.max(0, Number(query.pageSize)) || rows.length
  const from = (Math.max(1, Number(query.pageNo) || 1) - 1) * size
  return rows.slice(from, from + size)
}

interface Worth {
  amount: Amount
  /** 1 income, 2 expense */
  direction: 1 | 2
}

/** The total of all rows, with the income apart if there are income and expenses. */
function rowTotals(all: Worth[]) {
  const amountOf = (some: Worth[]) => sum(some.map(({ amount }) => amount))
  const [income, expenses] = [1, 2].map((way) => all.filter(({ direction }) => direction === way))
  const bothWays = income!.length > 0 && expenses!.length > 0
  return { recordAmount: amountOf(all), ...(bothWays && { recordIncome: amountOf(income!) }) }
}

/** One page of a list, with the total number of rows and, if `worth` is given, their total amount. */
export const page = <Row, Shown = Row>(
  rows: readonly Row[],
  query: Record<string, any>,
  show: (row: Row) => Shown = (row) => row as unknown as Shown,
  worth?: (row: Row) => Worth,
) => reply(rowsOnPage(rows, query).map(show), { recordCount: rows.length, ...(worth && rowTotals(rows.map(worth))) })

/** The current names of referred records: `fkCompanyName` for `fkCompanyId`. */
function referredNames(doc: Doc, w: World) {
  const named: Record<string, string> = {}
  for (const [key, id] of Object.entries(doc)) {
    const base = /^fk(\w+)Id$/.exec(key)?.[1]
    if (!base || !isGiven(id)) continue
    const other = w.find(id)?.doc // `w.find`, not `root`, which has the users of all teams
    if (other?.name) named[`fk${base}Name`] = other.name
  }
  return named
}

export const show = (name: string, doc: Doc, w: World): Doc => {
  const whole = { ...doc, ...referredNames(doc, w), ...hiddenFields(name, doc, w) }
  return { ...whole, ...kindRules(name).view?.(whole, w) }
}

/** The stored records that match a query, newest first. */
export function select<Kind extends string>(name: Kind, query: Record<string, any>, w: World): DocOf<Kind>[] {
  const { search = ['name'], filters = [], showAll } = kindRules(name)
  const text = searchText(query)
  const wanted = Object.entries(query).filter(
    ([key, value]) => isGiven(value) && (key === 'status' || filters.includes(key) || /^fk\w+Id$/.test(key)),
  )
  const found = (w.all(name) as Doc[])
    .filter((doc) => wanted.every(([key, value]) => String(doc[key] ?? '') === String(value)))
    .filter((doc) => showAll || isGiven(query.status) || inUse(doc))
    .sort(newestFirst)
  const named = (doc: Doc) => {
    const shown = show(name, doc, w)
    return isFound(
      search.map((field) => shown[field]),
      text,
    )
  }
  return (text ? found.filter(named) : found) as DocOf<Kind>[]
}

/** Whether a record isn't deleted. Deleted ones stay with `status` 0, since others may refer to them. */
export const inUse = ({ status }: Record<string, any>) => String(status) !== '0'

/** Sorts by time, and by id within the same second. */
function newestFirst(a: Doc, b: Doc) {
  if (a.createTime !== b.createTime) return a.createTime < b.createTime ? 1 : -1
  return a.id < b.id ? 1 : -1
}

export const idOf = (body: Record<string, any>) => body.id ?? body.reqId ?? body.retId

function saveRecord(name: string, body: Record<string, any>, w: World, before?: Doc) {
  const { own = [] } = kindRules(name)
  const form = before ? changeableFields(w, before, body) : body
  const fields = Object.fromEntries(Object.entries(form).filter(([key]) => !own.includes(key)))
  const removed = !inUse(fields) && !kindRules(name).showAll
  if (before && !inUse(before) && !kindRules(name).showAll) refuse('记录不存在或已删除')
  if (before && removed && inUse(before)) checkNoReferences(name, before, w)
  const fault = kindRules(name).check?.({ ...before, ...fields } as Doc, w)
  if (fault) refuse(fault)
  const saved = before ? w.put(name, before.id, fields) : w.add(name, { status: 1, ...fields })
  return maskedRecord(w, saved)
}

/** Handlers for the usual endpoints of a kind. */
export const list = (name: string) => (query: Record<string, any>, w: World) =>
  page(select(name, query, w), query, (doc) => show(name, doc, w))
export const detail = (name: string) => (body: Record<string, any>, w: World) => show(name, w.need(name, idOf(body)), w)
export const add = (name: string) => (body: Record<string, any>, w: World) => saveRecord(name, body, w)
export const edit = (name: string) => (body: Record<string, any>, w: World) =>
  saveRecord(name, body, w, w.editable(name, idOf(body)))
export const remove = (name: string) => (body: Record<string, any>, w: World) => {
  const doc = w.editable(name, idOf(body))
  checkNoReferences(name, doc, w)
  w.remove(name, doc.id)
}

/** Whether a record is in use, by others than those of the kind `except`. */
export const hasReferences = (name: string, doc: Doc, w: World, except?: string) =>
  Object.entries(kindRules(name).usedBy ?? {}).some(([user, fields]) => {
    const kinds = (user === '*' ? w.store.kinds(w.team) : [user]).filter((kind) => kind !== except)
    return kinds.flatMap((kind) => [fields].flat().flatMap((field) => w.by(kind, field, doc.id))).some(inUse)
  }) || Boolean(kindRules(name).inLines?.(doc, w))

/** Refuses if a record is in use. Called before deletion, which some kinds do by an edit with `status` 0. */
function checkNoReferences(name: string, doc: Doc, w: World) {
  if (hasReferences(name, doc, w)) refuse('该记录已被使用，不能删除')
}
