import type { Doc } from './store'

/**
 * An index key: a field, or a function of a document alone. Define such functions once, outside of calls, since each
 * gets an index.
 */
export type Key<Of = Doc> = Of extends unknown ? (keyof Of & string) | ((doc: Of) => unknown) : never

/** All documents with the same value of a key, in the order of their creation. */
interface Alike {
  docs: Doc[]
  /** cached results of `fold`, until one of the documents changes */
  folds?: Map<unknown, unknown>
}
type Index = Map<string, Alike>

const text = (value: unknown) => String(value ?? '')
const valueOf = (key: Key, doc: Doc) => text(typeof key === 'string' ? doc[key] : key(doc))
/** A key with the same value for all documents: `w.fold(kind, everyRecord, '', make)` computes something from them all. */
export const everyRecord = () => ''

/** The documents of one kind in a team, with indexes by any key and cached results of `fold`. */
export class Group {
  private docs = new Map<string, Doc>()
  /**
   * the position of each document in the order of creation; kept after its removal, which a refused request may undo
   */
  private order = new Map<string, number>()
  private indexes = new Map<Key, Index>()
  /** caches results for values without documents, too, since most bills have no payments yet */
  private none: Alike = { docs: [] }

  constructor(docs: Doc[]) {
    this.indexes.set(everyRecord, new Map([['', { docs }]]))
    for (const doc of docs) {
      this.docs.set(doc.id, doc)
      this.order.set(doc.id, this.order.size)
    }
  }

  all() {
    return this.by(everyRecord, '')
  }
  get(id: string) {
    return this.docs.get(id)
  }
  /** returns a copy, so that callers can change records while looping over it */
  by(key: Key, value: unknown): Doc[] {
    return this.index(key).get(text(value))?.docs.slice() ?? []
  }
  values(key: Key): string[] {
    return [...this.index(key)].flatMap(([value, { docs }]) => (docs.length ? [value] : []))
  }
  fold<T>(key: Key, value: unknown, make: (docs: readonly Doc[]) => T): T {
    const alike = this.index(key).get(text(value)) ?? this.none
    const folds = (alike.folds ??= new Map())
    if (!folds.has(make)) limitFunctions(folds).set(make, make(alike.docs))
    return folds.get(make) as T
  }

  put(doc: Doc) {
    const before = this.docs.get(doc.id)
    this.docs.set(doc.id, doc)
    if (!this.order.has(doc.id)) this.order.set(doc.id, this.order.size)
    for (const [key, index] of this.indexes) {
      const value = valueOf(key, doc)
      const former = before && valueOf(key, before)
      if (before && former !== value) this.splice(index, former!, before, true)
      this.splice(index, value, doc, former === value, doc)
    }
  }
  remove(id: string) {
    const doc = this.docs.get(id)
    if (!doc) return
    this.docs.delete(id)
    for (const [key, index] of this.indexes) this.splice(index, valueOf(key, doc), doc, true)
  }

  /** Removes a document from the list of one value, inserts it, or replaces it. */
  private splice(index: Index, value: string, { id }: Doc, out: boolean, ...into: Doc[]) {
    const docs = index.get(value)?.docs ?? []
    docs.splice(this.placeAmong(docs, id), Number(out), ...into)
    index.set(value, { docs })
  }

  private placeAmong(docs: Doc[], id: string) {
    const own = this.order.get(id)!
    const earlier = (place: number) => this.order.get(docs[place]!.id)! < own
    let [from, to] = [0, docs.length]
    // most changes concern the newest document
    if (!to || earlier(to - 1)) return to
    while (from < to) {
      const middle = (from + to) >> 1
      if (earlier(middle)) from = middle + 1
      else to = middle
    }
    return from
  }

  private index(key: Key): Index {
    const known = this.indexes.get(key)
    if (known) return known
    const index: Index = new Map()
    for (const doc of this.all()) {
      const value = valueOf(key, doc)
      const alike = index.get(value)
      if (alike) alike.docs.push(doc)
      else index.set(value, { docs: [doc] })
    }
    limitFunctions(this.indexes).set(key, index)
    return index
  }
}

/** Throws if there are too many functions: those that are created in each call would fill the memory. */
function limitFunctions<K, V>(byFunction: Map<K, V>) {
  if (byFunction.size > 50) throw new Error('w.by and w.fold need functions that are made once')
  return byFunction
}
