/** The dictionaries of words for notices, and for people outside the team. */
export const noticeDictionary = { typeId: 7, myFieldName: 'notice', myTableName: 'notice' }
export const peopleDictionary = { typeId: 8, myFieldName: 'rentPeople', myTableName: 'rentPeople' }

/** A word of the team's own that forms offer. */
export interface RentDict {
  id?: string
  dictName?: string
  /** the dictionary to which it belongs */
  typeId?: number | string
  /** the field that stores it */
  myFieldName?: string
  status?: 0 | 1
}

export interface RentDictType {
  typeId: number
  typeName: string
  myFieldName: string
  list: RentDict[]
}
