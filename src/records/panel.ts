/** The periods of the panel's figures, and of the lists behind them. */
export const periods = { month: 1, quarter: 2, year: 3, upToNow: 4 } as const

/** A figure of the panel, with the list that it counts or sums up. */
export interface PanelTile {
  /** a group begins with it, called `name` */
  titleFlag?: boolean
  name?: string
  /** a line begins with it */
  breakFlag?: boolean
  /** 1 a count, 2 an amount */
  showType: 1 | 2
  staticNumVal?: number
  staticAmountVal?: string | number
  childName: string
  typeName?: string
  /** a whole link */
  wxUrl?: string
  /** a link that is told the period and what it shows */
  url?: string
}

/** What waits for the user in one step of the work. */
export interface AgendaGroup {
  name: string
  childList: { childName: string; staticNumVal: number; url?: string }[]
}
