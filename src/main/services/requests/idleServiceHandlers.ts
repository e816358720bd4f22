import type { UpdateStatus } from '@/core/updateStatus'
import type { DataSourceStatus } from '@bridge/records'
import type { RequestRegistry } from './requestRegistry'
import type { SenderRules } from './senderRules'

const NO_UPDATE: UpdateStatus = { phase: 'idle' }

const NO_DATA_SOURCE: DataSourceStatus = {
  enabled: false,
  login: 'logged_out',
  sync: 'idle',
  progress: null,
  lastSyncedAt: null,
  dataVersion: null,
  rowCount: 0,
  latestUpdatedAt: null,
  lastError: null,
  offline: false,
}

/**
 * The pages ask at their start for the state of updates and of online product data. Neither
 * service runs, so both are at rest; whoever asks them to work is refused.
 */
export function registerIdleServiceHandlers(
  registry: RequestRegistry,
  { senders }: { senders: SenderRules },
): void {
  registry.handle('update:getStatus', (sender) => {
    senders.assertMain(sender)
    return NO_UPDATE
  })
  registry.handle('dataSource:getStatus', (sender) => {
    senders.assertMain(sender)
    return NO_DATA_SOURCE
  })
}
