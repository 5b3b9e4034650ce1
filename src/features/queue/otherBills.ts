/*
 * Declares the queues for bills outside contracts, in two families. The first approves a bill in
 * one step, then pays or receives its payments and reviews them, with rows that are sent by id
 * alone. The second, built on `levelSettings`, follows an approval with several levels:
 * `otherLevels` lets the user type an agreed amount at the last level and checks it before
 * sending, and `otherPayments` reviews or settles the payments, depending on the query. Both of
 * these send an amount per row besides the ids.
 */
import { extraBillApi } from '@/api/extraBillApi'
import { leaseBaseApi } from '@/api/leaseBaseApi'
import { otherBillPage } from '@/features/requests/states'
import { otherFlowPage } from '@/records/flow'
import type { BillPay, OtherBillType, RentOtherBill, RentOtherFlow } from '@/records/otherBill'
import { fewRooms, joinedNames } from '@/utils/common'
import { validAmount, decimal, price, type Amount } from '@/utils/money'
import { agreedAmounts, levelDecision, levelSettings, auditDialog } from './levels'
import { idsOf, queueKind } from './queue'

// The queues of bills outside contracts, from their approval to the review of their payments.

const directionLine = ({ type }: { type: OtherBillType }) => ['收支方向', Number(type) === 1 ? '收入' : '支出'] as const
const baseQuery = { status: 1, fkCompanyName: '所属公司' }

export const otherAudit = queueKind<RentOtherBill>({
  load: leaseBaseApi.getPageListRentOtherBill,
  query: { ...baseQuery, queryType: 20 },
  company: ['所属公司', '请选择所属公司'],
  amount: 'sendAmountEnable',
  title: (row) => joinedNames(row.fkHousingName, row.objPersonName),
  // The approved part has a line only if it is above zero. A missing `sendAmountOk` becomes NaN,
  // which fails the comparison too, so a bill that nobody has approved yet shows no 已审.
  lines: (row) => [
    ['账单金额', price(row.applyAmount)],
    Number(row.sendAmountOk) > 0 && ['已审', price(row.sendAmountOk)],
    directionLine(row),
    ['科目名称', row.fkFeeItemName],
    ['所属公司', row.fkCompanyName],
  ],
  info: (row) => [`创 建 人 ：${row.createName}`, row.billDate],
  detail: ({ type, id }) => otherBillPage(type, id),
  step: () => ({
    button: '批量审核',
    nothing: '请至少选择一项审核',
    send: (decision, rows) => leaseBaseApi.auditRentOtherBill({ ...decision, ids: idsOf(rows) }),
    done: '审核成功',
  }),
})

/**
 * Spread first in three queues, which then add their own query. The constant type keeps 'amount'
 * usable as a key of the row.
 */
const flowSettings = { amount: 'amount', load: leaseBaseApi.getPageListRentOtherFlow } as const

export const otherPay = queueKind<RentOtherFlow>({
  ...flowSettings,
  query: { ...baseQuery, queryType: 20, fkCompanyId: null },
  company: ['所属公司', '所属公司'],
  search: { typed: true },
  forgetsCompany: true,
  title: (row) => joinedNames(row.houseNames, row.objPersonName),
  lines: (row) => [
    ['账单金额', price(row.amount)],
    ['科目名称', row.fkFeeItemName],
    ['账单日期', row.flowTime],
    ['所属公司', row.fkCompanyName],
  ],
  info: (row) => [`创 建 人 ：${row.createName}`],
  detail: ({ id }) => ['/pagesC/batch/finance/detail', { id, optState: 1 }],
  // The accounts in the payment dialog are those of the company chosen in the filter, not of a
  // company derived from the ticked rows.
  step: () => ({
    button: '批量付款',
    nothing: '请至少选择一项',
    pays: 'chosen',
    send: (payment, rows) => leaseBaseApi.payRentOtherFlow({ ...payment, ids: idsOf(rows) }),
    done: '操作成功',
  }),
})

/**
 * The lines that the receiving and the review queue have in common. The cast makes each entry a
 * pair; without it the arrays would be inferred as `string[]` and could not be spread into
 * `lines`.
 */
const flowLines = (row: RentOtherFlow) =>
  [
    ['科目名称', row.fkFeeItemName],
    ['账单对象', row.objPersonName],
    ['账单金额', price(row.amount)],
    ['房源名称', fewRooms(row.houseNames)],
  ] as [string, string][]

export const otherReceive = queueKind<RentOtherFlow>({
  ...flowSettings,
  query: { ...baseQuery, queryType: 30, fkCompanyId: null },
  company: ['所属公司', '所属公司'],
  search: { typed: true },
  forgetsCompany: true,
  title: (row) => row.createName,
  lines: (row) => [...flowLines(row), ['账单日期', row.flowTime], ['所属公司', row.fkCompanyName]],
  detail: ({ id }) => ['/pagesC/batch/finance/detailReceive', { id, optState: 1 }],
  step: () => ({
    button: '批量收款',
    nothing: '请至少选择一项',
    pays: 'chosen',
    send: (payment, rows) => leaseBaseApi.receiveRentOtherFlow({ ...payment, ids: idsOf(rows) }),
    done: '操作成功',
  }),
})

export const otherReview = queueKind<RentOtherFlow>({
  ...flowSettings,
  query: { ...baseQuery, queryType: 21 },
  company: ['所属公司', '请选择所属公司'],
  title: (row) => row.createName,
  lines: (row) => [...flowLines(row), directionLine(row), ['所属公司', row.fkCompanyName]],
  detail: ({ type, id }) => otherFlowPage(id, type === 1),
  step: () => ({
    button: '批量审核',
    nothing: '请至少选择一项',
    dialog: auditDialog,
    send: (decision, rows) => leaseBaseApi.reviewRentOtherFlow({ ...decision, ids: idsOf(rows) }),
    done: '审核成功',
  }),
})

/**
 * `auditAmount` is the amount typed in the row. `agreedAmounts` sends it under the same name.
 */
type Audited = RentOtherBill & { auditAmount?: Amount }

/** Whether a bill is at its last level, which sets the agreed amount. */
const isLastLevel = (row: RentOtherBill) => Number(row.fkProcessLevel) === Number(row.curAuditLevel)
/**
 * Returns the first message that applies, or `false` for a good amount. The check for a missing or
 * malformed amount comes first, so that the comparisons only run on a valid one. With 500 open, an
 * empty field asks for an amount, 0 and 600 are refused, and 500 itself passes, as only more than
 * the open amount is too much.
 */
const amountFault = ({ auditAmount, sendAmountEnable }: Audited) =>
  (validAmount(auditAmount) === undefined && '请输入审核金额') ||
  (decimal(auditAmount).eq(0) && '审核金额不能为0') ||
  (decimal(auditAmount).gt(sendAmountEnable) && '审核金额不能超过未审金额')

/**
 * The shared settings come first so that later keys replace them. `query` is replaced as a whole,
 * which is why it spreads `levelSettings.query` again; otherwise `submitFlag` and the text of the
 * company filter would be lost.
 */
export const otherLevels = queueKind<Audited>({
  ...levelSettings,
  load: extraBillApi.getPageListRentOtherBill,
  query: { ...levelSettings.query, queryType: 600 },
  amount: 'sendAmountEnable',
  typed: { title: '本次审核', open: 'sendAmountEnable', shown: isLastLevel },
  title: (row) => `${joinedNames(row.fkHousingName, row.objPersonName)}(${row.fkFeeItemName ?? ''})`,
  tag: '待审核',
  // The approved part appears on the same condition as the amount field, so the user sees both
  // together.
  lines: (row) => [['账单金额', price(row.applyAmount)], isLastLevel(row) && ['已审', price(row.sendAmountOk)]],
  info: (row) => [row.createName, row.billDate, row.fkCompanyName],
  detail: ({ id }) => otherBillPage(2, id),
  step: () => ({
    button: '审 核',
    nothing: '请至少选择一项',
    // Checks the ticked rows in their order and reports one message for the first bad row. If
    // amounts of 500 and 0 are typed for two bills with 500 open each, the result is '审核金额不能为0'.
    // With no bad row, `find` gives `undefined` and the decision can go on.
    fault: (rows) => rows.map(amountFault).find(Boolean),
    // `ids` and `itemList` come from the same rows, so each id has its amount. `submitFlag` comes
    // from the query and tells the endpoint which step is decided.
    send: (decision, rows, { submitFlag }) =>
      extraBillApi.auditBillOtherNew({
        ...decision,
        ids: idsOf(rows),
        submitFlag,
        itemList: agreedAmounts(rows, 'billId', 'sendAmountEnable'),
      }),
    done: '审核成功',
  }),
})

const receiveStep = { button: '收 款', tag: '未收款' }
const payStep = { button: '付 款', tag: '未付款' }

export const otherPayments = queueKind<BillPay>({
  ...levelSettings,
  load: extraBillApi.getPageListRentOtherBillPay,
  query: { ...levelSettings.query, queryType: 700 },
  forgetsCompany: true,
  amount: 'payAmount',
  title: (row) => joinedNames(row.fkHousingName, row.objPersonName) + (row.fkFeeItemName && `(${row.fkFeeItemName})`),
  tag: '待审核',
  lines: (row) => [['账单金额', price(row.payAmount)]],
  info: (row) => [row.createName, row.payDate, row.fkCompanyName],
  detail: ({ type, fkOtherBillId }) => otherBillPage(type, fkOtherBillId),
  // `Number` is needed because values from a link are strings, and '0' would count as true. With
  // `submitFlag` '1', `type` '1' gives 收 款 and another type 付 款, both with the payment dialog.
  // With 0, the initial value, the step is a plain review, which has no tag of its own.
  step: ({ submitFlag, type }) => ({
    ...(Number(submitFlag)
      ? { ...(Number(type) === 1 ? receiveStep : payStep), nothing: '请至少选择一项', pays: 'shared' }
      : { button: '审 核', nothing: '请至少选择一项审核' }),
    // The last argument adds `enableAmount` to each item, equal to `payAmount`: a payment is
    // decided in full here, without an editable amount.
    send: (decision, rows) => extraBillApi.payBillOtherNew(levelDecision(decision, rows, submitFlag, true)),
    done: '操作成功',
  }),
})
