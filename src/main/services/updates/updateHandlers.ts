/*
 * Connects the update channels to the update service, with the sender check placed ahead of each
 * service call.
 */
import type { RequestRegistry } from '../requests/requestRegistry'
import type { SenderRules } from '../requests/senderRules'
import type { UpdateService } from './updateService'

export function registerUpdateHandlers(
  registry: RequestRegistry,
  { updates, senders }: { updates: UpdateService; senders: SenderRules },
): void {
  registry.handle('update:getStatus', (sender) => {
    senders.assertMainSender(sender)
    return updates.getStatus()
  })
  // The methods travel without their object. That works because the service is made of closures
  // and uses no `this`.
  const commands = [
    ['update:download', updates.download],
    ['update:install', updates.markInstallOnQuit],
    ['update:cancelInstall', updates.cancelInstallOnQuit],
    ['update:openDownloadPage', updates.openDownloadPage],
  ] as const
  for (const [channel, run] of commands) {
    // `run` gets no arguments, so nothing a page sends along reaches the service.
    registry.handle(channel, (sender) => {
      senders.assertMainSender(sender)
      return run()
    })
  }
}
