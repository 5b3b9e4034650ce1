/** What a team shows of itself: a text on its culture, a picture or a product. */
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
  /** the largest is shown first */
  weight?: number | string
  status?: number | string
  fkEnterpriseName?: string
}
