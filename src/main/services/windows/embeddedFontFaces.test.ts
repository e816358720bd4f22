/*
 * Checks where the font style lands: before the first closing head tag, or in front of a document
 * without one.
 */
import { expect, it } from 'vitest'
import { withEmbeddedFonts } from './embeddedFontFaces'

/**
 * The folder is "/it's", so the addresses must hold %27; a bare apostrophe would end the quoted
 * url.
 */
const style = `<style data-embedded-fonts>
@font-face { font-family: 'Source Han Sans CN'; src: url('file:///it%27s/NotoSansSC-VF.otf') format('opentype'); font-weight: 100 900; font-style: normal; font-display: block; }
@font-face { font-family: 'Lorvane锐线体2.0'; src: url('file:///it%27s/QOVELT-2.0.ttf') format('truetype'); font-weight: 400; font-style: normal; font-display: block; }
html { text-rendering: geometricprecision; }
</style>
`

it.each([
  { html: '<head><p></head></head>', expected: `<head><p>${style}</head></head>` },
  { html: '<p>没有头部</p>', expected: `${style}<p>没有头部</p>` },
])('gives $html the fonts', ({ html, expected }) => {
  expect(withEmbeddedFonts(html, "/it's")).toBe(expected)
})
