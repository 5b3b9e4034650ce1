import { decimal, round, sum } from '../../src/utils/money'
import type { Doc } from '../kernel/store'
import type { Records } from '../kernel/world'

const drafted = 1

const moved = (payments: readonly Doc[]) =>
  sum(payments.filter(({ cashDate }) => cashDate).map(({ type, payAmount }) => (type === 1 ? payAmount : -payAmount)))

const monthsOf = (payments: readonly Doc[]) =>
  payments.flatMap(({ cashDate }) => (cashDate ? [cashDate.slice(0, 7)] : [])).sort()

/** The month in which the books of an account begin: money may be entered long after it has moved. */
export const beganIn = (w: Records, { id, createTime }: Doc): string =>
  [createTime.slice(0, 7), ...w.fold('Payment', 'fkAccountId', id, monthsOf).slice(0, 1)].sort()[0]

/** What an account holds, or held on a day: what it was opened with, and all money that has moved through it since. */
export function balance(w: Records, account: Doc, day?: string) {
  const until = (date: string) => !day || date <= day
  const transfers = (side: 'from' | 'to') =>
    w
      .by('RentTransfer', `${side}FkAccountId`, account.id)
      .filter(({ status, financeTime }) => Number(status) !== drafted && until(financeTime))
  return round(
    sum([
      account.opening,
      day
        ? moved(w.by('Payment', 'fkAccountId', account.id).filter(({ cashDate }) => until(cashDate)))
        : w.fold('Payment', 'fkAccountId', account.id, moved),
      ...transfers('to').map(({ amount }) => amount),
      ...transfers('from').map(({ transferAmount }) => decimal(transferAmount).neg().toFixed()),
    ]),
  )
}
