import type { Seen } from './decision'
import { minus, round, sum, type Amount } from '../utils/money'
import type { AuditStep } from './auditStep'

/** What a line of wages is made of. */
export interface WageFeeItem {
  fkFeeItemId: string
  fkFeeItemName: string
  amount: Amount
  /** 1: typed for each person; 0: the service fills it in */
  inputFlag: 0 | 1
  /** 1 income, 2 deduction, 3 a total of a statement */
  usingFlag: 1 | 2 | 3
  /** income: 1 goes to the person, 2 is paid for them by the company */
  usingFlagStatus?: 1 | 2
}

/** Income and deductions, each in the order of the sheet. */
export interface WageSides {
  income: WageFeeItem[]
  deductions: WageFeeItem[]
}

export const sidesOf = (items: readonly WageFeeItem[] = []): WageSides => ({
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

/** the totals of a line in the order in which they are read */
export const wageTotalNames = Object.entries(totals) as [keyof WageTotals, string][]

/**
 * What a person's month comes to: what the company spends and what reaches the person, in total and as far as it is paid
 * with this sheet. What the service fills in is not.
 */
export function wageTotals({ income, deductions }: WageSides): WageTotals {
  const deducted = sum(deductions.map(({ amount }) => amount))
  const total = (...tests: ((item: WageFeeItem) => boolean)[]) =>
    round(minus(sum(income.filter((item) => tests.every((fits) => fits(item))).map(({ amount }) => amount)), deducted))
  const typed = ({ inputFlag }: WageFeeItem) => Number(inputFlag) === 1
  const own = ({ usingFlagStatus }: WageFeeItem) => Number(usingFlagStatus) === 1
  return { amount: total(), amountReal: total(typed), amountEmp: total(own), amountEmpReal: total(own, typed) }
}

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
const blank = (usingFlag: 1 | 2) => (standard: Standard, index: number) => ({
  fkFeeItemId: `0${index + 1}`,
  fkFeeItemName: standard[0],
  amount: undefined,
  inputFlag: standard[1],
  usingFlag,
  ...(standard[2] && { usingFlagStatus: standard[2] }),
})

/** The items that every team has, without amounts: what a form shows until it knows the ids under which they are kept. */
export const standardItems = (): WageSides => ({
  income: income.map(blank(1)),
  deductions: deductions.map(blank(2)),
})

/** social insurance and housing fund, as far as the person pays them, and the tax */
export const insurance = ['个人社保', '个人公积金']
export const incomeTax = '个税'

/** Both kinds of staff have items of their own, which stand below a subject. */
export const staffGroups = [
  { empTag: 1, name: '管理类人员', staff: '管理人员', subject: '管理人员工资', subjectId: '1405441409755575809' },
  { empTag: 2, name: '销售类人员', staff: '销售人员', subject: '销售人员工资', subjectId: '1405441409755575908' },
] as const

/** One person's line on the sheet of a month. */
export interface RentWageBillEmp extends Partial<WageTotals>, Seen {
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
  /** bank, branch and number of the account that the wages go to, for whoever pays them */
  accountName?: string
  accountMemo?: string
  accountNo?: string
  yearMonthVal?: string
  fkCompanyId?: string
  fkCompanyName?: string
  /** 1: confirmed by the person */
  sureTag?: 0 | 1
  /** 1: paid and checked */
  financeStatus?: 0 | 1
  financeStatusDesc?: string
  financeTime?: string
  /** 0 can be changed, 1 waits to be paid, 2 paid */
  payTag?: 0 | 1 | 2
  empFeeList?: WageFeeItem[]
  /** what is sent */
  empFeeFormList?: WageFeeItem[]
  timeShow?: string
}

/** What a company pays its people for a month. */
export interface RentWageBill extends Seen {
  id?: string
  /** where payments are approved: the sheet that they follow from */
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
  empList: RentWageBillEmp[]
  auditList?: AuditStep[]
  /** other sheets of the month that have been paid, with whom */
  paidList?: { id: string; empList: Pick<RentWageBillEmp, 'objPersonId' | 'objPersonName'>[] }[]
  /** whoever asks has handed it in, and may take it back */
  recallable?: boolean
  /** what shareholders get for the month, where that is known */
  payoutList?: (RentWageBillEmp & RentWage)[]
}

/** What was paid to one person. */
export interface RentWageFlow {
  id: string
  flowTime?: string
  objPersonName?: string
  amount?: number
  memo?: string
  feeItemList?: Pick<WageFeeItem, 'fkFeeItemName' | 'amount'>[]
  /** the sheet that it came from */
  fromBillId?: string
  fkAccountName?: string
  picPaths?: string
}

/** One person's month, as they sign it. */
export interface WageStatement {
  empName: string
  yearMonth: string
  mobile?: string
  sysCode?: string
  sureTag: 0 | 1
  itemList: WageFeeItem[]
}

/** An item with the amount that new lines begin with. */
export interface WageItemStandard {
  id?: string
  name?: string
  defaultVal?: Amount
  /** 2: the team's own, which it may rename and delete */
  flag?: number
}

/** Money that is paid to several people at once. */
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

/** What somebody got in a year, and the years before. */
export interface WageYear {
  /** before anything was deducted, and into their hands */
  comMoney?: number
  realMoney?: number
  /** a month, on average */
  avgMoney?: number
  wxyjMoney?: number
  gsMoney?: number
  thisYearWage?: number[]
  lastYearWage?: number[]
  fiveYearWage?: number[]
  dataList?: { time: string; data: Pick<RentWageBillEmp, 'objPersonName' | 'amountEmpReal' | 'fkWageBillId'>[] }[]
  /** 1: may ask for others, too */
  othersFlag?: 0 | 1
}

/** 2023-02 → 2023年02月 */
export const monthHeading = (month = '') => `${month.replace('-', '年')}月`
