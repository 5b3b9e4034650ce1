import { createHash } from 'node:crypto'
import { compareSeenWith } from '../kernel/overtaken'
import type { Doc } from '../kernel/store'
import type { World } from '../kernel/world'
import { amounts, billOf, isBill, payeeOf, paymentsUnder, type Bill } from './bills'
import { sides } from './contractBills'
import { approvalStates, billsOfDocument, firstDocumentNames } from './documents'
import { payeeAccount } from './payee'
import type { Stage } from './payments'
import type { Payment } from './stored'
import { undoneBookings } from './takenBack'

/**
 * The payee, company and subject of a bill, the bookings that were taken back, and the payee's account if money is to be
 * `sent`.
 */
const seenBill = (w: World, bill: Bill, sent: boolean, payment?: Payment) => [
  payeeOf(payment, bill).id,
  bill.companyId,
  bill.feeItemId,
  ...undoneBookings(w, bill, payment).map(({ id }) => id),
  sent && bill.direction === 2 && payeeAccount(w, bill, payment).bankNo,
]

/**
 * The data of a payment that a decision depends on. Opinions, the account of a draft, and the division over rooms don't
 * matter.
 */
function seenPayment(w: World, payment: Payment) {
  const { id, planAmount, payAmount, deductionAmount, stage, level, payDate } = payment
  const { cashDate, fkAccountId, picPaths } = payment
  const bill = billOf(w, payment.billId)
  // for a review, day, account and vouchers matter
  const moved = cashDate ? [cashDate, fkAccountId, picPaths] : [payDate || bill.due]
  return [
    id,
    planAmount,
    payAmount,
    deductionAmount,
    stage,
    level,
    ...seenBill(w, bill, stage === 'book', payment),
    moved,
  ]
}

/** The open amounts of a document or of a contract's bills, with their payees. */
function seenAmounts(w: World, kind: string, doc: Doc) {
  const side = Object.values(sides).find((side) => side.kind === kind)
  const bills: readonly Doc[] = side ? w.by(side.bill, 'contractId', doc.id) : billsOfDocument(w, doc)
  return bills
    .filter(({ id }) => isBill(w.find(id)!.kind))
    .map(({ id }) => billOf(w, id))
    .map((bill) => [amounts(w, bill).open, ...seenBill(w, bill, doc.status === approvalStates.agreed)])
}

/**
 * A short hash of the data on which a decision depends: the record and its amount. That is the amount of a payment, of
 * all payments under a record that wait at a `stage`, or the open amount. Rows carry it as `seen`, and decisions send
 * it back.
 */
export function seenOf(w: World, id: string, stage: Stage | '' = '') {
  const { kind = '', doc } = w.find(id) ?? {}
  const waiting = stage && paymentsUnder(w, id).filter((payment) => payment.stage === stage)
  const content =
    kind === 'Payment'
      ? seenPayment(w, doc as Payment)
      : doc && [doc.revision, waiting ? waiting.map((payment) => seenPayment(w, payment)) : seenAmounts(w, kind, doc)]
  const letters = createHash('sha256')
    .update(JSON.stringify([content]))
    .digest('base64url')
    .slice(0, 8)
  return `${id}.${stage}.${letters}`
}

/**
 * Compares the `seen` values of a decision, and returns the names of changed records. For a single record, its revision
 * is enough.
 */
compareSeenWith(({ objPayFlow, ...body }, w) => {
  const { seen } = { ...objPayFlow, ...body }
  // forms that send back a whole row have `seen` as text, and are compared by revision
  const tokens = (Array.isArray(seen) ? seen : []).filter(Boolean).map(String)
  const changed = tokens.flatMap((token) => {
    const [id = '', stage] = token.split('.')
    return [seenOf(w, id, stage as Stage), w.find(id)?.doc.revision].includes(token) ? [] : [id]
  })
  return changed.length ? firstDocumentNames(w, changed) : ''
})
