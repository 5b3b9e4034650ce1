// @vitest-environment node
import { expect, test } from 'vitest'
import { leaseApi } from '../../src/api/leaseApi'
import { leaseBaseApi } from '../../src/api/leaseBaseApi'
import { newfunctionApi } from '../../src/api/newfunctionApi'
import { workOvertimeApi } from '../../src/api/workOvertimeApi'
import { openService } from '../../tests/service'
import { billOf } from './bills'
import { billsOf } from './contractBills'
import { lockContract, storeContract, unlockContract } from './contracts'
import { endContract } from './endings'
import { decidePayments, registerPayment } from './payments'
import { selectRooms } from './rooms'
import { settle } from './settlements'

test('after an owner’s contract was corrected, whoever pays reads that its rent has left, until as much is paid', async () => {
  const { ask, does, id: marked, w } = await openService()
  const [room] = selectRooms(w, { optionUseFlag: 2 })
  const housingFormList = [{ fkHousingId: room!.id, fkHousingSize: 50 }]
  const { id: _, ...terms } = ask(leaseApi.detailRentContract, { reqId: marked('contract.main') })
  const { id } = does(() => storeContract(w, 'owner', { ...terms, housingFormList }))
  // The bill is looked up on each call, because storing the contract again may replace its bills,
  // and an id kept from before the correction could then be stale.
  const rent = () => billsOf(w, 'owner', id).filter(({ type }) => type === 2)[1]!
  // Registers an amount on that bill and returns its row from the queue of waiting payments, since
  // the warning is read from the row and not from the stored payment.
  const due = (planAmount: number) => {
    const payment = does(() => registerPayment(w, rent().id, { planAmount }))
    const rows = ask(leaseBaseApi.getPageListFlow, { code: 913 }) as Record<string, string>[]
    return rows.find((row) => row.id === payment.id)!
  }
  const pay = ({ id }: Record<string, string>) =>
    ask(leaseBaseApi.payRentFlow, { ids: [id], status: 3, cashDate: w.today, fkAccountId: marked('account.main') })
  does(() => lockContract(w, 'owner', id))
  const paid = due(100)
  // No booking has been taken back yet, so there is nothing to warn about.
  expect(paid.accountNews).toBe('')
  pay(paid)
  // Deleting the flow needs a booked payment, hence the call of `pay` before it. The note comes
  // back as the reason at the end of the warning.
  ask(workOvertimeApi.delOhterFlow, { reqId: paid.id, note: '租金有误' })
  does(() => unlockContract(w, 'owner', id))
  const form = ask(leaseApi.detailRentContract, { reqId: id })
  const billFormList = form.billFormList.map((bill: object) => ({ ...bill, totalAmountReal: 90000 }))
  does(() => storeContract(w, 'owner', { ...form, billFormList }))
  does(() => lockContract(w, 'owner', id))
  const again = due(150)
  // The warning names the 100 that was booked and deleted, not the 150 that now waits.
  expect(again.accountNews).toMatch(/^已付款100.00元.*租金有误/)
  pay(again)
  // The 150 booked since then covers the 100 that had left, so a further payment of 50 carries no
  // warning.
  expect(due(50).accountNews).toBe('')
})

test('a refund that has left before is still named when the lease went on and is settled again', async () => {
  const { ask, does, id: marked, w } = await openService()
  const first = marked('settlement.lease.agreed')
  const { contractId: id } = w.need('RentAgreementBill', first)
  const { abortDate } = w.need('RentAgreement', id)
  const money = { status: 3, cashDate: w.today, fkAccountId: marked('account.main') }
  ask(leaseBaseApi.cashRentAgreementBill, { ...money, ids: [first] })
  const { id: reqId } = w.by('Payment', 'billId', first)[0]!
  // Status 4 refuses the payment after it was booked, so its booking is undone although the money
  // may have left. The memo becomes the reason in the warning.
  ask(newfunctionApi.updateRentFlowStatusByTypeFour, { ids: [reqId], status: 4, memo: '日期有误' })
  ask(leaseApi.updateRentAgreementStatus, { reqId: id, status: 2 })
  does(() => endContract(w, 'lease', id, { abortDate }))
  const outFeeItemList = [{ id: '3', name: '退还租金', amount: 100 }]
  ask(newfunctionApi.createRentAgreementBillAbort, { id, abortDate, outFeeItemList })
  const next = w.by('RentAgreementBill', 'contractId', id).at(-1)!.id
  ask(leaseBaseApi.auditRentAgreementBill, { ids: [next], status: 3 })
  // The warning must carry over from the first settlement to a different one; on the same bill the
  // test would prove much less.
  expect(next).not.toBe(first)
  const news = () => ask(leaseBaseApi.getDetailRentAgreementBill, { reqId: next }).accountNews
  expect(news()).toMatch(/^已付款.*日期有误/)
  ask(leaseBaseApi.cashRentAgreementBill, { ...money, ids: [next] })
  expect(news()).toBe('')
})

test('whoever pays a refund reads what hasn’t arrived from the tenant, also once its receipt is refused', async () => {
  const { ask, does, id: marked, w } = await openService()
  const { id, endDate: abortDate } = w.need('RentAgreement', marked('lease.main'))
  const money = { cashDate: w.today, fkAccountId: marked('account.main') }
  const [rent] = billsOf(w, 'lease', id).slice(-1)
  const [receipt] = w.by('Payment', 'billId', rent!.id)
  does(() => endContract(w, 'lease', id, { abortDate }))
  const refund = does(() => settle(w, 'lease', id, { abortDate })).id
  ask(leaseBaseApi.auditRentAgreementBill, { ids: [refund], status: 3 })
  // Reads the warning in both places where a payer meets it, the refund's details and its row in
  // the queue, so that the two can't drift apart.
  const news = () => {
    const queue = ask(leaseBaseApi.getPageListRentBillAbort, { code: 72, queryType: 10 }) as Record<string, string>[]
    const { accountNews } = ask(leaseBaseApi.getDetailRentAgreementBill, { reqId: refund })
    return [accountNews, queue.find((row) => row.id === refund)!.accountNews]
  }
  // The receipt on the last rent bill is registered but not booked. What is missing is the bill's
  // amount less what is paid, here 18522 - 0.
  const missing = `${billOf(w, refund).person.name}还有18,522.00元未到账，请核实后再付款`
  expect(news()).toEqual([missing, missing])
  // Refusing the receipt reopens the bill's amount but leaves its paid sum at 0, so the text stays
  // the same.
  does(() => decidePayments(w, 'book', [receipt!.id], { agree: false }))
  expect(news()).toEqual([missing, missing])
  const again = does(() => registerPayment(w, rent!.id, { planAmount: 18522 }))
  does(() => decidePayments(w, 'book', [again.id], { agree: true, ...money }))
  // Once the new receipt is booked, 18522 - 18522 leaves 0. Bills with nothing missing are
  // filtered out, and without a tenant to name the warning is empty.
  expect(news()).toEqual(['', ''])
})
