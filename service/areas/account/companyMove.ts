import dayjs from 'dayjs'
import { workOvertimeApi } from '../../../src/api/workOvertimeApi'
import { inUse } from '../../kernel/kind'
import { serveTo } from '../../kernel/serve'
import { printedNotice, sendCode, useCode } from '../../kernel/codes'
import type { Doc } from '../../kernel/store'
import { refuse, type Records, type World } from '../../kernel/world'
import { findBySerial } from '../../model/doors'
import { asOperator, existingTeam } from '../../model/people'
import { separateMoney } from './companyMoney'
import { checkMove } from './moveChecks'
import { ensureMember } from './movedPeople'

const movePurpose = (team: string) => `company move ${team}`

/**
 * Sends an operator who opens another team the code for moving a company there, at most every ten minutes, and returns
 * the notice of where it was printed.
 */
export function sendMoveCode(w: World, team: Doc) {
  if (team.id === w.team) return
  const sent = w.root.by('Code', 'phone', w.user.phone).find((code) => code.purpose === movePurpose(team.id))
  if (!sent || dayjs(w.now).diff(sent.createTime, 'minute') >= 10) sendCode(w.root, w.user.phone, movePurpose(team.id))
  return printedNotice(w.user.phone)
}

serveTo(asOperator, workOvertimeApi, {
  dataToEnt({ fkCompanyId, ddEnterpriseId, ddEnterpriseName, code }, w) {
    const company = w.need('RentCompany', fkCompanyId)
    const team = existingTeam(w.root, ddEnterpriseId)
    if (team.id === w.team) refuse('该公司已在此团队中')
    if (team.fullName !== ddEnterpriseName) refuse('请验证团队名称')
    useCode(w.root, w.user.phone, movePurpose(team.id), code)
    w.store.runWithoutLimits(() => {
      checkMove(w, company)
      separateMoney(w, company.id)
      moveCompany(w.root.of(w.team), company, team)
    })
    w.root.of(team.id).put('RentCompany', company.id, { defaultTag: 0 }) // the new team keeps its own default company
  },
})

interface Entry {
  kind: string
  doc: Doc
  /** all records of the team to which it refers */
  names: Entry[]
}

/** Kinds of records that stay in their team. */
const stayingKinds = ['EnterpriseEmp', 'Role', 'Shift', 'AuditApply', 'Message', 'Attendance', 'RentProcess']

/** The ids in a record, except those of members who were told of it: they needn't be known in the other team. */
const referredIds = ({ toldIds: _, ...doc }: Doc) => JSON.stringify(doc).match(/\d{19}/g) ?? []

function entriesOf({ store, team }: Records) {
  const all = new Map<string, Entry>()
  for (const kind of store.kinds(team))
    for (const doc of store.group(team, kind).all()) all.set(doc.id, { kind, doc, names: [] })
  for (const entry of all.values())
    entry.names = [...new Set(referredIds(entry.doc))]
      .flatMap((id) => all.get(id) ?? [])
      .filter((other) => other !== entry)
  return [...all.values()]
}

/**
 * Finds the companies of a record: the one in its own field, or those of the records to which it refers. Tenants,
 * buildings and words belong to none, a payment to that of its bill, and a transfer between two companies to both.
 */
function companyFinder() {
  const known = new Map<Entry, Set<string>>()
  return function of(entry: Entry): Set<string> {
    const { kind, doc, names } = entry
    const found = known.get(entry) ?? new Set<string>()
    if (known.has(entry) || stayingKinds.includes(kind)) return found
    known.set(entry, found)
    const own = kind === 'RentCompany' ? Number(doc.type) === 1 && doc.id : doc.fkCompanyId || doc.companyId
    const between = kind === 'RentTransfer'
    if (own && !between) return found.add(own)
    if (kind === 'RentCompany') return found
    const masters = kind === 'Payment' ? names.filter((other) => other.doc.id === doc.billId) : names
    for (const other of masters) if (between || other.kind !== 'RentAccount') for (const id of of(other)) found.add(id)
    return found
  }
}

/** The records without a company to which `from` refers, directly or not. */
function referencedEntries(from: Entry[], ownersOf: (entry: Entry) => Set<string>) {
  const shared = new Set<Entry>()
  const visit = ({ names }: Entry) => {
    for (const other of names) {
      if (shared.has(other) || stayingKinds.includes(other.kind) || ownersOf(other).size) continue
      shared.add(other)
      visit(other)
    }
  }
  from.forEach(visit)
  return shared
}

/**
 * Moves a company to another team with all its records. Records that others in the old team use, too, are copied. Its
 * members stay.
 */
function moveCompany(from: Records, company: Doc, team: Doc) {
  const { store } = from
  const all = entriesOf(from)
  const ownersOf = companyFinder()
  const own = all.filter((entry) => ownersOf(entry).has(company.id))
  const leaving = new Set(own.filter((entry) => ownersOf(entry).size === 1))
  const shared = referencedEntries(own, ownersOf)
  const others = all.filter((entry) => !leaving.has(entry) && !shared.has(entry))
  const needed = referencedEntries(others, ownersOf)
  const stays = (entry: Entry) => !leaving.has(entry) && (!shared.has(entry) || needed.has(entry))

  const going = [...own, ...shared]
  const staff = all.filter(({ kind, doc }) => kind === 'EnterpriseEmp' && doc.fkCompanyId === company.id && inUse(doc))
  const people = new Set([
    ...staff,
    ...going.flatMap(({ names }) => names.filter(({ kind }) => kind === 'EnterpriseEmp')),
  ])
  const holders: Doc[] = from.by('Shareholding', 'companyId', company.id).at(-1)?.rows ?? []
  const payees = new Set([
    ...going.map(({ doc }) => doc.objPersonId),
    ...holders.map(({ fkRentPeopleId }) => fkRentPeopleId),
  ])
  const renamed = new Map([
    ...going.filter(stays).map(({ doc }) => [doc.id, store.nextId()] as const),
    ...[...people].map(
      ({ doc }) => [doc.id, ensureMember(from.of(team.id), team.fkUserId, company, doc, payees.has(doc.id))] as const,
    ),
  ])
  const known = idsOf(all)
  const moved = idsOf(going)
  const gone = idsOf(going.filter((entry) => !stays(entry)))
  const idThere = (id: string) => renamed.get(id) ?? (known.has(id) && !moved.has(id) ? '' : id)
  const idHere = (id: string) => (gone.has(id) ? '' : id)
  const root = from.of('')
  for (const { kind, doc } of going) {
    if (gone.has(doc.id)) store.remove(from.team, kind, doc.id)
    store.write(team.id, kind, withNewIds(doc, idThere))
    // whoever scans the code on a door is led to the team of its serial number
    const serial = kind === 'Device' && gone.has(doc.id) && findBySerial(root, 'DeviceSerial', doc.sn)
    if (serial) root.put('DeviceSerial', serial.id, { team: team.id })
  }
  for (const { kind, doc, names } of all)
    if (!gone.has(doc.id) && names.some((other) => gone.has(other.doc.id)))
      store.write(from.team, kind, withNewIds(doc, idHere))
}

const idsOf = (entries: Entry[]) => new Set(entries.map(({ doc }) => doc.id))

/**
 * Replaces the ids in a record. References to records that are now in another team become empty, but what belonged to a
 * company there has always belonged to its present one.
 */
function withNewIds(doc: Doc, now: (id: string) => string) {
  const moved = JSON.parse(JSON.stringify(doc).replace(/\d{19}/g, now)) as Doc
  for (const { fields } of moved.was ?? []) if (fields.fkCompanyId === '') fields.fkCompanyId = moved.fkCompanyId
  return moved
}
