/*
 * Prints one HTML document through a browser window and reports how it went. The job is checked
 * first, then a window is taken from the slot, and printIn loads the document from a temporary
 * file, waits for its fonts and pictures and hands it on. A job without a printer name goes to the
 * system dialog; otherwise Windows gets pictures and other systems a PDF. Success and failure meet
 * again at the log entry, after which the window is destroyed and a spare prepared.
 */
import type { PageSizeMicrons } from '@/core/printing/pageSize'
import type { PrintSettings } from '@/core/printing/printSettings'
import type { PrintResult } from '@bridge/records'
import type { OffscreenPage, ShellOffscreen } from '@shell/desktopShell'
import type { LogService } from '../../log/logService'
import { failedResult } from '../batchFailure'
import { assertPageSizeMicrons } from '../pageSize'
import { createStageTimer, type StageTimer } from '../stageTimer'
import { waitForFontsReady, waitForImagesDecoded } from './pageContent'
import { submitAsPdf, submitAsPictures, type PicturePrinting } from './submitPages'
import { withTemporaryHtml } from './temporaryHtml'

interface PagePrinting extends PicturePrinting {
  offscreen: Pick<ShellOffscreen, 'printWithDialog'>
  isWindows: boolean
  log: Pick<LogService, 'info'>
}

interface PageJob {
  html: string
  /** Null lets the user choose in the system's print dialog. */
  deviceName: string | null
  pageSize: PageSizeMicrons
  settings?: PrintSettings
}

/** Prints the pages as the browser would. Every failure comes back as a result. */
export async function performPrint(services: PagePrinting, job: PageJob): Promise<PrintResult> {
  const { windows, log } = services
  const { html, deviceName } = job
  const timer = createStageTimer()
  // Stays null when the check or the taking of a window fails, so the cleanup below must allow for
  // that.
  let window: OffscreenPage | null = null
  let result: PrintResult = { success: true, failureReason: null }
  try {
    assertPrintable(job)
    window = await windows.printWindowSlot.take()
    timer.mark('取窗口')
    await printIn(window, services, job, timer)
  } catch (error) {
    result = failedResult(error, (message) => message)
  }
  // Failed jobs are logged too, with the stages they reached. Splitting at the class yields one
  // piece more than there are labels: two labels give three pieces.
  log.info('打印批次耗时', {
    deviceName: deviceName ?? '',
    pages: html.split('class="page"').length - 1,
    htmlKb: Math.round(html.length / 1024),
    success: result.success,
    stagesMs: timer.stages,
    totalMs: timer.total(),
  })
  window?.destroy()
  // Taking the window emptied the slot, so this fills it again. After a job that failed its check
  // the old spare is still there, and the call does nothing.
  windows.printWindowSlot.warmUp()
  return result
}

function assertPrintable({ html, deviceName, pageSize }: PageJob) {
  if (!html.trim()) throw new Error('打印 HTML 必须是非空字符串')
  if (deviceName !== null && !deviceName.trim()) {
    throw new Error('静默打印必须指定非空的系统打印机名称')
  }
  assertPageSizeMicrons(pageSize)
}

function printIn(
  window: OffscreenPage,
  services: PagePrinting,
  { html, deviceName, pageSize, settings }: PageJob,
  timer: StageTimer,
): Promise<void> {
  const { fontDirectory, isWindows, offscreen } = services
  const page = { html, fontDirectory, prefix: 'print-job-', fileName: 'print.html' }
  // The temporary folder is removed once this callback settles, so every step that reads the file
  // has to be awaited inside it.
  return withTemporaryHtml(page, async (path) => {
    await window.load(path)
    timer.mark('载入页面')
    await waitForFontsReady(window)
    await waitForImagesDecoded(window)
    timer.mark('等字体与条码')
    // The dialog gets the path and not the window, which has then served only to find unreadable
    // fonts and pictures beforehand.
    if (deviceName === null) await offscreen.printWithDialog(path)
    else {
      const print = { window, html, printer: deviceName.trim(), pageSize, settings }
      await (isWindows ? submitAsPictures(services, print) : submitAsPdf(print))
    }
    timer.mark('交给系统打印')
  })
}
