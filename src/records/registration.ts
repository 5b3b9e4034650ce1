/** A tenant's request or complaint about one or more rooms. */
export interface Registration {
  id?: string
  revision?: string
  /** one of `registrationStates` */
  status?: number
  houseNames?: string
  /** one of `registrationKinds` */
  followStyle: number
  content: string
  picPaths: string
  videoPaths?: string | null
  followTime?: string | null
  weekName?: string
  objPersonId?: string
  objPersonName?: string
  objPersonType?: string
  /** the member who entered it */
  createName?: string
}

export const registrationKinds = [
  { id: 1, name: '报修' },
  { id: 2, name: '保洁' },
  { id: 3, name: '订水' },
  { id: 4, name: '反馈意见' },
  { id: 5, name: '其他' },
]

export const registrationStates = { waiting: 2, agreed: 3, rejected: 4 } as const
export const registrationStateNames = [
  { id: registrationStates.waiting, name: '待审核', tone: 'orange' },
  { id: registrationStates.agreed, name: '已通过', tone: 'green' },
  { id: registrationStates.rejected, name: '不通过', tone: 'red' },
] as const
