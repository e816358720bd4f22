import type { PageSizeMicrons } from '@/core/printing/pageSize'
import { writeFileAtomically } from '../../files/atomicWrite'
import { countLabels, waitForFontsReady, waitForImagesDecoded } from '../pages/pageContent'
import { withTemporaryHtml } from '../pages/temporaryHtml'
import { assertPageSizeMicrons, toInches, toMillimetres } from '../pageSize'
import { assertHtml, assertLabels, ExportError } from './exportError'
import type { ExportServices } from './exportServices'
import { inspectPdf, pdfMismatch } from './inspectPdf'

/** Writes one page for each label and answers their number. */
export async function exportPdf(
  { windows, fontDirectory, log }: ExportServices,
  html: string,
  pageSize: PageSizeMicrons,
  targetPath: string,
): Promise<number> {
  assertHtml(html)
  assertPageSizeMicrons(pageSize)
  const window = windows.createPrintWindow()
  try {
    const page = { html, fontDirectory, prefix: 'export-pdf-' }
    const { pdf, labels } = await withTemporaryHtml(page, async (path) => {
      await window.load(path)
      await waitForFontsReady(window)
      await waitForImagesDecoded(window)
      const count = await countLabels(window)
      assertLabels(count)
      return { labels: count, pdf: await window.toPdf(toInches(pageSize)) }
    })
    const { widthMm, heightMm } = toMillimetres(pageSize)
    const inspection = inspectPdf(pdf)
    const mismatch = pdfMismatch(inspection, labels, widthMm, heightMm)
    if (mismatch) throw new ExportError(mismatch)
    if (inspection.pageCount === null) {
      log.warn('PDF 结构未能识别，跳过页数与尺寸核对', { labels })
    }
    await writeFileAtomically(targetPath, pdf)
    const kb = Math.round(pdf.length / 1024)
    log.info('导出 PDF', { pages: labels, kb, fonts: inspection.embeddedFontFiles })
    return labels
  } finally {
    window.destroy()
  }
}
