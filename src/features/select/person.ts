import { may } from '@/utils/session'

/** Whoever is on the other side of a bill, as the service offers them for a choice. */
export interface Person {
  id?: string
  objPersonId: string
  objPersonName: string
  objPersonType?: number | string
  objPersonPhone?: string | null
  fkDictName?: string | null
}

/** Colleagues are entered by administrators alone. */
export const mayAddPerson = (kind: unknown) => Number(kind) !== 7 || may('givesRights')
