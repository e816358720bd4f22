import type { DesktopShell } from '@shell/desktopShell'
import { registerAutosaveHandlers } from '../autosave/autosaveHandlers'
import { registerCloud } from '../cloud/registerCloud'
import { registerDiagnosticsHandlers } from '../diagnostics/diagnosticsHandlers'
import { registerFileHandlers } from '../files/fileHandlers'
import { registerLogHandlers } from '../log/logHandlers'
import { registerPrintJobHandlers } from '../printJobs/printJobHandlers'
import { registerDataSourceHandlers } from '../productData/dataSourceHandlers'
import type { Program } from '../program'
import { registerSettingsHandlers } from '../settings/settingsHandlers'
import { registerUpdateHandlers } from '../updates/updateHandlers'
import { registerExportHandlers } from './exportHandlers'
import { registerPreviewRelayHandlers } from './previewRelayHandlers'
import { registerPrintHandlers } from './printHandlers'
import { registerQuestionHandlers } from './questionHandlers'
import { createRequestRegistry } from './requestRegistry'
import { createSenderRules } from './senderRules'
import { registerSystemHandlers } from './systemHandlers'
import { registerWindowHandlers } from './windowHandlers'

const served = new WeakSet<DesktopShell>()

/** Once in a run: a second registry would take the place of the first. */
export function registerHandlers(program: Program): void {
  if (served.has(program.shell)) return
  served.add(program.shell)

  const registry = createRequestRegistry(program.shell)
  const senders = createSenderRules(program.windows)
  const services = { ...program, senders, exportedPaths: new Set<string>() }

  registerFileHandlers(registry, services)
  registerAutosaveHandlers(registry, services)
  registerCloud(registry, services)
  registerWindowHandlers(registry, services)
  registerQuestionHandlers(registry, services)
  registerPreviewRelayHandlers(registry, services)
  registerSettingsHandlers(registry, services)
  registerSystemHandlers(registry, services)
  registerLogHandlers(registry, services)
  registerDataSourceHandlers(registry, services)
  registerPrintHandlers(registry, services)
  registerPrintJobHandlers(registry, services)
  registerExportHandlers(registry, services)
  registerDiagnosticsHandlers(registry, services)
  registerUpdateHandlers(registry, services)
  program.log.info('IPC 处理器注册完成', { implemented: registry.count(), pending: 0 })
}
