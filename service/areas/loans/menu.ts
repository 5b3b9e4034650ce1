/*
 * Builds one flat list of loan menu rows by spreading each group; money.ts finds rows here by
 * their Chinese title to place its pending queues, so a title must change in both places.
 */
import { group } from '../../model/menu'

export const menu = [
  ...group('审核', [['借款审核', 'Hold', 'pagesC/batch/borrow/batchAudit?title=借款审核']]),
  ...group('收付款', [
    ['借款支付', 'HandDown', 'pagesC/batch/borrow/batchPay?title=借款支付'],
    ['借款收款', 'HandUp', 'pagesC/batch/borrow/batchReceivePay?title=借款收款'],
  ]),
  ...group('复核', [['借款复核', 'Protect', 'pagesC/batch/borrow/batchReview?title=借款复核']]),
  ...group('工资与借款', [
    ['借还款', 'Financing', 'pagesC/borrow/borrow'],
    ['借款支付退回', 'Undo', 'pagesC/batch/borrow/returnPay/index'],
    ['借款收款退回', 'Redo', 'pagesC/batch/borrow/returnReceive/index'],
    ['借还款统计', 'ChartHistogram', 'pagesC/statistics/borrow/index'],
  ]),
]
