/** What the lines of a card take that are put together from up to three texts. */
export interface Texts {
  text1?: string | number | null
  text2?: string | number | null
  text3?: string | number | null
  width?: string
  fontSize?: string
  onHandleClick?: () => unknown
}
