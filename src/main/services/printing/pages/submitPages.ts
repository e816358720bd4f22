import type { PageSizeMicrons } from '@/core/printing/pageSize'
import type { PrintSettings } from '@/core/printing/printSettings'
import type { OffscreenPage } from '@shell/desktopShell'
import { abandonBatch } from '../batchFailure'
import { toInches, toMillimetres } from '../pageSize'
import type { PrintWindows } from '../pool/printWindows'
import type { PrintTransport } from '../printTransport'
import { withFrameMarker } from '../raster/frameMarker'
import { geometryFor, targetOf } from '../raster/rasterGeometry'
import { RASTER_MARKER_ID, rasterizeLabels } from '../raster/rasterizeLabels'
import { submitToCups } from '../raw/submitToCups'
import { createStageTimer } from '../stageTimer'
import { countLabels } from './pageContent'
import { withTemporaryHtml } from './temporaryHtml'

const DOCUMENT_NAME = '标签打印'

interface PagePrint {
  /** Shows the document with its fonts and pictures. */
  window: OffscreenPage
  html: string
  printer: string
  pageSize: PageSizeMicrons
  /** The settings of its job; absent: as they are now. */
  settings?: PrintSettings
}

/** Neither margins nor scaling may touch a barcode: the paper is exactly the page. */
export async function submitAsPdf({ window, printer, pageSize }: PagePrint): Promise<void> {
  const { widthMm, heightMm } = toMillimetres(pageSize)
  const options = [`media=Custom.${widthMm}x${heightMm}mm`, 'print-scaling=none']
  const pdf = await window.toPdf(toInches(pageSize))
  await submitToCups({ printer, title: DOCUMENT_NAME, options }, pdf)
}

/** Windows prints no PDF: the pages go through the printer's driver as pictures. */
export async function submitAsPictures(
  { transport, windows, fontDirectory }: PicturePrinting,
  { window, html, printer, pageSize, ...job }: PagePrint,
): Promise<void> {
  const settings = job.settings ?? transport.preferences.settingsFor(printer)
  const size = toMillimetres(pageSize)
  const { dotsPerMm, scale } = geometryFor(settings.dpi, 'gdi')
  const target = targetOf(size, dotsPerMm)
  const copies = Array<number>(await countLabels(window)).fill(1)
  const page = {
    html: withFrameMarker(html, RASTER_MARKER_ID),
    fontDirectory,
    prefix: 'print-job-',
  }
  // First: a document that was begun must not stay open when there is no window to paint in.
  const painter = windows.createRasterWindow(scale)
  try {
    const sink = await transport.openSink({ deviceName: printer, output: 'gdi', settings, ...size })
    const run = { window: painter, copies, target, timer: createStageTimer(), maxPerFrame: 1 }
    try {
      await withTemporaryHtml(page, (htmlPath) =>
        rasterizeLabels({ ...run, htmlPath }, (painted) => sink.add(painted, target)),
      )
      await sink.finish()
    } catch (error) {
      throw await abandonBatch(sink, error)
    }
  } finally {
    painter.destroy()
  }
}

export interface PicturePrinting {
  transport: PrintTransport
  windows: PrintWindows
  fontDirectory: string
}
