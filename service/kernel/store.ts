import Database from 'better-sqlite3'

/** Whatever a record holds besides, it has these. Documents are replaced, never changed in place. */
export interface Doc {
  readonly id: string
  readonly createTime: string
  readonly [field: string]: any
}
type Group = Map<string, Doc>

interface Place {
  team: string
  kind: string
}

/** ids are text: 19 digits do not fit a number */
const firstId = 1800000000000000000n

/** One file of JSON documents, by team and kind; those in use stay parsed in memory. */
export class Store {
  private db: Database.Database
  private groups = new Map<string, Group>()
  private indexes = new Map<string, Map<string, Doc[]>>()
  private undo: (() => void)[] = []
  private places = new Map<string, Place | undefined>()
  private last: bigint

  constructor(file: string | Buffer) {
    this.db = new Database(file)
    this.db.pragma('journal_mode = WAL')
    this.db.exec(`
      CREATE TABLE IF NOT EXISTS doc (id TEXT PRIMARY KEY, team TEXT NOT NULL, kind TEXT NOT NULL, json TEXT NOT NULL);
      CREATE INDEX IF NOT EXISTS team_kind ON doc (team, kind);
    `)
    const { last } = this.db.prepare('SELECT max(id) AS last FROM doc').get() as { last: string | null }
    const given = firstId + BigInt(this.db.pragma('user_version', { simple: true }) as number)
    this.last = last && BigInt(last) > given ? BigInt(last) : given
  }

  nextId() {
    return String(++this.last)
  }

  kinds(team: string) {
    return this.db.prepare('SELECT DISTINCT kind FROM doc WHERE team = ?').pluck().all(team) as string[]
  }

  /** in the order in which they were made */
  group(team: string, kind: string): Group {
    const key = `${team} ${kind}`
    let group = this.groups.get(key)
    if (!group) {
      const rows = this.db
        .prepare('SELECT json FROM doc WHERE team = ? AND kind = ? ORDER BY rowid')
        .pluck()
        .all(team, kind)
      group = new Map(rows.map((json) => JSON.parse(json as string) as Doc).map((doc) => [doc.id, doc]))
      this.groups.set(key, group)
    }
    return group
  }

  /** All documents of a kind whose field has this value, without looking through the others. */
  by(team: string, kind: string, field: string, value: unknown): Doc[] {
    const key = `${team} ${kind} ${field}`
    let index = this.indexes.get(key)
    if (!index) {
      index = new Map()
      for (const doc of this.group(team, kind).values()) {
        const name = String(doc[field] ?? '')
        const docs = index.get(name)
        if (docs) docs.push(doc)
        else index.set(name, [doc])
      }
      this.indexes.set(key, index)
    }
    return index.get(String(value ?? '')) ?? []
  }

  /** Where a document lies, whatever its kind. */
  place(id: string) {
    if (!this.places.has(id))
      this.places.set(id, this.db.prepare('SELECT team, kind FROM doc WHERE id = ?').get(id) as Place)
    return this.places.get(id)
  }

  write(team: string, kind: string, doc: Doc) {
    this.db
      .prepare(
        'INSERT INTO doc (id, team, kind, json) VALUES (?, ?, ?, ?) ON CONFLICT (id) DO UPDATE SET json = excluded.json',
      )
      .run(doc.id, team, kind, JSON.stringify(doc))
    this.remember(team, kind, doc.id, doc)
  }

  remove(team: string, kind: string, id: string) {
    this.db.prepare('DELETE FROM doc WHERE id = ?').run(id)
    this.remember(team, kind, id, undefined)
  }

  private remember(team: string, kind: string, id: string, doc: Doc | undefined) {
    this.places.delete(id)
    const group = this.group(team, kind)
    const before = group.get(id)
    if (doc) group.set(id, doc)
    else group.delete(id)
    for (const [key, index] of this.indexes) {
      if (!key.startsWith(`${team} ${kind} `)) continue
      const field = key.slice(`${team} ${kind} `.length)
      const value = String((doc ?? before)?.[field] ?? '')
      const docs = index.get(value) ?? []
      // only what moves to another value would lose its place in the order
      if (before && doc && String(before[field] ?? '') !== value) this.indexes.delete(key)
      else if (!doc)
        index.set(
          value,
          docs.filter((other) => other.id !== id),
        )
      else index.set(value, before ? docs.map((other) => (other.id === id ? doc : other)) : [...docs, doc])
    }
    // a removed document would come back at the end, so its group is read anew
    this.undo.push(() => (before && doc ? group.set(id, before) : this.groups.delete(`${team} ${kind}`)))
  }

  /** All of it or nothing, in the file and in memory. */
  transaction<T>(run: () => T): T {
    this.undo = []
    try {
      return this.db.transaction(() => {
        const result = run()
        // an id is never given out again, even after its document is gone
        if (this.undo.length) this.db.pragma(`user_version = ${this.last - firstId}`)
        return result
      })()
    } catch (error) {
      for (const step of this.undo.reverse()) step()
      this.indexes.clear()
      this.places.clear()
      throw error
    }
  }

  image(): Buffer {
    return this.db.serialize()
  }
  close() {
    this.db.close()
  }
}
