/*
 * Keeps the notice about a replaced desktop file in `localStorage`, so that it outlasts a restart.
 * Syncing with the project's source sets the revision to show, and acknowledging hides it and
 * stores that fact under the same key.
 */
import { ref } from 'vue'
import { brand } from '@brands/registry'
import type { CloudSource } from '@/core/document/cloudSource'
import { logFailure } from '../projectLog'

/** That a file on the desktop was replaced is told at every opening, until it is acknowledged. */
export function createDesktopUpdateNotice() {
  const desktopUpdateRevision = ref<number | null>(null)
  let key: string | null = null

  function syncDesktopUpdateNotice(source: CloudSource | null, { updated = false } = {}): void {
    desktopUpdateRevision.value = null
    key = null
    if (!brand.features.sharedOntoDesktop || source?.kind !== 'shared') return
    const { teamId, userId, distributionId, revision } = source
    // The revision is in the value and not in the key, so a newer update overwrites the mark of an
    // older one.
    key = `shared-desktop-update:${teamId}:${userId}:${distributionId}`
    if (stands(key, revision, updated)) desktopUpdateRevision.value = revision
  }

  function acknowledgeDesktopUpdate(): void {
    if (key === null || desktopUpdateRevision.value === null) return
    try {
      localStorage.setItem(key, acknowledged(desktopUpdateRevision.value))
    } catch (error) {
      logFailure('记住桌面共享工程更新提醒', error)
    }
    desktopUpdateRevision.value = null
  }

  return { desktopUpdateRevision, syncDesktopUpdateNotice, acknowledgeDesktopUpdate }
}

/**
 * For revision 3 an update stores "3", and later openings of revision 3 match it. After "ack:3"
 * neither a later opening nor a repeated update shows the notice.
 */
function stands(key: string, revision: number, isJustUpdated: boolean): boolean {
  try {
    const stored = localStorage.getItem(key)
    if (!isJustUpdated) return stored === String(revision)
    if (stored === acknowledged(revision)) return false
    localStorage.setItem(key, String(revision))
    return true
  } catch {
    // Without storage the notice can still be shown right after the update, but not at later
    // openings.
    return isJustUpdated
  }
}

function acknowledged(revision: number): string {
  return `ack:${revision}`
}
