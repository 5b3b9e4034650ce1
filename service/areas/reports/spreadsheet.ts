import type { World } from '../../kernel/world'
import { zip } from '../../kernel/zip'

const main = 'http://schemas.openxmlformats.org'
const relations = `${main}/officeDocument/2006/relationships`
const declaration = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>'
const parts = (...relationships: [type: string, target: string][]) =>
  `${declaration}<Relationships xmlns="${main}/package/2006/relationships">${relationships
    .map(([type, target], index) => `<Relationship Id="r${index + 1}" Type="${relations}/${type}" Target="${target}"/>`)
    .join('')}</Relationships>`

const marks: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' }
/** Signs that nobody can see may not stand in such a file at all. */
const escaped = (text: string) => text.replace(/[\0-\x08\v\f\x0e-\x1f]/g, '').replace(/[&<>"]/g, (sign) => marks[sign]!)

type Cell = string | number
const cell = (value: Cell) =>
  typeof value === 'number'
    ? `<c><v>${value}</v></c>`
    : `<c t="inlineStr"><is><t xml:space="preserve">${escaped(value)}</t></is></c>`

/** A workbook with one sheet. */
export function workbook(rows: readonly (readonly Cell[])[]): Buffer {
  const type = 'application/vnd.openxmlformats-officedocument.spreadsheetml'
  const spreadsheet = `xmlns="${main}/spreadsheetml/2006/main"`
  const lines = rows.map((row) => `<row>${row.map(cell).join('')}</row>`).join('')
  return zip({
    '[Content_Types].xml':
      `${declaration}<Types xmlns="${main}/package/2006/content-types">` +
      '<Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/>' +
      `<Override PartName="/xl/workbook.xml" ContentType="${type}.sheet.main+xml"/>` +
      `<Override PartName="/xl/sheet.xml" ContentType="${type}.worksheet+xml"/></Types>`,
    '_rels/.rels': parts(['officeDocument', 'xl/workbook.xml']),
    'xl/workbook.xml': `${declaration}<workbook ${spreadsheet} xmlns:r="${relations}"><sheets><sheet name="Sheet1" sheetId="1" r:id="r1"/></sheets></workbook>`,
    'xl/_rels/workbook.xml.rels': parts(['worksheet', 'sheet.xml']),
    'xl/sheet.xml': `${declaration}<worksheet ${spreadsheet}><cols><col min="1" max="20" width="18" customWidth="1"/></cols><sheetData>${lines}</sheetData></worksheet>`,
  })
}

/** Stores a spreadsheet and gives its path. */
export const storeSheet = (w: World, name: string, rows: readonly (readonly Cell[])[]) =>
  `${w.files.saveDocument(name, { '.xlsx': workbook(rows) })}.xlsx`
