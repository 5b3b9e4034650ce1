import { may } from '@/utils/session'

/** A possible counterpart of a bill, as the service lists it. */
export interface Person {
  id?: string
  objPersonId: string
  objPersonName: string
  objPersonType?: number | string
  objPersonPhone?: string | null
  fkDictName?: string | null
}

/** Whether the user may add people of a kind. Only administrators may add members. */
export const mayAddPerson = (kind: unknown) => Number(kind) !== 7 || may('givesRights')
