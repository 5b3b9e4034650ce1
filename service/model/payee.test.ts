// @vitest-environment node
import { expect, test } from 'vitest'
import { leaseApi } from '../../src/api/leaseApi'
import { leaseBaseApi } from '../../src/api/leaseBaseApi'
import { newfunctionApi } from '../../src/api/newfunctionApi'
import { workApi } from '../../src/api/workApi'
import { workOvertimeApi } from '../../src/api/workOvertimeApi'
import { groupBy } from '../../src/utils/groupBy'
import { openService } from '../../tests/service'
import { amounts, billOf, billOfPayment, bills } from './bills'
import { waiveBill } from './contracts'
import { noAccount, payeeAccount } from './payee'
import { decidePayments, registerPayment, type Stage } from './payments'
import type { Payment } from './stored'

test('an open payment goes to the payee’s current account, and a booked one keeps its own', async () => {
  const { answer, ask, id, w, does } = await openService()
  // An open amount above 9 leaves room for the four payments of 1 that are registered on this bill
  // below.
  const rents = bills(w, {}, ['RentContractBill']).filter((bill) => bill.doc.type === 2 && amounts(w, bill).open > 9)
  // Both bills belong to one contract, so the sale affects both, but only the first gets payments.
  const [bill, other] = groupBy(rents, ({ masterId }) => masterId).find((some) => some.length > 1)!
  // With a `payeeId` the money goes to that company instead of the owner, and `payeeRecord` then
  // reads the account from `RentCompany`.
  const pay = (payeeId?: string) => does(() => registerPayment(w, bill!.doc.id, { planAmount: 1, payeeId } as never)).id
  const bankOf = (reqId: string) => ask(leaseApi.detailFlow, { reqId }).objPersonBankNo
  const changeBank = (owner: string, bankNo: string) =>
    ask(leaseApi.updateOwner, { ...w.need('RentOwner', owner), bankNo })
  const book = (payment: string) =>
    ask(leaseBaseApi.payRentFlow, { ids: [payment], status: 3, cashDate: w.today, fkAccountId: id('account.main') })

  const [paid, failed, open, fees] = [pay(), pay(), pay(), pay(id('company.property'))]
  changeBank(bill!.person.id, '111')
  // Nothing is booked yet, so both payments follow the owner's card, even though they were
  // registered before the number changed.
  expect([paid, open].map(bankOf)).toEqual(['111', '111'])
  expect(bankOf(fees)).toBe(w.need('RentCompany', id('company.property')).bankNo)
  for (const payment of [paid, failed]) book(payment)
  changeBank(bill!.person.id, '222')
  // Refusing the review undoes the booking of `failed`, so it no longer keeps 111 and follows the
  // card to 222. `paid` stays booked and keeps 111.
  does(() => decidePayments(w, 'review', [failed], { agree: false }))
  expect([paid, failed, open].map(bankOf)).toEqual(['111', '222', '222'])

  const buyer = w.all('RentOwner').find(({ id }) => id !== bill!.person.id)!
  ask(newfunctionApi.transferOwner, { contractId: bill!.masterId, ownerId: buyer.id })
  // The buyer gets a number that no one else has, so a payment of the seller's that wrongly
  // followed the contract's new owner would show 333.
  changeBank(buyer.id, '333')
  expect([paid, open].map(bankOf)).toEqual(['111', '222'])
  // Without a `payId` the page shows the bill itself. The seller's payments don't count in
  // `paymentShown`, because their payee is no longer the bill's, so the buyer's card is used.
  const bankOn = (reqId: string) => ask(leaseBaseApi.getDetailRentContractBill, { reqId }).fkOwnerBankNo
  expect([bill, other].map((one) => bankOn(one!.doc.id))).toEqual(['333', '333']) // as the page names the buyer
  // With a `payId` the same page shows that payment, which is still under way to the seller, with
  // the seller's name and account.
  const underWay = ask(leaseBaseApi.getDetailRentContractBill, { reqId: bill!.doc.id, payId: open })
  expect(underWay).toMatchObject({ fkOwnerBankNo: '222', fkTenantNameAgreement: bill!.person.name })
  const former = { ...w.need('RentOwner', bill!.person.id), status: 0 }
  // Rooms and contracts that still name the seller are detached first, so that the refusal below
  // can come only from the money still owed to them. The sold contract already names the buyer and
  // is not removed.
  for (const { id } of w.by('RentHousing', 'tenantOwnerId', former.id))
    does(() => w.put('RentHousing', id, { tenantOwnerId: '' }))
  for (const { id } of w.by('RentContract', 'fkOwnerId', former.id)) does(() => w.remove('RentContract', id))
  expect(answer(leaseApi.updateOwner, former).msg).toBe('还有未付给该业主的款项，不能删除')
  // the paid and pending parts of a bill are the former owner's, the open part is the buyer's
  const people = [billOf(w, bill!.doc.id), billOfPayment(w, w.need('Payment', paid))].map(({ person }) => person.id)
  expect(people).toEqual([buyer.id, bill!.person.id])
  // The sale doesn't touch a payment to a company: it names its own payee, neither the seller nor
  // the buyer.
  expect(ask(leaseApi.detailFlow, { reqId: fees }).objPersonName).toBe(
    w.need('RentCompany', id('company.property')).name,
  )
  const reviews = ask(leaseBaseApi.getPageListFlow, { code: 920 }) as { id: string }[]
  const named = [ask(leaseApi.detailFlow, { reqId: paid }), reviews.find(({ id }) => id === paid)]
  // Both the payment's page and the review list must name the seller, although the bill now names
  // the buyer. If the list lacked the payment, its entry would be undefined and fail here.
  expect(named).toMatchObject(named.map(() => ({ objPersonName: bill!.person.name })))
  const [booked] = ask(workApi.getPageListStaticAuditFlowDept)
  expect(booked).toMatchObject({ fkObjpersonName: bill!.person.name })
})

test.each([
  ['withdrawn and saved anew', true, true],
  ['withdrawn and deleted', true, false],
  ['a draft', false, true],
])('a rent on a sheet that is %s after a sale goes to the buyer', async (_, handedIn, kept) => {
  const { ask, w } = await openService()
  const rent = bills(w, {}, ['RentContractBill']).find((bill) => bill.doc.type === 2 && !amounts(w, bill).raised)!
  const seller = rent.person.name
  const buyer = w.all('RentOwner').find(({ id }) => id !== rent.person.id)!
  // The latest payment on the bill tells the sheet, so after a sheet is deleted and another saved
  // this gives the new one.
  const sheetOf = () => w.by('Payment', 'billId', rent.doc.id).at(-1)!.sheetId!
  const save = (form: object) => {
    const childList = [{ id: rent.doc.id, newAmount: rent.real }]
    // `form` is spread last and so overrides the defaults: a call without a `status` hands the
    // sheet in with 2, while the draft case passes 1.
    ask(newfunctionApi.saveContractBillPayPart, { summaryName: '租金', billType: 2, status: 2, childList, ...form })
    return sheetOf()
  }
  const named = () => ask(leaseBaseApi.getDetailRentCollect, { reqId: sheetOf() }).listCollectBillPay[0].objPersonName

  const id = save({ status: handedIn ? 2 : 1 })
  ask(newfunctionApi.transferOwner, { contractId: rent.masterId, ownerId: buyer.id })
  if (handedIn) {
    // The sheet covers the whole rent and is under way, so both the payment and the bill stay with
    // the seller for now.
    expect([named(), billOf(w, rent.doc.id).person.name]).toEqual([seller, seller])
    // Withdrawing changes the bill's payments, upon which `moved` in owedAmounts.ts clears the
    // `person` that was kept on the bill.
    ask(newfunctionApi.collectPayCancel, { reqId: id })
  }
  expect(named()).toBe(buyer.name)
  // Once the sheet is deleted there is no `fkCollectId` to save under, so the next call has to
  // create a new sheet for the same rent.
  if (!kept) ask(newfunctionApi.saveContractBillPayPart, { operaType: 3, fkCollectId: id })
  save(kept ? { fkCollectId: id } : {})
  expect([named(), billOf(w, rent.doc.id).person.name]).toEqual([buyer.name, buyer.name])
})

test.each([
  ['was to pay', false],
  ['has paid', true],
])('a rent that a settlement %s is owed to the buyer when the contract goes on', async (_, isPaid) => {
  const { ask, id: marked, w } = await openService()
  const abortDate = '2027-01-31'
  const rent = bills(w, { endTime: abortDate }, ['RentContractBill']).find(
    (bill) => bill.doc.type === 2 && bill.doc.billDate < abortDate && !amounts(w, bill).raised,
  )!
  const id = rent.masterId
  ask(leaseApi.abortRentContract, { id, abortDate, abortDateRent: abortDate, abortDateProperty: abortDate })
  const { outItem } = ask(newfunctionApi.defaultItem, { type: 2, id })
  // Each proposed line is accepted with its full `due`, so that the settlement covers the rent
  // completely and its open amount falls to 0.
  const outFeeItemList = outItem.map((line: { due: number }) => ({ ...line, amount: line.due }))
  ask(newfunctionApi.createRentContractBillAbort, { id, abortDate, outFeeItemList, objPersonAccountNo: '111' })
  const now = () => billOf(w, rent.doc.id)
  expect(amounts(w, now()).open).toBe(0)
  // The settlement was created last, so it is the last bill of the contract.
  const settlement = { ids: [w.by('RentContractBill', 'contractId', id).at(-1)!.id], status: 3 }
  if (isPaid) {
    ask(newfunctionApi.auditRentContractBill, settlement)
    const money = { cashDate: w.today, fkAccountId: marked('account.main') }
    ask(newfunctionApi.cashRentContractBill, { ...settlement, ...money })
  }
  const buyer = w.all('RentOwner').find((owner) => owner.id !== rent.person.id)!
  ask(newfunctionApi.transferOwner, { contractId: id, ownerId: buyer.id })
  const account = () => payeeAccount(w, billOf(w, settlement.ids[0])).bankNo
  // The number 111 was stored with the settlement. If unpaid, it is cleared at the sale and the
  // buyer's card applies; if paid, it stays as the account that got the money.
  expect(account()).toBe(isPaid ? '111' : buyer.bankNo)
  if (isPaid) {
    expect(now().person.id).toBe(rent.person.id) // the former owner, who got the payment
    // Deleting the only payment makes the settlement payable again. `moved` then clears its
    // `person` and stored account, so it goes to the buyer.
    ask(workOvertimeApi.delOhterFlow, { reqId: w.by('Payment', 'billId', settlement.ids[0])[0]!.id, note: '记错账户' })
    expect(account()).toBe(buyer.bankNo)
  }
  // When the contract goes on, the settlement no longer pays the rent, so the full amount is open
  // again, and to the buyer even where the seller had been paid.
  ask(leaseApi.updateRentContractStatus, { reqId: id, status: 2 })
  expect([amounts(w, now()).open, now().person.id]).toEqual([rent.real, buyer.id])
})

test('after a sale, submitted payments of a settlement go to the seller’s account, drafts to the buyer’s', async () => {
  const { ask, id: marked, w, does } = await openService()
  const abortDate = '2027-01-31'
  const contract = w.by('RentContract', 'status', 2).find(({ abortDate }) => !abortDate)!
  const { id, fkOwnerId: seller } = contract
  ask(leaseApi.abortRentContract, { id, abortDate, abortDateRent: abortDate, abortDateProperty: abortDate })
  const water = { id: '2', name: '水费', amount: 50000 }
  ask(newfunctionApi.createRentContractBillAbort, { id, abortDate, outFeeItemList: [water], objPersonAccountNo: '111' })
  const settlement = w.by('RentContractBill', 'contractId', id).at(-1)!.id
  ask(newfunctionApi.auditRentContractBill, { ids: [settlement], status: 3 })
  const pay = (status: number) => {
    const childList = [{ id: settlement, newAmount: 100 }]
    ask(newfunctionApi.saveContractBillPayPart, { summaryName: '结算', billType: 4, status, childList })
    return w.by('Payment', 'billId', settlement).at(-1)!
  }
  // The payments are made one after another, and `pay` returns the latest each time. Status 1
  // leaves the first a draft, and 2 hands in the other two.
  const [draft, paid, withdrawn] = [1, 2, 2].map(pay) as [Payment, Payment, Payment]
  const moves = (stage: Stage, agree = true) =>
    does(() => decidePayments(w, stage, [paid.id], { agree, cashDate: w.today, fkAccountId: marked('account.main') }))
  // Only `paid` goes through the stages up to booking. `withdrawn` stays handed in, so the sale
  // meets a draft, a booked payment and one under way.
  for (const stage of ['held', 'audit', 'book'] as const) moves(stage)

  const buyer = w.all('RentOwner').find((owner) => owner.id !== seller)!
  ask(newfunctionApi.transferOwner, { contractId: id, ownerId: buyer.id })
  // The bill and the payments are read anew on each call, since the sale and the later steps
  // change what is stored with them.
  const accounts = () =>
    [draft, paid, withdrawn].map((one) => payeeAccount(w, billOf(w, settlement), w.need('Payment', one.id)).bankNo)
  expect(accounts()).toEqual([buyer.bankNo, '111', '111'])
  moves('review', false)
  ask(newfunctionApi.collectPayCancel, { reqId: withdrawn.sheetId })
  // A booking refused at review leaves `paid` submitted, so it still goes to the seller's 111.
  // Only the withdrawn payment loses that account and passes to the buyer.
  expect(accounts()).toEqual([buyer.bankNo, '111', buyer.bankNo])
})

test('letting staff cannot change a payee’s account, and the payer is warned of changes since the approval', async () => {
  const { ask, w, does, signIn } = await openService()
  const agent = signIn('member')
  const bill = bills(w, {}, ['RentContractBill']).find((one) => one.doc.type === 2 && amounts(w, one).open > 9)!
  // The same user stands on both levels, so that one person can approve the payment and then find
  // it in their own list.
  const levels = [{ empIds: [w.member!.id] }, { empIds: [w.member!.id], flowFlag: 1 }]
  does(() => w.add('RentProcess', { processId: 108, levels }))
  const owner = () => w.need('RentOwner', bill.person.id)
  const waits = () =>
    ask(leaseBaseApi.getPageListFlow, { code: 913 }).find(
      ({ fromBillId }: { fromBillId: string }) => fromBillId === bill.doc.id,
    )
  const { bankNo } = owner()

  const payment = does(() => registerPayment(w, bill.doc.id, { planAmount: 1 }))
  does(() => waiveBill(w, 'owner', bill.doc.id)) // approves nothing
  // This change falls between the waiver and the approval. If the waiver counted as an approval,
  // the payer would be warned of it below.
  ask(leaseApi.updateOwner, { ...owner(), bankNo: '111' })
  does(() => decidePayments(w, 'audit', [payment.id], { agree: true }))
  expect(waits().accountNews).toBe('') // approved with this account

  expect(agent.answer(leaseApi.updateOwner, { ...owner(), bankNo: '666' }).msg).toBe('您没有修改收款账户的权限')
  // The form still sends the account, but unchanged. `editPayee` compares the account before and
  // after, so a new phone number needs no right to change accounts.
  expect(agent.answer(leaseApi.updateOwner, { ...owner(), tel: '13912345678' }).code).toBe(200)
  // Entering a number with a new owner is a separate right: the member who was just refused a
  // change may do this.
  expect(agent.answer(leaseApi.addOwner, { name: '新业主', tel: '13912345679', bankNo: '666' }).code).toBe(200)

  ask(leaseApi.updateOwner, { ...owner(), bankNo: '222' })
  // The old number in the warning is 111, not 666, so the refused change above has left nothing
  // behind.
  expect(waits().accountNews).toMatch(/审核后有变更.* 111”改为“.* 222”/)
  // The newest change comes first. The list must have exactly these two entries, so neither the
  // refused change nor the one of the phone number was logged.
  expect(ask(leaseApi.detailOwner, { reqId: owner().id }).accountChanges).toMatchObject([
    { createName: w.member!.name, notes: expect.stringMatching(/ 111”改为“.* 222”/) },
    { notes: expect.stringContaining(` ${bankNo}”改为`) },
  ])
  // forms send back the whole record
  ask(leaseApi.updateOwner, { ...ask(leaseApi.detailOwner, { reqId: owner().id }), bankNo: '111' })
  // The account is again the one that was approved, so the warning goes, although two changes
  // happened in between. The list of changes that the form sent back must not be stored in the
  // record.
  expect([waits().accountNews, owner().accountChanges]).toEqual(['', undefined])
})

test('an owner’s account is shown on a settlement while it waits for the user, with a warning of changes', async () => {
  const { ask, does, id, w, signIn } = await openService()
  const [bill, refused] = [id('settlement.owner.agreed'), id('settlement.owner.rejected')]
  const clerk = signIn('member').w.member!.id
  const role = does(() => {
    // Without a stored account both settlements take theirs from the owner's card, which the test
    // changes later.
    for (const one of [bill, refused]) w.put('RentContractBill', one, noAccount)
    // a former auditor, whom documents under way may still name
    for (const empIds of [[clerk], [w.member!.id]]) w.add('RentProcess', { processId: 107, levels: [{ empIds }] })
    // The role has no functions yet, so the clerk starts without access to the account.
    const { id } = w.add('Role', { name: '助理', status: 1 })
    w.put('EnterpriseEmp', clerk, { roleIds: [id] })
    return id
  })
  const read = (reqId: string) => signIn('member').ask(newfunctionApi.getDetailRentContractBill, { reqId })
  // `null` means that the user may not read the account. The news must stay empty as well, since
  // it would quote the numbers.
  expect(read(bill)).toMatchObject({ objPersonAccountNo: null, accountNews: '' })
  // With this function the agreed settlement waits for the clerk, and `awaitsUser` opens its
  // account to them.
  does(() => w.put('Role', role, { functionIds: ['工资支付'] }))
  const owner = w.need('RentOwner', billOf(w, bill).person.id)
  expect(read(bill)).toMatchObject({ objPersonAccountNo: owner.bankNo, accountNews: '' })
  ask(leaseApi.updateOwner, { ...owner, bankNo: '222' })
  expect(read(bill)).toMatchObject({ objPersonAccountNo: '222', accountNews: expect.stringContaining('请核实') })

  const money = { cashDate: w.today, fkAccountId: id('account.main') }
  signIn('member').ask(newfunctionApi.cashRentContractBill, { ids: [bill], status: 3, ...money })
  // The clerk still has the same role, but the paid settlement no longer waits for them, so its
  // account is hidden again.
  expect(read(bill).objPersonAccountNo).toBeNull()
  ask(leaseApi.updateOwner, { ...w.need('RentOwner', owner.id), bankNo: '333' })
  const shown = [bill, refused].map((reqId) => ask(newfunctionApi.getDetailRentContractBill, { reqId }))
  // The paid settlement keeps 222, to which the money went, although the card now says 333.
  expect(shown.map(({ objPersonAccountNo }) => objPersonAccountNo)).toEqual(['222', undefined]) // a form would store it

  const named = id('settlement.owner.pending')
  const payee = w.need('RentOwner', billOf(w, named).person.id)
  // Here the settlement stores the number that is on the card. The next edit changes the card
  // alone, and the two then differ, which the waiting list has to report.
  does(() => w.put('RentContractBill', named, { objPersonAccountNo: payee.bankNo, direction: 2 }))
  ask(leaseApi.updateOwner, { ...payee, bankNo: '444' })
  const waiting = ask(leaseBaseApi.getPageListRentBillAbort, { code: 70, queryType: 20 }) as Record<string, string>[]
  expect(waiting.find((row) => row.id === named)!.accountNews).toMatch(/的收款账户有变更.*444”$/)
})
