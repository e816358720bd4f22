/*
 * Turns the HTML of many labels into one PDF and checks it before it reaches the disk. `exportPdf`
 * splits the labels into documents, has them printed side by side, joins the parts and compares
 * pages and sizes with what was asked for. The target is written last, so a failed print, join or
 * check leaves it as it was.
 */
import type { PageSizeMicrons } from '@/core/printing/pageSize'
import type { ReportFraction } from '../../requests/printServices'
import { writeFileAtomically } from '../../files/atomicWrite'
import { assertPageSizeMicrons, toMillimetres } from '../pageSize'
import { assertHtml, ExportError } from './exportError'
import type { ExportServices } from './exportServices'
import { inspectPdf, pdfMismatch } from './inspectPdf'
import type { JoinedPdf } from './joinPdfs'
import { printDocuments } from './printDocuments'
import { splitLabels } from './splitLabels'

interface PdfExport {
  html: string
  pageSize: PageSizeMicrons
  targetPath: string
  onProgress?: ReportFraction
}

/** Writes one page for each label and answers their number. */
export async function exportPdf(
  services: ExportServices,
  { html, pageSize, targetPath, onProgress }: PdfExport,
): Promise<number> {
  assertHtml(html)
  assertPageSizeMicrons(pageSize)
  const documents = splitLabels(html)
  // With three documents the reports are 1/4, 2/4 and 3/4. The value 1 is not reported here: the
  // end is the promise settling.
  let done = 0
  // Joining and writing are the last step.
  const onPrinted = () => onProgress?.(++done / (documents.length + 1))
  const printed = await printDocuments(services, documents, pageSize, onPrinted)
  const labels = printed.reduce((sum, part) => sum + part.labels, 0)
  const { pdf, inspection } = await inOneFile(
    services,
    printed.map((part) => part.pdf),
  )

  const { widthMm, heightMm } = toMillimetres(pageSize)
  // An unknown page count gives no mismatch, so such a file is still written, with the warning
  // below as the only trace.
  const mismatch = pdfMismatch(inspection, labels, widthMm, heightMm)
  if (mismatch) throw new ExportError(mismatch)
  const { log } = services
  if (inspection.pageCount === null) log.warn('PDF 结构未能识别，跳过页数与尺寸核对', { labels })
  await writeFileAtomically(targetPath, pdf)
  const kb = Math.round(pdf.length / 1024)
  log.info('导出 PDF', { pages: labels, kb, fonts: inspection.embeddedFontFiles })
  return labels
}

async function inOneFile(
  { joinPdfs }: Pick<ExportServices, 'joinPdfs'>,
  files: readonly Buffer[],
): Promise<JoinedPdf> {
  // A single file needs no joining and is inspected here; several go to `joinPdfs`, which brings
  // its own inspection.
  const [only] = files
  return only && files.length === 1 ? { pdf: only, inspection: inspectPdf(only) } : joinPdfs(files)
}
