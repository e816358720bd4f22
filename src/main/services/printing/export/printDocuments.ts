/*
 * Prints HTML documents into PDFs through a few hidden windows that share one queue. Each window
 * takes the next waiting document until none is left, so a slow document does not hold up the
 * others. Results come back in the order of the documents, whichever finishes first.
 */
import type { PageSizeMicrons } from '@/core/printing/pageSize'
import type { OffscreenPage } from '@shell/desktopShell'
import { countLabels, waitForFontsReady, waitForImagesDecoded } from '../pages/pageContent'
import { withTemporaryHtml } from '../pages/temporaryHtml'
import { toInches } from '../pageSize'
import { assertLabels } from './exportError'
import type { ExportServices } from './exportServices'

/** More use up the memory, not the time. */
const WINDOWS_AT_ONCE = 4

interface PrintedLabels {
  pdf: Buffer
  labels: number
}

/** Prints each document into a PDF, several side by side. */
export async function printDocuments(
  { windows, fontDirectory }: Pick<ExportServices, 'windows' | 'fontDirectory'>,
  documents: readonly string[],
  pageSize: PageSizeMicrons,
  onPrinted: () => void,
): Promise<PrintedLabels[]> {
  const printed: PrintedLabels[] = []
  const waiting = [...documents.entries()]

  async function printInTurn(): Promise<void> {
    const window = windows.createPrintWindow()
    try {
      for (let next = waiting.shift(); next; next = waiting.shift()) {
        const [index, html] = next
        const page = { html, fontDirectory, prefix: 'export-pdf-' }
        // Stored by index, since documents can finish out of order.
        printed[index] = await withTemporaryHtml(page, (path) => printPage(window, path, pageSize))
        onPrinted()
      }
    } finally {
      // After a failure the other windows end with the document that they are at.
      waiting.length = 0
      window.destroy()
    }
  }

  const count = Math.min(WINDOWS_AT_ONCE, documents.length)
  // `Promise.all` would reject at the first failure while other windows still print; this waits
  // until each has ended and only then throws.
  const ends = await Promise.allSettled(Array.from({ length: count }, printInTurn))
  const failed = ends.find((end) => end.status === 'rejected')
  if (failed) throw failed.reason
  return printed
}

async function printPage(
  window: OffscreenPage,
  path: string,
  pageSize: PageSizeMicrons,
): Promise<PrintedLabels> {
  // The order matters: the PDF is taken only after fonts and images are ready, and a page without
  // labels fails before it.
  await window.load(path)
  await waitForFontsReady(window)
  await waitForImagesDecoded(window)
  const labels = await countLabels(window)
  assertLabels(labels)
  return { labels, pdf: await window.toPdf(toInches(pageSize)) }
}
