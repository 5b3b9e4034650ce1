/*
 * Defines three queues that follow wages from approval through payment to review. The first two
 * list sheets and share sheetSettings, extending its lines with a remark where a row needs one;
 * the third lists single payments with settings of its own. Each sends the selected ids together
 * with the decision or payment to its own endpoint.
 */
import { leaseBaseApi } from '@/api/leaseBaseApi'
import { payNote, type RentWageBill, type RentWageFlow } from '@/records/wage'
import { price } from '@/utils/money'
import { auditDialog } from './levels'
import { idsOf, queueKind } from './queue'

// The queues of wages, from the sheet's approval to the review of each payment.

type Sheet = RentWageBill & { id: string }

const sheetSettings = {
  load: leaseBaseApi.getPageListRentWageBill,
  amount: 'totalAmount',
  title: (row: Sheet) => row.yearMonthVal,
  // The cast keeps the pairs as tuples, so that other queues can spread them into their own lines.
  lines: (row: Sheet) =>
    [
      ['工资金额', price(row.totalAmount)],
      ['所属公司', row.fkCompanyName],
    ] as [string, string][],
} as const
const nothing = '请至少选择一项'

export const wageAudit = queueKind<Sheet>({
  ...sheetSettings,
  lines: (row) => [...sheetSettings.lines(row), !!row.fkWageBillId && ['审核内容', '付款']],
  query: { status: 1, queryType: 20 },
  company: ['所属公司', '请选择所属公司'],
  // A row that refers to another sheet through fkWageBillId opens that sheet; if the field is
  // undefined, the row's own id is used.
  detail: ({ id, fkWageBillId = id }) => ['/pagesC/salary/salaryDetail', { id: fkWageBillId }],
  step: () => ({
    button: '审 核',
    nothing,
    send: (decision, rows) => leaseBaseApi.auditRentWageBill({ ...decision, ids: idsOf(rows) }),
    done: '审核成功',
  }),
})

export const wagePay = queueKind<Sheet>({
  ...sheetSettings,
  // The note appears only if ownAmount is set and differs from the total: 3000 of 5000 shows it,
  // while 5000 of 5000 or a missing ownAmount doesn't.
  lines: (row) => [
    ...sheetSettings.lines(row),
    (row.ownAmount ?? row.totalAmount) !== row.totalAmount && ['说明', payNote(row.ownAmount)],
  ],
  query: { status: 1, queryType: 21 },
  search: { typed: true },
  company: ['请选择所属公司', '请选择所属公司'],
  detail: ({ id }) => ['/pagesC/salary/salaryDetail', { id, checkStatus: 1 }],
  step: () => ({
    button: '付 款',
    nothing,
    pays: 'shared',
    send: (payment, rows) => leaseBaseApi.payRentWageFlow({ ...payment, ids: idsOf(rows) }),
    done: '操作成功',
  }),
})

export const wageReview = queueKind<RentWageFlow>({
  load: leaseBaseApi.getPageListRentWageFlow,
  query: { status: 1, queryType: 21 },
  company: ['所属公司', '请选择所属公司'],
  amount: 'amount',
  title: (row) => row.objPersonName ?? '',
  lines: (row) => [
    ['账单金额', price(row.amount)],
    ['账单日期', row.flowTime],
  ],
  detail: ({ id }) => ['/pagesC/batch/salary/detail', { id, optState: 2 }],
  step: () => ({
    button: '批量审核',
    nothing,
    dialog: auditDialog,
    // These ids belong to payments, not to sheets as in the two queues above.
    send: (decision, rows) => leaseBaseApi.reviewRentWageFlow({ ...decision, ids: idsOf(rows) }),
    done: '审核成功',
  }),
})
