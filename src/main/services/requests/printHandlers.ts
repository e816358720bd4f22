import { isRecord } from '@/core/document/jsonRecord'
import type { PrintResult } from '@bridge/records'
import type { RequestSender } from '@shell/desktopShell'
import { printBlockedReason } from '../cloud/printerPolicy'
import { assertPrintPageSize, assertString } from './argumentChecks'
import type { PreviewPrintWatch } from './previewPrintWatch'
import type { PrintService } from './printServices'
import type { RequestRegistry } from './requestRegistry'
import type { SenderRules } from './senderRules'

interface PrintServices {
  print: PrintService
  senders: SenderRules
  previewPrints: PreviewPrintWatch
}

type Submit = () => Promise<PrintResult>

export function registerPrintHandlers(
  registry: RequestRegistry,
  { print, senders, previewPrints }: PrintServices,
): void {
  const submitJob = (sender: RequestSender, submit: Submit) =>
    previewPrints.observePreviewPrint(sender.window, () => unlessBlocked(submit))

  /** No report follows a test page, so watching for its end would never stop. */
  const submitBatch = (sender: RequestSender, testPage: unknown, submit: Submit) =>
    testPage === true ? unlessBlocked(submit) : submitJob(sender, submit)

  registry.handle('print:listPrinters', (sender, options) => {
    senders.assertMainOrPreview(sender)
    return print.listPrinters({ withStatus: isRecord(options) && options.withStatus === true })
  })

  registry.handle('print:raster', (sender, html, deviceName, pageSize, copies, testPage) => {
    senders.assertMainOrPreview(sender)
    assertString(html, 'html')
    assertString(deviceName, 'deviceName')
    const size = assertPrintPageSize(pageSize)
    return submitBatch(sender, testPage, () => print.printRaster(html, deviceName, size, copies))
  })

  registry.handle('print:silent', (sender, html, deviceName, pageSize, testPage) => {
    senders.assertMainOrPreview(sender)
    assertString(html, 'html')
    assertString(deviceName, 'deviceName')
    const size = assertPrintPageSize(pageSize)
    return submitBatch(sender, testPage, () => print.printSilent(html, deviceName, size))
  })

  registry.handle('print:withDialog', (sender, html, pageSize) => {
    senders.assertMainOrPreview(sender)
    assertString(html, 'html')
    const size = assertPrintPageSize(pageSize)
    return submitJob(sender, () => print.printWithDialog(html, size))
  })
}

/** Cloud content may have been withdrawn since it was opened. */
async function unlessBlocked(submit: Submit): Promise<PrintResult> {
  const failureReason = await printBlockedReason()
  return failureReason === null ? submit() : { success: false, failureReason }
}
