/** Somebody whom staff keep in touch with. */
export interface Contact {
  id?: string
  /** 1 a person, 2 a team */
  objectType: number | string
  name: string
  tel: string
  content?: string
  picPaths?: string
}

/** With whom somebody met or spoke, and what about. */
export interface Visit {
  id?: string
  /** 1 a person, 2 a team */
  objectType: number | string
  fkContactId?: string
  fkContactName: string
  fkContactTel?: string
  /** how long it took */
  useMinute?: string
  content: string
  /** pictures, joined by commas */
  picPaths: string
  visitTime?: string
  weekName?: string
  /** one of `visitState` */
  status?: number
  /** the team that it was made for */
  ddEnterpriseName?: string
  createName?: string
}

export const visitState = { invalid: 0, valid: 1, archived: 2 } as const

/** Whom contacts and visits are about. */
export const parties = [
  { name: '个人', value: '1' },
  { name: '团队', value: '2' },
]
export const partyName = (type: unknown) => parties[Number(type) === 1 ? 0 : 1]!.name
