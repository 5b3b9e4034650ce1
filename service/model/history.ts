import type { Doc, Stored } from '../kernel/store'
import type { Records } from '../kernel/world'

/** Former values of changed fields, valid until a day. */
interface Former {
  until: string
  fields: Record<string, unknown>
}
const formerOf = (doc: Doc): Former[] => doc.was ?? []

const createdOn = ({ createTime }: Doc) => createTime.slice(0, 10)

/** Changes fields of a record from today on, and keeps their former values for reports of earlier days. */
export function changeFromToday(w: Records, kind: string, id: unknown, fields: Record<string, unknown>): Doc {
  const doc = w.need(kind, id)
  const changed = Object.keys(fields).filter((key) => String(doc[key] ?? '') !== String(fields[key] ?? ''))
  // changes on a record's first day are corrections, without history
  if (!changed.length || createdOn(doc) === w.today) return w.put(kind, id, fields)
  const before = Object.fromEntries(changed.map((key) => [key, doc[key] ?? '']))
  const earlier = formerOf(doc).filter(({ until }) => until < w.today)
  const today = formerOf(doc).find(({ until }) => until === w.today)
  return w.put(kind, id, { ...fields, was: [...earlier, { until: w.today, fields: { ...before, ...today?.fields } }] })
}

/** A record as it was at the end of a day; before its creation, as it began. */
export function asOf<Of extends Doc | Stored>(doc: Of, day: string): Of {
  const since = formerOf(doc).filter(({ until }) => until > day)
  return since.length ? Object.assign({}, doc, ...since.toReversed().map(({ fields }) => fields)) : doc
}

export const asCreated = <Of extends Doc>(doc: Of): Of => asOf(doc, createdOn(doc))

/** All values that a field has had, each with the day since which the record says so. */
export function fieldHistory<Of extends Doc, Field extends keyof Of & string>(doc: Of, field: Field) {
  const former = formerOf(doc).filter(({ fields }) => field in fields)
  return [...former.map(({ fields }) => fields[field] as Of[Field]), doc[field]].map((value, at) => ({
    value,
    since: former[at - 1]?.until ?? '',
  }))
}

export const unchangedSince = (doc: Doc, field: string): string =>
  formerOf(doc).findLast(({ fields }) => field in fields)?.until ?? createdOn(doc)
