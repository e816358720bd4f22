import { dirname, join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { EMBEDDED_FONTS_DIR, embeddedFonts } from '@/config/embeddedFonts'
import type { ProgramPage } from './programPage'

/** The fonts lie beside the page that the windows load. */
export function embeddedFontDirectory(page: Pick<ProgramPage, 'file'>): string {
  return join(dirname(page.file), EMBEDDED_FONTS_DIR)
}

/** One rule for each font of the program; text waits for its font instead of showing another. */
function embeddedFontFaceCss(directory: string): string {
  return embeddedFonts
    .map(({ family, file, format, weight }) => {
      // An apostrophe in a folder's name would end the address.
      const address = pathToFileURL(join(directory, file)).href.replaceAll("'", '%27')
      return `@font-face { font-family: '${family}'; src: url('${address}') format('${format}'); font-weight: ${weight}; font-style: normal; font-display: block; }`
    })
    .join('\n')
}

/** Some systems round glyphs to whole dots: a text would outgrow the box that it was fitted to. */
const EXACT_WIDTHS = 'html { text-rendering: geometricprecision; }'

/** Gives a document that is printed or exported the program's fonts. */
export function withEmbeddedFonts(html: string, directory: string): string {
  const style = `<style data-embedded-fonts>\n${embeddedFontFaceCss(directory)}\n${EXACT_WIDTHS}\n</style>\n`
  const headEnd = html.indexOf('</head>')
  return headEnd === -1 ? style + html : html.slice(0, headEnd) + style + html.slice(headEnd)
}
