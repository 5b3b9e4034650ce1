/*
 * Declares one queue for two steps on tenants' payments, chosen by `status` in the query: booking
 * the money on an account, then reviewing it. Both steps share the list, the lines and `send`;
 * they differ in button, tag and dialog.
 */
import { leaseBaseApi } from '@/api/leaseBaseApi'
import { joinedNames } from '@/utils/common'
import { price } from '@/utils/money'
import { idsOf, queueKind, type Step } from './queue'

interface Row {
  id: string
  houseNames?: string
  objPersonName?: string
  billName?: string
  flowTime: string
  /** received amount, amount of the bill, and the part received before */
  amount?: number
  payAmount?: number
  billAmount?: number
  /** the part that an earlier settlement pays */
  deductionAmount?: number
  statusDesc?: string
  fkCompanyId?: string
  fkCompanyName?: string
  memo?: string
  createBy?: string
  createTime?: string
}

/**
 * Used by both steps, so the same endpoint gets a payment or a review decision, and only the
 * content of the decision differs.
 */
const send: Step<Row>['send'] = (decision, rows) => leaseBaseApi.receiveRentFlowNew({ ...decision, ids: idsOf(rows) })

/** The queue of tenants' payments: first booked on an account, then reviewed. */
export const receipts = queueKind<Row>({
  load: leaseBaseApi.getPageList,
  query: { status: 1, code: '', fkCompanyName: '所属公司' },
  keys: ['code', 'status'],
  search: { key: 'keyWord', box: true },
  company: ['所属公司', '所属公司'],
  amount: 'amount',
  title: (row) => joinedNames(row.houseNames, row.objPersonName),
  tag: '未收款',
  lines: (row) => [
    ['账单名称', row.billName],
    ['收款日期', `${row.flowTime} ${price(row.amount)}`],
    Number(row.deductionAmount) > 0 && ['抵扣金额', price(row.deductionAmount)],
    ['账单金额', price(row.payAmount)],
    ['已收金额', price(row.billAmount)],
    ['收款状态', row.statusDesc],
    ['所属公司', row.fkCompanyName],
    ['备注', row.memo],
  ],
  info: (row) => [`创 建 人 ：${row.createBy ?? ''}`, row.createTime],
  detail: ({ id, fkCompanyId }, { status }) => ['/pagesD/sysBill/receiveBillDetail', { id, status, fkCompanyId }],
  // The object is a lookup by status: 0 books, 1 reviews. `Number` turns the string of a link into
  // a number. Any other status finds no entry and gives `undefined`, which means no action.
  // Without a status in the link, the initial query's 1 applies, so the review is the default.
  step: ({ status }) =>
    ({
      0: { button: '批量收款', nothing: '请至少选择一项', pays: 'chosen' as const, send, done: '操作成功' },
      1: { button: '批量审核', tag: '待审核', nothing: '请至少选择一项审核', send, done: '操作成功' },
    })[Number(status)],
})
