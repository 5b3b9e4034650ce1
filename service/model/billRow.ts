/*
 * Works out how a contract's bill stands at the moment of the request, for lists and for pages
 * that show one bill. The bill is read by its id, its amounts are summed from its live payments
 * and its settled part, and these are laid over the masked record, so nothing computed here is
 * stored. The second function builds on that row and adds fields of the contract, plus some that
 * only settlement bills get.
 */
import { billNames, billTypes, type Side } from '../../src/records/billPlan'
import { contractStates, type ContractBill } from '../../src/records/contract'
import { showAmount, sum } from '../../src/utils/money'
import { maskedRecord } from '../kernel/kind'
import type { Doc } from '../kernel/store'
import type { World } from '../kernel/world'
import { amounts, billOf, billRules, paymentFault, reopenedAmount, type Bill } from './bills'
import { sides } from './contractBills'
import { approvalStates } from './documents'
import { asCreated } from './history'
import { mayRecall } from './payments'
import { depositOf } from './refunds'
import { roomNames } from './rooms'
import { settlementEffects } from './settlements'
import { isDrafted } from './sheets'
import type { Contract } from './stored'

/** the states of payment by the bill's direction, which a settlement may reverse */
const moneyStateNames = {
  1: { none: '未收款', some: '收款中', all: '已收款' },
  2: { none: '未付款', some: '付款中', all: '已付款' },
}

/** A contract's bill with all fields that are computed from its payments. */
export function billRow(w: World, contract: Contract, { id }: Pick<Doc, 'id'>): ContractBill {
  const known = billOf(w, id)
  // Where less is due now than was agreed, this is a copy with the reduced amount and its own
  // remark, not the stored record.
  const bill = known.doc
  const { raised, open, paid, payStatus } = amounts(w, known)
  // Payments on other bills that use this one up as a deduction belong here too, so one still
  // under way keeps this bill from being final.
  const payments = (['billId', 'deductionBillId'] as const).flatMap((field) => w.by('Payment', field, id))
  const again = reopenedAmount(w, known.kind, id)
  // Full registration isn't enough. With 1000 due, 600 paid and 400 in a settlement that has paid
  // nothing yet, `raised` is 1000 and `payStatus` 2, but `paid` is 600, so the bill stays at
  // `some`.
  const final = payStatus === 2 && paid >= raised && payments.every(({ stage }) => ['done', 'returned'].includes(stage))
  // The order matters: computed fields come after the stored ones to replace those of the same
  // name.
  return {
    ...(maskedRecord(w, bill) as Doc & ContractBill),
    // a one-off fee may have no remark
    ...(again && { billMemo: `${bill.billMemo && `${bill.billMemo}，其中`}${showAmount(again)}元待重新登记` }),
    reopened: again,
    linkUrl: billRules(known.kind).page(bill),
    typeDesc: billNames[bill.type as keyof typeof billNames],
    periodValCount: bill.periodNum,
    payStatus: payStatus as ContractBill['payStatus'],
    totalAmountPay: raised,
    totalAmountDraft: sum(payments.filter((payment) => isDrafted(w, payment)).map(({ planAmount }) => planAmount)),
    totalAmountSurplus: open,
    auditAmount: paid,
    auditStatus: final ? 1 : 0,
    auditStatusDesc: moneyStateNames[known.direction][final ? 'all' : raised ? 'some' : 'none'],
    // the open rest may never be paid, and would stay overdue for ever
    waivable: open > 0 && Boolean(raised || bill.reopened || contract.abortDate || bill.type === billTypes.late),
    showBtnFlag:
      contract.status !== contractStates.draft &&
      (payStatus === 0 || payStatus === 1) &&
      bill.type !== billTypes.settlement
        ? 1
        : 0,
  }
}

/**
 * Like `billRow`, with fields of the contract, for pages that show a bill by itself. Tenants' and owners' bills have
 * the same field names.
 */
export function billWithContract(w: World, side: Side, bill: Bill) {
  const { doc, masterId, person, direction } = bill
  const contract = w.need(sides[side].kind, masterId)
  // Only the id of `doc` counts here, since the bill is read again; the person and the direction
  // below are those of the bill passed in.
  const row = billRow(w, contract, doc)
  return {
    ...row,
    payStatusDesc: row.auditStatusDesc,
    houseNamesAgreement: roomNames(w, contract.housingFormList),
    fkTenantNameAgreement: person.name,
    fkCompanyIdAgreement: contract.fkCompanyId,
    fkCompanyNameAgreement: w.get('RentCompany', contract.fkCompanyId)?.name,
    deposit: contract.deposit,
    enteredOn: contract.createTime.slice(0, 10),
    ...(doc.type === billTypes.settlement && {
      fkFeeItemTypeDesc: direction === 1 ? '收入' : '支出',
      depositPaid: depositOf(w, side, masterId),
      ...settlementEffects(w, side, doc),
      recallable: mayRecall(w, sides[side].bill, doc),
      barred: doc.status === approvalStates.agreed && row.totalAmountSurplus ? paymentFault(w, bill) : undefined,
    }),
    createName: doc.createName ?? asCreated(contract).fkDefEmpName,
  }
}
