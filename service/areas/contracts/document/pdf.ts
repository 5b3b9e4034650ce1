import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { create, type Font } from 'fontkit'
import PDFDocument from 'pdfkit'
import type { Block } from './text'

const margins = { left: 60, right: 60, top: 70, bottom: 70 }
const styles = {
  title: { size: 18, line: 30, before: 0, after: 12, bold: true },
  heading: { size: 12, line: 20, before: 10, after: 2, bold: true },
  party: { size: 10.5, line: 18, before: 8, after: 2, bold: true },
  text: { size: 10.5, line: 18, before: 0, after: 2, bold: false },
}
const cell = { size: 10, line: 15, height: 20, padding: { top: 3, bottom: 2, left: 5, right: 5 } }
/** The font has no bold style, so bold text gets an outline of this width. */
const outline = 0.25

/**
 * Text with each accented letter and Korean syllable as a single character, and without invisible ones. Of the many
 * kinds of spaces, the font has only the usual and the wide one for certain.
 */
const printableText = (text: string) =>
  text
    .replace(/\p{L}[\p{M}\u1160-\u11ff]+/gu, (sign) => sign.normalize())
    .replace(/(?!\u3000)[\p{Cc}\p{Z}]/gu, ' ')
    .replace(/[\p{Cf}\p{Cs}\p{Default_Ignorable_Code_Point}]/gu, '')

type Pdf = InstanceType<typeof PDFDocument>

let song: Font | undefined
/** The font of all documents, which `song.py` makes. It is read once, since that takes half a second. */
export const font = () => (song ??= create(readFileSync(join(import.meta.dirname, 'song.woff2'))) as Font)

/** Begins a new page unless this one has so much room left. */
const ensureSpace = (doc: Pdf, height: number) => doc.y + height > doc.page.maxY() && doc.addPage()

function addTable(doc: Pdf, { widths, amounts, rows }: Extract<Block, { kind: 'table' }>) {
  const shares = widths.reduce((sum, one) => sum + one)
  doc.fontSize(cell.size).y += 4
  const textOptions = { lineGap: cell.line - doc.currentLineHeight() }
  // a variable, since the types don't know `headerRows`
  const options = {
    headerRows: 1,
    defaultStyle: { border: 0.5, borderColor: '#999', padding: cell.padding, textOptions },
    columnStyles: widths.map((one) => ({ width: `${(100 * one) / shares}%` })),
    rowStyles: { minHeight: cell.height },
  }
  const table = doc.table(options)
  for (const [index, cells] of rows.entries()) {
    // the total never stands alone on a page
    doc.page.margins.bottom = margins.bottom + (index === rows.length - 2 ? cell.height : 0)
    const textStroke = index ? 0 : outline
    table.row(
      cells.map((text, at) => ({
        text: printableText(text),
        textStroke,
        align: { x: at === amounts ? 'right' : 'left' },
      })),
    )
  }
  doc.y += 6
}

export function pdf(blocks: Block[]): Buffer {
  // the types know only fonts that have a path
  const doc = new PDFDocument({ size: 'A4', margins, font: font() as unknown as string, bufferPages: true })
  for (const block of blocks) {
    if (block.kind === 'table') addTable(doc, block)
    else if (block.kind === 'signatures') {
      ensureSpace(doc, 24 * (block.rows.length + 1))
      doc.fontSize(styles.text.size).y += 24
      doc.table({ data: block.rows, defaultStyle: { border: 0, padding: 0 }, rowStyles: { height: 24 } })
    } else {
      const { size, line, before, after, bold } = styles[block.kind]
      doc.y += before
      // a heading stays on one page with the text below it
      if (bold) ensureSpace(doc, 3 * line)
      const align = block.kind === 'title' ? 'center' : 'left'
      doc.fontSize(size).lineWidth(outline) // each page begins with another width
      doc.text(printableText(block.text) || ' ', {
        align,
        fill: true,
        stroke: bold,
        lineGap: line - doc.currentLineHeight(),
      })
      doc.y += after
    }
  }
  const { count } = doc.bufferedPageRange()
  for (let page = 0; page < count; page++) {
    doc.switchToPage(page)
    doc.page.margins.bottom = 0
    doc.fontSize(9).text(`${page + 1} / ${count}`, margins.left, doc.page.height - 49, { align: 'center' })
  }
  doc.end()
  return doc.read(doc.readableLength) as Buffer // without a length, newer versions of Node return only the first piece
}
