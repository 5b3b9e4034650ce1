import { randomInt } from 'node:crypto'
import { closeSync, existsSync, mkdirSync, openSync, renameSync, rmSync, writeSync } from 'node:fs'
import { dirname, join } from 'node:path'
import Database from 'better-sqlite3'
import type { Kinds } from '../model/stored'
import { Allowances, Budget, runUncharged } from './budget'
import { flushFile } from './files'
import { Group } from './group'

/** Fields of every record. Documents are replaced, never changed in place. */
export interface Stored {
  readonly id: string
  readonly createTime: string
  /** id and version of the record; changes with every update */
  readonly revision?: string
}
export interface Doc extends Stored {
  readonly [field: string]: any
}
/** The type of a kind's records, if it is declared. */
export type DocOf<Kind extends string> = Kind extends keyof Kinds ? Readonly<Kinds[Kind]> : Doc

interface Place {
  team: string
  kind: string
}

/** A change to a document: its state before and after. */
export interface RecordChange extends Place {
  id: string
  before?: Doc
  after?: Doc
}

/** ids are text, since numbers can't hold 19 digits */
const firstId = 1800000000000000000n
const million = 1_000_000

const tables = `
  CREATE TABLE IF NOT EXISTS doc (id TEXT PRIMARY KEY, team TEXT NOT NULL, kind TEXT NOT NULL, json TEXT NOT NULL);
  CREATE INDEX IF NOT EXISTS team_kind ON doc (team, kind);
  CREATE TABLE IF NOT EXISTS answered (number TEXT PRIMARY KEY, day TEXT NOT NULL, answer TEXT NOT NULL) WITHOUT ROWID;
`

/** Thrown when the service can't start because of something on this machine. The message is complete for its user. */
export class CannotStart extends Error {}

const inUseMessage = (file: unknown) => `${String(file)} is in use: another service runs on this folder. End it first.`
const damageMessage = (file: unknown) =>
  `${String(file)} is damaged or empty. SERVER.md tells how to go back to a copy of the records.`

/** Whether a database is complete: a partly copied one would silently lack records. */
const isWhole = (db: Database.Database) =>
  Boolean(db.prepare("SELECT 1 FROM sqlite_master WHERE name = 'doc'").get()) &&
  db.pragma('quick_check(1)', { simple: true }) === 'ok'

function openDatabase(file: string | Buffer) {
  const isNew = typeof file !== 'string' || !existsSync(file)
  const db = new Database(file, { timeout: 1000 })
  try {
    // a second service would not see what this one caches
    db.pragma('locking_mode = EXCLUSIVE')
    if (!isNew && !isWhole(db)) throw new CannotStart(damageMessage(file))
    db.pragma('journal_mode = WAL')
    db.pragma('synchronous = FULL') // answered changes survive a crash of the machine
    db.exec(`BEGIN EXCLUSIVE; ${tables} COMMIT`)
  } catch (error) {
    db.close()
    const { code = '' } = error as { code?: string }
    const reason = /^SQLITE_BUSY/.test(code)
      ? inUseMessage(file)
      : /^SQLITE_(CORRUPT|NOTADB)/.test(code) && damageMessage(file)
    throw reason ? new CannotStart(reason, { cause: error }) : error
  }
  return {
    db,
    read: db.prepare('SELECT json FROM doc WHERE team = ? AND kind = ? ORDER BY rowid').pluck(),
    place: db.prepare('SELECT team, kind FROM doc WHERE id = ?'),
    kinds: db.prepare('SELECT DISTINCT kind FROM doc WHERE team = ?').pluck(),
    teams: db.prepare("SELECT DISTINCT team FROM doc WHERE team <> ''").pluck(),
    write: db.prepare(
      'INSERT INTO doc (id, team, kind, json) VALUES (?, ?, ?, ?) ON CONFLICT (id) DO UPDATE SET json = excluded.json',
    ),
    remove: db.prepare('DELETE FROM doc WHERE id = ?'),
    answer: db.prepare('SELECT answer FROM answered WHERE number = ?').pluck(),
    keepAnswer: db.prepare('INSERT INTO answered (number, day, answer) VALUES (?, ?, ?)'),
    forgetAnswers: db.prepare('DELETE FROM answered WHERE day < ?'),
  }
}

/** A database of JSON documents by team and kind. Those in use stay parsed in memory. */
export class Store {
  private file: ReturnType<typeof openDatabase>
  /** by team, then by kind */
  private groups = new Map<string, Map<string, Group>>()
  /** caches where documents are; ids are never reused, and a document moves only by being removed and written again */
  private places = new Map<string, Place>()
  /** the groups whose documents were added to `places`, all at once */
  private placed = new WeakSet<Group>()
  /** of the current request */
  private budget?: Budget
  private allowances = new Allowances()
  /** changes by the current or the last request */
  changes: RecordChange[] = []
  /** number of changes to each team's records */
  private changesByTeam = new Map<string, number>()
  private lastId: bigint

  constructor(private path: string | Buffer) {
    this.file = openDatabase(path)
    const { db } = this.file
    const last = db.prepare('SELECT max(id) FROM doc').pluck().get() as string | null
    const stored = db.pragma('user_version', { simple: true }) as number
    // in a copy, see `markCopy`; another number each time, since somebody may go back to a copy twice
    const left = stored && stored % million === 0 ? randomInt(50 * million) : 0
    const given = firstId + BigInt(stored + left)
    this.lastId = last && BigInt(last) > given ? BigInt(last) : given
  }

  nextId() {
    return String(++this.lastId)
  }
  /** The number of ids that were given out, or left out by a copy. */
  get idCount() {
    return Number(this.lastId - firstId)
  }

  kinds(team: string) {
    return this.file.kinds.all(team) as string[]
  }
  teams() {
    return this.file.teams.all() as string[]
  }

  group(team: string, kind: string): Group {
    this.budget?.checkTime()
    const known = this.groups.get(team)?.get(kind)
    if (known) return known
    if (!this.groups.has(team)) this.groups.set(team, new Map())
    runUncharged(() => {
      const rows = this.file.read.all(team, kind) as string[]
      this.groups.get(team)!.set(kind, new Group(rows.map((json) => JSON.parse(json) as Doc)))
    })
    return this.groups.get(team)!.get(kind)!
  }

  /** The team and kind of a document, even of a removed one. */
  place(id: string): Place | undefined {
    const known = this.places.get(id)
    if (known) return known
    const place = this.file.place.get(id) as Place | undefined
    if (!place) return
    this.places.set(id, place)
    // other documents of its kind will follow, and asking the database for each takes long
    const group = this.groups.get(place.team)?.get(place.kind)
    if (group && !this.placed.has(group)) {
      this.placed.add(group)
      for (const other of group.all()) this.places.set(other.id, place)
    }
    return place
  }

  /** Changes with every change to a record that the team can see. */
  teamRevision(team: string) {
    return `${this.changesByTeam.get('') ?? 0} ${this.changesByTeam.get(team) ?? 0}`
  }
  private countChange(team: string) {
    this.changesByTeam.set(team, (this.changesByTeam.get(team) ?? 0) + 1)
  }

  write(team: string, kind: string, doc: Doc) {
    const group = this.group(team, kind)
    const before = group.get(doc.id)
    const json = JSON.stringify(doc)
    this.budget?.countWritten(json.length)
    this.file.write.run(doc.id, team, kind, json)
    group.put(doc)
    if (!before) this.places.delete(doc.id)
    this.countChange(team)
    this.changes.push({ team, kind, id: doc.id, before, after: doc })
  }

  remove(team: string, kind: string, id: string) {
    const group = this.group(team, kind)
    const before = group.get(id)
    this.file.remove.run(id)
    group.remove(id)
    this.countChange(team)
    if (before) this.changes.push({ team, kind, id, before })
  }

  private undoChange({ team, kind, id, before }: RecordChange) {
    const group = this.groups.get(team)?.get(kind) // not `this.group`, which may refuse since the time is up
    this.countChange(team)
    if (before) return group?.put(before)
    group?.remove(id)
    this.places.delete(id)
  }

  runWithinLimits<T>(who: string, day: string, run: () => T): T {
    return this.allowances.spend(who, day, (budget) => {
      this.budget = budget
      try {
        return run()
      } finally {
        this.budget = undefined
      }
    })
  }

  /** Runs work that can't be split, without limits, and without charging it to the user. */
  runWithoutLimits(work: () => void) {
    this.budget = undefined
    runUncharged(work)
  }

  /** Runs a transaction, both in the database and in memory. */
  transaction<T>(run: () => T): T {
    const { db } = this.file
    if (!db.inTransaction) this.changes = []
    const earlier = this.changes.length
    try {
      return db.transaction(() => {
        const result = run()
        // remembers the last id, so that it isn't reused after its document was removed
        if (this.changes.length) db.pragma(`user_version = ${this.lastId - firstId}`)
        return result
      })()
    } catch (error) {
      for (const change of this.changes.splice(earlier).toReversed()) this.undoChange(change)
      throw error
    }
  }

  /** The number of the last migration that has run. */
  get version() {
    return this.file.db.pragma('application_id', { simple: true }) as number
  }
  set version(version: number) {
    this.file.db.pragma(`application_id = ${version}`)
  }

  /** Replaces records of all teams in the database only, since there may be more than fit into memory. */
  rewrite(make: (doc: Doc) => Doc) {
    const { db } = this.file
    const next = db.prepare('SELECT rowid, json FROM doc WHERE rowid > ? ORDER BY rowid LIMIT 1000')
    const write = db.prepare('UPDATE doc SET json = ? WHERE rowid = ?')
    let rows: { rowid: number; json: string }[] = []
    while ((rows = next.all(rows.at(-1)?.rowid ?? 0) as typeof rows).length)
      for (const { rowid, json } of rows) {
        const doc = JSON.parse(json) as Doc
        const made = make(doc)
        if (made !== doc) write.run(JSON.stringify(made), rowid)
      }
    this.clearCaches()
  }
  clearCaches() {
    this.groups.clear()
    this.places.clear()
    this.countChange('')
  }

  /** The number of changes to the database since the start. */
  get changeCount() {
    return this.file.db.prepare('SELECT total_changes()').pluck().get() as number
  }
  /** Copies the database to a file beside it, completely or not at all. */
  copy(name: string) {
    const made = this.beginCopy('unfinished')
    if (!made) return
    this.file.db.prepare('VACUUM INTO ?').run(made)
    this.markCopy(made)
    renameSync(made, join(dirname(made), name))
  }
  /** Like `copy`, but in steps between which other requests are answered. Fails if the service ends meanwhile. */
  async copyInSteps(name: string) {
    const made = this.beginCopy('unfinished-steps')
    if (!made) return
    const pages = 100
    let flushed: boolean | undefined
    const over = () => void (flushed = true) // the database reports errors itself
    function progress({ remainingPages }: Database.BackupMetadata) {
      if (remainingPages > pages || flushed) return pages
      // the last step would wait for the disk and delay all requests for seconds, so flush first
      if (flushed === undefined) void flushFile(made!).then(over, over)
      flushed = false
      return 0
    }
    await this.file.db.backup(made, { progress })
    this.markCopy(made)
    renameSync(made, join(dirname(made), name))
  }
  /**
   * Marks a file as a copy by a whole number of millions, at least one million above the last id. When the copy takes the
   * place of the database, these ids are left out. Otherwise new records would get the ids of lost ones, which pages on
   * phones still show and could change.
   */
  private markCopy(copy: string) {
    const given = Buffer.alloc(4)
    given.writeInt32BE((Math.floor(this.idCount / million) + 2) * million)
    // `user_version` in the file's header; opened as a database, the copy could leave further files beside it
    const file = openSync(copy, 'rs+')
    try {
      writeSync(file, given, 0, 4, 60)
    } finally {
      closeSync(file)
    }
  }
  /** The path of an unfinished copy; undefined for a database in memory. */
  private beginCopy(name: string) {
    if (typeof this.path !== 'string' || this.path === ':memory:') return
    const made = join(dirname(this.path), 'copies', name)
    mkdirSync(dirname(made), { recursive: true })
    for (const left of [made, `${made}-journal`]) rmSync(left, { force: true })
    return made
  }

  /** The stored answer to the submission with this idempotency key, if it has arrived before. */
  answerTo(number: string): unknown {
    const json = this.file.answer.get(number) as string | undefined
    return json && JSON.parse(json)
  }
  /** Stores an answer. Call it in the transaction that stores the submission. */
  keepAnswer(number: string, day: string, answer: unknown) {
    this.file.keepAnswer.run(number, day, JSON.stringify(answer))
  }
  forgetAnswers(before: string) {
    this.file.forgetAnswers.run(before)
  }

  image(): Buffer {
    return this.file.db.serialize()
  }
  close() {
    this.file.db.close()
  }
}
