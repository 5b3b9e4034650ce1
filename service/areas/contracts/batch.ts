/*
 * Serves the batch locking of draft contracts, for owners' contracts and tenants' leases alike.
 * The list gives each draft with its warnings and the total of its past bills, and the submission
 * locks the chosen ids. `drafts` sets the status after spreading the query, so a status in the
 * query has no effect on the list or the counts.
 */
import { leaseApi } from '../../../src/api/leaseApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import type { Side } from '../../../src/records/billPlan'
import { contractStates } from '../../../src/records/contract'
import { sum } from '../../../src/utils/money'
import { serveTo, when } from '../../kernel/serve'
import { refuse, type World } from '../../kernel/world'
import { billsOf, sides } from '../../model/contractBills'
import { contracts, describedContract } from '../../model/contracts'
import { refuseHandled } from '../../model/documents'
import { leaseStartWarning } from '../../model/doors'
import { letsRooms } from '../../model/people'
import { seenOf } from '../../model/seen'
import type { Contract } from '../../model/stored'
import { lockContracts } from './parties'

type Body = Record<string, any>

/** Contracts that can be locked: those whose terms are still a draft. */
const drafts = (w: World, side: Side, query: Body = {}) =>
  contracts(w, side, { ...query, status: contractStates.draft })

/** A draft's past bills, which are claimed as soon as it is locked, though they may have been paid elsewhere. */
function pastTotals(w: World, side: Side, { id }: Contract) {
  // A bill due today isn't past yet, and bills of zero or less are left out, so they can't reduce
  // the total.
  const past = billsOf(w, side, id).filter((bill) => bill.payDateCreate < w.today && bill.totalAmountReal > 0)
  return { pastCount: past.length, pastAmount: sum(past.map(({ totalAmountReal }) => totalAmountReal)) }
}

/** Locks many contracts: all of them, or none. */
const lockAll = (side: Side) => (body: Body, w: World) => {
  const ids: string[] = body.ids ?? []
  if (!ids.length) refuse('请至少选择一项')
  // All ids are checked before `lockContracts` gets any. If one of three is no longer a draft,
  // `refuseHandled` is told of that one alone.
  const gone = ids.filter((id) => w.need(sides[side].kind, id).status !== contractStates.draft)
  if (gone.length) refuseHandled(w, gone)
  lockContracts(w, side, ids)
}

// Both sides share the same two API methods, so each pass registers them under its own `dataType`.
// The list's key follows from it: `data100` for owners, `data101` for leases.
for (const [dataType, side] of [
  [100, 'owner'],
  [101, 'lease'],
] as const) {
  const codes = { operaType: 1, dataType }
  serveTo(letsRooms, leaseApi, {
    getPageListBatchOperaData: when(codes, (query, w) => ({
      [`data${dataType}`]: drafts(w, side, query).map((contract) => ({
        ...describedContract(w, contract),
        ...pastTotals(w, side, contract),
        ...(side === 'lease' && { openBefore: leaseStartWarning(w, contract) }),
        seen: seenOf(w, contract.id),
      })),
    })),
    saveBatchSubmit: when(codes, lockAll(side)),
  })
}
serveTo(letsRooms, newfunctionApi, {
  getCountOprate: (_, w) => ({
    contractCount: drafts(w, 'owner').length,
    agreementCount: drafts(w, 'lease').length,
  }),
})
