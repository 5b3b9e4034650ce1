import { addDays } from '../../src/records/term'
import { decimal } from '../../src/utils/money'
import { each, type Change } from '../kernel/changes'

/** Late charges name the last day that they can be for. Of those that did not, the amount says for how many days they are. */
export const change: Change = (_, teams) => {
  for (const team of teams)
    each(team, 'RentAgreementBill', ({ lateBillId, lateTo, contractId, billDate, totalAmountReal }) => {
      if (!lateBillId || lateTo) return
      const daily = decimal(team.get('RentAgreement', contractId)?.delayAmount)
      const days = daily.gt(0) ? decimal(totalAmountReal).div(daily).round().toNumber() : 1
      return { lateTo: addDays(billDate, days - 1) }
    })
}
