/*
 * Turns the loan form into a stored loan with its bills, and guards what may happen to it
 * afterwards. The preview and the save both go through `plannedLoan`, so the bills are planned
 * anew from the checked terms and those in the request are ignored. A loan starts as a draft,
 * which can be adjusted or deleted; locking closes that way, and only a locked loan can be ended.
 * Bills point to their loan through `lendId`, so they are added after it and removed with it.
 * Writing needs `keepsLoans`, reading needs `seesLoans`.
 */
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { workOvertimeApi } from '../../../src/api/workOvertimeApi'
import { loanStates, methodName, type RentLend } from '../../../src/records/loan'
import { instalmentCount, isInstalment, loanEndDate, planLoan, type LoanTerms } from '../../../src/records/loanPlan'
import { decimal, minus, round, sum, type Amount } from '../../../src/utils/money'
import { fieldsOf, isGiven, show } from '../../kernel/kind'
import { serveTo } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import { refuse, type World } from '../../kernel/world'
import { amounts, billOf } from '../../model/bills'
import { approvalStates } from '../../model/documents'
import { changeFromToday } from '../../model/history'
import { principalOwed } from '../../model/lending'
import { paidAmounts } from '../../model/loans'
import { keepsLoans } from '../../model/people'
import {
  adjustableInstalments,
  deleteLoanBill,
  loanBillKind,
  loanBills,
  loanKind,
  loanState,
  principalFields,
  seesLoans,
} from './loan'

/** The terms that the form edits. A renewal sends the whole old loan, with its state, totals and bills. */
const loanFormFields = fieldsOf<keyof RentLend>({
  type: true,
  fkCompanyId: true,
  fkCompanyName: true,
  objPersonType: true,
  objPersonId: true,
  objPersonName: true,
  objPersonAccountType: true,
  objPersonAccountMemo: true,
  objPersonAccountName: true,
  objPersonAccountNo: true,
  signDate: true,
  begDate: true,
  endDate: true,
  applyAmount: true,
  monthVal: true,
  rateYear: true,
  repayMethod: true,
  billDayVal: true,
  payConfigType: true,
  payConfigValDayType: true,
  payConfigValDay: true,
  payConfigValMonthType: true,
  payConfigValMonth: true,
  payConfigFixedDay: true,
  callConfigType: true,
  callConfigValDay: true,
  callConfigValHour: true,
  attachImg: true,
  attachFile: true,
  attachName: true,
  memo: true,
  id: false,
  revision: false,
  lendCode: false,
  repayMethodName: false,
  status: false,
  statusDesc: false,
  statusRemark: false,
  totalAmount: false,
  totalAmountOk: false,
  totalAmountUn: false,
  planAmountOk: false,
  planAmountUn: false,
  interest: false,
  interestOk: false,
  interestUn: false,
  principalOwed: false,
  lendBillItemList: false,
})

/**
 * Compared before `planLoan` runs, so that an excessive term is refused before its bills are
 * built. Exactly 600 is still accepted.
 */
const mostInstalments = 600

/** Checks the form of a loan, and returns the loan with its planned bills. */
function plannedLoan(body: Record<string, any>, w: World) {
  // Copies just the form's own fields, so an id, status or bill list in the request can't enter
  // the new loan.
  const fields = Object.fromEntries(loanFormFields.map((key) => [key, body[key]])) as Record<string, any> & LoanTerms
  const day = decimal(fields.billDayVal)
  // Rounded before the check below, so that an amount such as 0.004 counts as 0 and is refused.
  const applyAmount = round(fields.applyAmount)
  if (!w.get('RentCompany', fields.fkCompanyId)) refuse('请选择所属公司')
  if (!fields.objPersonId) refuse('请选择借款对象')
  if (!fields.begDate) refuse('请选择借款日期')
  if (applyAmount <= 0) refuse('借款本金须大于0')
  if (instalmentCount(fields) > mostInstalments) refuse(`借款期数不能超过${mostInstalments}期`)
  // Both ends are allowed: 0 is a loan without interest.
  if (decimal(fields.rateYear).lt(0) || decimal(fields.rateYear).gt(1000)) refuse('请填写正确的年利率')
  if (day.lt(1) || day.gt(31)) refuse('账单日须在1至31号之间')
  // The form may send text, so '2' becomes 2. Any other direction counts as borrowed.
  const [type, repayMethod] = [Number(fields.type) === 2 ? 2 : 1, Number(fields.repayMethod)]
  const loan = { ...fields, applyAmount, type, repayMethod }
  // Planned after all checks. If `loanEndDate` gives nothing, the date of the last bill ends the
  // loan.
  const bills = planLoan(loan)
  return {
    loan: {
      ...loan,
      endDate: loanEndDate(loan) || bills.at(-1)!.billDate,
      repayMethodName: methodName(loan.repayMethod),
    },
    bills,
  }
}

/** Returns a loan that isn't locked, and refuses others. */
function editableLoan(w: World, id: unknown) {
  const loan = w.need(loanKind, id)
  // Looks at the stored status, and `refuse` doesn't return, so callers can go on with a draft in
  // hand.
  return loan.status === loanStates.draft ? loan : refuse('该合约已锁定，不能修改')
}

/** The sum of typed amounts, each rounded to the cent. */
export const checkedTotal = (...parts: Amount[]) => {
  // Each part is checked by itself: 100 and -20 are refused, although their sum of 80 would pass.
  if (parts.some((part) => decimal(part).lt(0))) refuse('金额不能小于0')
  return sum(parts.map(round))
}

/** Changes the interest of a draft's instalment, but not the principal. */
export function adjustInterest({ id, interest, billActive }: Record<string, any>, w: World) {
  const bill = w.need(loanBillKind, id)
  // Called for its refusal only: once the loan is locked, the interest can't be changed here.
  editableLoan(w, bill.lendId)
  if (!isInstalment(bill)) refuse('该账单不可调整')
  // Keeps `amountReal` equal to principal plus interest: 10000 with a new interest of 50.25 gives
  // 10050.25. A total of 0 is refused.
  const amountReal = checkedTotal(bill.planAmount, interest)
  if (!amountReal) refuse('请填写确认金额')
  w.put(loanBillKind, id, { interest: checkedTotal(interest), amountReal, billActive })
}

/** Ends a loan early. Its open amounts are no longer owed. */
function endLoan({ reqId, note }: Record<string, any>, w: World) {
  const loan = w.need(loanKind, reqId)
  if (loanState(w, loan) !== loanStates.locked) refuse('该合约不在执行中，不能终止')
  // Payments still in these stages, like bills awaiting approval, block the ending, because the
  // loop below cuts bills down to what has been raised.
  const moving = w.by('Payment', 'masterId', loan.id).some(({ stage }) => stage === 'audit' || stage === 'book')
  const bills = loanBills(w, loan.id)
  if (moving || bills.some(({ status }) => status === approvalStates.pending))
    refuse('有款项正在审核或收付中，请处理后再终止')
  for (const doc of bills) {
    const bill = billOf(w, doc.id)
    const { raised, open } = amounts(w, bill)
    // Read before the bill is changed, since it becomes the new principal. With 600 raised, of
    // which 550 is principal, the bill shrinks to 550 plus 50 interest and nothing stays open.
    // Bills with nothing raised are deleted, and those with nothing open stay as they are.
    const planAmount = paidAmounts(w, bill).principal
    if (!raised) deleteLoanBill(w, doc)
    else if (open) w.put(loanBillKind, doc.id, { planAmount, interest: minus(raised, planAmount), amountReal: raised })
  }
  // Queried again after the loop, to remove the instalments that are left without an amount.
  for (const bill of adjustableInstalments(w, loan.id)) if (!bill.amountReal) deleteLoanBill(w, bill)
  changeFromToday(w, loanKind, loan.id, { status: loanStates.ended, statusRemark: isGiven(note) ? note : '' })
}

const shownBills = (w: World, { id }: Doc) => {
  // Worked out once per loan and laid over each bill, replacing fields of the same name.
  const common = principalFields(w, id)
  return loanBills(w, id).map((bill) => ({ ...show(loanBillKind, bill, w), ...common }))
}

serveTo(keepsLoans, leaseBaseApi, {
  createRentLendBill(body, w) {
    const { loan, bills } = plannedLoan(body, w)
    // Stores nothing. The checked terms come after `body`, so they replace the typed values, and
    // the new plan replaces any bills that were sent.
    return { ...body, ...loan, lendBillItemList: bills }
  },
  addRentLend(body, w) {
    const { loan, bills } = plannedLoan(body, w)
    // The loan comes first because its bills need its id. `createId` also decides who is reminded
    // of the instalments.
    const { id } = w.add(loanKind, {
      ...loan,
      status: loanStates.draft,
      createName: w.member?.name,
      createId: w.member?.id,
    })
    for (const bill of bills)
      w.add(loanBillKind, { ...bill, lendId: id, status: approvalStates.draft, createName: w.member?.name })
    return { id }
  },
  // A second lock is refused, as the loan is no longer a draft.
  lockRentLend: ({ reqId }, w) => void w.put(loanKind, editableLoan(w, reqId).id, { status: loanStates.locked }),
  deleteRentLend({ reqId }, w) {
    const { id } = editableLoan(w, reqId)
    for (const bill of w.by(loanBillKind, 'lendId', id)) w.remove(loanBillKind, bill.id)
    w.remove(loanKind, id)
  },
})
serveTo(seesLoans, leaseBaseApi, {
  getDetailRentLend({ reqId }, w) {
    const loan = w.need(loanKind, reqId)
    return {
      ...show(loanKind, loan, w),
      principalOwed: principalOwed(w, loan).amount,
      lendBillItemList: shownBills(w, loan),
    }
  },
})
serveTo(keepsLoans, workOvertimeApi, { lendZZ: endLoan })
