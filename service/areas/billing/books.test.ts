// @vitest-environment node
import { expect, test } from 'vitest'
import type { Endpoint } from '../../../src/api/endpoints'
import { extraBillApi } from '../../../src/api/extraBillApi'
import { leaseApi } from '../../../src/api/leaseApi'
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { workOvertimeApi } from '../../../src/api/workOvertimeApi'
import { contractStates, deposits } from '../../../src/records/contract'
import { loanStates } from '../../../src/records/loan'
import { showAmount, sum } from '../../../src/utils/money'
import { openService, type TestService } from '../../../tests/service'
import { mayDecide, states } from '../../model/approvals'
import { balance } from '../../model/balance'
import { amounts, billOf, bills } from '../../model/bills'
import { billsOf, depositOf, refundOf, settlementOf, sides } from '../../model/contracts'
import { boardDues } from '../../model/dues'
import { flows } from '../../model/flows'
import { pending } from '../../model/pending'
import { linesOf } from '../../model/sheets'

type Row = Record<string, any>
type Request = readonly [Endpoint<any>, object]

/** Chances that fall the same way each time. */
function chances(seed: number) {
  // Multiplies the seed and keeps the remainder, so each call changes the state that all helpers
  // share. Seed 13 becomes 627523, which gives about 0.0003. The products stay well below 2^53 and
  // are therefore exact. A seed of 0 would give 0 forever. One more or one less call anywhere
  // shifts all later choices of a run.
  const next = () => (seed = (seed * 48271) % 2147483647) / 2147483647
  // An empty list gives undefined, which callers have to expect.
  const one = <Item>(items: readonly Item[]) => items[Math.floor(next() * items.length)]
  // Takes one to four neighbouring rows, fewer at the end of the list: with 10 rows and a first
  // chance of 0.85 it starts at index 8 and finds two at most. An empty list gives an empty
  // result.
  const some = (rows: Row[]) => {
    const from = Math.floor(next() * rows.length)
    return rows.slice(from, from + 1 + Math.floor(next() * 4))
  }
  // About one amount in ten is drawn from here: separators, fractions of a cent, a huge number,
  // negative, zero, empty and text. The service may refuse them, but the books must balance
  // afterwards.
  const odd = ['1,000', 0.005, '0.014999', '999999999999.99', -1, 0, '', null, '1e3', 'abc']
  /** a part of an amount, or what people type by mistake */
  const part = (most: number) => (next() < 0.1 ? one(odd) : Math.max(1, Math.round(next() * most * 100)) / 100)
  return { next, one, some, part }
}

/** What holds at every moment, whatever has been done. */
function balanced({ w, ask }: TestService) {
  // Takes every bill anew from the store, so the checks below rest on no result of an earlier
  // step.
  const all = bills(w)
  const wrong = all.filter((bill) => {
    const { raised, open, paid } = amounts(w, bill)
    // A document that went through levels of approval and is agreed to should have its whole
    // amount in payments. If some is still open, nobody would be asked to pay it. Bills of type 4
    // are exempt.
    const forgotten = open > 0 && bill.doc.levels && bill.doc.status === states.agreed && bill.doc.type !== 4
    return open < 0 || paid < 0 || paid > raised || forgotten
  })
  // Comparing with an empty list instead of counting makes a failure print the bills concerned.
  expect(wrong, 'bills with too much on them, or agreed to and never paid').toEqual([])

  for (const side of ['lease', 'owner'] as const)
    for (const { id, abortDate } of w.by(sides[side].kind, 'status', contractStates.ended)) {
      // What was billed for days after the end must no longer be owed. Type 4 is left out here as
      // well, and a bill dated on the last day itself still counts as due.
      const later = billsOf(w, side, id).filter(({ type, billDate }) => type !== 4 && billDate > abortDate)
      expect(sum(later.map((bill) => amounts(w, billOf(w, bill.id)).open)), 'due after the end of a contract').toBe(0)
      const settlement = settlementOf(w, side, id)
      // Without a settlement, or with a rejected one, nothing goes back and the limit is 0.
      // Otherwise the refund may not exceed the deposit that was raised.
      const refund = (settlement && settlement.status !== states.rejected && refundOf(side, settlement)) || 0
      expect(depositOf(w, side, id).raised, 'a deposit that goes back').toBeGreaterThanOrEqual(refund)
    }

  const moved = flows(w)
  // Direction 1 adds to an account, and the other direction takes from it.
  const signed = (some: typeof moved) => sum(some.map(({ direction, amount }) => (direction === 1 ? amount : -amount)))
  const transfers = w.all('RentTransfer').filter(({ status }) => status !== 1)
  for (const account of w.all('RentAccount')) {
    const own = moved.filter(({ payment }) => payment.fkAccountId === account.id)
    const into = transfers.filter(({ toFkAccountId }) => toFkAccountId === account.id)
    const from = transfers.filter(({ fromFkAccountId }) => fromFkAccountId === account.id)
    // The receiving account counts amount and the sending one transferAmount, since a transfer can
    // carry a charge that makes the two differ. A transfer from an account to itself appears in
    // both lists.
    const transferred = [...into.map(({ amount }) => amount), ...from.map(({ transferAmount }) => -transferAmount)]
    // The balance that the service reports is rebuilt from the opening amount, the flows and the
    // transfers, so a movement that is counted twice or left out shows up under the name of the
    // account.
    expect(balance(w, account), account.name).toBe(sum([account.opening, signed(own), ...transferred]))
  }

  const loans: Row[] = ask(leaseBaseApi.getPageListRentLend, { status: loanStates.locked })
  // For a locked loan, the part repaid and the part still to be repaid must together make the
  // amount applied for, to the cent.
  const lost = loans.filter((loan) => sum([loan.planAmountOk, loan.planAmountUn]) !== loan.applyAmount)
  expect(lost, 'loans of which more or less is paid back than was lent').toEqual([])

  const works = pending(w)
  // Tells by rules of its own whether a payment should be waiting for the current member. The
  // result is held against pending, so a change to the stages has to be made in both places.
  const waits = ({ stage, sheetId, levels, level }: Row) => {
    // A held payment waits only once its sheet is agreed to, whatever its own level says.
    if (stage === 'held') return w.need('RentCollect', sheetId).status === states.agreed
    // a sheet is paid as one, once all of it is approved
    const early = stage === 'book' && sheetId && linesOf(w, sheetId).some((line) => line.stage === 'audit')
    // If one of three lines on a sheet is still in audit, the two that have reached book do not
    // wait yet. Finished and returned payments wait for nobody, and the rest only count if this
    // member may decide at their current level.
    return !early && stage !== 'done' && stage !== 'returned' && mayDecide(w, levels[level])
  }
  const underWay = w.all('Payment').filter(waits)
  const atDesks = works.flatMap(({ payments }) => payments.map(({ id }) => id))
  // Duplicates are kept on purpose: a payment at two desks makes the first list longer, and one at
  // no desk makes it shorter. Sorting removes the difference in order.
  expect(atDesks.toSorted(), 'payments at one desk each').toEqual(underWay.map(({ id }) => id).toSorted())
  // Work without payments concerns the document itself, which therefore may be listed only once.
  const documents = works.filter(({ payments }) => !payments.length).map(({ doc }) => doc.id)
  expect(new Set(documents).size, 'documents at one desk each').toBe(documents.length)
  // A sheet that has lost all its lines could never be completed, so only rejected ones may be
  // empty.
  const empty = w.all('RentCollect').filter(({ id, status }) => status !== states.rejected && !linesOf(w, id).length)
  expect(empty, 'sheets without bills').toEqual([])

  // Pairs the range of the boards with the number that the workbench uses for it.
  for (const [timeFlag, type] of [
    [1, 0],
    [5, 1],
  ] as const) {
    const open = [1, 2].map((way) => showAmount(sum(boardDues(w, way as 1 | 2, timeFlag).map((due) => due.open))))
    const { amountShoundIn, amountShoundOut } = ask(newfunctionApi.getListStaticAgreementBillData, { type })
    const { amount } = ask(newfunctionApi.getShowPannelStaticAgreementBillNew, { timeFlag })
    // The first of the two sums is the incoming side. It is checked twice, against the workbench
    // and against the amount on the board of receivables.
    expect([amountShoundIn, amountShoundOut, showAmount(amount)], 'workbench and boards').toEqual([...open, open[0]])
  }
}

/** What people do with money, each on rows that are listed at that moment. */
function works({ w, id, ask }: TestService, { next, one, some, part }: ReturnType<typeof chances>) {
  const day = '2026-12-22'
  // The large page size keeps rows beyond the first page within reach of the choice.
  const rowsOf = (endpoint: Endpoint<any>, query: object): Row[] => ask(endpoint, { ...query, pageSize: 1000 })
  const idsOf = (rows: Row[]) => rows.map((row) => row.id)
  // Three decisions in four use status 3, the others '4'. The account is drawn from all accounts,
  // so it may belong to another company than the payment.
  const decision = () => {
    const fkAccountId = one(w.all('RentAccount'))!.id
    return { status: next() < 0.75 ? 3 : '4', memo: '', cashDate: day, fkAccountId, picPaths: 'a.png' }
  }
  const receivable = (): Row[] =>
    ask(newfunctionApi.getShowPannelStaticAgreementBillNew, { timeFlag: 1 }).dataList.flatMap(
      (row: Row) => row.itemList,
    )
  // Gives undefined when no bill of this kind has an open amount, and the callers then do without
  // a request.
  const open = (kind: string) => one(bills(w, {}, [kind]).filter((bill) => amounts(w, bill).open > 0))

  /** a desk: what it lists, and how it is decided there */
  const desk =
    (list: Endpoint<any>, query: object, decide: Endpoint<any>, more = (_: Row[]): object => ({})) =>
    () => {
      // The list is read when the work is drawn, not when the table of works is built, so it shows
      // the rows of that moment.
      const rows = some(rowsOf(list, query))
      // An empty desk gives 0, and the step is skipped. Later parts win: the decision replaces a
      // status from the query, and more can replace a field of the decision.
      return rows.length && ([decide, { ...query, ...decision(), ids: idsOf(rows), ...more(rows) }] as const)
    }
  const sheets = (queryType: number, decide: Endpoint<any>) => () => {
    const sheet = one(rowsOf(leaseApi.getPageListAuditCollect, { queryType }))
    if (!sheet) return
    // Query types below 65 belong to sheets of collections, and the others to sheets of payments,
    // whose lines come from another list.
    const list = queryType < 65 ? leaseApi.getPageListRentCollectBill : leaseApi.getPageListRentCollectBillPay
    // Type 60 always sends some of its lines, while the other types do so in three cases of ten
    // and otherwise send an empty list.
    const lines = queryType === 60 || next() < 0.3 ? some(rowsOf(list, { fkCollectId: sheet.id })) : []
    // Four lines in ten get a part of flowAmountEnable or a mistyped amount, and the rest keep the
    // amount they have.
    const amount = (line: Row) => (next() < 0.4 ? part(line.flowAmountEnable) : line.amount)
    const itemList = lines.map((line) => ({ billId: line.id, auditAmount: amount(line) }))
    return [decide, { ...decision(), collectList: [{ collectId: sheet.id, itemList }] }] as const
  }
  /** something done to any record of a kind, also where it comes too late */
  const any =
    (kind: string, endpoint: Endpoint<any>, body = (doc: Row): object => ({ reqId: doc.id })) =>
    () => {
      // most payments are old
      const doc = one(kind === 'Payment' ? w.all(kind).slice(-60) : w.all(kind))
      // The body is built only if a record was found, so the functions passed in can rely on it.
      return doc && ([endpoint, body(doc)] as const)
    }
  // Half of the decisions name an amount for each row, and the others leave the list empty.
  const agreedTo = (rows: Row[]) => ({
    itemList: next() < 0.5 ? rows.map((row) => ({ billId: row.id, auditAmount: part(row.amount) })) : [],
  })

  // One entry is drawn by its position, so adding, removing or moving an entry changes what every
  // seed does from then on. An entry may give undefined or 0 when there is nothing to work on.
  const all: (() => Request | undefined | 0)[] = [
    () => {
      const rows = some(receivable())
      const formList = rows.map((row) => ({ ...row, fkAgreementBillId: row.id }))
      const total = sum(rows.map((row) => row.totalAmountSurplus))
      // Pays the bills in full half of the time, and otherwise a part, which the service has to
      // spread over them.
      const amountPlan = next() < 0.5 ? total : part(total)
      return [newfunctionApi.saveRentAgreementBillPayNew, { formList, payDate: day, amountPlan, commission: 0.6 }]
    },
    () => {
      const bill = open('RentAgreementBill')
      if (!bill) return
      // If the bill can be settled by a deduction, only that is used and the payment itself is 0.
      // Otherwise the money covers a part of the open amount.
      const { deductionAmount } = ask(leaseBaseApi.getDetailRentAgreementBill, { reqId: bill.doc.id })
      const planAmount = part(amounts(w, bill).open)
      const money = deductionAmount ? { planAmount: 0, deductionAmount: part(deductionAmount) } : { planAmount }
      return [leaseApi.saveRentAgreementBillPayNew, { fkAgreementBillId: bill.doc.id, payDate: day, ...money }]
    },
    desk(leaseBaseApi.getPageList, { status: 0 }, leaseBaseApi.receiveRentFlowNew),
    desk(leaseBaseApi.getPageList, { status: 1 }, leaseBaseApi.receiveRentFlowNew, () => ({ cashDate: undefined })),
    ...[0, 1].flatMap((submitFlag) => [
      desk(leaseBaseApi.getPageListRentAgreementBillPay, { submitFlag }, leaseBaseApi.payBillAgreementNew),
      desk(newfunctionApi.getcollectList, { submitFlag }, newfunctionApi.payBillAgreementNew),
      desk(extraBillApi.getPageListRentOtherBillPay, { submitFlag }, extraBillApi.payBillOtherNew),
      desk(extraBillApi.getPageListRentNovationBillPay, { submitFlag }, extraBillApi.payBillNovationNew),
    ]),
    desk(leaseBaseApi.getPageListFlow, { code: 913 }, leaseBaseApi.payRentFlow),
    desk(leaseBaseApi.getPageListFlow, { code: 920 }, leaseBaseApi.updateRentFlowStatus),
    () => {
      const row = one(rowsOf(leaseApi.listAccountRentPay, { queryType: 71 }))
      const planAmount = row && part(row.planAmount)
      return row && [leaseBaseApi.editRentAgreementBillPay, { ...row, billId: row.id, planAmount }]
    },
    any('Payment', newfunctionApi.agreementBillPayCancel),
    any('Payment', workOvertimeApi.delOhterFlow, ({ id }) => ({ reqId: id, note: '记错账户' })),
    any('RentAgreementBill', newfunctionApi.editRentAgreementBill, ({ id }) => ({ id })),

    () => {
      const rows = some(ask(leaseApi.getPageListBatchOperaData, { operaType: 2, dataType: 201 }).data201)
      // Each row is asked for in full or, in three cases of ten, with another amount, which leaves
      // a rest open on its bill.
      const childList = rows.map((row) => ({
        id: row.id,
        newAmount: next() < 0.3 ? part(row.payAmount) : row.payAmount,
      }))
      const sheet = { summaryName: '租金', dataType: 201, operaType: 2, status: next() < 0.3 ? 1 : 2 }
      return [leaseApi.saveBatchSubmit, { ...sheet, childList, ids: idsOf(rows) }]
    },
    any('RentCollect', newfunctionApi.collectPayCancel),
    any('RentCollect', leaseApi.saveCollectProperty, ({ id }) => ({ operaType: 3, fkCollectId: id })),
    sheets(50, leaseApi.saveBatchBillAuditCollect),
    sheets(60, leaseApi.saveBatchBillAuditCollectLast),
    sheets(65, leaseApi.saveBatchPayAuditCollect),
    sheets(70, leaseApi.saveBatchPayAuditCollectFlow),

    any('RentAgreement', leaseApi.addRentAgreement, ({ id }) => {
      // Renews a lease with new dates. The bills are calculated from this changed copy, so it must
      // be complete before they are asked for.
      const lease = { ...ask(leaseApi.detailRentAgreement, { reqId: id }), begDate: day, endDate: '2027-12-21' }
      return { ...lease, reletAgreementId: id, billFormList: ask(leaseApi.createAgreenPrevBill, lease) }
    }),
    () => {
      const drafts = w.by('RentAgreement', 'status', contractStates.draft)
      const bill = one(drafts.flatMap((lease) => billsOf(w, 'lease', lease.id)))
      // There may be no draft with bills, hence the guards here, and the request is given up in
      // the next line.
      const amount = { fkAgreementBillId: bill?.id, totalAmountReal: bill && part(bill.totalAmountAble) }
      return bill && [leaseApi.updateRentAgreementBillAmount, amount]
    },
    () => {
      const ids = idsOf(some(w.by('RentAgreement', 'status', contractStates.draft)))
      return [leaseApi.saveBatchSubmit, { operaType: 1, dataType: 101, ids }]
    },
    any('RentAgreement', newfunctionApi.editTreaty, ({ id }) => ({ reqId: id, type: 1 })),
    any('RentAgreement', leaseApi.updateRentAgreementStatus, ({ id }) => ({ reqId: id, abortDate: day })),
    any('RentContract', leaseApi.updateRentContractStatus, ({ id }) => ({ reqId: id, abortDate: day })),
    any('RentContract', newfunctionApi.createRentContractBillAbort, ({ id }) => {
      // On the owner's side the deposit was paid out, so at the end it comes back as income, with
      // exactly the amount paid so far.
      const inFeeItemList = [{ id: deposits.received, name: '押金收入', amount: depositOf(w, 'owner', id).paid }]
      return { id, abortDate: day, inFeeItemList, outFeeItemList: [{ id: '3', name: '业主租金', amount: part(9000) }] }
    }),
    any('RentAgreement', newfunctionApi.createRentAgreementBillAbort, ({ id }) => {
      // Half of the settlements give back what the tenant has paid. The others try up to 5000,
      // which may be more than the deposit and so tests the limit in balanced.
      const amount = next() < 0.5 ? depositOf(w, 'lease', id).paid : part(5000)
      const outFeeItemList = [{ id: deposits.paid, name: '押金支出', amount }]
      return { id, abortDate: day, inFeeItemList: [{ id: '2', name: '水费', amount: part(5000) }], outFeeItemList }
    }),
    desk(leaseBaseApi.getPageListRentBillAbort, { code: 70, queryType: 10 }, leaseBaseApi.auditRentAgreementBill),
    desk(leaseBaseApi.getPageListRentBillAbort, { code: 72, queryType: 10 }, leaseBaseApi.cashRentAgreementBill),
    desk(leaseBaseApi.getPageListRentBillAbort, { code: 72, queryType: 20 }, newfunctionApi.cashRentContractBill),
    desk(newfunctionApi.getPageListFlowByTypeFour, { queryType: 10 }, newfunctionApi.updateRentFlowStatusByTypeFour),
    () => {
      const row = one(rowsOf(leaseBaseApi.getPageListRentBillAbort, { code: 71, queryType: 10 }))
      const outFeeItemList = [{ id: deposits.paid, name: '押金支出', amount: part(5000) }]
      return row && [leaseBaseApi.editRentAgreementBillAbort, { billId: row.id, billDate: day, outFeeItemList }]
    },

    () => {
      // Both lookups rely on the sample data: without a person or this fee item the step would
      // throw.
      const [person, subject] = [w.all('RentPeople')[0]!, w.by('RentFeeItem', 'name', '日常维修')[0]!]
      const payee = { objPersonId: person.id, objPersonName: person.name, objPersonType: 10 }
      const feeFormList = [{ ...payee, fkFeeItemId: subject.id, applyAmount: part(3000), otherAmount: 0.01 }]
      const head = { status: 2, type: next() < 0.3 ? 1 : 2, billDate: day, fkCompanyId: id('company.main') }
      const add = next() < 0.5 ? leaseBaseApi.addRentOtherBillNew : leaseBaseApi.addRentNovationBill
      return [add, { ...head, feeFormList }]
    },
    any('RentOtherBill', newfunctionApi.otherBillCancel),
    any('RentOtherBill', leaseBaseApi.deleteRentOtherBill),
    any('RentOtherBill', leaseBaseApi.editRentOtherBill, (bill) => ({ ...bill, applyAmount: part(3000), status: 2 })),
    desk(leaseBaseApi.getPageListRentOtherBill, { queryType: 20 }, extraBillApi.auditBillOtherNew, agreedTo),
    desk(leaseBaseApi.getPageListRentOtherFlow, { queryType: 20 }, leaseBaseApi.payRentOtherFlow),
    desk(leaseBaseApi.getPageListRentOtherFlow, { queryType: 30 }, leaseBaseApi.receiveRentOtherFlow),
    desk(leaseBaseApi.getPageListRentOtherFlow, { queryType: 21 }, leaseBaseApi.reviewRentOtherFlow),
    desk(leaseBaseApi.getPageListRentNovationBill, { queryType: 20 }, leaseBaseApi.auditRentNovationBill, agreedTo),
    desk(leaseBaseApi.getPageListRentNovationFlow, { queryType: 20 }, leaseBaseApi.payRentNovationFlow),
    desk(leaseBaseApi.getPageListRentNovationFlow, { queryType: 21 }, leaseBaseApi.reviewRentNovationFlow),

    () => {
      const bill = open('RentLendBill')
      if (!bill) return
      const { doc, direction } = bill
      const planAmount = part(amounts(w, bill).open)
      // Loans in direction 2 only get their payment day and interest here, while the other
      // direction needs a payment with an amount.
      if (direction === 2) return [leaseBaseApi.updateRentLendBillPayCreateDate, { id: doc.id, interest: doc.interest }]
      const money = { planAmount, payAmountPlan: planAmount, payAmountInterest: 0 }
      return [leaseBaseApi.saveRentLendBillPay, { fkLendBillId: doc.id, payDate: day, ...money }]
    },
    any('RentLendBill', leaseBaseApi.dealRentLendBill, ({ id, planAmount }) => {
      // The amount goes up to twice the planned one, so repaying too much is tried as well.
      const repaid = { repayType: next() < 0.5 ? 1 : 2, repayAmount: part(planAmount * 2), repayInterest: 10 }
      return { fkLendBillId: id, repayDate: day, ...repaid }
    }),
    any('RentLendBill', leaseBaseApi.saveRentLendBill, ({ id, planAmount, interest }) => {
      // The planned amount may shrink or nearly double, which puts the check on the total of each
      // loan to work.
      const changed = part(planAmount * 2)
      return { id, operateType: 2, planAmount: changed, interest, amountReal: sum([changed, interest]) }
    }),
    ...[2, 5].map((billType) =>
      desk(leaseBaseApi.getPageListRentLendBill, { queryType: 30, billType }, leaseBaseApi.auditRentLendBill, agreedTo),
    ),
    desk(leaseBaseApi.getPageListRentLendFlow, { queryType: 20 }, leaseBaseApi.payRentLendFlow),
    desk(leaseBaseApi.getPageListRentLendFlow, { queryType: 30 }, leaseBaseApi.receiveRentLendFlow),
    desk(leaseBaseApi.getPageListRentLendFlow, { queryType: 21 }, leaseBaseApi.reviewRentLendFlow),

    any('RentAccount', leaseApi.addTransfer, ({ id, fkCompanyId }) => {
      // The list holds at least the account itself, so there is a result, but it can be the same
      // account on both sides.
      const other = one(w.by('RentAccount', 'fkCompanyId', fkCompanyId))!
      const way = { fkCompanyId, fromFkAccountId: id, toFkAccountId: other.id, financeTime: day, status: 2 }
      return { ...way, transferAmount: part(50000), commit: 0.5 }
    }),
  ]
  // The table is built once, and each call draws one entry and runs it against the present state.
  return () => one(all)!()
}

/** Payments are approved twice before they are made, and only an administrator approves them the second time. */
function approveTwice({ w, does }: TestService) {
  // The first level lists nobody by name, and the second one lists the signed-in member, so the
  // colleague cannot take the second step.
  const levels = [{ empIds: [] }, { empIds: [w.member!.id] }]
  const steps = { 102: levels, 104: levels, 108: [...levels, { empIds: [], flowFlag: 1 }], 109: levels }
  // Object.entries turns the keys into text, so they are made numbers again before they are
  // stored.
  does(() => Object.entries(steps).map(([id, levels]) => w.add('RentProcess', { processId: Number(id), levels })))
}

test.each([
  { seed: 13, team: 'a small team' },
  { seed: 34, team: 'another one' },
  { seed: 18, team: 'a team with levels of approval', prepare: approveTwice },
])('the books of $team balance after every step, in whatever order people work', async ({ seed, prepare }) => {
  const service = await openService()
  // The colleague works on the same books, but signs in as another member.
  const colleague = service.signIn('member')
  prepare?.(service)
  // One source of chances serves both the choice of work and the colleague's turns, so the seed
  // alone fixes the whole run.
  const luck = chances(seed)
  const work = works(service, luck)
  service.ask(newfunctionApi.getStaticAgreementBill) // begins the day
  // Checks the books before the first step, so that a fault in the starting data is not blamed on
  // a request.
  balanced(service)
  for (let step = 0; step < 120; step++) {
    const request = work()
    // A step without a request still counts towards the 120.
    if (!request) continue
    // The copy carries what JSON would: fields set to undefined disappear, as with the cashDate of
    // one desk, and no object is shared with the stored records.
    const body = JSON.parse(JSON.stringify(request[1])) as object
    // now and then a colleague does the same, who has not seen it yet
    const answers = [service, ...(luck.next() < 0.2 ? [colleague] : [])].map(({ answer }) => answer(request[0], body))
    try {
      // A refusal is a proper answer, for a late repeat or a mistyped amount, for instance. Only
      // the general message of a failed call ends the test.
      expect(answers.map(({ msg }) => msg)).not.toContain('系统处理失败')
      balanced(service)
    } catch (error) {
      // Names the step, path and body, so the failing request can be found again with the same
      // seed, and keeps the original error as its cause.
      throw new Error(`step ${step}: ${request[0].path} ${JSON.stringify(body)}`, { cause: error })
    }
  }
})
