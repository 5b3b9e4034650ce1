/*
 * Empties the Expense records of the given teams and writes the pending ones above 0 again as
 * RentOtherBill under the same id, each with a Decision of status 1 by the claimant. Reading goes
 * through the team, but removing and writing go straight to the store, so the id and revision of
 * the decision are set here.
 */
import { round } from '../../src/utils/money'
import { isDay } from '../../src/records/term'
import type { Change } from '../kernel/changes'
import type { Records } from '../kernel/world'

const pending = 2

/** The levels of the process for payment requests, as set up last. */
const levelsOf = (team: Records): object[] => {
  // The last process found counts. A missing list and an empty one both give one level without
  // approvers, so that `curAuditLevel: 1` has a level to point at.
  const levels: object[] = team.by('RentProcess', 'processId', 102).at(-1)?.levels ?? []
  return levels.length ? levels : [{ empIds: [] }]
}

/** Turns pending claims into payment requests. Deletes handled ones, and those of 0. */
export const change: Change = ({ store }, teams) => {
  for (const team of teams)
    for (const claim of team.all('Expense')) {
      const { id, createTime, status, applyAmounts, applyTime, memo, ...fields } = claim
      store.remove(team.team, 'Expense', id)
      const applyAmount = round(applyAmounts)
      // The claim is removed by now, so skipping it here deletes it for good. The negated
      // comparison also skips NaN.
      if (status !== pending || !(applyAmount > 0)) continue
      // nobody had to say when they spent it
      const claimedAt: string = isDay(applyTime?.slice(0, 10)) ? applyTime : createTime
      const levels = levelsOf(team)
      const { objPersonId: empId, objPersonName: empName } = claim
      store.write(team.team, 'RentOtherBill', {
        ...fields,
        id,
        createTime,
        type: 2,
        status,
        levels,
        fkProcessLevel: levels.length,
        curAuditLevel: 1,
        billDate: claimedAt.slice(0, 10),
        claimedAt,
        fkFeeItemId: '1405441409755576005',
        fkFeeItemName: '员工报销',
        objPersonType: 7,
        applyAmount,
        otherAmount: 0,
        realAmount: applyAmount,
        billMemo: memo,
        createName: empName,
      })
      const handedIn = store.nextId()
      const decision = { docId: id, status: 1, empId, empName, createTime, revision: `${handedIn}.1` }
      store.write(team.team, 'Decision', { ...decision, id: handedIn })
    }
}
