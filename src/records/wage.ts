import type { DecisionRow } from './decision'
import { minus, price, round, sum, type Amount } from '../utils/money'
import type { AuditStep } from './auditStep'

/** An item of a person's wages. */
export interface WageFeeItem {
  fkFeeItemId: string
  fkFeeItemName: string
  amount: Amount
  /** 1: typed for each person; 0: filled in by the service */
  inputFlag: 0 | 1
  /** 1 income, 2 deduction, 3 a total of a statement */
  usingFlag: 1 | 2 | 3
  /** of income: 1 paid to the person, 2 paid by the company on their behalf */
  usingFlagStatus?: 1 | 2
}

/** Income and deductions, each in the order of the sheet. */
export interface WageSides {
  income: WageFeeItem[]
  deductions: WageFeeItem[]
}

export const wageSides = (items: readonly WageFeeItem[] = []): WageSides => ({
  income: items.filter(({ usingFlag }) => Number(usingFlag) === 1),
  deductions: items.filter(({ usingFlag }) => Number(usingFlag) === 2),
})

const totals = {
  amount: '公司实发',
  amountReal: '本次实发',
  amountEmp: '个人实得',
  amountEmpReal: '本次实得',
} as const
type WageTotals = Record<keyof typeof totals, number>

/** the totals of a line in display order */
export const wageTotalNames = Object.entries(totals) as [keyof WageTotals, string][]

/**
 * A person's totals for a month: the company's cost and the person's pay, each in full and as paid with this sheet,
 * which leaves out the items that the service fills in.
 */
export function wageTotals({ income, deductions }: WageSides): WageTotals {
  const deducted = sum(deductions.map(({ amount }) => amount))
  const total = (...tests: ((item: WageFeeItem) => boolean)[]) =>
    round(minus(sum(income.filter((item) => tests.every((fits) => fits(item))).map(({ amount }) => amount)), deducted))
  const typed = ({ inputFlag }: WageFeeItem) => Number(inputFlag) === 1
  const own = ({ usingFlagStatus }: WageFeeItem) => Number(usingFlagStatus) === 1
  return { amount: total(), amountReal: total(typed), amountEmp: total(own), amountEmpReal: total(own, typed) }
}

/**
 * The note for whoever pays wages: the payment includes the company's own insurance, which the person doesn't get.
 * `ownAmount` is what they get, for pages that don't show it.
 */
export const payNote = (ownAmount?: Amount) =>
  `“本次实发”含公司承担的社保、公积金等，转给本人的是“本次实得”${ownAmount === undefined ? '' : price(ownAmount)}；缴纳时，只需再登记代扣的个人社保、公积金和个税。`

type Standard = [name: string, inputFlag: 0 | 1, usingFlagStatus?: 1 | 2]
const income: Standard[] = [
  ['基本工资', 1, 1],
  ['岗位津贴', 1, 1],
  ['生活补助', 1, 1],
  ['全勤奖', 1, 1],
  ['现金奖', 1, 1],
  ['端口补助', 1, 2],
  ['公司社保', 1, 2],
  ['公司公积金', 1, 2],
]
const deductions: Standard[] = [
  ['个人社保', 1],
  ['个人公积金', 1],
  ['个税', 1],
  ['扣款', 1],
]
const blankItem = (usingFlag: 1 | 2) => (standard: Standard, index: number) => ({
  fkFeeItemId: `0${index + 1}`,
  fkFeeItemName: standard[0],
  amount: undefined,
  inputFlag: standard[1],
  usingFlag,
  ...(standard[2] && { usingFlagStatus: standard[2] }),
})

/** The standard items without amounts, which a form shows until it has loaded the team's own ids. */
export const standardItems = (): WageSides => ({
  income: income.map(blankItem(1)),
  deductions: deductions.map(blankItem(2)),
})

/** the person's own part of social insurance and housing fund, and their tax */
export const insuranceItems = ['个人社保', '个人公积金']
export const incomeTax = '个税'

/** The two kinds of staff. Each has wage items of its own, below its subject. */
export const staffGroups = [
  { empTag: 1, name: '管理类人员', staff: '管理人员', subject: '管理人员工资', subjectId: '1405441409755575809' },
  { empTag: 2, name: '销售类人员', staff: '销售人员', subject: '销售人员工资', subjectId: '1405441409755575908' },
] as const

/** One person's line on the sheet of a month. */
export interface RentWageBillEmp extends Partial<WageTotals>, DecisionRow {
  id?: string
  fkWageBillId?: string
  objPersonId: string
  objPersonName: string
  objPersonType?: number
  empTag: number | string
  mobile?: string
  /** of the identity card */
  sysCode?: string
  departmentName?: string
  /** bank, branch and number of the account for wages, for members who pay them */
  accountName?: string
  accountMemo?: string
  accountNo?: string
  yearMonthVal?: string
  fkCompanyId?: string
  fkCompanyName?: string
  /** 1: confirmed by the person */
  sureTag?: 0 | 1
  /** 1: paid and reviewed */
  financeStatus?: 0 | 1
  financeStatusDesc?: string
  financeTime?: string
  /** 0 can be changed, 1 waits to be paid, 2 waits for an approval of its payment, or is paid */
  payTag?: 0 | 1 | 2
  empFeeList?: WageFeeItem[]
  /** like `empFeeList`, in what the form sends */
  empFeeFormList?: WageFeeItem[]
  timeShow?: string
}

/** A company's wage sheet of a month. */
export interface RentWageBill extends DecisionRow {
  id?: string
  /** in lists of payments to approve: the id of their sheet */
  fkWageBillId?: string
  fkCompanyId?: string
  fkCompanyName?: string
  yearMonthVal: string
  /** 1 draft, 2 handed in, 3 agreed, 4 rejected, 5 paid */
  status: number
  typeDesc?: string
  /** 1: every line is confirmed */
  sureTag: 0 | 1
  totalAmount?: number
  /** in lists of sheets to pay: what the people get of `totalAmount` */
  ownAmount?: number
  empList: RentWageBillEmp[]
  auditList?: AuditStep[]
  /** paid sheets of the same month, with their people */
  paidList?: { id: string; empList: Pick<RentWageBillEmp, 'objPersonId' | 'objPersonName'>[] }[]
  /** true if the user submitted it and may withdraw it */
  recallable?: boolean
  /** true if the user may neither change nor delete it */
  ofOthers?: boolean
  /** the shareholders' payouts of the month, if there are any */
  payoutList?: (RentWageBillEmp & RentWage)[]
}

/** A paid wage. */
export interface RentWageFlow {
  id: string
  flowTime?: string
  objPersonName?: string
  amount?: number
  /** the person's part of `amount` */
  ownAmount?: number
  memo?: string
  feeItemList?: Pick<WageFeeItem, 'fkFeeItemName' | 'amount'>[]
  /** its wage sheet */
  fromBillId?: string
  fkAccountName?: string
  picPaths?: string
}

/** A person's wage statement of a month, which they confirm. */
export interface WageStatement {
  empName: string
  yearMonth: string
  mobile?: string
  sysCode?: string
  sureTag: 0 | 1
  itemList: WageFeeItem[]
}

/** A wage item with its preset amount. */
export interface WageItemStandard {
  id?: string
  name?: string
  defaultVal?: Amount
  /** 2: the team's own, can be renamed and deleted */
  flag?: number
}

/** A payment to several people at once. */
export interface RentWage {
  id?: string
  financeTime?: string
  fkFeeItemId?: string
  fkFeeItemName?: string
  fkAccountId?: string
  fkAccountName?: string
  wageRollFormList: { name?: string; amount?: Amount }[]
  picPaths?: string
  fkProjectId?: string
  fkProjectName?: string
  memo?: string
  status?: 1 | 2
  amount?: Amount
}

/** A person's wages of a year, and of the years before. */
export interface WageYear {
  /** gross and net pay */
  comMoney?: number
  realMoney?: number
  /** monthly average */
  avgMoney?: number
  wxyjMoney?: number
  gsMoney?: number
  thisYearWage?: number[]
  lastYearWage?: number[]
  fiveYearWage?: number[]
  dataList?: { time: string; data: Pick<RentWageBillEmp, 'objPersonName' | 'amountEmpReal' | 'fkWageBillId'>[] }[]
  /** 1: the user may see the wages of others */
  othersFlag?: 0 | 1
}

/** 2023-02 → 2023年02月 */
export const monthHeading = (month = '') => `${month.replace('-', '年')}月`
