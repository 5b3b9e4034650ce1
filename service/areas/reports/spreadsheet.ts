import type { World } from '../../kernel/world'
import { zip } from '../../kernel/zip'

const main = 'http://schemas.openxmlformats.org'
const relations = `${main}/officeDocument/2006/relationships`
const declaration = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>'
const parts = (...relationships: [type: string, target: string][]) =>
  `${declaration}<Relationships xmlns="${main}/package/2006/relationships">${relationships
    .map(
      ([type, target], index) => `<Relationship Id="rId${index + 1}" Type="${relations}/${type}" Target="${target}"/>`,
    )
    .join('')}</Relationships>`

const marks: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' }
/** Signs that nobody can see may not stand in such a file at all. */
const escaped = (text: string) => text.replace(/[\0-\x08\v\f\x0e-\x1f]/g, '').replace(/[&<>"]/g, (sign) => marks[sign]!)

type Cell = string | number
/** Simple viewers ask every cell for its place. There are never more columns than letters. */
const cell = (value: Cell, place: string) =>
  typeof value === 'number'
    ? `<c r="${place}"><v>${value}</v></c>`
    : `<c r="${place}" t="inlineStr"><is><t xml:space="preserve">${escaped(value)}</t></is></c>`
const line = (row: readonly Cell[], index: number) =>
  `<row r="${index + 1}">${row.map((value, column) => cell(value, `${String.fromCharCode(65 + column)}${index + 1}`)).join('')}</row>`

/** A workbook with one sheet. */
function workbook(rows: readonly (readonly Cell[])[]): Buffer {
  const type = 'application/vnd.openxmlformats-officedocument.spreadsheetml'
  const spreadsheet = `xmlns="${main}/spreadsheetml/2006/main"`
  const lines = rows.map(line).join('')
  return zip({
    '[Content_Types].xml':
      `${declaration}<Types xmlns="${main}/package/2006/content-types">` +
      '<Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/>' +
      `<Override PartName="/xl/workbook.xml" ContentType="${type}.sheet.main+xml"/>` +
      `<Override PartName="/xl/worksheets/sheet1.xml" ContentType="${type}.worksheet+xml"/></Types>`,
    '_rels/.rels': parts(['officeDocument', 'xl/workbook.xml']),
    'xl/workbook.xml': `${declaration}<workbook ${spreadsheet} xmlns:r="${relations}"><sheets><sheet name="Sheet1" sheetId="1" r:id="rId1"/></sheets></workbook>`,
    'xl/_rels/workbook.xml.rels': parts(['worksheet', 'worksheets/sheet1.xml']),
    'xl/worksheets/sheet1.xml': `${declaration}<worksheet ${spreadsheet}><cols><col min="1" max="20" width="18" customWidth="1"/></cols><sheetData>${lines}</sheetData></worksheet>`,
  })
}

/** Stores a spreadsheet and gives its path. */
export const storeSheet = (w: World, name: string, rows: readonly (readonly Cell[])[]) =>
  `${w.files.saveDocument(name, { '.xlsx': workbook(rows) })}.xlsx`
