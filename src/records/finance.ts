/** an archived record can't be changed any more */
export const financeStates = { invalid: 0, valid: 1, archived: 2 } as const

export const directions = [
  { value: 1, name: '收入' },
  { value: 2, name: '支出' },
] as const
export const partyTypes = [
  { value: 1, name: '个人' },
  { value: 2, name: '团队' },
] as const

/** A private note of money received or paid, which is part of no company's books. */
export interface Finance {
  id?: string
  /** one of `directions` */
  type: number | string
  /** one of `partyTypes` */
  objectType: number | string
  fkContactId?: string
  fkContactName?: string
  fkContactTel?: string
  amount?: string
  finaceTime?: string | null
  picPaths?: string
  memo?: string
  /** one of `financeStates` */
  status?: number
  weekName?: string
  ddEnterpriseName?: string
}

export const directionOrPartyName = (choices: typeof directions | typeof partyTypes, value: unknown) =>
  (Number(value) === 1 ? choices[0] : choices[1]).name
