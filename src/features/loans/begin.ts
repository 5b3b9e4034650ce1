import type { RentLend } from '@/records/loan'
import { loanEndDate } from '@/records/loanPlan'
import { getNowDate, isBlank } from '@/utils/common'
import { plainCopy } from '@/utils/plainCopy'

/** A new loan that begins today. Numbers are text, as if they had been typed. */
export const newLoan = (): RentLend & { rangeDate: [] } => ({
  type: 1,
  objPersonAccountType: 1,
  signDate: getNowDate(),
  begDate: getNowDate(),
  rangeDate: [],
  repayMethod: 1,
  repayMethodName: '到期还本还息',
  payConfigType: '1',
  payConfigValDayType: '1',
  payConfigValDay: '7',
  callConfigType: '1',
  callConfigValDay: '7',
  callConfigValHour: '9',
})

/** Messages for missing fields, in the order of the form. */
export function loanFaults(loan: RentLend) {
  const planned = Number(loan.repayMethod) !== 5
  return [
    !loan.fkCompanyId && '请选择所属公司',
    !loan.objPersonName && '请选择借款对象',
    !loan.begDate && '请选择借款日期',
    isBlank(loan.applyAmount) && '请填写借款本金',
    planned && isBlank(loan.monthVal) && '请填写借款期数',
    planned && isBlank(loan.rateYear) && '请填写年利率',
  ]
}

/** A copy of the loan for its plan, with the last day. The form keeps the typed values. */
export const loanForPlan = (loan: RentLend, changes: Partial<RentLend> = {}): RentLend => ({
  ...plainCopy(loan),
  ...changes,
  endDate: loanEndDate(loan),
})
