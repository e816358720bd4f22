import { defineStore } from 'pinia'
import { computed, nextTick, onScopeDispose, ref, watch } from 'vue'
import type { PreviewSnapshot, PreviewUpdateFailure } from '@bridge/records'
import { appConfig } from '@/config/appConfig'
import { isWorkingCopy } from '@/core/document/cloudSource'
import { clone } from '@/core/identifiers'
import { previewWindowOpenFailed } from '@/utils/errorMessages'
import { useAutoClearApplier } from '../autoClear/autoClearApplier'
import { writeLog } from '../pageLog'
import { useProductUpdates } from '../productData/productUpdates'
import { usePrintStore } from '../print/printStore'
import { sheetAge } from '../print/sheetAge'
import { useUnbookedJobs } from '../print/unbookedJobs'
import { sameProject } from '../project/projectLife'
import { useProjectStore } from '../project/projectStore'
import { useSheetStore } from '../sheet/sheetStore'
import { useTemplateStore } from '../template/templateStore'
import { useActivityStore } from '../ui/activityStore'
import { usePaneStore } from '../ui/paneStore'
import { useStatusStore } from '../ui/statusStore'
import { until } from '../until'

/** Null when the project no longer has what it is to show. */
type SnapshotTaker = () => PreviewSnapshot | null

/** The main window's line to the preview window: it sends the snapshots, and opens that window. */
export const usePreviewLinkStore = defineStore('previewLink', () => {
  const activity = useActivityStore()
  const autoClear = useAutoClearApplier()
  const print = usePrintStore()
  const project = useProjectStore()
  const sheet = useSheetStore()
  const status = useStatusStore()
  const templates = useTemplateStore()
  const unbooked = useUnbookedJobs()
  /** Runs while the preview has not been told of the last edits. */
  let timer: ReturnType<typeof setTimeout> | undefined
  let isOpening = false
  let openings = 0
  const isStartWaiting = ref(false)
  /** Takes what the preview shows out of the project as it is now. */
  let takeSnapshot: SnapshotTaker = createPreviewSnapshot
  /** The record that it prints again. */
  let reprintOf: PreviewSnapshot['reprintOf'] = null
  /** What its last job was started on, and the same once all of that is out. */
  let [started, printed]: (SnapshotTaker | null)[] = [null, null]
  watch(
    [() => project.loadGeneration, () => project.filePath],
    ([generation, path], [lastGeneration, lastPath]) => {
      if (generation === lastGeneration) return
      // Read anew because somebody else has saved it, the file still has that record. So has a copy,
      // and news of the job hold there, too; but whoever opens another file wants the order in it.
      const isKnown = path === lastPath && project.printLogs.some(({ id }) => id === reprintOf)
      // Where its user opens it himself, the project is busy.
      const isOver = takeSnapshot === printed && project.busy
      if (!isKnown || isOver || !takeSnapshot()) takeSnapshot = createPreviewSnapshot
    },
  )
  onScopeDispose(cancelPreviewSync)
  onScopeDispose(
    api.preview.onJobResult((report) => {
      if (report.status === 'completed') printed = started
    }),
  )

  function createPreviewSnapshot(): PreviewSnapshot {
    const { selectedTemplates, multiTemplateMode } = print
    return {
      sheet: sheet.getSheet(),
      ...clone({
        printConfig: sheet.printConfig,
        label: project.label,
        template: templates.activeTemplate ?? null,
        ...(selectedTemplates.length > 1 && { templates: selectedTemplates, multiTemplateMode }),
      }),
      purpose: 'print',
      reprintOf: null,
      loadId: project.loadId,
      openings,
      columnMovesVersion: autoClear.columnMovesVersion(),
      printsHiddenRows: usePaneStore().grid?.hidesRow(sheet.isPrinted),
      ...sheetAge(),
    }
  }

  /** A snapshot copies the whole sheet, so a burst of edits sends one, and only to an open window. */
  function schedulePreviewSync(): void {
    cancelPreviewSync()
    const scheduled = setTimeout(async () => {
      await unbooked.booked()
      const isWanted = isOpening || (await api.window.isPreviewOpen().catch(() => false))
      if (timer !== scheduled) return
      timer = undefined
      if (isWanted) notifyPreviewDataChanged()
    }, appConfig.previewSyncDelayMs)
    timer = scheduled
  }

  function cancelPreviewSync(): void {
    clearTimeout(timer)
    timer = undefined
  }

  function notifyPreviewDataChanged(): void {
    const snapshot = takeSnapshot()
    if (!snapshot) return
    // Copying a large sheet and packing it both take a while: keys get their turn in between.
    timer = setTimeout(() => {
      timer = undefined
      // The next edit, or the opening of the window, sends a fresh one.
      api.designer.notifySheetChanged(snapshot).catch(() => {})
    })
  }

  /** The next revision of an order takes over what was printed before, and nothing after that. */
  const isChangingCopy = () => project.busy && isWorkingCopy(project.cloudSource)
  const isAsked = () => activity.isAsked() || project.diskConflict !== null

  /** Before a start there: it prints what the project holds, or nothing. */
  async function updatePreview(): Promise<PreviewUpdateFailure | null> {
    isStartWaiting.value = true
    ;[started, printed] = [takeSnapshot, null]
    activity.handOverEdit()
    await until(() => !isChangingCopy() || isAsked())
    if (isChangingCopy()) {
      isStartWaiting.value = false
      return 'mainWindowAsking'
    }
    // Half of a long undo is nobody's order.
    await until(() => !sheet.historyBusy)
    await Promise.all([unbooked.booked(), useProductUpdates().settled(), nextTick()])
    isStartWaiting.value = false
    if (timer === undefined) return null
    cancelPreviewSync()
    const snapshot = takeSnapshot()
    if (snapshot) await api.designer.notifySheetChanged(snapshot)
    return null
  }

  /** Later edits reach the preview through the same taker. False: it did not open. */
  async function openPreview(take: SnapshotTaker = createPreviewSnapshot): Promise<boolean> {
    const isSameProject = sameProject()
    await unbooked.booked()
    openings++
    const snapshot = isSameProject() ? take() : null
    if (!snapshot) return false
    takeSnapshot = take
    reprintOf = snapshot.reprintOf
    cancelPreviewSync()
    isOpening = true
    try {
      // In this order: a new window starts with the last snapshot that the main process got.
      await api.designer.notifySheetChanged(snapshot)
      await api.window.openPreview()
      status.windowError = ''
      return true
    } catch (error) {
      status.windowError = previewWindowOpenFailed
      writeLog('error', '打开打印预览窗口失败', error)
      return false
    } finally {
      isOpening = false
    }
  }

  return {
    createPreviewSnapshot,
    schedulePreviewSync,
    cancelPreviewSync,
    updatePreview,
    /** Its job counts as begun, and nothing of it has left. */
    isStartWaiting: computed(() => isStartWaiting.value),
    openPreview,
  }
})
