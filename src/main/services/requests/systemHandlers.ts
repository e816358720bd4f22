import type { AppVersionInfo, SystemInfo } from '@bridge/records'
import type { RequestRegistry } from './requestRegistry'
import type { SenderRules } from './senderRules'

interface SystemServices {
  collectSystemInfo: () => SystemInfo
  collectAppVersion: () => AppVersionInfo
  senders: SenderRules
}

export function registerSystemHandlers(
  registry: RequestRegistry,
  { collectSystemInfo, collectAppVersion, senders }: SystemServices,
): void {
  registry.handle('system:getInfo', (sender) => {
    senders.assertMainOrPreview(sender)
    return collectSystemInfo()
  })
  registry.handle('system:getAppVersion', (sender) => {
    senders.assertMainOrPreview(sender)
    return collectAppVersion()
  })
}
