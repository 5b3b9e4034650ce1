import { contractStates } from '../../src/records/contract'
import { inUse } from '../kernel/kind'
import type { Doc } from '../kernel/store'
import type { Records, World } from '../kernel/world'
import { keepsPeople } from './people'

/**
 * The kinds of records with a responsible member, in the order of the form, with that field and the words for counting
 * them.
 */
export const keeperFields = [
  ['RentContract', 'fkDefEmp', '份业主合约'],
  ['RentAgreement', 'fkDefEmp', '份出租合约'],
  ['RentOwner', 'fkEnterpriseEmp', '位业主'],
  ['RentTenant', 'fkEnterpriseEmp', '位租客'],
] as const

/** The member who looks after a new tenant unless the form names one: whoever enters it, if they may change it later. */
export const defaultKeeper = (w: World) =>
  w.member && keepsPeople(w) ? { fkEnterpriseEmpId: w.member.id, fkEnterpriseEmpName: w.member.name } : {}

/** A text of the records that a leaving member has to hand over first; empty if there are none. */
export function keptRecordCounts(team: Records, member: Doc) {
  const counts = keeperFields.map(([kind, field, words]) => {
    const all = team.by(kind, `${field}Id`, member.id)
    const open = all.filter((doc) => inUse(doc) && doc.status !== contractStates.ended)
    return open.length && `${open.length}${words}`
  })
  return counts.filter(Boolean).join('、')
}
