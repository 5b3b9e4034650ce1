import type { Doc } from './store'

const text = (value: unknown) => String(value ?? '')

/** The documents of one kind in a team, in the order in which they were made. Any field can be asked for its values. */
export class Group {
  private docs: Map<string, Doc>
  /** by field, then by value */
  private indexes = new Map<string, Map<string, Doc[]>>()

  constructor(docs: Doc[]) {
    this.docs = new Map(docs.map((doc) => [doc.id, doc]))
  }

  all() {
    return [...this.docs.values()]
  }
  get(id: string) {
    return this.docs.get(id)
  }
  /** a list of its own: whoever goes through it may change records meanwhile */
  by(field: string, value: unknown): Doc[] {
    const index = this.indexes.get(field) ?? this.indexBy(field)
    return index.get(text(value))?.slice() ?? []
  }

  put(doc: Doc) {
    const before = this.docs.get(doc.id)
    this.docs.set(doc.id, doc)
    for (const [field, index] of this.indexes) {
      if (!before) enter(index, field, doc)
      else if (text(before[field]) === text(doc[field])) {
        const alike = index.get(text(doc[field]))!
        alike[alike.indexOf(before)] = doc
      }
      // behind the others of its new value it would stand out of order
      else this.indexes.delete(field)
    }
  }
  remove(id: string) {
    const doc = this.docs.get(id)
    if (!doc) return
    this.docs.delete(id)
    for (const [field, index] of this.indexes) {
      const alike = index.get(text(doc[field]))!
      alike.splice(alike.indexOf(doc), 1)
    }
  }

  private indexBy(field: string) {
    const index = new Map<string, Doc[]>()
    for (const doc of this.docs.values()) enter(index, field, doc)
    this.indexes.set(field, index)
    return index
  }
}

function enter(index: Map<string, Doc[]>, field: string, doc: Doc) {
  const alike = index.get(text(doc[field]))
  if (alike) alike.push(doc)
  else index.set(text(doc[field]), [doc])
}
