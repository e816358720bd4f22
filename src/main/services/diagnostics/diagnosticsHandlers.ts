import { assertString } from '../requests/argumentChecks'
import type { RequestRegistry } from '../requests/requestRegistry'
import type { SenderRules } from '../requests/senderRules'
import type { DiagnosticsDependencies } from './diagnosticsService'

export function registerDiagnosticsHandlers(
  registry: RequestRegistry,
  services: DiagnosticsDependencies & { senders: SenderRules },
): void {
  // It reads the cloud's files, whose code stays out of the start's way.
  const diagnostics = async () =>
    (await import('./diagnosticsService')).createDiagnosticsService(services)

  registry.handle('diagnostics:export', async (sender, summary) => {
    services.senders.assertMainSender(sender)
    return (await diagnostics()).exportReport(summary, sender.window)
  })
  registry.handle('diagnostics:reveal', async (sender, path) => {
    services.senders.assertMainSender(sender)
    assertString(path, 'path')
    return (await diagnostics()).reveal(path)
  })
}
