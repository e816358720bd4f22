import type { DesktopShell } from '@shell/desktopShell'
import { collectAppVersion, collectSystemInfo } from '../startup/systemInfo'
import type { RequestRegistry } from './requestRegistry'
import type { SenderRules } from './senderRules'

export function registerSystemHandlers(
  registry: RequestRegistry,
  { shell, senders }: { shell: DesktopShell; senders: SenderRules },
): void {
  registry.handle('system:getInfo', (sender) => {
    senders.assertMainOrPreview(sender)
    return collectSystemInfo(shell.screen)
  })
  registry.handle('system:getAppVersion', (sender) => {
    senders.assertMainOrPreview(sender)
    return collectAppVersion(shell.app)
  })
}
