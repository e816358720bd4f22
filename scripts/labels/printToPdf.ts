/*
 * Exports ready HTML to a PDF with the program's own exportPdf, giving it offscreen pages in place
 * of windows. Pages and temporary folder last for one call.
 */
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import type { PageSizeMicrons } from '../../src/bridge/records'
import { exportPdf } from '../../src/main/services/printing/export/exportPdf'
import { OffscreenPages } from '../../src/shell/offscreen/offscreenPages'

const FONTS = fileURLToPath(new URL('../../src/renderer/public/fonts', import.meta.url))

/** As the program itself exports labels. */
export async function printToPdf(
  html: string,
  pageSize: PageSizeMicrons,
  pdfPath: string,
): Promise<void> {
  const folder = await mkdtemp(join(tmpdir(), 'labels-'))
  const pages = new OffscreenPages(
    () => folder,
    () => {},
  )
  // Print windows open at scale 1, while raster windows take the scale that the export asks for.
  const windows = {
    createPrintWindow: () => pages.openPage(1),
    createRasterWindow: (scale: number) => pages.openPage(scale),
  }
  const log = { info: () => {}, warn: console.warn }
  try {
    await exportPdf({ windows, fontDirectory: FONTS, log }, html, pageSize, pdfPath)
  } finally {
    // Pages end before their folder is removed, whether or not the export succeeded.
    await pages.end()
    await rm(folder, { recursive: true, force: true })
  }
}
