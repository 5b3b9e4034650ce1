export interface RentNotice {
  id?: string
  title?: string
  content?: string
  /** a word of the team's dictionary 7 */
  type?: string
  typeDesc?: string
  typeName?: string
  expireDate?: string
  /** stored paths of up to three pictures */
  attachUrl?: string
  status?: 0 | 1
  /** 1: pinned to the top */
  top?: 0 | 1
  createName?: string
  createTime?: string
}
