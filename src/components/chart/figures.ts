import type { Amount } from '@/utils/money'

export interface Figures {
  kind?: 'line' | 'column' | 'pie' | 'ring'
  /** months, or names of slices */
  categories: readonly (string | number)[]
  /** one value for each category; slices use only the first series */
  series: readonly { name?: string; values: readonly Amount[] }[]
  /** unit, above the axis */
  unit?: string
}

/**
 * Colours of lines and slices, in this order: lighter than the tones of text, yet with a contrast of 3 : 1 to the card.
 * People with red-green blindness can tell neighbours apart.
 */
export const tints = ['#1498f0', '#2ba57a', '#ee6c0a', '#7054d6', '#db6dac', '#0f6480', '#8a9a1a', '#646b78']
