import type { CloudState } from '@bridge/cloud/cloudState'
import { scene } from '@/config/scene'
import { formatSyncTime } from '@/core/cloudRules/cloudTimes'

interface SyncStatusView {
  tone: 'busy' | 'offline' | 'error' | 'ok'
  text: string
  /** A click on the text opens the login dialog. */
  needsLogin: boolean
  canSync: boolean
}

export function computeSyncStatus(state: CloudState | null, now: Date): SyncStatusView | null {
  if (!state) return null
  const texts = scene.cloud.syncStatus
  const time = formatSyncTime(state.lastSyncedAt, now)
  switch (state.connection) {
    case 'logged_out':
      return null
    case 'syncing':
      return { tone: 'busy', text: texts.syncing, needsLogin: false, canSync: false }
    case 'offline':
      return { tone: 'offline', text: texts.offline(time), needsLogin: false, canSync: true }
    case 'needs_login':
      return { tone: 'error', text: texts.needsLogin, needsLogin: true, canSync: false }
    case 'online':
      return { tone: 'ok', text: texts.synced(time), needsLogin: false, canSync: true }
  }
}
