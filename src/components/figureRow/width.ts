/** The width of a text in digits: a Chinese character takes nearly two, a comma half of one. */
export const widthOf = (text: string) =>
  [...text].reduce((sum, sign) => sum + (/[,.:]/.test(sign) ? 0.5 : sign > '\u2000' ? 1.75 : 1), 0)
