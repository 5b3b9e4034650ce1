// @vitest-environment node
import { test } from 'vitest'
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { openService } from '../../../tests/service'

// Gathers answers and stored values in out and writes them to stderr as JSON in one go, so nothing
// is printed if a call throws on the way.
test('x', async () => {
  const { w, id, answer, ask, signIn } = await openService()
  const out: unknown[] = []
  const s = id('settlement.lease.agreed')
  const member = signIn('member')
  out.push(['member reject', member.answer(leaseBaseApi.cashRentAgreementBill, { ids: [s], status: '4', memo: 'x' })])
  // Read after the member's attempt, to show whether the refusal changed the stored bill.
  out.push(['status', w.need('RentAgreementBill', s).status])
  const p = id('settlement.lease.rejected')
  const bill = ask(leaseBaseApi.getDetailRentAgreementBill, { reqId: p })
  // Sends the whole bill back; the fields after the spread replace its own, which leaves one
  // outgoing fee of 1 and no incoming ones.
  out.push(['member correct', member.answer(leaseBaseApi.editRentAgreementBillAbort, { ...bill, billId: p, inFeeItemList: [], outFeeItemList: [{ id: '1', name: 'x', amount: 1 }] })])
  const d = id('settlement.lease.done')
  // Takes the two lists out, which keeps the printed bill short.
  const { feeItemList, levels, ...done } = ask(leaseBaseApi.getDetailRentAgreementBill, { reqId: d })
  out.push(['done', done])
  const lease = w.need('RentAgreementBill', d).contractId
  out.push(['ids', lease, d, id('settlement.owner.done')])
  // Counts bills of types other than 4 that have a status at all.
  const plain = w.all('RentAgreementBill').filter((b: any) => b.type !== 4 && b.status !== undefined).length
  const plainO = w.all('RentContractBill').filter((b: any) => b.type !== 4 && b.status !== undefined).length
  out.push(['periodic with status', plain, plainO])
  process.stderr.write(JSON.stringify(out, null, 1))
})
