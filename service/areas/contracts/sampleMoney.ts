/*
 * Replays the payments of one side's bills up to today, from the earliest pay day to the latest.
 * Each bill goes through registering, booking and review, and stopping after one of these steps
 * leaves it in a different state. The first lease bill found in a state gives its name to marks
 * for bill and lease, which other sample code looks up.
 */
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { billTypes, type Side } from '../../../src/records/billPlan'
import { addDays } from '../../../src/records/term'
import type { Sample } from '../../kernel/sample'
import type { Doc } from '../../kernel/store'
import { sides } from '../../model/contractBills'
import { billOf } from '../../model/bills'
import { decidePayments, registerPayment } from '../../model/payments'

/**
 * Pays all due bills on their days. Some from the last weeks stay open, paid in part, or not booked yet, and a few of
 * the owners' property fees from the last quarter are forgotten.
 */
export function payDue(sample: Sample, side: Side) {
  const { today, world } = sample
  const { kind, bill: billKind } = sides[side]
  const accounts = { [sample.id('company.main')]: 'account.main', [sample.id('company.second')]: 'account.second' }
  const late = addDays(today, -50)
  // The later of planned day and creation day, so a bill isn't paid before it exists: planned for
  // the 5th but created on the 9th, it is paid on the 9th.
  const payDay = ({ payDateCreate, createTime }: Doc) => [payDateCreate, createTime.slice(0, 10)].sort()[1] as string
  const marks = new Set<string>()
  function mark(name: string, bill: Doc) {
    if (side === 'owner' || marks.has(name)) return
    marks.add(name)
    sample.mark(`bill.${name}`, bill.id)
    sample.mark(`lease.${name}`, bill.contractId)
  }

  const due = world
    .all(billKind)
    .filter((bill) => payDay(bill) <= today)
    .map(({ id }) => billOf(world, id))
    .filter(({ counts, real }) => counts && real > 0)
    .map(({ doc }) => doc)
    .sort((a, b) => (payDay(a) < payDay(b) ? -1 : 1))
  let recent = 0
  let fees = 0
  for (const [index, bill] of due.entries()) {
    const payDate = payDay(bill)
    // `fees` counts only bills that pass the tests before it, so the second, sixth and tenth
    // recent property fee are skipped.
    if (side === 'owner' && bill.type === billTypes.property && payDate > addDays(today, -100) && fees++ % 4 === 1)
      continue
    // Recent rents take turns: 0 unpaid, 1 paid in part, 2 registered only, 3 paid in full.
    // Everything else is 3.
    const open = payDate > late && bill.type === billTypes.rent ? recent++ % 4 : 3
    if (open === 0) {
      // The second unpaid lease bill becomes the waived one; the first is already marked as
      // overdue.
      if (side === 'lease' && marks.has('overdue') && !marks.has('waived')) {
        sample.call(newfunctionApi.editRentAgreementBill, { id: bill.id })
        mark('waived', bill)
      } else mark('overdue', bill)
      continue
    }
    sample.at(payDate)
    // A bill of 3000 gets a payment of 1200.
    const planAmount = open === 1 ? Math.round(bill.totalAmountReal * 0.4) : bill.totalAmountReal
    const { id } = registerPayment(world, bill.id, { payDate, planAmount, payMethod: String(index % 2) })
    if (open === 2) continue
    const fkAccountId = sample.id(accounts[world.need(kind, bill.contractId).fkCompanyId]!)
    decidePayments(world, 'book', [id], { agree: true, cashDate: payDate, fkAccountId })
    if (open === 1) mark('partly', bill)
    else {
      decidePayments(world, 'review', [id], { agree: true })
      if (payDate > late) mark('settled', bill)
    }
  }
  sample.at(today)
}
