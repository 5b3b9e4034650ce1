import { groupBy } from '../../../src/utils/groupBy'
import { minus, sum } from '../../../src/utils/money'
import { refuse, type World } from '../../kernel/world'
import { accountsIn, firstMonth, neverCompared, openingBalance } from '../../model/balance'
import { billOf } from '../../model/bills'
import { sheetLines } from '../../model/sheets'
import type { Account, Payment } from '../../model/stored'

const nameSuffix = '（其他团队）'

/**
 * Separates the money of a company that moves to another team from that of the others. Payments go with their bills and
 * accounts with their companies, which may differ: contracts change companies, and money often moves on another
 * company's account.
 */
export function separateMoney(w: World, leaving: string) {
  const areSeparated = (company?: string, other?: string) => (company === leaving) !== (other === leaving)
  const companyOf = ({ billId }: Payment) => billOf(w, billId).companyId

  const deductions = w
    .all('Payment')
    .filter(({ deductionAmount, stage }) => deductionAmount > 0 && stage !== 'returned')
  for (const payment of deductions)
    if (areSeparated(companyOf(payment), billOf(w, payment.deductionBillId).companyId)) payOutDeduction(w, payment)

  for (const { id, fkCompanyId } of w.all('RentCollect')) {
    const lines = sheetLines(w, id)
    const others = lines.filter((line) => areSeparated(companyOf(line), fkCompanyId))
    for (const line of others) w.put('Payment', line.id, { sheetId: '' })
    if (others.length && others.length === lines.length) w.remove('RentCollect', id)
  }

  const moved = w.all('Payment').filter(({ cashDate, fkAccountId }) => cashDate && fkAccountId)
  for (const payments of groupBy(moved, (payment) => `${payment.fkAccountId} ${companyOf(payment)}`)) {
    const account = w.get('RentAccount', payments[0]!.fkAccountId)
    const companyId = companyOf(payments[0]!)
    if (account && areSeparated(companyId, account.fkCompanyId)) replaceAccount(w, account, companyId, payments)
  }
}

/** Replaces a deduction by money: the credit is paid out, and pays the bill, on the same account and day. */
function payOutDeduction(w: World, payment: Payment) {
  const { id, deductionAmount: amount, deductionBillId, planAmount, payAmount, cashDate, levels } = payment
  const settlement = billOf(w, deductionBillId)
  if (!cashDate) refuse(`“${settlement.person.name}”使用抵扣金额的收款未完成，请先完成或撤回`)
  const account =
    w.get('RentAccount', payment.fkAccountId) ??
    [...accountsIn(w, settlement.companyId, cashDate), ...accountsIn(w, '', cashDate)][0]!
  raiseOpening(w, account, 0)
  const fkAccountId = account.id
  const received = { planAmount: sum([planAmount, amount]), payAmount: sum([payAmount, amount]) }
  w.put('Payment', id, { ...received, deductionAmount: 0, deductionBillId: '', fkAccountId })
  w.add('Payment', {
    billId: settlement.doc.id,
    masterId: settlement.masterId,
    type: settlement.direction,
    stage: 'done',
    levels,
    level: levels.length,
    planAmount: amount,
    payAmount: amount,
    commission: 0,
    deductionAmount: 0,
    deductionBillId: '',
    closes: false,
    createName: payment.createName,
    payDate: payment.payDate,
    cashDate,
    fkAccountId,
  })
}

/**
 * Raises the opening balance of an account, and stores it, since it would otherwise change with the payments before the
 * first comparison with the bank. If there was none yet, that one still sets it.
 */
function raiseOpening(w: World, account: Account, amount: number) {
  const raised = sum([openingBalance(w, account), amount])
  return w.put('RentAccount', account.id, neverCompared(w, account) ? { carried: raised } : { opening: raised })
}

/**
 * Gives payments another account, which holds 0.00 and belongs to the company of their bills. The balance of their
 * former account stays the same, and so do the sums of both in all months. If such a payment is deleted later, its amount
 * stays on the other account with the opposite sign.
 */
function replaceAccount(w: World, account: Account, fkCompanyId: string, payments: readonly Payment[]) {
  const amount = sum(payments.map(({ type, payAmount }) => (type === 1 ? payAmount : -payAmount)))
  const began = firstMonth(w, account)
  const createTime = account.createTime.startsWith(began) ? account.createTime : `${began}-01 00:00:00`
  const name = account.name.replace(nameSuffix, '') + nameSuffix
  const other = w.add('RentAccount', { name, type: 1, status: 0, fkCompanyId, opening: minus(0, amount) })
  const raised = raiseOpening(w, account, amount)
  for (const { id } of payments) w.put('Payment', id, { fkAccountId: other.id })
  // both begin in the same month
  w.store.write(w.team, 'RentAccount', { ...raised, createTime })
  w.store.write(w.team, 'RentAccount', { ...other, createTime })
}
