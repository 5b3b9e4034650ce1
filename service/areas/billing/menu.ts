/*
 * Defines the billing pages of the menu in four groups: bills and money, audits, receipts and
 * payments, and reviews. A row begins with its name and has its path in third place; some rows add
 * another text. The names also serve as keys, since `collected.ts` attaches its queues to rows
 * found by name. The paths of settlements are built beforehand in pairs, because each of those
 * pages opens once for tenants and once for owners.
 */
import { group } from '../../model/menu'

/** The pages of settlements, by side (`queryType` 10 tenant, 20 owner) and queue (`code`). */
const settlementPages = (page: string, code: number, what: string) =>
  [
    [10, '租客'],
    [20, '业主'],
  ].map(([side, who]) => `${page}?queryType=${side}&code=${code}&title=${who}${what}`) as [string, string]

/**
 * The pairs rely on the order in `settlementPages`, tenant first; both are strings, so a swap
 * would go unnoticed by the type check. Here the tenant's path ends in
 * `?queryType=10&code=71&title=租客结算修改`, and the owner's has 20 and 业主 instead.
 */
const [correctTenant, correctOwner] = settlementPages('pagesC/rentHouse/clearRent/clearRent', 71, '结算修改')
/**
 * The audit, payment and review of settlements have separate pages as well as separate codes, so
 * page and code must be changed together.
 */
const [auditTenant, auditOwner] = settlementPages('pagesC/batch/houseClear/batchAudit', 70, '结算审核')
const [payTenant, payOwner] = settlementPages('pagesC/batch/houseClear/batchPay', 72, '结算付款')
const [reviewTenant, reviewOwner] = settlementPages('pagesC/batch/houseClear/batchReview', 73, '结算复核')

/** The page of sheets with owners' or tenants' settlements. */
const settlementSheetsPage = (objPersonType: number, who: string) =>
  `pagesC/bill/rentBill/rentBillRecord?billType=4&objPersonType=${objPersonType}&title=${who}结算汇总`

/**
 * Similar names stand for different queues: 账单收款审核 opens its page with `submitFlag=0` to audit,
 * 账单收款 the same page with 1 to book. The `batchPayment` page appears three times, told apart by
 * the codes 914, 913 and 920, which `flows.ts` maps to its lists. Where a path carries a title, it
 * repeats the row's name, so a new name has to be entered in both places.
 */
export const menu = [
  ...group('账单与资金', [
    ['收房租', 'Income', 'pagesD/bill/receiveBill/batchBill'],
    ['交房租', 'WalletTwo', 'pagesD/bill/payBill/batchPayBill'],
    ['交物业费', 'Expenses', 'pagesC/bill/propertyBill/index'],
    ['批量收款', 'ListSuccess', 'pagesD/bill/receiveBill/receiveBill'],
    ['批量汇总', 'ListCheckbox', 'pagesB/batch/batchGather'],
    ['租客应收', 'Download', 'pagesC/bill/receiveBill/index?title=租客应收'],
    ['截止本月应收', 'DateComesBack', 'pagesC/bill/receiveBill/receiveBill'],
    ['应收房租账单', 'Finance', 'pagesC/bill/receiveBill/billList'],
    ['业主应付', 'Upload', 'pagesC/bill/rentBill/index?title=业主应付'],
    ['业主租金汇总', 'FolderPlus', 'pagesC/bill/rentBill/prevAddList?billType=2'],
    ['业主押金汇总', 'Deposit', 'pagesC/bill/rentBill/prevAddList?billType=1'],
    ['业主结算汇总', 'FolderConversion', settlementSheetsPage(5, '业主')],
    ['租客结算汇总', 'FolderDownload', settlementSheetsPage(6, '租客')],
    ['物业费明细', 'ViewList', 'pagesC/bill/propertyBill/statisticsDetail?billType=3&title=物业费明细'],
    ['收款修改', 'FileEditing', 'pagesC/rentHouse/returnReceiveBill/returnReceiveBill'],
    ['租客结算修改', 'Write', correctTenant],
    ['业主结算修改', 'EditTwo', correctOwner],
  ]),
  ...group('审核', [
    ['账单审核', 'Seal', 'pagesB/allBill/allBill'],
    ['汇总审核', 'Audit', 'pagesB/batch/batchAudit?title=汇总审核', '汇总单审核（分类）'],
    ['汇总付款审核', 'BankTransfer', 'pagesB/batch/batchPay?title=汇总付款审核', '汇总支付审核（分类）'],
    ['汇总单审核', 'FolderSuccess', 'pagesD/gather/audit/index?queryType=50&title=汇总单审核'],
    ['汇总支付审核', 'FolderProtection', 'pagesD/gather/pay/index?queryType=65&title=汇总支付审核'],
    ['账单收款审核', 'FileSuccess', 'pagesD/auditPay/sysReceiveIndex?submitFlag=0&title=账单收款审核'],
    ['批量收款审核', 'Checklist', 'pagesD/auditPay/sysBatchReceiveIndex?submitFlag=0&title=批量收款审核'],
    ['租客结算审核', 'Logout', auditTenant],
    ['业主结算审核', 'CooperativeHandshake', auditOwner],
  ]),
  ...group('收付款', [
    ['系统流水收款', 'InboxIn', 'pagesB/batch/batchPayment?code=914&title=系统流水收款', '账单收款（按公司）'],
    ['系统流水付款', 'InboxOut', 'pagesB/batch/batchPayment?code=913&title=系统流水付款'],
    ['流水批量收款', 'Receive', 'pagesD/sysBill/receiveCharge?status=0&title=流水批量收款'],
    ['账单收款', 'PayCode', 'pagesD/auditPay/sysReceiveIndex?submitFlag=1&title=账单收款'],
    ['批量账单收款', 'Bill', 'pagesD/auditPay/sysBatchReceiveIndex?submitFlag=1&title=批量账单收款'],
    ['发起支付', 'SendOne', 'pagesD/gather/send/index'],
    ['租金记账', 'BankCard', 'pagesD/gather/pay/indexPay?queryType=70&billType=2&title=租金记账'],
    ['押金记账', 'Strongbox', 'pagesD/gather/pay/indexPay?queryType=70&billType=1&title=押金记账'],
    ['物业费记账', 'Calculator', 'pagesD/gather/pay/indexPay?queryType=70&billType=3&title=物业费记账'],
    ['结算单记账', 'Balance', 'pagesD/gather/pay/indexPay?queryType=70&billType=4&title=结算单记账', '结算账单记账'],
    ['租客结算付款', 'BackOne', payTenant, '租客结算收付款'],
    ['业主结算付款', 'PaperMoney', payOwner, '业主结算收付款'],
  ]),
  ...group('复核', [
    ['系统流水复核', 'CheckCorrect', 'pagesB/batch/batchPayment?code=920&title=系统流水复核'],
    ['收款流水复核', 'DoneAll', 'pagesD/sysBill/receiveCharge?status=1&title=收款流水复核'],
    ['租客结算复核', 'FileProtection', reviewTenant],
    ['业主结算复核', 'FileQuality', reviewOwner],
  ]),
]
