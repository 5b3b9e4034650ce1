import { sum } from '../../src/utils/money'
import { updateEach, type Change } from '../kernel/changes'

/** Notes the former owner on the payments that they got, so that the open rest of the same bill is due to the buyer. */
export const change: Change = (_, teams) => {
  for (const team of teams) {
    const sellers = new Map(team.all('RentContractBill').map(({ id, person }) => [id, person as object | undefined]))
    updateEach(team, 'Payment', ({ billId }) => {
      const person = sellers.get(billId)
      return person && { person }
    })
    updateEach(team, 'RentContractBill', ({ id, person, totalAmountReal }) => {
      const payments = team.by('Payment', 'billId', id).filter(({ stage }) => stage !== 'returned')
      const isOpen = sum(payments.map(({ planAmount }) => planAmount)) < totalAmountReal
      return person && isOpen ? { person: undefined } : undefined
    })
  }
}
