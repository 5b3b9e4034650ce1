/** A word that a team lets its forms choose from. */
export interface RentDict {
  id?: string
  dictName?: string
  /** the dictionary it stands in */
  typeId?: number | string
  /** the field of the records that hold it */
  myFieldName?: string
  status?: 0 | 1
}

export interface RentDictType {
  typeId: number
  typeName: string
  myFieldName: string
  list: RentDict[]
}
