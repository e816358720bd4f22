import { dirname } from 'node:path'
import type { ExportResult } from '@bridge/records'
import type { ShellWindow } from '@shell/desktopShell'
import type { Guards } from '../cloud/fileGuards'
import type { LogService } from '../log/logService'
import { assertExportDpi, assertPrintPageSize, assertString } from './argumentChecks'
import type { ExportService, ReportFraction } from './printServices'
import type { RequestRegistry } from './requestRegistry'
import { sendEvent } from './sendEvent'
import type { SenderRules } from './senderRules'

interface ExportServices {
  export: ExportService
  guards: Guards
  senders: SenderRules
  log: Pick<LogService, 'error'>
  /** Takes what a page may show in the file manager. */
  exportedPaths: Set<string>
}

interface Export {
  kind: 'PDF' | 'PNG'
  channel: 'export:pdf' | 'export:png'
  pickTarget: () => Promise<string | null>
  write: (target: string) => Promise<{ path: string; pieces: number }>
}

export function registerExportHandlers(registry: RequestRegistry, services: ExportServices): void {
  const { export: output, guards, senders } = services
  registry.handle('export:pdf', async (sender, html, pageSize, fileName) => {
    senders.assertMainOrPreview(sender)
    assertString(html, 'html')
    const size = assertPrintPageSize(pageSize)
    return runExport(services, {
      kind: 'PDF',
      channel: 'export:pdf',
      pickTarget: () => output.pickPdfTarget(sender.window, fileName),
      write: async (path) => ({
        path,
        pieces: await output.exportPdf(html, size, path, reportTo(sender.window)),
      }),
    })
  })

  registry.handle('export:png', async (sender, html, pageSize, dpi, baseName) => {
    senders.assertMainOrPreview(sender)
    assertString(html, 'html')
    const size = assertPrintPageSize(pageSize)
    assertExportDpi(dpi)
    return runExport(services, {
      kind: 'PNG',
      channel: 'export:png',
      pickTarget: async () => output.pickPngDirectory(sender.window, await projectFolder(guards)),
      async write(parentFolder) {
        const { folder, files } = await output.exportPng(
          html,
          size,
          dpi,
          parentFolder,
          baseName,
          reportTo(sender.window),
        )
        return { path: folder, pieces: files }
      },
    })
  })
}

/** None for a project without a file, and for the cloud's own files. */
async function projectFolder(guards: Guards): Promise<string | undefined> {
  const path = guards.localFiles.openFilePath()
  const [own] = path === null ? [] : await guards.withoutCloudPaths([path])
  return own === undefined ? undefined : dirname(own)
}

/** Only whole percents: a page need not hear of each label. */
function reportTo(window: ShellWindow): ReportFraction {
  let reported = 0
  return (fraction) => {
    const percent = Math.floor(fraction * 100)
    if (percent > reported) sendEvent(window, 'export:onProgress', percent)
    reported = percent
  }
}

async function runExport(
  { guards, log, exportedPaths }: ExportServices,
  { kind, channel, pickTarget, write }: Export,
): Promise<ExportResult> {
  if (!(await isAllowed(guards.assertExportAllowed()))) return notSaved('rejected')
  const target = await pickTarget()
  if (target === null) return notSaved('canceled')
  if (!(await isAllowed(guards.assertTargetAllowed(target, channel)))) return notSaved('failed')
  try {
    const written = await write(target)
    exportedPaths.add(written.path)
    return { status: 'saved', ...written }
  } catch (error) {
    log.error(`导出 ${kind} 失败`, error)
    return notSaved('failed')
  }
}

/** The guards log what they refuse. */
function isAllowed(guard: Promise<void>): Promise<boolean> {
  return guard.then(
    () => true,
    () => false,
  )
}

function notSaved(status: 'rejected' | 'canceled' | 'failed'): ExportResult {
  return { status, path: null, pieces: 0 }
}
