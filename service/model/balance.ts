import { decimal, round, sum } from '../../src/utils/money'
import type { Doc } from '../kernel/store'
import type { Records } from '../kernel/world'

const drafted = 1

/** What an account holds: what it was opened with, and all money that has moved through it since. */
export function balance(w: Records, account: Doc) {
  const payments = w.by('Payment', 'fkAccountId', account.id).filter(({ cashDate }) => cashDate)
  const transfers = (side: 'from' | 'to') =>
    w.by('RentTransfer', `${side}FkAccountId`, account.id).filter(({ status }) => Number(status) !== drafted)
  return round(
    sum([
      account.opening,
      ...payments.map(({ type, payAmount }) => (type === 1 ? payAmount : -payAmount)),
      ...transfers('to').map(({ amount }) => amount),
      ...transfers('from').map(({ transferAmount }) => decimal(transferAmount).neg().toFixed()),
    ]),
  )
}
