/*
 * Declares the four queues a loan's bills pass through: approving them, paying, receiving, and
 * reviewing the payments. Each is a settings object for a list: `load` and `query` fetch the rows,
 * `title`, `lines`, `info` and `detail` present them, and `step` gives the action for the ticked
 * ones. The last three read the same payment list through `flowSettings` and differ in query,
 * texts and endpoint.
 */
import { leaseBaseApi } from '@/api/leaseBaseApi'
import type { RentLendBill, RentLendFlow } from '@/records/loan'
import { comesIn } from '@/records/loanPlan'
import { joinedNames } from '@/utils/common'
import { price } from '@/utils/money'
import { idsOf, queueKind } from './queue'

// The queues of loans' bills, from their approval to the review of their payments.

const baseQuery = { status: 1, fkCompanyName: '所属公司' }

/** A bill, or a payment on it, whose approval follows that of the bill. */
type Audited = RentLendBill & { fkLendBillId?: string }

export const loanAudit = queueKind<Audited>({
  load: leaseBaseApi.getPageListRentLendBill,
  query: { ...baseQuery, pageSize: 50, queryType: 30 },
  keys: ['billType'],
  search: { key: 'name' },
  company: ['所属公司', '请选择所属公司'],
  tabs: [
    { text: '借出账单', query: { billType: 3 } },
    { text: '还款账单', query: { billType: 2 } },
    { text: '提前还款账单', query: { billType: 5 } },
    { text: '借入账单', query: { billType: 1 } },
    { text: '收款账单', query: { billType: 4 } },
  ],
  amount: 'amountSubmit',
  // The month becomes text only if it is set. Otherwise the empty value itself goes to
  // `joinedNames`, so 期 never appears without a month before it.
  title: ({ curMonthVal, objPersonName, billName }) =>
    `${joinedNames(curMonthVal && `${curMonthVal}期`, objPersonName)}(${billName})`,
  // One word from `comesIn` serves both as the label of the amount and as the kind of payment
  // under approval. A row without `fkLendBillId` is a bill itself, so its second entry is `false`,
  // which stands for no line.
  lines(row) {
    const what = comesIn(row) ? '收款' : '付款'
    return [[`${what}金额`, price(row.amountSubmit)], !!row.fkLendBillId && ['审核内容', what]]
  },
  info: ({ begDate, fkCompanyName }) => [begDate, fkCompanyName],
  // A payment on a bill opens the page for payments, with its own `id` and not that of the bill.
  detail: ({ id, fkLendBillId }) => [`/pagesC/batch/borrow/${fkLendBillId ? 'flowDetail' : 'detail'}`, { id }],
  step: () => ({
    button: '批量审核',
    nothing: '请至少选择一项',
    // `ids` follows the spread, so the ticked rows determine it whatever fields the decision has.
    send: (decision, rows) => leaseBaseApi.auditRentLendBill({ ...decision, ids: idsOf(rows) }),
    done: '审核成功',
  }),
})

/**
 * `as const` keeps 'amount' a literal type. Widened to string, it would not fit the `keyof Row &
 * string` that `queueKind` asks for.
 */
const flowSettings = {
  load: leaseBaseApi.getPageListRentLendFlow,
  amount: 'amount',
  title: (row: RentLendFlow) => joinedNames(row.objPersonName, row.fkFeeItemName),
} as const

export const loanPay = queueKind<RentLendFlow>({
  ...flowSettings,
  query: { ...baseQuery, queryType: 20, billType: 1, fkCompanyId: null },
  company: ['所属公司', '所属公司'],
  forgetsCompany: true,
  lines: ({ amount, flowTime }) => [
    ['付款金额', price(amount)],
    ['账单日期', flowTime],
  ],
  info: ({ createName, fkCompanyName }) => [createName, fkCompanyName],
  detail: ({ id }) => ['/pagesC/batch/borrow/flowDetail', { id }],
  step: () => ({
    button: '付 款',
    nothing: '请至少选择一项',
    pays: 'shared',
    send: (payment, rows) => leaseBaseApi.payRentLendFlow({ ...payment, ids: idsOf(rows) }),
    done: '操作成功',
  }),
})

/**
 * Does not spread `baseQuery`, so unlike the other queues here it starts without `fkCompanyName`
 * in its query.
 */
export const loanReceive = queueKind<RentLendFlow>({
  ...flowSettings,
  query: { status: 1, queryType: 30, fkCompanyId: null },
  company: ['请选择所属公司', '所属公司'],
  forgetsCompany: true,
  tag: '未收款',
  lines: ({ amount }) => [['借款金额', price(amount)]],
  info: ({ createName, flowTime, fkCompanyName }) => [createName, flowTime, fkCompanyName],
  detail: ({ id }) => ['/pagesC/batch/borrow/flowDetail', { id }],
  step: () => ({
    button: '收 款',
    nothing: '请至少选择一项',
    pays: 'shared',
    send: (payment, rows) => leaseBaseApi.receiveRentLendFlow({ ...payment, ids: idsOf(rows) }),
    done: '操作成功',
  }),
})

export const loanReview = queueKind<RentLendFlow>({
  ...flowSettings,
  query: { ...baseQuery, queryType: 21, billType: 1 },
  keys: ['groupTypeId'],
  company: ['所属公司', '请选择所属公司'],
  tag: '待审核',
  lines: ({ amount, typeDesc }) => [
    ['借款金额', price(amount)],
    ['账单类型', typeDesc],
  ],
  info: ({ createName, flowTime, fkCompanyName }) => [createName, flowTime, fkCompanyName],
  detail: ({ id }) => ['/pagesC/batch/borrow/flowDetail', { id, optState: 2 }],
  step: () => ({
    button: '批量审核',
    nothing: '请至少选择一项',
    send: (decision, rows) => leaseBaseApi.reviewRentLendFlow({ ...decision, ids: idsOf(rows) }),
    done: '审核成功',
  }),
})
