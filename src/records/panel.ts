/** The periods of the panel's figures, and of the lists behind them. */
export const panelPeriods = { month: 1, quarter: 2, year: 3, upToNow: 4 } as const

/** A figure of the panel, with the list that it counts or sums up. */
export interface PanelTile {
  /** true for the first of a group, whose title is `name` */
  titleFlag?: boolean
  name?: string
  /** true for the first of a line */
  breakFlag?: boolean
  /** 1 a count, 2 an amount */
  showType: 1 | 2
  staticNumVal?: number
  staticAmountVal?: string | number
  childName: string
  typeName?: string
  /** the complete link */
  wxUrl?: string
  /** a link to which the period and the figure's name are added */
  url?: string
}

/** The user's pending work of one step. */
export interface AgendaGroup {
  name: string
  childList: { childName: string; staticNumVal: number; url?: string }[]
}
