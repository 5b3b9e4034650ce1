/** Patterns of field names by type: texts and lists, dates, and numbers for calculation. */
const textFields =
  /(name|title|memo|content|remark|phone|mobile|tel|address|notes?|word)$|^(starttime|endtime|noPrefix)$/i
const listFields = /List$|^ids$/
const dayFields = /(Date|Time)(Create|Rent|Property)?$/
const figureFields = /(Amount|Price|Money|Size|Area)(Able|Real)?$/
const moneyFields = /(Amount|Price|Money)(Able|Real)?$/

/** The longest text, since lists send whole texts to everybody who opens them. */
const longestText = 20_000
/**
 * Names, which appear in the rows of other records, too. Invoices list the certificate numbers of all their rooms, so
 * that field may be longer.
 */
const nameFields = /^(name|title|fullName|simpleName|accountName|bankName|noPrefix|(?!certificateNo)\w*No)$/
const longestName = 200
const tooLong = (most: number) => `内容过长，最多${most}字`

/** references to records and files */
const referenceFields = /^fk\w+Id$|(pics?|paths?|img|url|code)$/i
const isText = (key: string) => textFields.test(key) || dayFields.test(key) || referenceFields.test(key)

/** larger sums lose their cents */
const largestFigure = 1e12
/** enough for the bills of a lease with daily rent */
const mostRows = 6000

const isRecord = (value: unknown) => typeof value === 'object' && !Array.isArray(value)

/**
 * Returns a message if a request has a shape that no form sends and no handler expects, at any depth: objects in place
 * of texts and lists, or booleans in place of texts, since a stored 'false' would count as true.
 */
export function shapeFault(sent: object): string | undefined {
  if (Array.isArray(sent) && sent.length > mostRows) return '一次提交的内容过多，请分批提交'
  for (const [key, value] of Object.entries(sent)) {
    if (value === null ? Array.isArray(sent) : listFields.test(key) && value && !Array.isArray(value)) return wrongShape
    if (isText(key) && [value].flat().some((part) => typeof part === 'boolean' || (part && isRecord(part))))
      return wrongShape
    // `baseCode` is a picture as text
    if (typeof value === 'string' && value.length > longestText && key !== 'baseCode') return tooLong(longestText)
    const fault = value && typeof value === 'object' && shapeFault(value)
    if (fault) return fault
  }
}
/** the message if a page sends what no form can */
export const wrongShape = '提交的内容有误，请刷新后重新填写'

/**
 * Fields that identify accounts, codes and rooms. They are trimmed, so that a trailing space doesn't make a different
 * one.
 */
const identifierFields = /(phone|mobile|code)$|^(houseNo|noPrefix|simpleName)$/i
export function trimIdentifiers(sent: Record<string, unknown>) {
  for (const [key, value] of Object.entries(sent))
    if (typeof value === 'string' && identifierFields.test(key)) sent[key] = value.trim()
}

/**
 * Turns values of text fields into text: lists search and sort them for everybody, and would fail on a single number.
 */
export function convertTextFields<T extends object>(fields: T): T {
  let worded: Record<string, unknown> | undefined
  for (const [key, value] of Object.entries(fields)) {
    const kept = convertValue(key, value)
    if (kept === value) continue
    worded ??= (Array.isArray(fields) ? [...fields] : { ...fields }) as Record<string, unknown>
    if (kept === undefined) delete worded[key]
    else worded[key] = kept
  }
  return (worded as T | undefined) ?? fields
}

function convertValue(key: string, value: unknown) {
  if (listFields.test(key) && !value) return // an empty list field
  if (value === undefined || typeof value === 'string') return value
  if (isText(key)) return value === null ? undefined : String(value)
  return value && typeof value === 'object' ? convertTextFields(value) : value
}

/**
 * Returns a message if a value would break lists or totals for the whole team, such as an impossible date or an
 * infinite number. Everything that forms may send is valid, such as empty texts, months, times of day and "长期".
 * Unchanged values are valid, too, so that old records can still be edited.
 */
export function valueFault(fields: object, before: Record<string, any> = {}): string | undefined {
  for (const [key, value] of Object.entries(fields)) {
    if (value === null || value === undefined || value === '' || value === before[key]) continue
    const fault = typeof value === 'object' ? partFault(key, value, before[key]) : textFault(key, value)
    if (fault) return fault
  }
}

const wrongFigure = '金额或数字不正确，请重新填写'

const partFault = (key: string, value: object, before?: object | null) =>
  moneyFields.test(key) && Array.isArray(value) ? wrongFigure : valueFault(value, before ?? {})

function textFault(key: string, value: unknown) {
  const most = nameFields.test(key) ? longestName : longestText
  if (typeof value === 'string' && value.length > most) return tooLong(most)
  if (dayFields.test(key)) return dayFault(String(value))
  const endless = value === Infinity || value === -Infinity
  return endless || (figureFields.test(key) && !isValidFigure(String(value), key)) ? wrongFigure : undefined
}

const unset = /^(undefined|null)$/

const isValidFigure = (text: string, key: string) =>
  !(Math.abs(Number(text)) > largestFigure) && (!moneyFields.test(key) || !/^[a-z]/i.test(text) || unset.test(text))

function dayFault(text: string) {
  const [, year, month, date] = /^(\d{4})-(\d{1,2})-(\d{1,2})(?!\d)/.exec(text) ?? []
  const exists = year
    ? Number(month) > 0 && Number(month) < 13 && Number(date) > 0 && Number(date) <= daysIn(Number(year), Number(month))
    : !/^([a-z]|\D+\d)/i.test(text) || unset.test(text)
  return exists ? undefined : `日期“${text.slice(0, 20)}”不正确，请重新选择`
}

const daysIn = (year: number, month: number) => new Date(Date.UTC(year, month, 0)).getUTCDate()
