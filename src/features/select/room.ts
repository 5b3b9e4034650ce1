/** A room as the service offers it for a choice. */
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
