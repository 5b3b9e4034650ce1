import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { join } from 'node:path'
import { create, type Font } from 'fontkit'

/** The drawing of a character that PDF readers may lack, in thousandths of the font size. */
export interface Drawn {
  width: number
  /** PDF drawing commands */
  outline: string
}

/** All characters of GBK, decoded from every pair of bytes. */
const pairs = Array.from({ length: 126 * 191 }, (_, at) => [0x81 + Math.floor(at / 191), 0x40 + (at % 191)])
const gbk = new Set(new TextDecoder('gbk').decode(Uint8Array.from(pairs.flat())))
/** Whether the Chinese font of readers has a character. Its foreign letters are too wide, so they are drawn. */
const readersHave = (sign: string) =>
  /^[ -~㐀-䶵]/.test(sign) || (gbk.has(sign) && !(sign < '\u2000' && /\p{L}/u.test(sign)))

const { resolve } = createRequire(import.meta.url)
/**
 * The fonts for drawn characters: foreign letters to match Times, and parts of Noto Serif CJK SC (SIL Open Font
 * License), taken out with `pyftsubset`: `rare.woff2` has Chinese characters, `signs.woff2` ticks, stars, arrows and
 * the like.
 */
const files = () => [
  ...['latin', 'latin-ext', 'vietnamese', 'greek', 'cyrillic'].map((part) =>
    resolve(`@fontsource/tinos/files/tinos-${part}-400-normal.woff2`),
  ),
  ...['signs', 'rare'].map((part) => join(import.meta.dirname, `${part}.woff2`)),
]
let fonts: Font[] | undefined
const known = new Map<string, Drawn | undefined>()

/** The drawing of a character that PDF readers may lack; undefined for all others. */
export function drawn(sign: string): Drawn | undefined {
  if (!known.has(sign)) known.set(sign, readersHave(sign) ? undefined : draw(sign))
  return known.get(sign)
}

/** An empty frame for characters that no font has, so that users notice the gap. */
const frame = '100 0 m 900 0 l 900 760 l 100 760 l h 150 50 m 150 710 l 850 710 l 850 50 l h'
const operators = { moveTo: 'm', lineTo: 'l', quadraticCurveTo: 'c', bezierCurveTo: 'c', closePath: 'h' }

function draw(sign: string): Drawn {
  fonts ??= files().map((file) => create(readFileSync(file)) as Font)
  const code = sign.codePointAt(0)!
  const font = fonts.find((one) => one.hasGlyphForCodePoint(code))
  if (!font) return { width: 1000, outline: frame }
  const { path, advanceWidth } = font.glyphForCodePoint(code)
  const inThousandths = (value: number) => Math.round((value * 1000) / font.unitsPerEm)
  let from: number[] = []
  const outline = path.commands.map(({ command, args }) => {
    const points = command === 'quadraticCurveTo' ? withTwoHandles(from, args) : args
    from = args.slice(-2)
    return [...points.map(inThousandths), operators[command]].join(' ')
  })
  return { width: inThousandths(advanceWidth), outline: outline.join(' ') }
}

/** Turns a quadratic curve into a cubic one, since PDF has no others. */
function withTwoHandles([x, y]: number[], [handleX, handleY, endX, endY]: number[]) {
  const near = (end: number, handle: number) => end + (2 / 3) * (handle - end)
  return [near(x!, handleX!), near(y!, handleY!), near(endX!, handleX!), near(endY!, handleY!), endX!, endY!]
}
