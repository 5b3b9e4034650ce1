import { group } from '../../model/menu'

export const menu = [
  ...group('审核', [
    ['工资审核', 'PeopleSearch', 'pagesC/batch/salary/batchAudit?title=工资审核'],
    ['借款审核', 'Hold', 'pagesC/batch/borrow/batchAudit?title=借款审核'],
  ]),
  ...group('收付款', [
    ['工资支付', 'RedEnvelope', 'pagesC/batch/salary/batchPay?title=工资支付'],
    ['借款支付', 'HandDown', 'pagesC/batch/borrow/batchPay?title=借款支付'],
    ['借款收款', 'HandUp', 'pagesC/batch/borrow/batchReceivePay?title=借款收款'],
  ]),
  ...group('复核', [
    ['工资复核', 'Success', 'pagesC/batch/salary/batchReview?title=工资复核'],
    ['借款复核', 'Protect', 'pagesC/batch/borrow/batchReview?title=借款复核'],
  ]),
  ...group('工资与借款', [
    ['发工资', 'RedEnvelopes', 'pagesC/paySalary/paySalary'],
    ['我的工资', 'Wallet', 'pagesC/salary/salaryCharts'],
    ['工资明细调整', 'Adjustment', 'pagesD/salary/salaryDetailEdit'],
    ['借还款', 'Financing', 'pagesC/borrow/borrow'],
    ['借款支付退回', 'Undo', 'pagesC/batch/borrow/returnPay/index'],
    ['借款收款退回', 'Redo', 'pagesC/batch/borrow/returnReceive/index'],
    ['借还款统计', 'ChartHistogram', 'pagesC/statistics/borrow/index'],
  ]),
  ...group('股东', [
    ['股东管理', 'PeoplesTwo', 'pagesD/manager/holder/index'],
    ['股东分红', 'ChartPie', 'pagesA/ashareholderDevide/ashareholderDevide'],
    ['投资分红', 'Ipo', 'pagesB/shareInto/shareInto'],
  ]),
]
