import { each, type Change } from '../kernel/changes'

/** Settlements say on which day they ended bills. Of those that did not, it was the day on which they were written. */
export const change: Change = (_, teams) => {
  for (const team of teams)
    for (const kind of ['RentAgreementBill', 'RentContractBill'])
      each(team, kind, ({ covers, coveredOn, createTime }) =>
        covers && !coveredOn ? { coveredOn: createTime.slice(0, 10) } : undefined,
      )
}
