import type { UpdateStatus } from '@/core/updateStatus'
import type { RequestRegistry } from './requestRegistry'
import type { SenderRules } from './senderRules'

const NO_UPDATE: UpdateStatus = { phase: 'idle' }

/** The pages ask at their start for the state of updates. No updater runs, so it is at rest. */
export function registerIdleServiceHandlers(
  registry: RequestRegistry,
  { senders }: { senders: SenderRules },
): void {
  registry.handle('update:getStatus', (sender) => {
    senders.assertMain(sender)
    return NO_UPDATE
  })
}
