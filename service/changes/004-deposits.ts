import { updateEach, type Change } from '../kernel/changes'

/** Sets the deposit of draft contracts to the confirmed amount of its bill. Signed contracts stay as they are. */
export const change: Change = (_, teams) => {
  for (const team of teams)
    for (const kind of ['RentAgreement', 'RentContract'])
      updateEach(team, kind, ({ id, status, deposit }) => {
        const bill = team.by(`${kind}Bill`, 'contractId', id).find(({ type }) => type === 1)
        if (status !== 1 || !bill || bill.totalAmountReal === Number(deposit)) return
        return { deposit: String(bill.totalAmountReal) }
      })
}
