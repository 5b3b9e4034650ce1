/** An entry of a team's public profile: a text on its culture, a picture or a product. */
export interface ShowcaseEntry {
  id?: string
  cultureName?: string
  picName?: string
  fkProductName?: string
  remark?: string
  /** one path */
  picPath?: string
  /** up to three, joined by commas */
  productImg?: string
  /** sort order, the largest first */
  weight?: number | string
  status?: number | string
  fkEnterpriseName?: string
}
