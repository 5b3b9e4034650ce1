import { isDeepStrictEqual } from 'node:util'
import type { Clock } from './clock'
import type { Files } from './files'
import type { Group, Key } from './group'
import type { Doc, DocOf, Store } from './store'
import { convertTextFields, valueFault } from './values'

/** Thrown to refuse a request, with a reason in Chinese for the user. All its changes are undone. */
export class Refusal extends Error {}
export function refuse(reason: string): never {
  throw new Refusal(reason)
}

/** Checks the values of everything that is stored, by any endpoint. */
function checkValues(fields: object, before?: Doc) {
  const fault = valueFault(fields, before)
  if (fault) refuse(fault)
}

/** Kinds with built-in records: every team has them before its own, and can't change them. */
export const builtInKinds = new Set<string>()

/** The records of one team, or with team '' those of no team: users, teams, sessions. */
export class Records {
  constructor(
    readonly store: Store,
    readonly clock: Clock,
    readonly files: Files,
    readonly team = '',
  ) {}

  /** oldest first */
  all<Kind extends string>(kind: Kind): DocOf<Kind>[] {
    return this.read(kind, (group) => group.all())
  }
  /** Records by the value of a field, or of a function of the record alone. */
  by<Kind extends string>(kind: Kind, key: Key<DocOf<Kind>>, value: unknown): DocOf<Kind>[] {
    return this.read(kind, (group) => group.by(key as Key, value))
  }
  /** The result of `make` for the records that `by` returns, cached until one of them changes. */
  fold<Kind extends string, T>(
    kind: Kind,
    key: Key<DocOf<Kind>>,
    value: unknown,
    make: (docs: readonly DocOf<Kind>[]) => T,
  ): T {
    if (this.builtInGroup(kind)) return make(this.by(kind, key, value))
    return this.store.group(this.team, kind).fold(key as Key, value, make as (docs: readonly Doc[]) => T)
  }
  values<Kind extends string>(kind: Kind, key: Key<DocOf<Kind>>): string[] {
    return [...new Set<string>(this.read(kind, (group) => group.values(key as Key)))]
  }
  get<Kind extends string>(kind: Kind, id: unknown): DocOf<Kind> | undefined {
    const doc = this.store.group(this.team, kind).get(String(id)) ?? this.builtInGroup(kind)?.get(String(id))
    return doc as DocOf<Kind> | undefined
  }
  /** The record; refuses the request if it doesn't exist. */
  need<Kind extends string>(kind: Kind, id: unknown, missing = '记录不存在或已删除'): DocOf<Kind> {
    return this.get(kind, id) ?? refuse(missing)
  }
  /** Like `need`, but also refuses built-in records, which can't be changed. */
  editable<Kind extends string>(kind: Kind, id: unknown): DocOf<Kind> {
    return this.builtInGroup(kind)?.get(String(id)) ? refuse('系统自带，不可更改') : this.need(kind, id)
  }
  /** Finds a record of any kind that the team can see. */
  find(id: unknown): { kind: string; doc: Doc } | undefined {
    const { team, kind } = this.store.place(String(id)) ?? {}
    const doc = kind && (team === this.team || !team) ? this.get(kind, id) : undefined
    return doc && { kind: kind!, doc }
  }
  add<Kind extends string>(kind: Kind, fields: Partial<DocOf<Kind>>, id = this.store.nextId()): DocOf<Kind> {
    checkValues(fields)
    const doc: Doc = convertTextFields({ ...fields, id, createTime: this.clock.now, revision: `${id}.1` })
    this.store.write(this.team, kind, doc)
    return doc as DocOf<Kind>
  }
  /** Updates the given fields of a record. Without a difference, its revision stays. */
  put<Kind extends string>(kind: Kind, id: unknown, fields: Partial<DocOf<Kind>>): DocOf<Kind> {
    const before = this.editable(kind, id)
    checkValues(fields, before)
    const { createTime, revision } = before
    const doc = convertTextFields({ ...before, ...fields, id: before.id, createTime, revision })
    if (isDeepStrictEqual(doc, before)) return before
    // at least the number of ids, so that no revision is used again after going back to a copy
    const next = Math.max(Number(revision!.split('.')[1]) + 1, this.store.idCount)
    const changed = { ...doc, revision: `${before.id}.${next}` }
    this.store.write(this.team, kind, changed)
    return changed
  }
  remove(kind: string, id: unknown) {
    if (this.get(kind, id)) this.store.remove(this.team, kind, this.editable(kind, id).id)
  }

  private builtInGroup(kind: string): Group | undefined {
    return this.team && builtInKinds.has(kind) ? this.store.group('', kind) : undefined
  }
  private read(kind: string, some: (group: Group) => any[]): any[] {
    const [delivered, own] = [this.builtInGroup(kind), this.store.group(this.team, kind)]
    return delivered ? [...some(delivered), ...some(own)] : some(own)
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

/** The view of a request: its team's records, its user, and `root` for records of no team. */
export class World extends Records {
  readonly root: Records
  constructor(
    root: Records,
    readonly user: Doc,
    /** the user's membership in the team; undefined without a team */
    readonly member: Doc | undefined,
    team = 'none',
    readonly session?: string,
  ) {
    super(root.store, root.clock, root.files, team)
    this.root = root
  }
  /** Refuses users without a team. */
  override add<Kind extends string>(kind: Kind, fields: Partial<DocOf<Kind>>, id?: string): DocOf<Kind> {
    if (!this.member) refuse('请先加入团队')
    return super.add(kind, fields, id)
  }
}

/** Caches a result for the current request, such as its user's rights. */
export function cachedForRequest<T>(find: (w: World) => T): (w: World) => T {
  const found = new WeakMap<World, { value: T }>()
  return (w) => {
    const known = found.get(w) ?? { value: find(w) }
    found.set(w, known)
    return known.value
  }
}

/**
 * Caches a result for a whole team until one of its records or the day changes. `asked` may have only few different
 * values, since each is cached.
 */
export function cachedForTeam<Asked extends (string | number | boolean)[], T>(find: (w: World, ...asked: Asked) => T) {
  const found = new WeakMap<Store, Map<string, { state: string; value: T }>>()
  return (w: World, ...asked: Asked): T => {
    const all = found.get(w.store) ?? new Map<string, { state: string; value: T }>()
    found.set(w.store, all)
    const key = [w.team, ...asked].join()
    const state = `${w.today} ${w.store.teamRevision(w.team)}`
    const known = all.get(key)
    if (known?.state === state) return known.value
    const value = find(w, ...asked)
    all.set(key, { state, value })
    return value
  }
}
