import { isRecord } from '@/core/document/jsonRecord'
import { readPrintSettings } from '@/core/printing/printSettings'
import type { PrintBatchFacts, PrintJobHome, PrintResult } from '@bridge/records'
import type { Program } from '../program'
import { assertPrintPageSize, assertString } from './argumentChecks'
import type { RequestRegistry } from './requestRegistry'
import type { SenderRules } from './senderRules'

interface PrintServices extends Pick<Program, 'guards' | 'print' | 'printJobs'> {
  senders: SenderRules
}

type Submit = () => Promise<PrintResult>

export function registerPrintHandlers(
  registry: RequestRegistry,
  { guards, print, senders, printJobs }: PrintServices,
): void {
  /** Cloud content may have been withdrawn since it was opened. */
  async function unlessBlocked(job: PrintJobHome | null, submit: Submit): Promise<PrintResult> {
    const failureReason = await guards.printBlockedReason(job)
    return failureReason === null ? submit() : { success: false, failureReason, isForbidden: true }
  }
  const submitBatch = (facts: PrintBatchFacts, submit: Submit) =>
    unlessBlocked(printJobs.homeOf(facts), () => printJobs.sendBatch(facts, submit))

  registry.handle('print:listPrinters', (sender, options) => {
    senders.assertMainOrPreview(sender)
    return print.listPrinters({ withStatus: isRecord(options) && options.withStatus === true })
  })

  registry.handle('print:raster', (sender, html, deviceName, pageSize, copies, given) => {
    senders.assertMainOrPreview(sender)
    assertString(html, 'html')
    assertString(deviceName, 'deviceName')
    const size = assertPrintPageSize(pageSize)
    const facts = readBatchFacts(given)
    const submit = () => print.printRaster(html, deviceName, size, copies, facts.settings)
    return submitBatch(facts, submit)
  })

  registry.handle('print:silent', (sender, html, deviceName, pageSize, given) => {
    senders.assertMainOrPreview(sender)
    assertString(html, 'html')
    assertString(deviceName, 'deviceName')
    const size = assertPrintPageSize(pageSize)
    const facts = readBatchFacts(given)
    const submit = () => print.printSilent(html, deviceName, size, facts.settings)
    return submitBatch(facts, submit)
  })

  registry.handle('print:withDialog', (sender, html, pageSize) => {
    senders.assertMainOrPreview(sender)
    assertString(html, 'html')
    const size = assertPrintPageSize(pageSize)
    return unlessBlocked(null, () => print.printWithDialog(html, size))
  })
}

/** Older callers give none, and a test page belongs to no job. */
function readBatchFacts(facts: unknown): PrintBatchFacts {
  if (!isRecord(facts)) return {}
  return { progress: readProgress(facts.progress), settings: readSettings(facts.settings) }
}

function readProgress(progress: unknown): PrintBatchFacts['progress'] {
  if (!isRecord(progress)) return undefined
  const { jobId, pieces } = progress
  assertString(jobId, 'jobId')
  if (typeof pieces !== 'number') throw new TypeError('参数 pieces 必须是数字')
  return { jobId, pieces }
}

function readSettings(value: unknown): PrintBatchFacts['settings'] {
  if (value === undefined) return undefined
  const settings = readPrintSettings(value)
  if (!settings) throw new TypeError('参数 settings 不是有效的打印设置')
  return settings
}
