"""
Makes `song.woff2`, the font of contracts: Noto Serif CJK SC with the letters and digits of Tinos. They are one font,
since `pdfkit` uses one for a text, and looks for missing characters in no other.

Run it in the project's folder after a change. It takes two minutes:

    apt-get install fonts-noto-cjk python3-fonttools python3-brotli
    npm install --no-save @fontsource/tinos
    /usr/bin/python3 service/areas/contracts/document/song.py
"""

from pathlib import Path

from fontTools.fontBuilder import FontBuilder
from fontTools.pens.t2CharStringPen import T2CharStringPen
from fontTools.pens.transformPen import TransformPen
from fontTools.ttLib import TTFont

noto = TTFont('/usr/share/fonts/opentype/noto/NotoSerifCJK-Regular.ttc', fontNumber=2)
tinos = [TTFont(file) for file in sorted(Path('node_modules/@fontsource/tinos/files').glob('*-400-normal.woff2'))]

EM = 1000
FRAME = '.notdef'  # is shown for characters that the font lacks
outlines, widths, characters = {}, {}, {}


def add(font, glyph, to):
    """Copies a glyph of another font."""
    scale = EM / font['head'].unitsPerEm
    widths[to] = round(font['hmtx'][glyph][0] * scale)
    glyphs = font.getGlyphSet()
    pen = T2CharStringPen(widths[to], glyphs)
    glyphs[glyph].draw(TransformPen(pen, (scale, 0, 0, scale, 0, 0)))
    outlines[to] = pen.getCharString()


add(noto, FRAME, FRAME)
for font in [noto, *tinos]:
    glyphs = font.getBestCmap()
    if font is noto:
        # in Chinese text, these are as wide as a Chinese character
        glyphs |= {ord('·'): glyphs[ord('・')], ord('—'): glyphs[ord('―')]}
    for code, glyph in glyphs.items():
        to = f'u{code:04X}'
        # Tinos replaces whatever is narrower than a Chinese character
        if widths.get(to) != EM:
            add(font, glyph, to)
            characters[code] = to

song = FontBuilder(EM, isTTF=False)
song.setupGlyphOrder([FRAME, *(characters[code] for code in sorted(characters))])
song.setupCharacterMap(characters)
song.setupCFF('Song', {}, outlines, {})
song.setupHorizontalMetrics({glyph: (width, 0) for glyph, width in widths.items()})
song.setupHorizontalHeader(ascent=1000, descent=-250)
song.setupNameTable(
    {
        'familyName': 'Song',
        'styleName': 'Regular',
        'psName': 'Song',
        # the licence demands that each copy names it, and whose work this is
        'copyright': ' '.join(font['name'].getDebugName(0) for font in [noto, tinos[0]]),
        'licenseDescription': noto['name'].getDebugName(13),
        'licenseInfoURL': noto['name'].getDebugName(14),
    }
)
song.setupOS2(fsType=0)
song.setupPost(keepGlyphNames=False)
song.font.flavor = 'woff2'
song.save(Path(__file__).with_name('song.woff2'))
