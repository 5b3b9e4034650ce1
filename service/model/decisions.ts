import type { Doc } from '../kernel/store'
import type { World } from '../kernel/world'
import { amounts, billOf, isPaymentGone } from './bills'
import type { Payment } from './stored'

/** The decisions on a document or payment, without its submission. */
export const decisionsOn = (w: World, field: 'docId' | 'paymentId', id: unknown) =>
  w.by('Decision', field, id).filter(({ status }) => status !== 1)

/**
 * Whether the same amount was registered or submitted again on the bill since a collection was returned. A corrected
 * collection keeps its id, so its submissions tell this.
 */
export function wasEnteredAgain(w: World, { id, billId, planAmount }: Payment) {
  const refusal = decisionsOn(w, 'paymentId', id).at(-1)
  return w
    .by('Decision', 'docId', billId)
    .filter((entry) => entry.status === 1 && entry.amount === planAmount && entry.id > (refusal?.id ?? id))
    .some(({ paymentId }) => !isPaymentGone(w, paymentId))
}

/** Whether a returned collection waits to be corrected: its money wasn't collected or registered again since. */
export const awaitsCorrection = (w: World, payment: Payment) =>
  amounts(w, billOf(w, payment.billId)).open > 0 && !wasEnteredAgain(w, payment)

/** The fields of a decision that pages show beside its payment, unless a later opinion stands there. */
export const auditFields = (level: 'dept' | 'leader', payment: Payment, decision?: Doc) =>
  decision &&
  decision.createTime >= (payment[`${level}AuditTime`] ?? '') && {
    [`${level}AuditName`]: decision.empName,
    [`${level}AuditTime`]: decision.createTime,
    [`${level}AuditAmount`]: decision.status === 3 ? payment.planAmount : 0,
    [`${level}AuditMemo`]: decision.memo,
  }
