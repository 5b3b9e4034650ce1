import { deflateSync } from 'node:zlib'
import { drawn } from './signs'
import type { Block } from './text'

/**
 * Chinese text uses a font that every PDF reader has, so documents contain none. Latin letters and digits are in Times.
 * These are its character widths, beginning with the space, in thousandths of the font size. The few characters that
 * both fonts lack are drawn.
 */
const times =
  '250 333 408 500 500 833 778 180 333 333 500 564 250 333 250 278 500 500 500 500 500 500 500 500 500 500 278 278 564 564 564 444 921 722 667 667 722 611 556 722 722 333 389 722 611 889 722 722 556 722 667 556 611 722 722 944 722 722 611 333 278 333 469 500 333 444 500 444 500 444 333 500 500 278 278 500 278 778 500 500 500 500 333 389 278 500 500 722 500 500 444 480 200 480 541'
    .split(' ')
    .map(Number)
const widthOf = (text: string, size: number) =>
  ([...text].reduce((sum, sign) => sum + (times[sign.codePointAt(0)! - 32] ?? drawn(sign)?.width ?? 1000), 0) * size) /
  1000

const page = { width: 595, height: 842, side: 66, top: 70, bottom: 72 }
const room = page.width - 2 * page.side
const styles = {
  title: { size: 18, line: 30, before: 0, after: 12, bold: true },
  heading: { size: 12, line: 20, before: 10, after: 2, bold: true },
  party: { size: 10.5, line: 18, before: 8, after: 2, bold: true },
  text: { size: 10.5, line: 18, before: 0, after: 2, bold: false },
}
const cell = { size: 10, line: 15, pad: 5 }

/** Characters that can't begin a line. */
const clinging = /^[，。、；：？！）》」%,.;:)]/

/** Text with each accented letter as a single character, and without invisible ones. */
const joined = (text: string) =>
  text
    .replace(/\p{L}\p{M}+/gu, (sign) => sign.normalize())
    .replace(/\p{Cc}/gu, ' ')
    .replace(/[\p{Cf}\p{Cs}\p{Variation_Selector}]/gu, '')

function wrap(text: string, size: number, width: number) {
  const lines = ['']
  // words and numbers stay whole, unless they are longer than a line
  for (const part of joined(text).match(/[!-~À-ỹ]{1,40} *|[^!-~À-ỹ]/gu) ?? []) {
    const line = lines.at(-1)!
    if (line && widthOf(line + part.trimEnd(), size) > width && !clinging.test(part)) lines.push(part)
    else lines[lines.length - 1] += part
  }
  return lines
}

const utf16 = (text: string) => Buffer.from(text, 'utf16le').swap16().toString('hex')

const fontOf = (sign: string) => (drawn(sign) ? `S${sign.codePointAt(0)}` : /[ -~]/.test(sign) ? 'F1' : 'F2')

/** Draws one line of text, switching between the fonts. */
function show(text: string, x: number, y: number, size: number, bold: boolean) {
  const turns: { font: string; text: string }[] = []
  for (const sign of text) {
    const font = fontOf(sign)
    if (turns.at(-1)?.font === font) turns.at(-1)!.text += sign
    else turns.push({ font, text: sign })
  }
  const parts = turns.map(({ font, text }) => {
    const own = (bold ? 'b' : 'a').repeat([...text].length)
    const shown = { F1: `(${text.replace(/[\\()]/g, '\\$&')})`, F2: `<${utf16(text)}>` }[font] ?? `(${own})`
    return `/${font} ${size} Tf ${shown} Tj`
  })
  // the fonts have no bold style, so bold text gets an outline
  return `BT ${bold ? '2 Tr 0.25 w' : '0 Tr'} 1 0 0 1 ${x.toFixed(2)} ${y.toFixed(2)} Tm ${parts.join(' ')} ET`
}

/** Lays the blocks out on pages, each a list of drawing commands. */
function layOut(blocks: Block[]) {
  const pages: string[][] = [[]]
  let y = page.height - page.top
  function need(height: number) {
    if (y - height >= page.bottom) return false
    pages.push([])
    y = page.height - page.top
    return true
  }
  const draw = (...commands: string[]) => pages.at(-1)!.push(...commands)

  function table({ widths, amounts, rows }: Extract<Block, { kind: 'table' }>) {
    const share = room / widths.reduce((sum, one) => sum + one)
    const columns = widths.map((one) => one * share)
    function row(cells: string[]) {
      const lines = cells.map((text, at) => wrap(text, cell.size, columns[at]! - 2 * cell.pad))
      const height = Math.max(...lines.map((one) => one.length)) * cell.line + cell.pad
      // each page repeats the header row, and the total never stands alone on a page
      if (need(cells === rows.at(-2) ? 2 * height : height) && cells !== rows[0]) row(rows[0]!)
      let x = page.side
      for (const [at, column] of columns.entries()) {
        draw(`0.6 G 0.5 w ${x.toFixed(2)} ${(y - height).toFixed(2)} ${column.toFixed(2)} ${height} re S 0 G`)
        for (const [index, line] of lines[at]!.entries()) {
          const indent = at === amounts ? column - cell.pad - widthOf(line, cell.size) : cell.pad
          draw(show(line, x + indent, y - cell.line * (index + 1) + 2, cell.size, cells === rows[0]))
        }
        x += column
      }
      y -= height
    }
    y -= 4
    rows.forEach(row)
    y -= 6
  }

  for (const block of blocks) {
    if (block.kind === 'table') {
      table(block)
      continue
    }
    if (block.kind === 'signatures') {
      need(24 + block.rows.length * 24)
      y -= 24
      for (const cells of block.rows) {
        for (const [at, text] of cells.entries()) draw(show(text, page.side + (at * room) / 2, y, 10.5, false))
        y -= 24
      }
      continue
    }
    const { size, line, before, after, bold } = styles[block.kind]
    y -= before
    // a heading stays on one page with the text below it
    if (block.kind === 'heading') need(3 * line)
    for (const text of wrap(block.text, size, room)) {
      need(line)
      const x = block.kind === 'title' ? (page.width - widthOf(text, size)) / 2 : page.side
      draw(show(text, x, y - size, size, bold))
      y -= line
    }
    y -= after
  }
  return pages.map((commands, index) => {
    const number = `${index + 1} / ${pages.length}`
    return [...commands, show(number, (page.width - widthOf(number, 9)) / 2, 40, 9, false)].join('\n')
  })
}

function stream(content: string) {
  const small = deflateSync(content)
  return Buffer.concat([
    Buffer.from(`<< /Length ${small.length} /Filter /FlateDecode >>\nstream\n`),
    small,
    Buffer.from('\nendstream'),
  ])
}

/** The font for a drawn character: `a` is normal, `b` bold. `at` is the number of its first PDF object. */
function signFont(sign: string, at: number) {
  const { width, outline } = drawn(sign)!
  const meaning = `<${utf16(sign)}>`
  return [
    `<< /Type /Font /Subtype /Type3 /FontBBox [0 0 0 0] /FontMatrix [0.001 0 0 0.001 0 0] /Resources << >>
      /FirstChar 97 /LastChar 98 /Widths [${width} ${width}] /Encoding << /Differences [97 /a /b] >>
      /CharProcs << /a ${at + 1} 0 R /b ${at + 2} 0 R >> /ToUnicode ${at + 3} 0 R >>`,
    stream(`${width} 0 d0 ${outline} f`),
    stream(`${width} 0 d0 24 w ${outline} B`),
    // maps the character back to text, for searching and copying
    stream(`/CIDInit /ProcSet findresource begin 12 dict begin begincmap /CMapName /Sign def /CMapType 2 def
1 begincodespacerange <61> <62> endcodespacerange
2 beginbfchar <61> ${meaning} <62> ${meaning} endbfchar
endcmap CMapName currentdict /CMap defineresource pop end end`),
  ]
}

export function pdf(blocks: Block[]): Buffer {
  const pages = layOut(blocks)
  const signs = [...new Set(joined(JSON.stringify(blocks)))].filter((sign) => drawn(sign))
  const [firstSign, firstPage] = [8, 8 + 4 * signs.length]
  const objects: (string | Buffer)[] = [
    '<< /Type /Catalog /Pages 2 0 R >>',
    `<< /Type /Pages /Count ${pages.length} /Kids [${pages.map((_, index) => `${firstPage + 2 * index} 0 R`).join(' ')}] >>`,
    '<< /Type /Font /Subtype /Type1 /BaseFont /Times-Roman /Encoding /WinAnsiEncoding >>',
    '<< /Type /Font /Subtype /Type0 /BaseFont /STSong-Light-UniGB-UTF16-H /Encoding /UniGB-UTF16-H /DescendantFonts [5 0 R] >>',
    '<< /Type /Font /Subtype /CIDFontType0 /BaseFont /STSong-Light /CIDSystemInfo << /Registry (Adobe) /Ordering (GB1) /Supplement 5 >> /DW 1000 /FontDescriptor 6 0 R >>',
    '<< /Type /FontDescriptor /FontName /STSong-Light /Flags 6 /FontBBox [-25 -254 1000 880] /ItalicAngle 0 /Ascent 880 /Descent -120 /CapHeight 880 /StemV 93 >>',
    `<< /F1 3 0 R /F2 4 0 R ${signs.map((sign, index) => `/${fontOf(sign)} ${firstSign + 4 * index} 0 R`).join(' ')} >>`,
    ...signs.flatMap((sign, index) => signFont(sign, firstSign + 4 * index)),
  ]
  for (const content of pages)
    objects.push(
      `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 ${page.width} ${page.height}] /Contents ${objects.length + 2} 0 R
        /Resources << /Font 7 0 R >> >>`,
      stream(content),
    )

  let file = Buffer.from('%PDF-1.5\n%\xe2\xe3\xcf\xd3\n', 'latin1')
  const offsets = objects.map((object, index) => {
    const offset = file.length
    file = Buffer.concat([file, Buffer.from(`${index + 1} 0 obj\n`), Buffer.from(object), Buffer.from('\nendobj\n')])
    return `${String(offset).padStart(10, '0')} 00000 n \n`
  })
  const size = objects.length + 1
  const end = `xref\n0 ${size}\n0000000000 65535 f \n${offsets.join('')}trailer\n<< /Size ${size} /Root 1 0 R >>\nstartxref\n${file.length}\n%%EOF\n`
  return Buffer.concat([file, Buffer.from(end)])
}
