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

/**
 * In the order in which lines and slices take them: lighter than the tones of words, yet 3 : 1 to the card. Neighbours are
 * told apart by those who see red and green alike, too.
 */
export const tints = ['#1498f0', '#2ba57a', '#ee6c0a', '#7054d6', '#db6dac', '#0f6480', '#8a9a1a', '#646b78']
