/*
 * Turns the format-neutral blocks of a contract into the bytes of a Word file. `word` maps each
 * block to a paragraph or a table in WordprocessingML, joins the pieces in their order, and zips
 * them with a footer and the parts that link the two. `paragraph` also fills the table cells, so
 * all block text is escaped in one place. The markup is built as strings, so the order of elements
 * within them has to follow the schema by hand.
 */
import type { Block } from './text'
import { escapeMarkup } from '../../../kernel/markup'
import { zip } from '../../../kernel/zip'

const schemaRoot = 'http://schemas.openxmlformats.org'
const relations = `${schemaRoot}/officeDocument/2006/relationships`
const mimeType = 'application/vnd.openxmlformats'

/** sizes in half points, distances in twentieths of a point */
const styles = {
  title: { size: 36, bold: '<w:b/>', before: 0, after: 240, keep: '', align: '<w:jc w:val="center"/>' },
  heading: { size: 24, bold: '<w:b/>', before: 200, after: 60, keep: '<w:keepNext/>', align: '' },
  party: { size: 21, bold: '<w:b/>', before: 160, after: 60, keep: '<w:keepNext/>', align: '' },
  text: { size: 21, bold: '', before: 0, after: 60, keep: '', align: '' },
  signature: { size: 21, bold: '', before: 100, after: 100, keep: '<w:keepNext/>', align: '' },
  head: { size: 20, bold: '<w:b/>', before: 0, after: 0, keep: '', align: '' },
  cell: { size: 20, bold: '', before: 0, after: 0, keep: '', align: '' },
}
const font = '<w:rFonts w:ascii="Times New Roman" w:hAnsi="Times New Roman" w:eastAsia="宋体"/>'

const alignRight = '<w:jc w:val="right"/>'

/**
 * An empty string for `align` or `keep` switches the style's own setting off, because defaults
 * replace only undefined. The cells of a table rely on that.
 */
function paragraph(style: keyof typeof styles, text: string, align = styles[style].align, keep = styles[style].keep) {
  const { size, bold, before, after } = styles[style]
  const spacing = `<w:spacing w:before="${before}" w:after="${after}" w:line="320" w:lineRule="auto"/>`
  const look = `<w:rPr>${font}${bold}<w:sz w:val="${size}"/></w:rPr>`
  // The schema fixes the order of keepNext, spacing and jc. `xml:space` keeps spaces at the ends
  // of a text.
  return `<w:p><w:pPr>${keep}${spacing}${align}</w:pPr><w:r>${look}<w:t xml:space="preserve">${escapeMarkup(text)}</w:t></w:r></w:p>`
}

/**
 * The page width less both side margins, as set in `word`: 11906 - 2 × 1353 = 9200.
 */
const tableWidth = 9200
const borders = ['top', 'left', 'bottom', 'right', 'insideH', 'insideV']
  .map((side) => `<w:${side} w:val="single" w:sz="4" w:color="999999"/>`)
  .join('')

/**
 * Without `amounts` this is the table of signatures, with neither borders nor a head. The test is
 * for undefined, since column 0 is a valid value.
 */
function table(widths: number[], rows: readonly string[][], amounts?: number) {
  const bordered = amounts !== undefined
  const share = tableWidth / widths.reduce((sum, one) => sum + one)
  // Widths of 5, 2 and 5 have a share of 766.67 and become 3833, 1533 and 3833. Rounding can miss
  // the total by a few units.
  const columns = widths.map((one) => Math.round(one * share))
  const lines = rows.map((cells, index) => {
    // No row is split between pages, and the head row is repeated on each page that the table
    // reaches.
    const look = `<w:trPr><w:cantSplit/>${bordered && !index ? '<w:tblHeader/>' : ''}</w:trPr>`
    const style = !bordered ? 'signature' : index ? 'cell' : 'head'
    // the rows of signatures stay on one page, but needn't stay with the text below
    const keep = index === rows.length - 1 ? '' : styles[style].keep
    const inside = cells.map(
      (cell, at) =>
        `<w:tc><w:tcPr><w:tcW w:w="${columns[at]}" w:type="dxa"/><w:vAlign w:val="center"/></w:tcPr>${paragraph(style, cell, at === amounts ? alignRight : '', keep)}</w:tc>`,
    )
    return `<w:tr>${look}${inside.join('')}</w:tr>`
  })
  const grid = columns.map((one) => `<w:gridCol w:w="${one}"/>`).join('')
  return `<w:tbl><w:tblPr><w:tblW w:w="${tableWidth}" w:type="dxa"/>${bordered ? `<w:tblBorders>${borders}</w:tblBorders>` : ''}</w:tblPr><w:tblGrid>${grid}</w:tblGrid>${lines.join('')}</w:tbl>`
}

export function word(blocks: Block[]): Buffer {
  const body = blocks.map((block) => {
    if (block.kind === 'signatures') return table([1, 1], block.rows)
    // The other kinds of block double as keys of `styles`, so a new one needs a style of the same
    // name.
    return block.kind === 'table' ? table(block.widths, block.rows, block.amounts) : paragraph(block.kind, block.text)
  })
  // `r1` has to match the id in the relationships of document.xml, and the section properties have
  // to come last in the body.
  const page =
    '<w:sectPr><w:footerReference w:type="default" r:id="r1"/><w:pgSz w:w="11906" w:h="16838"/><w:pgMar w:top="1300" w:right="1353" w:bottom="1300" w:left="1353" w:header="700" w:footer="700" w:gutter="0"/></w:sectPr>'
  // This text isn't escaped, so only fixed strings without markup characters may be passed.
  const small = (text: string) =>
    `<w:r><w:rPr>${font}<w:sz w:val="18"/></w:rPr><w:t xml:space="preserve">${text}</w:t></w:r>`
  // The 1 is only the stored result, shown until Word calculates the field.
  const number = (field: string) => `<w:fldSimple w:instr="${field}">${small('1')}</w:fldSimple>`
  const footer = `<w:p><w:pPr><w:jc w:val="center"/></w:pPr>${number('PAGE')}${small(' / ')}${number('NUMPAGES')}</w:p>`
  const xml = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n'
  return zip({
    '[Content_Types].xml': `${xml}<Types xmlns="${schemaRoot}/package/2006/content-types"><Default Extension="rels" ContentType="${mimeType}-package.relationships+xml"/><Override PartName="/word/document.xml" ContentType="${mimeType}-officedocument.wordprocessingml.document.main+xml"/><Override PartName="/word/footer.xml" ContentType="${mimeType}-officedocument.wordprocessingml.footer+xml"/></Types>`,
    '_rels/.rels': `${xml}<Relationships xmlns="${schemaRoot}/package/2006/relationships"><Relationship Id="r1" Type="${relations}/officeDocument" Target="word/document.xml"/></Relationships>`,
    'word/_rels/document.xml.rels': `${xml}<Relationships xmlns="${schemaRoot}/package/2006/relationships"><Relationship Id="r1" Type="${relations}/footer" Target="footer.xml"/></Relationships>`,
    'word/footer.xml': `${xml}<w:ftr xmlns:w="${schemaRoot}/wordprocessingml/2006/main">${footer}</w:ftr>`,
    'word/document.xml': `${xml}<w:document xmlns:w="${schemaRoot}/wordprocessingml/2006/main" xmlns:r="${relations}"><w:body>${body.join('')}<w:p/>${page}</w:body></w:document>`,
  })
}
