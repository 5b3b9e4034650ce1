/*
 * Lists the menu entries of this area, spreading the result of each group call into one array in
 * the order shown.
 */
import { group } from '../../model/menu'

/**
 * A label such as 工资明细调整 is also the string that items.ts passes to asWageClerk, so renaming it
 * means changing both.
 */
export const menu = [
  ...group('审核', [['工资审核', 'PeopleSearch', 'pagesC/batch/salary/batchAudit?title=工资审核']]),
  ...group('收付款', [['工资支付', 'RedEnvelope', 'pagesC/batch/salary/batchPay?title=工资支付']]),
  ...group('复核', [['工资复核', 'Success', 'pagesC/batch/salary/batchReview?title=工资复核']]),
  ...group('工资与借款', [
    ['发工资', 'RedEnvelopes', 'pagesC/paySalary/paySalary'],
    ['工资明细调整', 'Adjustment', 'pagesD/salary/salaryDetailEdit'],
  ]),
  ...group('办公', [['我的工资', 'Wallet', 'pagesC/salary/salaryCharts']]),
  ...group('股东', [
    ['股东管理', 'PeoplesTwo', 'pagesD/manager/holder/index'],
    ['股东名单', 'AddressBook', 'pagesD/manager/holder/holderManage'],
    ['投资分红', 'Ipo', 'pagesB/shareInto/shareInto'],
  ]),
]
