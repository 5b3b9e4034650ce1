/*
 * Describes five queues: two approve bills with an amount typed per row, one pays, one reviews
 * payments, and one approves or pays depending on submitFlag. Each joins a list endpoint, its card
 * texts, a detail page and a step whose send posts the ticked rows with the decision. The bill
 * queues add an itemList of agreed amounts to the ids. Two queues spread levelSettings, while the
 * other three build on baseQuery and company.
 */
import { extraBillApi } from '@/api/extraBillApi'
import { leaseBaseApi } from '@/api/leaseBaseApi'
import type { BillPay, RentNovationBill, RentOtherFlow } from '@/records/otherBill'
import { fewRooms, joinedNames } from '@/utils/common'
import { price } from '@/utils/money'
import { idsOf, queueKind, type Step } from './queue'
import { agreedAmounts, levelDecision, levelSettings, auditDialog } from './levels'

// The queues of decoration bills, from their approval to the review of their payments.

const baseQuery = { status: 1, fkCompanyName: '所属公司' }
const company = ['所属公司', '请选择所属公司'] as const

/**
 * The const assertion keeps each line a pair of label and value, so that the lines can be spread
 * among those of a queue.
 */
const amountLines = (row: RentNovationBill) =>
  [
    ['账单金额', price(row.applyAmount)],
    ['已审金额', price(row.flowAmountOk)],
  ] as const
/**
 * The field named here is also the amount of both bill queues and the one that agreedBillAmounts
 * reads, so the three have to change together.
 */
const typedAmount = { title: '本次审核', open: 'flowAmountEnable' } as const
/**
 * Expects the id of a bill. A payment row therefore passes its fkNovationBillId instead of its own
 * id.
 */
const billDetail = (id: string | undefined, more: object) =>
  ['/pagesB/decoration/base/detail', { id, ...more }] as const
const agreedBillAmounts = (rows: readonly RentNovationBill[]) => agreedAmounts(rows, 'billId', 'flowAmountEnable')

export const decorationAudit = queueKind<RentNovationBill>({
  load: leaseBaseApi.getPageListRentNovationBill,
  query: { ...baseQuery, queryType: 20 },
  company,
  amount: 'flowAmountEnable',
  typed: typedAmount,
  title: (row) => row.objPersonName ?? '',
  lines: (row) => [
    ['装修名目', row.fkFeeItemName],
    ...amountLines(row),
    ['账单日期', row.billDate],
    ['装修房源', row.fkHousingName],
    ['所属公司', row.fkCompanyName],
  ],
  detail: ({ id }) => billDetail(id, { payStatus: 1 }),
  step: () => ({
    button: '批量审核',
    nothing: '请至少选择一项',
    dialog: auditDialog,
    send: (decision, rows) =>
      leaseBaseApi.auditRentNovationBill({ ...decision, ids: idsOf(rows), itemList: agreedBillAmounts(rows) }),
    done: '审核成功',
  }),
})

/**
 * The spread stands first so that the entries below win. As query replaces the whole object of
 * levelSettings, it has to spread the shared query again.
 */
export const decorationLevels = queueKind<RentNovationBill>({
  ...levelSettings,
  load: extraBillApi.getPageListRentNovationBill,
  query: { ...levelSettings.query, queryType: 600 },
  amount: 'flowAmountEnable',
  typed: typedAmount,
  title: (row) => joinedNames(row.fkHousingName, row.objPersonName),
  lines: (row) => [
    ['科目名称', row.fkFeeItemName],
    ...amountLines(row),
    ['所属公司', row.fkCompanyName],
    ['账单日期', row.billDate],
  ],
  detail: ({ id }) => billDetail(id, { payStatus: 1 }),
  step: () => ({
    button: '批量审核',
    nothing: '请至少选择一项',
    dialog: { ...auditDialog, question: '是否确认' },
    // Passes on submitFlag from the third argument, which decorationAudit does not need, so the
    // decision names the same level as the list.
    send: (decision, rows, { submitFlag }) =>
      extraBillApi.auditBillNovationNew({
        ...decision,
        ids: idsOf(rows),
        submitFlag,
        itemList: agreedBillAmounts(rows),
      }),
    done: '审核成功',
  }),
})

const flowSettings = { load: leaseBaseApi.getPageListRentNovationFlow, company, amount: 'amount' } as const
/**
 * Takes optState first and the row later, so that a queue can fix its state once: 1 for paying, 2
 * for reviewing.
 */
const flowDetail = (optState: 1 | 2) => (row: RentOtherFlow) =>
  ['/pagesB/batch/decoration/detail', { id: row.id, optState }] as const

export const decorationPay = queueKind<RentOtherFlow>({
  ...flowSettings,
  query: { ...baseQuery, queryType: 20 },
  search: { typed: true },
  forgetsCompany: true,
  title: (row) => joinedNames(row.houseNames, row.objPersonName),
  lines: (row) => [
    ['账单金额', price(row.amount)],
    ['装修名目', row.fkFeeItemName],
    ['账单日期', row.flowTime],
    ['所属公司', row.fkCompanyName],
  ],
  detail: flowDetail(1),
  // With pays set to 'chosen', the button asks for a company before anything else, which
  // kinds.test.ts checks by its message.
  step: () => ({
    button: '批量付款',
    nothing: '请至少选择一项',
    pays: 'chosen',
    send: (payment, rows) => leaseBaseApi.payRentNovationFlow({ ...payment, ids: idsOf(rows) }),
    done: '操作成功',
  }),
})

export const decorationReview = queueKind<RentOtherFlow>({
  ...flowSettings,
  query: { ...baseQuery, queryType: 21 },
  title: (row) => row.objPersonName,
  lines: (row) => [
    ['装修名目', row.fkFeeItemName],
    ['账单金额', price(row.amount)],
    ['账单日期', row.flowTime],
    ['装修房源', fewRooms(row.houseNames)],
    ['所属公司', row.fkCompanyName],
  ],
  detail: flowDetail(2),
  step: () => ({
    button: '批量审核',
    nothing: '请至少选择一项',
    dialog: auditDialog,
    send: (decision, rows) => leaseBaseApi.reviewRentNovationFlow({ ...decision, ids: idsOf(rows) }),
    done: '审核成功',
  }),
})

/**
 * Shared by approval and payment in decorationPayments; the flag handed to levelDecision tells the
 * two apart.
 */
const send: Step<BillPay>['send'] = (decision, rows, { submitFlag }) =>
  extraBillApi.payBillNovationNew(levelDecision(decision, rows, submitFlag))

export const decorationPayments = queueKind<BillPay>({
  ...levelSettings,
  load: extraBillApi.getPageListRentNovationBillPay,
  query: { ...levelSettings.query, queryType: 700 },
  forgetsCompany: true,
  amount: 'payAmount',
  title: (row) => joinedNames(row.fkHousingName, row.objPersonName),
  lines: (row) => [
    ['账单金额', price(row.payAmount)],
    ['科目名称', row.fkFeeItemName],
    ['账单日期', row.payDate],
    ['所属公司', row.fkCompanyName],
    ['创 建 人 ', row.createName],
  ],
  detail: (row) => billDetail(row.fkNovationBillId, { optState: 1 }),
  // Flags that are 0, missing or not numeric lead to approval, because 0 and NaN are both falsy;
  // '1' leads to payment.
  step: ({ submitFlag }) =>
    Number(submitFlag)
      ? { button: '批量付款', nothing: '请至少选择一项', pays: 'chosen', send, done: '操作成功' }
      : { button: '批量审核', nothing: '请至少选择一项审核', send, done: '操作成功' },
})
