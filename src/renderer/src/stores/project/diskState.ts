import { ref } from 'vue'
import type { DiskChange } from './projectContract'

/** The digest of a file, or null where there is none. */
type DiskVersion = string | null

interface SeenVersions {
  noticedDigest?: DiskVersion
  /** The user goes on without it. */
  ignoredDigest?: DiskVersion
  /** Could not be shown and is not tried again by itself. */
  failedReloadDigest?: DiskVersion
}

export type DiskState = ReturnType<typeof createDiskState>

/** What is known of the project's file. */
export function createDiskState() {
  const baseline = ref<DiskVersion>(null)
  const changed = ref<DiskChange | null>(null)
  const isCheckPending = ref(false)
  let seen: SeenVersions = {}

  /** The document and its file are the same. */
  function reset(sha256: DiskVersion): void {
    baseline.value = sha256
    changed.value = null
    isCheckPending.value = false
    seen = {}
  }

  /** Takes what lies on the disk now, and says whether the document should follow it. */
  function notice(sha256: DiskVersion, isDirty: boolean): 'reload' | 'stay' {
    seen.noticedDigest = sha256
    if (sha256 !== null && sha256 === baseline.value) {
      seen = { noticedDigest: sha256 }
      changed.value = null
    } else if (sha256 === seen.ignoredDigest) {
      changed.value = null
    } else {
      delete seen.ignoredDigest
      if (sha256 !== null && !isDirty && sha256 !== seen.failedReloadDigest) return 'reload'
      changed.value = sha256 === null ? 'missing' : 'changed'
    }
    return 'stay'
  }

  function noticeFailedReload(sha256: DiskVersion, isDirty: boolean): void {
    if (!isDirty) seen.failedReloadDigest = sha256
    changed.value = 'changed'
  }

  function ignore(): void {
    seen.ignoredDigest = seen.noticedDigest
    changed.value = null
  }

  return { baseline, changed, isCheckPending, reset, notice, noticeFailedReload, ignore }
}
