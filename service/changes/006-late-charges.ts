import { addDays } from '../../src/records/term'
import { decimal } from '../../src/utils/money'
import { updateEach, type Change } from '../kernel/changes'

/** Adds to late charges the last day that they are for, which follows from their amount. */
export const change: Change = (_, teams) => {
  for (const team of teams)
    updateEach(team, 'RentAgreementBill', ({ lateBillId, lateTo, contractId, billDate, totalAmountReal }) => {
      if (!lateBillId || lateTo) return
      const daily = decimal(team.get('RentAgreement', contractId)?.delayAmount)
      const days = daily.gt(0) ? decimal(totalAmountReal).div(daily).round().toNumber() : 1
      return { lateTo: addDays(billDate, days - 1) }
    })
}
