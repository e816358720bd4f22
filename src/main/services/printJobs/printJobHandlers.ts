/*
 * Puts the print job service within reach of the pages: a request has its sender checked first,
 * then its arguments, and what passes goes on to printJobs. Main window and preview may both open,
 * withdraw and end jobs, while claiming, settling and asking for rows in print are for the main
 * window alone. A failed check throws before the service is called, so no job changes state.
 */
import { assertPrintJobReport, isPrintJobOutcome } from '@bridge/checks/printJobReport'
import type { PrintJobHome } from '@bridge/records'
import { isRecord } from '@/core/document/jsonRecord'
import type { Program } from '../program'
import { assertString } from '../requests/argumentChecks'
import type { RequestRegistry } from '../requests/requestRegistry'
import type { SenderRules } from '../requests/senderRules'

export function registerPrintJobHandlers(
  registry: RequestRegistry,
  { printJobs, senders }: Pick<Program, 'printJobs'> & { senders: SenderRules },
): void {
  registry.handle('print:beginJob', (sender, opening) => {
    senders.assertMainOrPreview(sender)
    assertPrintJobReport(opening)
    assertJobId(opening.jobId)
    return printJobs.begin(sender.window, opening)
  })

  registry.handle('print:withdrawJob', async (sender, jobId) => {
    senders.assertMainOrPreview(sender)
    assertString(jobId, 'jobId')
    await printJobs.withdraw(jobId)
  })

  registry.handle('print:endJob', (sender, jobId, outcome) => {
    senders.assertMainOrPreview(sender)
    assertString(jobId, 'jobId')
    if (!isPrintJobOutcome(outcome)) throw new TypeError('打印作业的结果缺少有效字段')
    return printJobs.end(jobId, outcome)
  })

  registry.handle('print:claimJobs', (sender, loadId, home) => {
    // A claim makes this load the one that the main window shows, so the preview must not send it.
    senders.assertMainSender(sender)
    assertString(loadId, 'loadId')
    if (!isHome(home)) throw new TypeError('打印作业的归属缺少有效字段')
    return printJobs.claim(loadId, home)
  })

  registry.handle('print:claimedJobs', (sender, jobId) => {
    senders.assertMainSender(sender)
    assertJobId(jobId)
    return printJobs.claimedJobs(jobId)
  })

  registry.handle('print:rowsInPrint', (sender, loadId) => {
    senders.assertMainSender(sender)
    assertString(loadId, 'loadId')
    return printJobs.rowsInPrint(loadId)
  })

  registry.handle('print:settleJobs', async (sender, jobIds) => {
    senders.assertMainSender(sender)
    assertJobIds(jobIds)
    // Awaited but not returned: settle answers whether the journal took the marks, and that stays
    // here.
    await printJobs.settle(jobIds)
  })
}

/** It names a file of the journal. */
function assertJobId(value: unknown): asserts value is string {
  assertString(value, 'jobId')
  // Letters, digits, underscore and hyphen, at least one: 'a-1' passes, while '', 'a.b' and '../a'
  // throw, so the name stays within the journal's folder.
  if (!/^[\w-]+$/.test(value)) throw new TypeError('参数 jobId 格式无效')
}

function assertJobIds(value: unknown): asserts value is string[] {
  if (!Array.isArray(value)) throw new TypeError('参数 jobIds 必须是列表')
  value.forEach(assertJobId)
}

function isHome(value: unknown): value is PrintJobHome {
  if (!isRecord(value) || typeof value.createdAt !== 'string') return false
  const { path, cloud } = value
  // Null is a valid answer for both, for a project without a file or without a cloud copy; a field
  // left out is not.
  return (path === null || typeof path === 'string') && (cloud === null || isCopy(cloud))
}

function isCopy(value: unknown): boolean {
  return (
    isRecord(value) &&
    typeof value.teamId === 'string' &&
    typeof value.userId === 'string' &&
    isRecord(value.context)
  )
}
