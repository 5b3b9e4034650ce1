import type { Clock } from './clock'
import type { Files } from './files'
import type { Doc, Store } from './store'

/** A reason in Chinese that the user reads. Nothing of the request is kept. */
export class Refusal extends Error {}
export function refuse(reason: string): never {
  throw new Refusal(reason)
}

/** The records of one team, or with team '' those that belong to none: users, teams, sessions. */
export class Records {
  constructor(
    readonly store: Store,
    readonly clock: Clock,
    readonly files: Files,
    readonly team = '',
  ) {}

  /** oldest first */
  all(kind: string): Doc[] {
    return this.store.group(this.team, kind).all()
  }
  by(kind: string, field: string, value: unknown): Doc[] {
    return this.store.group(this.team, kind).by(field, value)
  }
  get(kind: string, id: unknown): Doc | undefined {
    return this.store.group(this.team, kind).get(String(id))
  }
  /** The record, or a refusal that says so. */
  need(kind: string, id: unknown, missing = '记录不存在或已删除'): Doc {
    return this.get(kind, id) ?? refuse(missing)
  }
  /** A record of this team by its id alone. */
  find(id: unknown): { kind: string; doc: Doc } | undefined {
    const place = this.store.place(String(id))
    const doc = place?.team === this.team ? this.get(place.kind, id) : undefined
    return doc && { kind: place!.kind, doc }
  }
  add(kind: string, fields: object, id = this.store.nextId()): Doc {
    const doc = { ...fields, id, createTime: this.clock.now }
    this.store.write(this.team, kind, doc)
    return doc
  }
  /** Lays the given fields over the record. */
  put(kind: string, id: unknown, fields: object): Doc {
    const before = this.need(kind, id)
    const doc = { ...before, ...fields, id: before.id, createTime: before.createTime }
    this.store.write(this.team, kind, doc)
    return doc
  }
  remove(kind: string, id: unknown) {
    if (this.get(kind, id)) this.store.remove(this.team, kind, String(id))
  }

  of(team: string) {
    return new Records(this.store, this.clock, this.files, team)
  }
  get now() {
    return this.clock.now
  }
  get today() {
    return this.clock.today
  }
}

/** What a request sees: its team's records, who asks, and `root` for what belongs to no team. */
export class World extends Records {
  readonly root: Records
  constructor(
    root: Records,
    readonly user: Doc,
    /** the user's membership in the team; undefined for those who belong to none */
    readonly member: Doc | undefined,
    team = 'none',
  ) {
    super(root.store, root.clock, root.files, team)
    this.root = root
  }
  /** Without a team there is nothing to read, and nowhere to write. */
  override add(kind: string, fields: object, id?: string): Doc {
    if (!this.member) refuse('请先加入团队')
    return super.add(kind, fields, id)
  }
}
