import { contractStates } from '../../src/records/contract'
import { keptKinds } from '../../src/records/keeping'
import { inUse } from '../kernel/kind'
import type { Doc } from '../kernel/store'
import type { Records, World } from '../kernel/world'
import { keepsPeople } from './people'

/** The member who looks after a new tenant unless the form names one: whoever enters it, if they may change it later. */
export const defaultKeeper = (w: World) =>
  w.member && keepsPeople(w) ? { fkEnterpriseEmpId: w.member.id, fkEnterpriseEmpName: w.member.name } : {}

/** A text of the records that a leaving member has to hand over first; empty if there are none. */
export function keptRecordCounts(team: Records, member: Doc) {
  const counts = keptKinds.map(({ kind, field, name, measure }) => {
    const all = team.by(kind, `${field}Id`, member.id)
    const open = all.filter((doc) => inUse(doc) && doc.status !== contractStates.ended)
    return open.length && `${open.length}${measure}${name}`
  })
  return counts.filter(Boolean).join('、')
}
