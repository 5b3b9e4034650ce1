/** Where the words for a notice, or for somebody outside the team, are asked for. */
export const noticeWords = { typeId: 7, myFieldName: 'notice', myTableName: 'notice' }
export const peopleWords = { typeId: 8, myFieldName: 'rentPeople', myTableName: 'rentPeople' }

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
