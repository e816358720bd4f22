import { computed, ref } from 'vue'
import { appConfig } from '@/config/appConfig'
import { clamp } from '@/core/clamp'
import { basedOn } from '@/core/document/backupBase'
import { usePrinterPolicyStore } from '@/stores/printerPolicy/printerPolicyStore'
import { useSheetStore } from '@/stores/sheet/sheetStore'
import { until } from '@/stores/until'
import { autosaveFailed } from '@/utils/errorMessages'
import type { FileErrorCode } from '@/core/fileErrorCode'
import { createLiveBackup, type LiveBackupServices } from './liveBackup'
import type { Lifecycle } from './lifecycle'
import { logFailure } from './projectLog'
import type { SaveGuards } from './saveGuards'

interface AutosaveServices extends LiveBackupServices {
  readonly guards: SaveGuards
  readonly lifecycle: Lifecycle
}

const never = () => false

/** Somebody who works all the time loses no more with the browser. */
const LIVE_BACKUP_EVERY_MS = 1000

/** Backups of unsaved work, for after a crash. The file itself stays as it is. */
export function createAutosave(services: AutosaveServices) {
  const { document, changes, guards, lifecycle, sender, disk } = services
  const sheet = useSheetStore()
  const liveBackup = createLiveBackup(services)
  const autosaveError = ref<FileErrorCode | null>(null)
  let autosaveFlight: Promise<boolean> | null = null
  let lastBackUp: Promise<void> = Promise.resolve()
  let timers: ReturnType<typeof setInterval>[] = []
  /** Whether the last backup lacks nothing. */
  let isComplete = never

  const hasUnsavedWork = () =>
    lifecycle.initialized.value && guards.saveAllowed.value && changes.isDirty.value

  async function autosaveNow(): Promise<boolean> {
    if (autosaveFlight) return autosaveFlight
    return lifecycle.isIdle() && hasUnsavedWork() && startBackup()
  }

  function updateLiveBackup(): void {
    if (autosaveFlight || !lifecycle.isIdle() || !hasUnsavedWork() || isComplete()) return
    liveBackup.update()
  }

  async function startBackup(): Promise<boolean> {
    autosaveFlight = writeBackup()
    try {
      return await autosaveFlight
    } finally {
      liveBackup.startOver()
      autosaveFlight = null
    }
  }

  /** At once, whatever else is under way: what is not in the backup now may be lost. */
  const backUp = () => (lastBackUp = lastBackUp.then(completeBackup))

  async function completeBackup(): Promise<void> {
    // The one that is being written may lack the last edit.
    await autosaveFlight
    await until(() => !sheet.historyBusy)
    if (hasUnsavedWork() && !isComplete()) await startBackup()
  }

  /** The session may end while the user is elsewhere, and the page would not be told in time. */
  async function backUpBehind(): Promise<void> {
    // The project that is being left has had its question.
    if (!lifecycle.busy.value) await backUp()
  }

  async function writeBackup(): Promise<boolean> {
    try {
      const isUnchanged = changes.unchanged()
      const project = document.snapshot()
      if (!guards.accepts(project, '自动保存')) return false
      const path = document.filePath.value
      const backup = basedOn(disk.baseline.value, project)
      const answer = await sender.send(backup, (text) => api.autosave.write(path, text))
      autosaveError.value = answer.ok ? null : answer.error.code
      isComplete = () => answer.ok && isUnchanged()
      return answer.ok
    } catch (error) {
      logFailure('自动保存', error)
      autosaveError.value = 'FILE_IO_ERROR'
      return false
    }
  }

  /** Null: that of the project that was never saved. */
  async function clearBackup(path: string | null): Promise<boolean> {
    isComplete = never
    liveBackup.startOver()
    try {
      const answer = await api.autosave.clear(path)
      autosaveError.value = answer.ok ? null : answer.error.code
      return answer.ok
    } catch (error) {
      logFailure('清理备份', error)
      autosaveError.value = 'FILE_IO_ERROR'
      return false
    }
  }

  function startAutosave(intervalMs: number = appConfig.autosaveIntervalMs): void {
    stop()
    timers = [
      setInterval(() => void autosaveNow(), usableInterval(intervalMs)),
      setInterval(updateLiveBackup, LIVE_BACKUP_EVERY_MS),
    ]
  }

  function stop(): void {
    timers.forEach(clearInterval)
  }

  return {
    autosaveError,
    autosaveReason: computed(() => {
      const canSaveAs = usePrinterPolicyStore().projectSaveAsBlockedMessage() === null
      return autosaveError.value
        ? autosaveFailed(autosaveError.value, document.fileName.value, canSaveAs)
        : ''
    }),
    autosaveNow,
    backUp,
    backUpBehind,
    /** Whoever saves or replaces the document lets a running backup end first. */
    async settled() {
      await lastBackUp
      await autosaveFlight
      await liveBackup.settled()
    },
    clearBackup,
    startAutosave,
    stop,
  }
}

function usableInterval(intervalMs: number): number {
  if (!Number.isFinite(intervalMs)) return appConfig.autosaveIntervalMs
  return clamp(intervalMs, appConfig.autosaveMinIntervalMs, appConfig.autosaveMaxIntervalMs)
}
