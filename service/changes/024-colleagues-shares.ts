import { updateEach, type Change } from '../kernel/changes'
import type { Doc } from '../kernel/store'
import type { Records } from '../kernel/world'

/** Returns the account of a shareholder, or nothing if it is right or belongs to nobody on the staff. */
function corrected(team: Records, id: unknown, bank?: string | null, branch?: string | null) {
  const member = team.get('EnterpriseEmp', id)
  if (member && bank && (bank.includes('银行') || bank === member.accountName))
    return { name: member.name as string, bank: [...new Set([bank, branch])].filter(Boolean).join(' ') }
}

const inRow = (team: Records) => (row: Doc) => {
  const right = corrected(team, row.fkRentPeopleId, row.accountName, row.accountMemo)
  return right ? { ...row, accountName: right.name, accountMemo: right.bank } : row
}

/**
 * Names the accounts of colleagues who hold shares after them. The name was that of their bank, on shares, on dividends
 * and on payment requests, of which the paid ones stay as they are.
 */
export const change: Change = (_, teams) => {
  for (const team of teams) {
    updateEach(team, 'Shareholding', ({ rows }) => ({ rows: rows?.map(inRow(team)) }))
    updateEach(team, 'RentInvest', ({ investRollFormList: rows }) => ({ investRollFormList: rows?.map(inRow(team)) }))
    updateEach(team, 'RentOtherBill', ({ id, dividendId, status, objPersonId, ...bill }) => {
      const payments = team.by('Payment', 'billId', id)
      const isPaid = status === 3 && payments.every(({ cashDate, stage }) => cashDate || stage === 'returned')
      const { objPersonAccountName, objPersonAccountMemo } = bill
      const right =
        dividendId && !isPaid ? corrected(team, objPersonId, objPersonAccountName, objPersonAccountMemo) : undefined
      return right && { objPersonAccountName: right.name, objPersonAccountMemo: right.bank }
    })
  }
}
