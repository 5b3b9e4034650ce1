import { taskTypes } from '../../src/records/work'
import { minus, round } from '../../src/utils/money'
import { changeableFields, isFound, isGiven, declareKind, page, pick, searchText, show } from '../kernel/kind'
import type { Doc } from '../kernel/store'
import { cachedForRequest, refuse, type World } from '../kernel/world'
import {
  actsAsSubmitter,
  awaitsUser,
  documentHistory,
  isOfOthers,
  namesUser,
  processes,
  refuseOthers,
  submit,
  type Process,
} from './approvals'
import { amounts, billOf, declareBills, updateFreedBills, vouchersOf, type BillRules } from './bills'
import { documentDesk, paymentDesk, paymentRow, type Desk } from './desks'
import { approvalStates, canBeCorrected, declareDocuments } from './documents'
import { accountOnCard, asBillFields, noAccount, payeeAccount, paymentShown } from './payee'
import { mayRecall, registerAgreedPayments, withdrawDocument } from './payments'
import { declareQueue, type Queue, type Rows } from './pending'
import { isCurrentApprover, may, membersOrSuccessors, seesPayees } from './people'
import { requestFormFields, payeeAccountFields, type Requests } from './requestTerms'
import { shortName } from './rooms'
import type { RequestedBill } from './stored'
import { subjectOf } from './subjects'

type Form = Record<string, any>

/** With the current names of the room and the subject. */
function searchedTexts(w: World, bill: RequestedBill) {
  const { objPersonName, billMemo, billActive, fkFeeItemId, fkHousingId } = bill
  const room = w.get('RentHousing', fkHousingId)
  const names = [subjectOf(w, fkFeeItemId)?.name ?? bill.fkFeeItemName, room ? shortName(w, room) : bill.fkHousingName]
  return [objPersonName, billMemo, billActive, ...names]
}

/** The state in place of "agreed" once everything is paid, by type. */
const paidStates = { 1: 6, 2: 5 } as const

/** The step of each queue, in their order. */
const deskSteps = { audits: 'audit', approvals: 'audit', bookings: 'book', reviews: 'review' } as const
type DeskName = keyof typeof deskSteps

type QueuePlace = Queue['at']
/** the function of a queue's page, or of both pages if there is one for each direction */
type QueuePlaces = QueuePlace | { income: QueuePlace; expense: QueuePlace }

interface RequestRules extends Omit<BillRules, 'due'> {
  process(bill: RequestedBill): Process
  /** the functions of the pages with its queues */
  places: Record<DeskName, QueuePlaces>
  /** the topic of its tasks, if that isn't just income or expense */
  task?: string
}

function declareQueues(step: Queue['step'], at: QueuePlaces, rows: Rows) {
  if ('name' in at) return declareQueue({ step, at, rows })
  const only = (way: 1 | 2) => (w: World) => rows(w).filter(({ direction }) => direction === way)
  declareQueue({ step, at: at.income, rows: only(1) })
  declareQueue({ step, at: at.expense, rows: only(2) })
}

const requestAmounts = (w: World, { id }: Pick<Doc, 'id'>) => amounts(w, billOf(w, id))

/** Whether the user has a function for approving, paying or reviewing payment requests. */
const handlesRequests = cachedForRequest(
  (w) =>
    may(w, '账单审核', '其他账单审核', '付款申请审核', '付款登记审核') ||
    may(w, '其他流水付款', '付款申请记账', '其他流水复核'),
)
/** Whether the user approves, pays or reviews payment requests. */
const paysRequests = cachedForRequest(
  (w) => handlesRequests(w) || isCurrentApprover(w, processes.payment.id, processes.moneyOut.id),
)

/** Whether the payee's account is confidential, as it is on the card of a colleague and with the share of a shareholder. */
const isConfidential = ({ claimedAt, dividendId }: RequestedBill) => Boolean(claimedAt || dividendId)
/** Whether a request pays a dividend to a colleague whose card the user may not see, even if they have submitted it. */
const hasHiddenCard = (w: World, { dividendId, objPersonId }: RequestedBill) =>
  dividendId && w.get('EnterpriseEmp', objPersonId) && !may(w, '人员管理', '股东管理')
const seesRequestAccount = (w: World, bill: RequestedBill) =>
  !isConfidential(bill) ||
  bill.objPersonId === w.member?.id ||
  (actsAsSubmitter(w, bill) && !hasHiddenCard(w, bill)) ||
  paysRequests(w) ||
  awaitsUser(w, bill.id)

const managesShares = cachedForRequest((w) => may(w, '投资分红', '股东管理'))

/**
 * Whether the user may see who gets the money of a request. Of a dividend, only these may: the shareholder, members who
 * manage dividends or handle payment requests, and those who submit, decide on or are notified of this one.
 */
function knowsPayee(bill: RequestedBill, w: World) {
  const { id, dividendId, objPersonId } = bill
  const user = w.member?.id
  if (!dividendId || objPersonId === user || managesShares(w) || handlesRequests(w) || actsAsSubmitter(w, bill))
    return true
  const steps = [bill, ...w.by('Payment', 'billId', id)]
  return (
    awaitsUser(w, id) ||
    steps.some(
      (step) =>
        namesUser(w, step) || step.levels?.some(({ ccIds = [] }) => membersOrSuccessors(w, ccIds).includes(user!)),
    ) ||
    // a refusal may come from somebody who deleted the flow without seeing whose it was
    w.by('Decision', 'docId', id).some(({ empId, status, paymentId }) => empId === user && (status !== 4 || paymentId))
  )
}
/** Whether the user knows only some shares of a dividend. Its pictures may list them all. */
const knowsOnlyPart = (w: World, bill: RequestedBill) =>
  Boolean(bill.dividendId) &&
  !actsAsSubmitter(w, bill) &&
  w.by('RentOtherBill', 'dividendId', bill.dividendId).some((other) => !knowsPayee(other, w))
/** Returns a request, and refuses users who may not see who gets its money. */
function readableRequest(w: World, name: keyof Requests, id: unknown): RequestedBill {
  const bill = w.need(name, id)
  return knowsPayee(bill, w) ? bill : refuse('您没有操作权限')
}

/** The account to which the open amount of a claim or dividend goes, or else the last payment. */
function accountOf(w: World, { id }: Doc) {
  const bill = billOf(w, id)
  return asBillFields(payeeAccount(w, bill, paymentShown(w, bill)))
}

/** Checks a form and returns its stored fields. Only drafts may lack a company, since a payment needs one. */
function requestFields(w: World, form: Form) {
  const bill = pick(form, requestFormFields)
  const { applyAmount, otherAmount } = bill
  if (!bill.objPersonId) refuse('请选择账单对象')
  if (!bill.fkFeeItemId) refuse('请选择账单科目')
  if (!(Number(applyAmount) > 0)) refuse('请填写大于0的金额')
  if (Number(otherAmount) < 0 || Number(otherAmount) > Number(applyAmount)) refuse('手续费不能大于账单金额')
  if (isGiven(bill.fkHousingId)) w.need('RentHousing', bill.fkHousingId, '房源不存在或已删除')
  if (Number(form.status) === approvalStates.pending && !w.get('RentCompany', bill.fkCompanyId))
    refuse('请选择所属公司')
  const [amount, fee] = [round(applyAmount), round(otherAmount)]
  // the form of an income fills in the payer's account without showing it, and that of an owner is confidential
  if (Number(form.type) === 1 && w.get('RentOwner', bill.objPersonId)) Object.assign(bill, noAccount)
  return { ...bill, applyAmount: amount, otherAmount: fee, realAmount: minus(amount, fee) }
}

/**
 * Submits a bill if the form has `status` 2. If its amount was reduced to the part that is already agreed, it needs no
 * approval.
 */
function submitUnlessDraft(w: World, name: keyof Requests, form: Form, bill: RequestedBill) {
  if (Number(form.status) !== approvalStates.pending) return
  if (bill.applyAmount > requestAmounts(w, bill).raised) submit(w, name, bill.id)
  else w.put(name, bill.id, { status: approvalStates.agreed })
}

/**
 * Makes a bill of each line of the form, and submits it if the form's `status` is 2. The caller has checked whether the user
 * may do that. `own` holds fields that no form can set.
 */
export function addRequests(
  w: World,
  name: keyof Requests,
  { feeFormList = [], ...head }: Form,
  own: Partial<RequestedBill> = {},
) {
  if (!feeFormList.length) refuse('请至少添加一项明细')
  if (feeFormList.length > 200) refuse('一次最多添加200项明细')
  return (feeFormList as Form[]).map((line) => {
    const fields = requestFields(w, { ...head, ...line, status: head.status })
    const type = Number(head.type ?? 2)
    const bill = w.add(name, { ...fields, ...own, type, status: approvalStates.draft, createName: w.member?.name })
    submitUnlessDraft(w, name, head, bill)
    return bill
  })
}

/** Deletes a request with its payments, none of which has moved. */
function deleteRequest(w: World, name: keyof Requests, id: string) {
  const payments = w.by('Payment', 'billId', id)
  for (const payment of payments) w.remove('Payment', payment.id)
  updateFreedBills(w, payments)
  w.remove(name, id)
}

/** Withdraws a request and deletes it. Refuses once some of it is paid. */
export function deleteSubmittedRequest(w: World, name: keyof Requests, bill: RequestedBill) {
  refuseOthers(w, bill, '修改')
  if (bill.status === approvalStates.pending || bill.status === approvalStates.agreed)
    withdrawDocument(w, name, bill.id)
  deleteRequest(w, name, bill.id)
}

/** Refuses changes to what the claim or dividend behind a request says. */
function checkOrigin({ claimedAt, dividendId, ...bill }: RequestedBill, fields: Form) {
  const changed = (...some: (keyof typeof bill)[]) => some.some((key) => String(fields[key]) !== String(bill[key]))
  if (claimedAt && changed('objPersonId')) refuse('报销的账单对象不能更改')
  if (dividendId && changed('objPersonId', 'applyAmount', 'fkFeeItemId', 'fkCompanyId'))
    refuse('分红的对象、金额、科目和公司不能单独更改，请到“投资分红”中修改')
}

/** Refuses changes that would redirect the approved part of a request. */
function checkApproved(w: World, bill: RequestedBill, fields: Form) {
  const { raised, paid } = requestAmounts(w, bill)
  if (!raised) return
  const fixed: (keyof typeof bill)[] = ['objPersonId', 'fkCompanyId', 'fkFeeItemId', 'otherAmount']
  // the form of an income doesn't show the account; that of a dividend can only be corrected here
  if (bill.type === 2 && (raised > paid || !bill.dividendId)) fixed.push('objPersonAccountNo')
  // without a number, as with 微信, the name says where the money goes
  if (bill.type === 2 && !bill.objPersonAccountNo && !isConfidential(bill))
    fixed.push('objPersonAccountName', 'objPersonAccountMemo')
  if (fixed.some((key) => String(fields[key] ?? '') !== String(bill[key] ?? '')))
    refuse(
      `已有${raised}元通过审核，对象、账户、公司、科目和手续费不能更改；请将金额改为${raised}元，其余另行登记` +
        (raised > paid ? '。如已审部分有误，请先驳回待收付的款项' : ''),
    )
  if (fields.applyAmount < raised) refuse(`金额不能小于已审金额（${raised}元）`)
}

/**
 * Declares a kind of bill outside contracts: a form creates it, then it is approved, paid and reviewed. `type` is 1 for
 * income and 2 for expenses.
 */
export function declareRequests(name: keyof Requests, { process, places, task, ...rules }: RequestRules) {
  /** The amount of a bill. Of a refused one, only the part that was agreed before. */
  const real = (bill: RequestedBill, w: World) =>
    bill.status === approvalStates.rejected ? amounts(w, { doc: bill, real: 0 }).raised : bill.applyAmount
  declareBills(
    name,
    (bill, w) => ({
      direction: bill.type as 1 | 2,
      real: real(bill, w),
      fee: bill.otherAmount,
      masterId: bill.dividendId ?? '',
      companyId: bill.fkCompanyId,
      person: { type: bill.objPersonType, id: bill.objPersonId, name: bill.objPersonName },
      rooms: bill.fkHousingId ? [bill.fkHousingId] : [],
      feeItemId: bill.fkFeeItemId,
      task: task ?? (bill.type === 1 ? taskTypes.income : taskTypes.expense),
      counts: bill.status !== approvalStates.draft && real(bill, w) > 0,
    }),
    {
      ...rules,
      due: ({ billDate, novationDate }) => billDate || novationDate!,
      known: knowsPayee,
      stranger: 'shareholder',
    },
  )
  declareDocuments(name, {
    process,
    agreed: registerAgreedPayments,
    withdrawn(bill, w) {
      // there is no list of drafts in which its submitter could find a claim or a share of a dividend
      if (isConfidential(bill as RequestedBill)) w.put(name, bill.id, { status: approvalStates.rejected })
    },
  })

  const among = (w: World, query: Form) =>
    w
      .all(name)
      .filter((bill) =>
        (['type', 'fkCompanyId'] as const).every(
          (key) => !isGiven(query[key]) || String(bill[key]) === String(query[key]),
        ),
      )
  /** The shown state of a bill. A payment request may be agreed in parts, and stays pending until all of it is paid. */
  function state(w: World, bill: RequestedBill) {
    if (bill.status !== approvalStates.agreed) return bill.status
    if (requestAmounts(w, bill).paid >= bill.applyAmount) return paidStates[bill.type as 1 | 2]
    return bill.type === 1 ? approvalStates.agreed : approvalStates.pending
  }
  declareKind(name, {
    closed: [payeeAccountFields, seesRequestAccount],
    view(bill, w) {
      const { raised, open } = requestAmounts(w, bill)
      const agreedTo = { sendAmountOk: raised, sendAmountEnable: open, flowAmountOk: raised, flowAmountEnable: open }
      const room = w.get('RentHousing', bill.fkHousingId)
      return {
        ...agreedTo,
        status: state(w, bill),
        cancelTag: mayRecall(w, name, bill) ? 0 : 1,
        ofOthers: isOfOthers(w, bill),
        ...(room && { fkHousingName: shortName(w, room) }),
        ...(isConfidential(bill) && seesRequestAccount(w, bill) && accountOf(w, bill)),
        ...(knowsOnlyPart(w, bill) && { picPaths: '' }),
      }
    },
  })

  const editable = (w: World, id: unknown, doing: string) => {
    const bill = w.need(name, id)
    refuseOthers(w, bill, doing)
    if (!canBeCorrected(bill)) refuse('该单据已提交，请先撤回')
    return bill
  }
  /** the queues for approving bills, and for approving, booking and reviewing their payments */
  const desks: Record<DeskName, Desk> = {
    audits: documentDesk(name, { more: ({ amount }) => ({ sendAmountEnable: amount, flowAmountEnable: amount }) }),
    approvals: paymentDesk(name, 'audit'),
    bookings: paymentDesk(name, 'book'),
    reviews: paymentDesk(name, 'review'),
  }
  for (const desk of Object.keys(desks) as DeskName[]) declareQueues(deskSteps[desk], places[desk], desks[desk].rows)

  return {
    ...desks,

    add: (form: Form, w: World) => void addRequests(w, name, form),
    edit(form: Form, w: World) {
      const bill = editable(w, form.id, '修改')
      // an account that the user may not read stays, unless they have typed another one
      const fields = requestFields(w, {
        ...bill,
        ...(isGiven(form.objPersonAccountNo) ? form : changeableFields(w, bill, form)),
      })
      checkOrigin(bill, fields)
      // the form shows the account on the payee's card, which may still change
      const onCard = isConfidential(bill) && !bill.objPersonAccountNo && accountOf(w, bill).objPersonAccountNo
      if (onCard && form.objPersonAccountNo === onCard) Object.assign(fields, noAccount)
      checkApproved(w, bill, fields)
      // a partly approved bill doesn't become a draft again, nor does a claim or dividend, which has no list of drafts
      const status = requestAmounts(w, bill).raised || isConfidential(bill) ? bill.status : approvalStates.draft
      submitUnlessDraft(w, name, form, w.put(name, bill.id, { ...fields, status }))
    },
    remove({ reqId }: Form, w: World) {
      const bill = editable(w, reqId, '删除')
      if (requestAmounts(w, bill).paid) refuse('该单据已有付款，不能删除；如有误请管理员删除流水')
      if (bill.dividendId) refuse('分红不能单独删除，请到“投资分红”中修改')
      deleteRequest(w, name, bill.id)
    },

    /** The bills in one state, newest first. Agreed but unpaid ones are among the pending. */
    list(query: Form, w: World) {
      const tab = (bill: RequestedBill) =>
        state(w, bill) === approvalStates.agreed ? approvalStates.pending : state(w, bill)
      const text = searchText(query)
      const rows = among(w, query)
        .filter((bill) => !isGiven(query.status) || tab(bill) === Number(query.status))
        .filter((bill) => !text || isFound(searchedTexts(w, bill), text))
        .filter((bill) => knowsPayee(bill, w))
      return page(rows.reverse(), query, (bill) => {
        const { paid } = requestAmounts(w, bill)
        return { ...show(name, bill, w), sendAmountOk: paid, sendAmountEnable: minus(bill.applyAmount, paid) }
      })
    },
    detail({ reqId }: Form, w: World) {
      const bill = readableRequest(w, name, reqId)
      return {
        ...show(name, bill, w),
        inOutDate: bill.inOutDate || bill.billDate,
        auditList: documentHistory(w, bill),
      }
    },
    /**
     * The account for a new bill to this counterpart. Owners have one on their card, for users who may see it. Otherwise it
     * is the one on their latest bill, without confidential ones, unless another has replaced it on their card.
     */
    lastAccount({ reqId, fkPeopleId = reqId }: Form, w: World) {
      const card = accountOnCard(w, fkPeopleId)
      const last = w
        .by(name, 'objPersonId', fkPeopleId)
        .findLast((bill) => bill.objPersonAccountNo && !isConfidential(bill))
      if (card.bankNo && w.get('RentOwner', fkPeopleId) && seesPayees(w)) {
        // a card may have only the number, and the last bill also the bank and the name
        const known = last?.objPersonAccountNo === card.bankNo ? last : undefined
        return {
          objPersonAccountType: 1,
          objPersonAccountMemo: card.bankName || known?.objPersonAccountMemo,
          objPersonAccountName: card.accountName || known?.objPersonAccountName,
          objPersonAccountNo: card.bankNo,
        }
      }
      const isReplaced = card.bankNo && card.bankNo !== last?.objPersonAccountNo
      return last && !isReplaced ? pick(last, payeeAccountFields) : null
    },
    /** A payment on one of these bills, with the payee's account. */
    flow({ reqId }: Form, w: World) {
      const row = paymentRow(w, reqId)
      const bill = readableRequest(w, name, row.fromBillId)
      const payment = w.need('Payment', reqId)
      const shown = { ...pick(show(name, bill, w), payeeAccountFields), ...row, ...vouchersOf(w, payment) }
      // whoever pays sees the remark of the request; the payment has its own only afterwards
      if (!payment.cashDate) shown.memo = bill.billMemo || bill.billActive
      if (!isConfidential(bill) || !seesRequestAccount(w, bill)) return shown
      // parts of a claim or dividend may have gone to different accounts
      return { ...shown, ...asBillFields(payeeAccount(w, billOf(w, bill.id), payment)) }
    },
  }
}
