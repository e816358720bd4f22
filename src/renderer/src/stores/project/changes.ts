import { ref, watch } from 'vue'
import { onSheetChange } from '@/stores/sheet/sheetChanges'
import { useSheetStore } from '@/stores/sheet/sheetStore'
import { useTemplateStore } from '@/stores/template/templateStore'
import { useActivityStore } from '@/stores/ui/activityStore'
import type { ProjectDocument } from './projectDocument'

export type Changes = ReturnType<typeof createChanges>

/** Whether the document has changes that its file lacks. Undoing one is a change too. */
export function createChanges(document: ProjectDocument) {
  const sheet = useSheetStore()
  const templates = useTemplateStore()
  const activity = useActivityStore()
  const isDirty = ref(false)
  let revision = 0
  let isIgnoring = false

  function markDirty(): void {
    if (isIgnoring) return
    revision++
    isDirty.value = true
  }

  function clearDirty(): void {
    isDirty.value = false
  }

  /** For a document that takes the place of another: that is no edit. */
  function ignoring(work: () => void): void {
    isIgnoring = true
    try {
      work()
    } finally {
      isIgnoring = false
    }
  }

  function startOver(withChanges: boolean): void {
    revision++
    isDirty.value = withChanges
  }

  /** For slow work: true until the document changes or another one takes its place. */
  function unchanged(): () => boolean {
    const start = revision
    // A long undo counts only when it is over.
    return () => revision === start && !sheet.historyBusy
  }

  /** For whoever replaces the document: a text being typed would be lost with it. */
  function untouched(): () => boolean {
    const isUnchanged = unchanged()
    return () => isUnchanged() && !activity.sheetEditing
  }

  // All of these are replaced, never changed in place.
  watch(
    [
      document.label,
      document.printLogs,
      () => templates.templates,
      () => templates.activeTemplateId,
    ],
    markDirty,
    { flush: 'sync' },
  )

  const stop = onSheetChange(markDirty)

  return { isDirty, markDirty, clearDirty, ignoring, startOver, unchanged, untouched, stop }
}
