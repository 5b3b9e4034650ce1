import { each, type Change } from '../kernel/changes'
import type { Doc } from '../kernel/store'
import type { Records } from '../kernel/world'

/** Drops the account of a share if the shareholder's card has the same. */
const withoutCopy = (team: Records) => (row: Doc) => {
  const { fkRentPeopleId: id, account } = row
  const onCard = team.get('EnterpriseEmp', id)?.accountNo ?? team.get('RentPeople', id)?.account
  return account && account === onCard
    ? { ...row, accountMemo: undefined, accountName: undefined, account: undefined }
    : row
}

/**
 * Pays dividends to the current accounts of shareholders. Shares had copies of those on the shareholders' cards; other
 * accounts may have been typed, and stay.
 */
export const change: Change = (_, teams) => {
  for (const team of teams) {
    each(team, 'Shareholding', ({ rows }) => ({ rows: rows?.map(withoutCopy(team)) }))
    each(team, 'RentInvest', ({ investRollFormList: rows }) => ({ investRollFormList: rows?.map(withoutCopy(team)) }))
  }
}
