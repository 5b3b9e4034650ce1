/** A team as the header and the list of teams show it. */
export interface Team {
  id: string
  fullName: string
  topImg: string
  /** 1: the user made it, and leaving dissolves it */
  isCreate?: number | string
}
