/*
 * Builds the list of pages for other bills and decorations, grouped by step of the work: entering,
 * approving, moving the money and reviewing it. A row gives a title, a name such as Exchange, a
 * page path and, in some rows, another title. otherBills.ts passes this list with a title to rowOf
 * to place its documents, so a title it uses can't change here alone.
 */
import { group } from '../../model/menu'

/**
 * Rows can share a page and differ in its query: pagesD/auditPay/otherIndex serves four rows, with
 * type=1 for income and type=2 for payments, and submitFlag=0 for approval but 1 for booking.
 */
export const menu = [
  ...group('账单与资金', [
    ['其他收支', 'Exchange', 'pagesD/otherPayReceive/index'],
    ['其他收入', 'Funds', 'pagesC/noHouseBill/receive/index'],
    ['付款申请', 'FileAddition', 'pagesC/noHouseBill/pay/index'],
    ['记装修', 'ElectricDrill', 'pagesB/decoration/base/index'],
    ['无房流水分解', 'SplitBranch', 'pagesC/decoration/decorationFlowDivide'],
  ]),
  ...group('审核', [
    ['其他账单审核', 'DocSuccess', 'pagesC/batch/finance/batchAudit'],
    ['其他收入审核', 'AddOne', 'pagesD/auditBill/otherIndex?type=1&title=其他收入审核', '其他账单审核（收入）'],
    ['付款申请审核', 'ReduceOne', 'pagesD/auditBill/otherIndex?type=2&title=付款申请审核', '其他账单审核（付款）'],
    ['收款登记审核', 'FileDate', 'pagesD/auditPay/otherIndex?type=1&submitFlag=0&title=收款登记审核'],
    ['付款登记审核', 'FileStaff', 'pagesD/auditPay/otherIndex?type=2&submitFlag=0&title=付款登记审核'],
    ['装修账单审核', 'Paint', 'pagesD/auditBill/index?title=装修账单审核', '装修批量审核（按公司）'],
    ['装修批量审核', 'Ruler', 'pagesB/batch/decoration/batchAudit?title=装修批量审核'],
    ['装修支付审核', 'Platte', 'pagesD/auditPay/index?submitFlag=0&title=装修支付审核'],
  ]),
  ...group('收付款', [
    ['其他流水收款', 'Incoming', 'pagesC/batch/finance/batchReceivePay'],
    ['其他流水付款', 'Outgoing', 'pagesC/batch/finance/batchPay'],
    [
      '其他收入记账',
      'Notebook',
      'pagesD/auditPay/otherIndex?type=1&submitFlag=1&title=其他收入记账',
      '其他流水收款（按公司）',
    ],
    [
      '付款申请记账',
      'NotebookOne',
      'pagesD/auditPay/otherIndex?type=2&submitFlag=1&title=付款申请记账',
      '其他流水付款（按公司）',
    ],
    ['装修流水付款', 'BringForward', 'pagesB/batch/decoration/batchPay?title=装修流水付款'],
    [
      '装修支付记账',
      'LandSurveying',
      'pagesD/auditPay/index?submitFlag=1&title=装修支付记账',
      '装修流水付款（按公司）',
    ],
  ]),
  ...group('复核', [
    ['其他流水复核', 'DocSearch', 'pagesC/batch/finance/batchReview'],
    ['装修流水复核', 'ColorCard', 'pagesB/batch/decoration/batchReview?title=装修流水复核'],
  ]),
]
