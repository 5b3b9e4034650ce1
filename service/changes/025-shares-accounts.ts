import { updateEach, type Change } from '../kernel/changes'
import type { Doc } from '../kernel/store'
import type { Records } from '../kernel/world'

/** The account on a shareholder's card. That of a colleague has their name. */
function cardOf(team: Records, id: unknown) {
  const { name, accountName: bank, accountMemo: branch, accountNo } = team.get('EnterpriseEmp', id) ?? ({} as Doc)
  if (accountNo) return { account: accountNo, accountMemo: bank || branch, accountName: name }
  return team.get('RentPeople', id) ?? ({} as Doc)
}

/** Drops the account of a share if the shareholder's card has the same, but not a bank or name that the card lacks. */
const withoutCopy = (team: Records) => (row: Doc) => {
  const { fkRentPeopleId: id, account, accountMemo, accountName } = row
  const card = cardOf(team, id)
  if (!account || account !== card.account) return row
  if ((accountMemo && !card.accountMemo) || (accountName && !card.accountName)) return { ...row, cardAccount: account }
  return { ...row, accountMemo: undefined, accountName: undefined, account: undefined }
}

/**
 * Pays dividends to the current accounts of shareholders. Shares had copies of those on the shareholders' cards; other
 * accounts may have been typed, and stay.
 */
export const change: Change = (_, teams) => {
  for (const team of teams) {
    updateEach(team, 'Shareholding', ({ rows }) => ({ rows: rows?.map(withoutCopy(team)) }))
    updateEach(team, 'RentInvest', ({ investRollFormList: rows }) => ({
      investRollFormList: rows?.map(withoutCopy(team)),
    }))
  }
}
