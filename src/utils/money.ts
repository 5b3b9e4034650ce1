import Big from 'big.js'

/** An amount as it is typed, stored or computed. */
export type Amount = string | number | null | undefined

/** A typed number in usual digits, since Chinese keyboards type ５００ and a full stop. */
export const plainDigits = (typed: string) => typed.normalize('NFKC').replaceAll('。', '.')

function read(value: Amount) {
  const text = String(value ?? '').trim()
  if (!text || text.length > 60) return undefined
  try {
    const number = new Big(text)
    return Math.abs(number.e) > 30 ? undefined : number // calculating with "1e999999" would take a million digits
  } catch {
    return undefined
  }
}

/** The amount as text for sending; undefined if it is no number. */
export const validAmount = (value: Amount) => read(value)?.toFixed()

/** For calculations beyond sums: `decimal(area).times(price)`. Empty or invalid values count as 0. */
export const decimal = (value: Amount) => read(value) ?? new Big(0)

const numberPattern = /^-?\d+(\.\d+)?$/

/**
 * The amount in cents, or undefined if it has fractions of a cent. Calculating with whole cents is much faster than
 * with decimals.
 */
function cents(value: Amount) {
  const number =
    typeof value === 'number' || numberPattern.test(String(value)) ? Number(value) : decimal(value).toNumber()
  const whole = Math.round(number * 100)
  return whole / 100 === number && Number.isSafeInteger(whole) ? whole : undefined
}

export function sum(values: Iterable<Amount>) {
  let total = 0
  let finer: Big | undefined
  for (const value of values) {
    const whole = cents(value)
    if (whole === undefined) finer = decimal(value).plus(finer ?? 0)
    else total += whole
  }
  return finer ? finer.plus(new Big(total).div(100)).toNumber() : total / 100
}

export function minus(from: Amount, value: Amount) {
  const [whole, less] = [cents(from), cents(value)]
  if (whole !== undefined && less !== undefined) return (whole - less) / 100
  return decimal(from).minus(decimal(value)).toNumber()
}

export const round = (value: Amount) => (cents(value) ?? decimal(value).times(100).round().toNumber()) / 100

/** 6800 → "6,800.00" */
export const showAmount = (value: Amount) =>
  decimal(round(value))
    .toFixed(2)
    .replace(/\B(?=(\d{3})+\.)/g, ',')

/** 6800 → "￥6,800.00" */
export const price = (value: Amount) => `￥${showAmount(value)}`

/** Labelled totals of rows: a single one, or income and expenses apart. */
export const labelledTotals = (name: string, amount: Amount, income?: Amount): [name: string, text: string][] =>
  income === undefined
    ? [[`${name}金额`, price(amount)]]
    : [
        [`${name}收入`, price(income)],
        [`${name}支出`, price(minus(amount, income))],
      ]
