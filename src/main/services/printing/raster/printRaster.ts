import type { PageSizeMicrons } from '@/core/printing/pageSize'
import type { PrintSettings } from '@/core/printing/printSettings'
import type { PrintResult } from '@bridge/records'
import type { OffscreenPage } from '@shell/desktopShell'
import type { LogService } from '../../log/logService'
import { abandonBatch, failedResult } from '../batchFailure'
import { withTemporaryHtml } from '../pages/temporaryHtml'
import { assertPageSizeMicrons, toMillimetres } from '../pageSize'
import type { PrintWindows } from '../pool/printWindows'
import type { PrintBatch, PrintTransport } from '../printTransport'
import { createStageTimer, type StageTimer } from '../stageTimer'
import type { PrintSink, RasterPage } from '../types'
import { userFacingFailure } from './failureText'
import { withFrameMarker } from './frameMarker'
import { geometryFor, targetOf } from './rasterGeometry'
import { MAX_LABELS_PER_FRAME, RASTER_MARKER_ID, rasterizeLabels } from './rasterizeLabels'

interface RasterServices {
  transport: PrintTransport
  windows: PrintWindows
  fontDirectory: string
  log: Pick<LogService, 'info' | 'warn'>
}

/** What a batch has come to, for the log. */
interface Progress {
  timer: StageTimer
  output: PrintBatch['output'] | null
  labels: number
  bytes: number
  /** The window in use. */
  window: OffscreenPage | null
}

interface Batch {
  html: string
  deviceName: string
  pageSize: PageSizeMicrons
  copies: unknown
  /** The settings of its job; absent: as they are now. */
  settings?: PrintSettings
}

/** Prints a batch of labels as bitmaps. Every failure comes back as a result. */
export async function printRaster(services: RasterServices, batch: Batch): Promise<PrintResult> {
  const { log, windows } = services
  const timer = createStageTimer()
  const progress: Progress = { timer, output: null, labels: 0, bytes: 0, window: null }
  let result: PrintResult = { success: true, failureReason: null }
  try {
    await submit(services, batch, progress)
  } catch (error) {
    log.warn('位图打印失败原文', { error, output: progress.output })
    result = failedResult(error, userFacingFailure)
  }
  log.info('位图打印批次耗时', {
    deviceName: batch.deviceName,
    output: progress.output,
    labels: progress.labels,
    jobKb: Math.round(progress.bytes / 1024),
    ...result,
    stagesMs: timer.stages,
    totalMs: timer.total(),
  })
  progress.window?.destroy()
  windows.rasterWindowSlot.warmUp()
  return result
}

async function submit(services: RasterServices, batch: Batch, progress: Progress): Promise<void> {
  const { html, pageSize } = batch
  if (!html.trim()) throw new Error('打印 HTML 必须是非空字符串')
  const deviceName = batch.deviceName.trim()
  if (!deviceName) throw new Error('必须指定非空的系统打印机名称')
  const copies = validateCopies(batch.copies)
  assertPageSizeMicrons(pageSize)
  const settings = batch.settings ?? services.transport.preferences.settingsFor(deviceName)
  const { output } = settings
  if (output === 'legacy') throw new Error('当前打印方式是兼容模式，这条打印通道不处理')
  progress.output = output

  // First, so that a printer out of reach costs no painting.
  const size = toMillimetres(pageSize)
  const sink = await services.transport.openSink({ deviceName, output, settings, ...size })
  progress.timer.mark('打开打印机')
  try {
    const { dotsPerMm, scale } = geometryFor(sink.dpi, output)
    const target = targetOf(size, dotsPerMm)
    const document = withFrameMarker(html, RASTER_MARKER_ID)
    const { fontDirectory } = services
    const page = { html: document, fontDirectory, prefix: 'raster-job-' }
    progress.labels = await withTemporaryHtml(page, (htmlPath) =>
      paintInto(sink, { services, progress, scale, run: { htmlPath, copies, target } }),
    )
    progress.bytes = await sink.finish()
  } catch (error) {
    throw await abandonBatch(sink, error)
  }
  progress.timer.mark('交给打印队列')
}

interface BatchPainting {
  services: RasterServices
  progress: Progress
  scale: number
  run: Pick<Parameters<typeof rasterizeLabels>[0], 'htmlPath' | 'copies' | 'target'>
}

/** A batch that fails before its first page has gone out gets a second chance, page by page. */
async function paintInto(sink: PrintSink, { services, progress, scale, run }: BatchPainting) {
  const { windows, log } = services
  const { timer } = progress
  let delivered = 0
  function deliver(page: RasterPage) {
    // The next batch often follows at once: its window gets ready while this one paints on.
    if (delivered === 0) windows.rasterWindowSlot.warmUp()
    // Even a page that fails on its way may have reached the printer.
    delivered++
    return sink.add(page, run.target)
  }

  const window = await takeRasterWindow(windows, scale)
  progress.window = window
  timer.mark('取窗口')
  try {
    return await rasterizeLabels(
      { ...run, window, timer, maxPerFrame: MAX_LABELS_PER_FRAME },
      deliver,
    )
  } catch (error) {
    if (delivered > 0) throw error
    log.warn('位图打印第一次渲染失败，换新窗口重试', error)
  }
  const fresh = windows.createRasterWindow(scale)
  progress.window = fresh
  window.destroy()
  timer.mark('重试取窗口')
  return rasterizeLabels({ ...run, window: fresh, timer, maxPerFrame: 1 }, deliver)
}

/** The spare one has the resolution of the settings, which the printer may not share. */
async function takeRasterWindow(windows: PrintWindows, scale: number): Promise<OffscreenPage> {
  const window = await windows.rasterWindowSlot.take()
  if (window.scale === scale) return window
  window.destroy()
  return windows.createRasterWindow(scale)
}

function validateCopies(copies: unknown): number[] {
  if (Array.isArray(copies) && copies.length > 0 && copies.every(isCount)) return copies
  throw new Error('每张标签的份数必须是正整数')
}

function isCount(value: unknown): boolean {
  return Number.isInteger(value) && Number(value) >= 1
}
