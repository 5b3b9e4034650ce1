/** A contact of the staff. */
export interface Contact {
  id?: string
  /** 1 a person, 2 a team */
  objectType: number | string
  name: string
  tel: string
  content?: string
  picPaths?: string
}

/** A meeting or conversation with a contact. */
export interface Visit {
  id?: string
  /** 1 a person, 2 a team */
  objectType: number | string
  fkContactId?: string
  fkContactName: string
  fkContactTel?: string
  /** duration in minutes */
  useMinute?: string
  content: string
  /** pictures, joined by commas */
  picPaths: string
  visitTime?: string
  weekName?: string
  /** one of `visitStates` */
  status?: number
  /** the team on whose behalf it took place */
  ddEnterpriseName?: string
  createName?: string
}

export const visitStates = { invalid: 0, valid: 1, archived: 2 } as const

export const contactTypes = [
  { name: '个人', value: '1' },
  { name: '团队', value: '2' },
]
export const contactTypeName = (type: unknown) => contactTypes[Number(type) === 1 ? 0 : 1]!.name
