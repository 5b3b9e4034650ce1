import type { Amount } from '@/utils/money'

export interface Figures {
  kind?: 'line' | 'column' | 'pie' | 'ring'
  /** months, or what the slices are called */
  categories: readonly (string | number)[]
  /** one value for each category; slices take those of the first */
  series: readonly { name?: string; values: readonly Amount[] }[]
  /** what the amounts are counted in, above their axis */
  unit?: string
}

/** in the order in which lines and slices take them */
export const tints = ['blue', 'green', 'orange', 'violet']
  .map((name) => `var(--${name})`)
  .concat('#e0a800', '#12b5c4', '#d6568c', '#8a94a3')
