/*
 * Derives the notice about carried work from the project's source and its cloud extension, so it
 * changes with the project and needs no call to set it. `standing` decides whether there is
 * something to tell and whether it was dismissed; dismissing records its mark in memory and in
 * `localStorage`.
 */
import { computed, shallowRef } from 'vue'
import { readRevisionMerge, recordsInForce } from '@/core/cloudPackages/mergeRevision'
import type { ProjectDocument } from '../projectDocument'
import { logFailure } from '../projectLog'
import type { RevisionNotice } from './cloudContract'

/** What became of the work when a new revision was opened: told until the user has dismissed it. */
export function createRevisionNotice({ cloudSource, extensions, printLogs }: ProjectDocument) {
  /** What was dismissed in this run, by storage key. */
  const dismissed = shallowRef<ReadonlyMap<string, string>>(new Map())

  const standing = computed(() => {
    const source = cloudSource.value
    const merge = readRevisionMerge(extensions.value.cloud)
    if (!merge || !source || source.kind === 'publisher') return null
    const { keptRows, renewedRows, isTemplateChanged, handedOver = 0 } = merge
    if (keptRows + renewedRows + handedOver === 0) return null
    const { kind, revision } = source
    // One entry per user and content. The revision is part of the mark, so a new revision brings
    // the notice back and its dismissal replaces the old one.
    const key = `carried-work:${source.userId}:${kind === 'task' ? source.taskId : source.distributionId}`
    // Revision 4 with 12 kept and 3 renewed rows gives "4:12:3"; with 2 handed over it is
    // "4:12:3:2".
    const mark = [revision, keptRows, renewedRows, ...(handedOver ? [handedOver] : [])].join(':')
    if ((dismissed.value.get(key) ?? storedMark(key)) === mark) return null
    const notice = { kind, revision, keptRows, renewedRows, isTemplateChanged, handedOver }
    return { key, mark, notice }
  })

  function dismissRevisionNotice(): void {
    if (!standing.value) return
    const { key, mark } = standing.value
    // A new map, because a `shallowRef` does not notice changes inside the old one. It also hides
    // the notice for this run when storing fails.
    dismissed.value = new Map([...dismissed.value, [key, mark]])
    try {
      localStorage.setItem(key, mark)
    } catch (error) {
      logFailure('记住新版说明已读', error)
    }
  }

  return {
    notice: computed((): RevisionNotice | null => standing.value?.notice ?? null),
    recordsInForce: computed(() => recordsInForce(extensions.value.cloud, printLogs.value)),
    dismissRevisionNotice,
  }
}

function storedMark(key: string): string | null {
  try {
    return localStorage.getItem(key)
  } catch {
    return null
  }
}
