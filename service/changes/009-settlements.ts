import { updateEach, type Change } from '../kernel/changes'

/** Adds to settlements the day on which they ended bills, which is that of their creation. */
export const change: Change = (_, teams) => {
  for (const team of teams)
    for (const kind of ['RentAgreementBill', 'RentContractBill'])
      updateEach(team, kind, ({ covers, coveredOn, createTime }) =>
        covers && !coveredOn ? { coveredOn: createTime.slice(0, 10) } : undefined,
      )
}
