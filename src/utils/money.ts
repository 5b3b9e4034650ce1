import Big from 'big.js'

/** An amount as it is typed, stored or computed. */
export type Amount = string | number | null | undefined

function read(value: Amount) {
  const text = String(value ?? '').trim()
  if (!text) return undefined
  try {
    return new Big(text)
  } catch {
    return undefined
  }
}

/** The amount as it may be sent. What is no number counts as not filled in. */
export const amount = (value: Amount) => read(value)?.toFixed()

/** For everything beyond sums: `decimal(area).times(price)`. What is empty or no number counts 0. */
export const decimal = (value: Amount) => read(value) ?? new Big(0)

export const sum = (values: Iterable<Amount>) =>
  [...values].reduce((total: Big, value) => total.plus(decimal(value)), new Big(0)).toNumber()

export const minus = (from: Amount, value: Amount) => decimal(from).minus(decimal(value)).toNumber()

export const round = (value: Amount) => decimal(value).round(2).toNumber()

/** 6800 → "6,800.00" */
export const showAmount = (value: Amount) =>
  decimal(round(value))
    .toFixed(2)
    .replace(/\B(?=(\d{3})+\.)/g, ',')
