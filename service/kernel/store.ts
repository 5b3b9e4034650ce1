import Database from 'better-sqlite3'
import { Group } from './group'
import { inWords } from './values'

/** Whatever a record holds besides, it has these. Documents are replaced, never changed in place. */
export interface Doc {
  readonly id: string
  readonly createTime: string
  /** which state of which record this is; another one with every change */
  readonly revision?: string
  readonly [field: string]: any
}

interface Place {
  team: string
  kind: string
}

/** What was written of a document: how it was before, and how it is since. */
export interface Change extends Place {
  id: string
  before?: Doc
  after?: Doc
}

/** Records that were stored before these were counted begin with none. */
const marked = (doc: Doc): Doc => (doc.revision ? doc : { ...doc, revision: `${doc.id}.0` })

/** ids are text: 19 digits do not fit a number */
const firstId = 1800000000000000000n

const tables = `
  CREATE TABLE IF NOT EXISTS doc (id TEXT PRIMARY KEY, team TEXT NOT NULL, kind TEXT NOT NULL, json TEXT NOT NULL);
  CREATE INDEX IF NOT EXISTS team_kind ON doc (team, kind);
`

/** Something on this machine is taken. The message says all that its user needs to know. */
export class InUse extends Error {}

function open(file: string | Buffer) {
  const db = new Database(file, { timeout: 1000 })
  try {
    // what one service keeps in memory, another would not see change
    db.pragma('locking_mode = EXCLUSIVE')
    db.pragma('journal_mode = WAL')
    db.exec(`BEGIN EXCLUSIVE; ${tables} COMMIT`)
  } catch (error) {
    db.close()
    if (!/^SQLITE_BUSY/.test((error as { code?: string }).code ?? '')) throw error
    throw new InUse(`${String(file)} is in use: another service runs on this folder. End it first.`, { cause: error })
  }
  return {
    db,
    read: db.prepare('SELECT json FROM doc WHERE team = ? AND kind = ? ORDER BY rowid').pluck(),
    place: db.prepare('SELECT team, kind FROM doc WHERE id = ?'),
    kinds: db.prepare('SELECT DISTINCT kind FROM doc WHERE team = ?').pluck(),
    write: db.prepare(
      'INSERT INTO doc (id, team, kind, json) VALUES (?, ?, ?, ?) ON CONFLICT (id) DO UPDATE SET json = excluded.json',
    ),
    remove: db.prepare('DELETE FROM doc WHERE id = ?'),
  }
}

/** One file of JSON documents, by team and kind; those in use stay parsed in memory. */
export class Store {
  private file: ReturnType<typeof open>
  /** by team, then by kind */
  private groups = new Map<string, Map<string, Group>>()
  /** an id is never given out again; a document changes its place only by being removed and written anew */
  private places = new Map<string, Place>()
  /** what the last request, or the one under way, has written */
  changes: Change[] = []
  private last: bigint

  constructor(file: string | Buffer) {
    this.file = open(file)
    const { db } = this.file
    const last = db.prepare('SELECT max(id) FROM doc').pluck().get() as string | null
    const given = firstId + BigInt(db.pragma('user_version', { simple: true }) as number)
    this.last = last && BigInt(last) > given ? BigInt(last) : given
  }

  nextId() {
    return String(++this.last)
  }

  kinds(team: string) {
    return this.file.kinds.all(team) as string[]
  }

  group(team: string, kind: string): Group {
    const known = this.groups.get(team)?.get(kind)
    if (known) return known
    const rows = this.file.read.all(team, kind) as string[]
    const group = new Group(rows.map((json) => marked(inWords(JSON.parse(json) as Doc))))
    if (!this.groups.has(team)) this.groups.set(team, new Map())
    this.groups.get(team)!.set(kind, group)
    return group
  }

  /** Where a document lies or lay, whatever its kind. */
  place(id: string): Place | undefined {
    const place = this.places.get(id) ?? (this.file.place.get(id) as Place | undefined)
    if (place) this.places.set(id, place)
    return place
  }

  write(team: string, kind: string, doc: Doc) {
    const group = this.group(team, kind)
    const before = group.get(doc.id)
    this.file.write.run(doc.id, team, kind, JSON.stringify(doc))
    group.put(doc)
    if (!before) this.places.delete(doc.id)
    this.changes.push({ team, kind, id: doc.id, before, after: doc })
  }

  remove(team: string, kind: string, id: string) {
    const group = this.group(team, kind)
    const before = group.get(id)
    this.file.remove.run(id)
    group.remove(id)
    if (before) this.changes.push({ team, kind, id, before })
  }

  private takeBack({ team, kind, id, before }: Change) {
    const group = this.group(team, kind)
    if (before) return group.put(before)
    group.remove(id)
    this.places.delete(id)
  }

  /** All of it or nothing, in the file and in memory. */
  transaction<T>(run: () => T): T {
    const { db } = this.file
    if (!db.inTransaction) this.changes = []
    const earlier = this.changes.length
    try {
      return db.transaction(() => {
        const result = run()
        // an id is never given out again, even after its document is gone
        if (this.changes.length) db.pragma(`user_version = ${this.last - firstId}`)
        return result
      })()
    } catch (error) {
      for (const change of this.changes.splice(earlier).toReversed()) this.takeBack(change)
      throw error
    }
  }

  image(): Buffer {
    return this.file.db.serialize()
  }
  close() {
    this.file.db.close()
  }
}
