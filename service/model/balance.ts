import { decimal, round, sum } from '../../src/utils/money'
import type { Doc } from '../kernel/store'
import type { Records } from '../kernel/world'

const drafted = 1

const moved = (payments: readonly Doc[]) =>
  sum(payments.filter(({ cashDate }) => cashDate).map(({ type, payAmount }) => (type === 1 ? payAmount : -payAmount)))

/** What an account holds: what it was opened with, and all money that has moved through it since. */
export function balance(w: Records, account: Doc) {
  const transfers = (side: 'from' | 'to') =>
    w.by('RentTransfer', `${side}FkAccountId`, account.id).filter(({ status }) => Number(status) !== drafted)
  return round(
    sum([
      account.opening,
      w.fold('Payment', 'fkAccountId', account.id, moved),
      ...transfers('to').map(({ amount }) => amount),
      ...transfers('from').map(({ transferAmount }) => decimal(transferAmount).neg().toFixed()),
    ]),
  )
}
