/*
 * Writes a table as an .xlsx file, built directly as a zip of XML parts, and stores it among the
 * documents. Heading rows with name, company and period go above the caller's table, then every
 * row and value is turned into markup with its own address. The parts refer to each other by
 * relationship ids, paths and style positions, so a change in one often needs a matching change in
 * another.
 */
import { escapeMarkup } from '../../kernel/markup'
import type { World } from '../../kernel/world'
import { zip } from '../../kernel/zip'
import { openEnd, type Days } from '../../model/period'

const schemaRoot = 'http://schemas.openxmlformats.org'
const relations = `${schemaRoot}/officeDocument/2006/relationships`
const declaration = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>'
/**
 * Ids follow the order of the arguments, starting at rId1. The workbook part names its sheet as
 * rId1, so the worksheet must stay first in its list of relationships.
 */
const relationsFile = (...relationships: [type: string, target: string][]) =>
  `${declaration}<Relationships xmlns="${schemaRoot}/package/2006/relationships">${relationships
    .map(
      ([type, target], index) => `<Relationship Id="rId${index + 1}" Type="${relations}/${type}" Target="${target}"/>`,
    )
    .join('')}</Relationships>`

type Cell = string | number
/** The formats of cells: text, dates and amounts. */
const styles = {
  plain: '<xf/>',
  day: '<xf numFmtId="164" applyNumberFormat="1" applyAlignment="1"><alignment horizontal="left"/></xf>',
  amount: '<xf numFmtId="4" applyNumberFormat="1"/>',
}
/**
 * A cell refers to its style by position: plain is 0, day is 1 and amount is 2. The stylesheet
 * writes the same object in the same order, and its count of 3 must grow with any style added.
 */
const styleIndex = (style: keyof typeof styles) => Object.keys(styles).indexOf(style)
/** Day 0 of a spreadsheet's dates. */
const firstDay = Date.UTC(1899, 11, 30)

/** A cell with its address, which simple viewers need. No table has more than 26 columns. */
function cell(value: Cell, place: string) {
  // Numbers always get the amount format, with separators and two decimals. A value that should
  // appear without them, such as a room number, has to be passed as text.
  if (typeof value === 'number') return `<c r="${place}" s="${styleIndex('amount')}"><v>${value}</v></c>`
  // a remark may look like a date that doesn't exist
  const day = /^\d{4}-\d\d-\d\d$/.test(value) ? Date.parse(value) : NaN
  // Both days are taken at midnight UTC, so the difference is a whole number of days: 2024-01-01
  // becomes 45292. For month 13 the parse gives NaN, which is falsy, and the value stays text.
  if (day) return `<c r="${place}" s="${styleIndex('day')}"><v>${(day - firstDay) / 86_400_000}</v></c>`
  // The text stands in the cell itself, so the file needs no table of shared strings. Without a
  // style number the cell takes style 0, plain.
  return `<c r="${place}" t="inlineStr"><is><t xml:space="preserve">${escapeMarkup(value)}</t></is></c>`
}
const line = (row: readonly Cell[], index: number) =>
  `<row r="${index + 1}">${row.map((value, column) => cell(value, `${String.fromCharCode(65 + column)}${index + 1}`)).join('')}</row>`

/** A workbook with one sheet. */
function workbook(rows: readonly (readonly Cell[])[]): Buffer {
  const type = 'application/vnd.openxmlformats-officedocument.spreadsheetml'
  const spreadsheet = `xmlns="${schemaRoot}/spreadsheetml/2006/main"`
  const lines = rows.map(line).join('')
  // A second sheet would need an entry in the content types, a relationship and a sheet element,
  // besides its own part.
  return zip({
    '[Content_Types].xml':
      `${declaration}<Types xmlns="${schemaRoot}/package/2006/content-types">` +
      '<Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/>' +
      `<Override PartName="/xl/workbook.xml" ContentType="${type}.sheet.main+xml"/>` +
      `<Override PartName="/xl/styles.xml" ContentType="${type}.styles+xml"/>` +
      `<Override PartName="/xl/worksheets/sheet1.xml" ContentType="${type}.worksheet+xml"/></Types>`,
    '_rels/.rels': relationsFile(['officeDocument', 'xl/workbook.xml']),
    'xl/workbook.xml': `${declaration}<workbook ${spreadsheet} xmlns:r="${relations}"><sheets><sheet name="Sheet1" sheetId="1" r:id="rId1"/></sheets></workbook>`,
    'xl/_rels/workbook.xml.rels': relationsFile(['worksheet', 'worksheets/sheet1.xml'], ['styles', 'styles.xml']),
    'xl/styles.xml': `${declaration}<styleSheet ${spreadsheet}><numFmts count="1"><numFmt numFmtId="164" formatCode="yyyy-mm-dd"/></numFmts><fonts count="1"><font><sz val="11"/><name val="宋体"/></font></fonts><fills count="2"><fill><patternFill patternType="none"/></fill><fill><patternFill patternType="gray125"/></fill></fills><borders count="1"><border/></borders><cellStyleXfs count="1"><xf/></cellStyleXfs><cellXfs count="3">${Object.values(styles).join('')}</cellXfs></styleSheet>`,
    'xl/worksheets/sheet1.xml': `${declaration}<worksheet ${spreadsheet}><cols><col min="1" max="20" width="18" customWidth="1"/></cols><sheetData>${lines}</sheetData></worksheet>`,
  })
}

/**
 * Without days the result is 全部. An open end gives 2024-05-01起, a single day just that day, a
 * missing start 至 2024-05-31, and two ends 2024-05-01 至 2024-05-31.
 */
function periodInWords(days: Days | undefined) {
  const [first, last] = days ?? ['', openEnd]
  if (last === openEnd) return first ? `${first}起` : '全部'
  return first === last ? first : `${first && `${first} `}至 ${last}`
}

/** Adds company and period above the table, and returns the path. */
export function storeSpreadsheet(
  w: World,
  name: string,
  { fkCompanyId }: Record<string, any>,
  days: Days | undefined,
  table: readonly (readonly Cell[])[],
) {
  const company = w.get('RentCompany', fkCompanyId)
  const whose = company?.name ?? '全部公司'
  const rows = [[name], ['公司', whose], ['期间', periodInWords(days)], [], ...table]
  // The title prefers the company's short name and falls back to the full one, also when the short
  // one is empty. Without company and days, a table named 流水 gets the title 流水-全部公司-全部.
  const title = [name, company?.simpleName || whose, periodInWords(days)].join('-')
  return `${w.files.saveDocument(title, { '.xlsx': workbook(rows) })}.xlsx`
}
