import { createHash } from 'node:crypto'
import { compareSeen } from '../kernel/overtaken'
import type { Doc } from '../kernel/store'
import type { World } from '../kernel/world'
import { billsBehind, namesOf, states } from './approvals'
import { amounts, billOf, isBill, payeeOf, paymentsUnder, type Bill } from './bills'
import { sides } from './contractBills'
import { payeeAccount } from './payee'
import type { Stage } from './payments'
import type { Payment } from './stored'

/** Whose money it is, and where it is to be `sent` the account on which they get it. */
const whose = (w: World, bill: Bill, sent: boolean, payment?: Payment) => [
  payeeOf(payment, bill).id,
  bill.companyId,
  bill.feeItemId,
  sent && bill.direction === 2 && payeeAccount(w, bill, payment).bankNo,
]

/** What is decided of a payment. An opinion on it, a draft of its account, or the rooms that it was for, change nothing of that. */
function money(w: World, payment: Payment) {
  const { id, planAmount, payAmount, deductionAmount, stage, level, payDate } = payment
  const { cashDate, fkAccountId, picPaths } = payment
  const bill = billOf(w, payment.billId)
  // whoever checks money that has moved checks how it did
  const moved = cashDate ? [cashDate, fkAccountId, picPaths] : [payDate || bill.due]
  return [id, planAmount, payAmount, deductionAmount, stage, level, ...whose(w, bill, stage === 'book', payment), moved]
}

/** What is open of a document, or of each bill of a contract, and whose it is. */
function open(w: World, kind: string, doc: Doc) {
  const side = Object.values(sides).find((side) => side.kind === kind)
  const bills: readonly Doc[] = side ? w.by(side.bill, 'contractId', doc.id) : billsBehind(w, doc)
  return bills
    .filter(({ id }) => isBill(w.find(id)!.kind))
    .map(({ id }) => billOf(w, id))
    .map((bill) => [amounts(w, bill).open, ...whose(w, bill, doc.status === states.agreed)])
}

/**
 * What a row that is decided on stands for at this moment, in a few letters: they change with its record and its amount.
 * That is a payment's, that of all payments under a record which wait at a `stage`, or what is open. Rows bring them as
 * `seen`, and decisions send them back.
 */
export function seenOf(w: World, id: string, stage: Stage | '' = '') {
  const { kind = '', doc } = w.find(id) ?? {}
  const waiting = stage && paymentsUnder(w, id).filter((payment) => payment.stage === stage)
  const of =
    kind === 'Payment'
      ? money(w, doc as Payment)
      : doc && [doc.revision, waiting ? waiting.map((payment) => money(w, payment)) : open(w, kind, doc)]
  const letters = createHash('sha256')
    .update(JSON.stringify([of]))
    .digest('base64url')
    .slice(0, 8)
  return `${id}.${stage}.${letters}`
}

/** What was decided on and is no longer as it was seen, by name. Of a single record its revision says as much. */
compareSeen(({ objPayFlow, ...body }, w) => {
  const { seen } = { ...objPayFlow, ...body }
  // a form that sends back a whole row has its text, and is compared by its revision
  const tokens = (Array.isArray(seen) ? seen : []).filter(Boolean).map(String)
  const changed = tokens.flatMap((token) => {
    const [id = '', stage] = token.split('.')
    return [seenOf(w, id, stage as Stage), w.find(id)?.doc.revision].includes(token) ? [] : [id]
  })
  return changed.length ? namesOf(w, changed) : ''
})
