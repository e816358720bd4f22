import { assertString } from '../requests/argumentChecks'
import type { RequestRegistry } from '../requests/requestRegistry'
import type { SenderRules } from '../requests/senderRules'
import type { DiagnosticsDependencies } from './diagnosticsService'

export function registerDiagnosticsHandlers(
  registry: RequestRegistry,
  services: DiagnosticsDependencies & { senders: SenderRules; exportedPaths: Set<string> },
): void {
  // It reads the cloud's files, whose code stays out of the start's way.
  const diagnostics = async () =>
    (await import('./diagnosticsService')).createDiagnosticsService(services)

  registry.handle('diagnostics:export', async (sender, summary) => {
    services.senders.assertMainSender(sender)
    const result = await (await diagnostics()).exportReport(summary, sender.window)
    if (result.status === 'saved') services.exportedPaths.add(result.path)
    return result
  })
  registry.handle('diagnostics:reveal', async (sender, path) => {
    services.senders.assertMainSender(sender)
    assertString(path, 'path')
    // Where no file manager answers, the system opens what it is given.
    if (!services.exportedPaths.has(path)) throw new TypeError('文件路径无效')
    services.shell.app.showInFileManager(path)
  })
}
