import { mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath, pathToFileURL } from 'node:url'
import { chromium } from 'playwright'
import { withEmbeddedFonts } from '../../src/main/services/windows/embeddedFontFaces'
import { findBrowser } from '../../src/shell/findBrowser.mjs'

const FONTS = fileURLToPath(new URL('../../src/renderer/public/fonts', import.meta.url))

/** Each page has the size that the document gives it. */
export async function printToPdf(html: string, pdfPath: string): Promise<void> {
  const folder = await mkdtemp(join(tmpdir(), 'labels-'))
  const browser = await chromium.launch({ executablePath: findBrowser() })
  try {
    const file = join(folder, 'labels.html')
    await writeFile(file, withEmbeddedFonts(html, FONTS))
    const page = await browser.newPage()
    await page.goto(pathToFileURL(file).href)
    await page.evaluate('document.fonts.ready.then(() => null)')
    await page.pdf({ path: pdfPath, preferCSSPageSize: true, printBackground: true })
  } finally {
    await browser.close()
    await rm(folder, { recursive: true })
  }
}
