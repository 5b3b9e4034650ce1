/*
 * Builds two titled groups of menu rows for money pages; a row holds a label, an icon name and a
 * page path.
 */
import { group } from '../../model/menu'

/**
 * The title 账单与资金 and the label 内部转账 also occur in conditions that the services pass to serveTo.
 */
export const menu = [
  ...group('账单与资金', [
    ['每日对账', 'CalendarThree', 'pagesC/dayAccount/dayAccount'],
    ['对账明细', 'TableReport', 'pagesC/dayAccount/dayAccountStatics'],
    ['内部转账', 'Transfer', 'pagesB/tranDeposit/tranDeposit'],
  ]),
  ...group('流水', [
    ['其他流水', 'ListView', 'pagesC/flow/ortherFlow'],
    ['装修流水', 'Ladder', 'pagesC/flow/decorationFlow'],
    ['工资流水', 'BankCardOne', 'pagesC/flow/wageFlow'],
    ['借贷流水', 'Cycle', 'pagesC/flow/lendFlow'],
  ]),
]
