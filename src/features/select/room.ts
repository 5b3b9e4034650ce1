/** A room in the lists to choose from. */
export interface Room {
  id: string
  simpleName?: string
  noPrefix?: string
  houseNo: string
  houseName: string
  houseSize?: number
  fkCompanyId?: string
  fkCompanyName?: string
  agreementStatus?: number | null
  agreementStatusDesc?: string | null
}
