/*
 * Supplies blank lines for bills outside contracts, adds up their amounts and finds their faults.
 * The bill's type runs through all of it: income (1) is checked for a fee and totalled in three
 * amounts, payments (2) only in the applied one. Faults come back as a flat list in which false
 * stands for a passed check.
 */
import type { BillLine, OtherBillType } from '@/records/otherBill'
import { emptyAccount } from '@/records/payee'
import { validAmount, decimal, minus, round, sum, type Amount } from '@/utils/money'
import { noSubject } from './picks'

/** A line of a bill outside contracts. Income (1) may have a channel's fee, and payments (2) have vouchers. */
export interface OtherLine extends BillLine {
  inOutDate?: string
  otherAmount?: Amount
  realAmount?: Amount
  billMemo?: string
}

export const noRoom = { fkHousingId: '', fkHousingName: '' }
export const noPerson = { objPersonId: '', objPersonName: '', objPersonType: '', ...emptyAccount }

/**
 * The order of the spreads matters: noPerson sets objPersonType to text, and the 0 after it
 * replaces that.
 */
export const blankLine = (type: OtherBillType): OtherLine => ({
  ...noRoom,
  ...noPerson,
  objPersonType: 0,
  ...noSubject,
  applyAmount: 0,
  otherAmount: 0,
  realAmount: 0,
  objPersonAccountType: 0,
  billMemo: '',
  picPaths: type === 1 ? '' : null,
})

/**
 * An amount of 100 with a fee of 0.5 arrives as 99.5.
 */
export const arrivingLineAmount = ({ applyAmount, otherAmount }: OtherLine) => round(minus(applyAmount, otherAmount))

/** The totals of income are text with two decimals. */
export function lineTotals(lines: readonly OtherLine[], type: OtherBillType) {
  const total = (field: 'applyAmount' | 'otherAmount' | 'realAmount') => round(sum(lines.map((line) => line[field])))
  if (type === 2) return { applyAmounts: total('applyAmount') }
  return {
    applyAmounts: total('applyAmount').toFixed(2),
    otherAmounts: total('otherAmount').toFixed(2),
    realAmounts: total('realAmount').toFixed(2),
  }
}

const isMissing = (value: Amount) => validAmount(value) === undefined

function amountFault({ applyAmount, otherAmount }: OtherLine, type: OtherBillType, at: number) {
  const positive = decimal(applyAmount).gt(0)
  if (type === 2) {
    // An absent amount and the initial 0 ask for an entry; a negative one gets the message about
    // being above zero.
    if (isMissing(applyAmount) || applyAmount === 0) return `请填写明细${at}的支付金额`
    return !positive && `请填写明细${at}的支付金额，大于零`
  }
  // Each check relies on the ones before it: the fee is compared only once both amounts are
  // usable. A fee of 0 or one equal to the amount passes.
  if (!positive) return `请正确填写明细${at}的收款金额，大于零`
  if (isMissing(otherAmount)) return `请填写明细${at}的手续费`
  if (decimal(otherAmount).lt(0)) return `请正确填写明细${at}的手续费，大于或等于零`
  return decimal(otherAmount).gt(decimal(applyAmount)) && `填写明细${at}，手续费已大于收款金额`
}

/** Messages for invalid lines, in their order. */
export const lineFaults = (lines: readonly OtherLine[], type: OtherBillType) =>
  lines.flatMap((line, index) => [
    !line.objPersonName && `请选择明细${index + 1}的对象`,
    !line.fkFeeItemName && `请选择明细${index + 1}的科目`,
    amountFault(line, type, index + 1),
  ])
