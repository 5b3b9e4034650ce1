/** What was done to win or keep a counterpart. */
export interface RentFollow {
  id: string
  followTime?: string
  weekName?: string
  objPersonName?: string
  objPersonTypeDesc?: string
  /** 1: rooms were shown */
  followStyle?: number | string
  housingIdList?: { housingName?: string }[] | null
  content?: string
  createName?: string
}
