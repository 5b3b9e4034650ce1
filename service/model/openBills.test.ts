// @vitest-environment node
import { expect, test } from 'vitest'
import { addDays } from '../../src/records/term'
import { openService } from '../../tests/service'
import { amounts, bills } from './bills'
import { dues } from './dues'
import { openBills } from './openBills'
import { cancelPayment, registerPayment } from './payments'

/** A new service, which can tell whether a bill is cached as open. */
async function start() {
  const service = await openService()
  const { w } = service
  // The set is built from docs and `has` compares by identity, so the bill is looked up again on
  // each call rather than kept from before a change.
  return { ...service, isOpen: (id: string) => openBills(w).has(w.find(id)!.doc) }
}

test('a paid late charge is open again on the next day, while its rent is unpaid', async () => {
  const { w, does, isOpen } = await start()
  // A charge whose `lateTo` is after today still grows tomorrow, so paying all of `open` settles
  // it for today only.
  const { doc, open } = dues(w, 1, '').find((due) => due.doc.lateTo > w.today)!
  does(() => registerPayment(w, doc.id, { planAmount: open }))
  expect(isOpen(doc.id)).toBe(false)
  // No record changes here. Among the marks in `openBillsOf` only `today` differs, and that alone
  // has to discard the cached list.
  w.clock.set(addDays(w.today, 1))
  expect(isOpen(doc.id)).toBe(true)
})

test('a refund that paid another rent is open again once that payment is withdrawn', async () => {
  const { w, does, isOpen } = await start()
  const found = bills(w, {}, ['RentAgreementBill']).map((bill) => ({ ...bill, open: amounts(w, bill).open }))
  const refund = found.find(({ doc, direction, open }) => doc.type === 4 && direction === 2 && open > 0)!
  const rent = found.find(({ doc, open }) => doc.type === 2 && open > refund.open)!
  // With a `planAmount` of 0 the refund pays everything. The payment belongs to the rent's
  // contract, so the refund's own contract may notice it only through the `deductionBillId` mark.
  const credit = { planAmount: 0, deductionAmount: refund.open, deductionBillId: refund.doc.id }
  const { id } = does(() => registerPayment(w, rent.doc.id, credit))
  expect(isOpen(refund.doc.id)).toBe(false)
  does(() => cancelPayment(w, id))
  expect(isOpen(refund.doc.id)).toBe(true)
})
