/*
 * Lets the user choose where to put a diagnostics text file, then builds the report and writes it
 * there in one step. The summary comes from outside and is checked first; the facts are gathered
 * here from the given services. The outcome goes back as a status of saved, cancelled or failed,
 * and the error itself goes only to the log.
 */
import { isAbsolute, join } from 'node:path'
import { scene } from '@/config/scene'
import { assertDiagnosticsSummary } from '@bridge/checks/diagnosticsSummary'
import type { DiagnosticsExportResult, DiagnosticsSummary } from '@bridge/records'
import type { ShellWindow } from '@shell/desktopShell'
import { writeFileAtomically } from '../files/atomicWrite'
import { withExtension } from '../files/fileDialogs'
import { systemCodeOf } from '../files/fileErrors'
import { formatTimestamp } from '../log/logLine'
import type { Program } from '../program'
import { buildReport } from './buildReport'
import { collectFacts } from './collectFacts'

export type DiagnosticsDependencies = Pick<Program, 'shell' | 'log' | 'settings' | 'print'>

/**
 * Typed as unknown so that includes also takes the undefined that systemCodeOf gives for an error
 * without a code.
 */
const DISK_REFUSALS: readonly unknown[] = ['ENOSPC', 'EDQUOT', 'EACCES', 'EPERM', 'EROFS']

/** Writes the report that a user sends to support. */
export function createDiagnosticsService(services: DiagnosticsDependencies) {
  const { shell, log } = services

  async function exportReport(
    summary: unknown,
    owner: ShellWindow | null,
  ): Promise<DiagnosticsExportResult> {
    // Stands before the try: a malformed summary rejects the call and does not come back as a
    // failed export.
    assertProjectSummary(summary)
    // One instant serves both the file name and the facts, so the two agree however long the
    // dialog stays open.
    const exportedAt = new Date()
    try {
      const path = await choosePath(exportedAt, owner)
      // Null comes from a closed dialog or from a refused replacement in withExtension. No facts
      // are collected then.
      if (!path) return { status: 'cancelled' }
      const facts = await collectFacts(services, exportedAt)
      await writeFileAtomically(path, buildReport(summary, facts))
      return { status: 'saved', path }
    } catch (error) {
      log.error('诊断信息导出失败', error)
      const isRefused = DISK_REFUSALS.includes(systemCodeOf(error))
      return { status: 'failed', reason: isRefused ? 'WRITE_UNAVAILABLE' : 'EXPORT_FAILED' }
    }
  }

  async function choosePath(exportedAt: Date, owner: ShellWindow | null) {
    // With the separators gone, the first eight digits and the four after them become the two
    // parts of the name.
    const digits = formatTimestamp(exportedAt).replace(/\D/g, '')
    const name = scene.diagnostics.fileName(digits.slice(0, 8), digits.slice(8, 12))
    const filters = [{ name: scene.diagnostics.text.title, extensions: ['txt'] }]
    const defaultPath = join(shell.app.folders.desktop, name)
    const chosen = await shell.dialogs.saveFile({ defaultPath, filters }, owner)
    return chosen && withExtension(log, shell.dialogs, chosen, 'txt')
  }

  return { exportReport }
}

/** The bridge cannot know what an absolute path looks like on this system. */
function assertProjectSummary(value: unknown): asserts value is DiagnosticsSummary {
  assertDiagnosticsSummary(value)
  if (value.filePath !== null && !isAbsolute(value.filePath)) {
    throw new TypeError('诊断摘要字段无效')
  }
}
