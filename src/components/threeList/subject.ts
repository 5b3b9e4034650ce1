/** An entry of the subject tree: first level `child`, second level `childThree`. */
export interface Subject {
  id: string
  name: string
  type?: number
  parentId?: string
  parentName?: string
  /** 1: built in */
  flag?: number | string | null
  child?: Subject[] | null
  childThree?: Subject[] | null
}
