import { useSheetStore } from '@/stores/sheet/sheetStore'
import type { diskReading } from './diskReading'
import type { ProjectContext } from './projectContext'
import type { Blocked, DiskChange, DiskConflictAnswer } from './projectContract'
import { logFailure } from './projectLog'
import type { ReloadFromDisk } from './reloading'
import type { Saving } from './saving'

interface AnswerServices {
  readonly diskDigest: ReturnType<typeof diskReading>['diskDigest']
  readonly reloadFromDisk: ReloadFromDisk
  readonly saving: Pick<Saving, 'persist' | 'lastSaveIssue'>
}

const never = () => false

/** What the user decides about a file that somebody else changed. */
export function conflictAnswers(
  { lifecycle, document, failures, recent, conflict }: ProjectContext,
  { diskDigest, reloadFromDisk, saving }: AnswerServices,
) {
  const { filePath } = document
  const sheet = useSheetStore()

  function whilePathStays(blocked: Blocked): () => boolean {
    const path = filePath.value
    return () => filePath.value === path && !blocked() && !sheet.historyBusy
  }

  /** Answers the banner. Unsaved changes are lost. */
  async function reloadDiskChange(blocked: Blocked = never): Promise<boolean> {
    const path = filePath.value
    if (path === null || conflict.open.value || blocked()) return false
    return lifecycle.holdIfIdle(async () => {
      try {
        return await reloadFromDisk(path, { mayReplace: whilePathStays(blocked), discard: true })
      } catch (error) {
        logFailure('载入磁盘上的新版工程', error)
        failures.reportFileError('FILE_CORRUPTED', path)
        return false
      }
    })
  }

  /** From the dialog, which stays open until the conflict is settled or the user gives up. */
  async function resolveDiskConflict(
    answer: DiskConflictAnswer,
    blocked: Blocked = never,
  ): Promise<void> {
    if (!conflict.open.value || conflict.isResolving.value) return
    const { path, kind } = conflict.open.value
    saving.lastSaveIssue.value = null
    if (answer === 'cancel') return conflict.finishDiskConflict(false)

    const carryOut = async () => {
      try {
        if (answer === 'saveAs') return await saving.persist({ asNew: true })
        if (answer === 'overwrite') return await overwrite(path, kind)
        return kind === 'changed' && (await takeDiskVersion(path, blocked))
      } catch (error) {
        logFailure('处理工程的磁盘版本冲突', error)
        failures.reportFileError('FILE_IO_ERROR', path)
        return false
      }
    }
    conflict.isResolving.value = true
    // A close or an opening that waits for the outcome holds the project already.
    const isSettled = await (lifecycle.busy.value ? carryOut() : lifecycle.hold(carryOut))
    conflict.isResolving.value = false
    if (isSettled) conflict.finishDiskConflict(true)
  }

  async function takeDiskVersion(path: string, blocked: Blocked): Promise<boolean> {
    const mayReplace = whilePathStays(blocked)
    if (!(await reloadFromDisk(path, { mayReplace, discard: true }))) return false
    // The first save of a project opens a file this way that was not open before.
    await recent.remember(path)
    return true
  }

  /** A missing file is written in its place again, unless another has come there meanwhile. */
  async function overwrite(path: string, kind: DiskChange): Promise<boolean> {
    const sha256 = kind === 'missing' ? null : await diskDigest(path)
    if (sha256 === null && kind === 'changed') {
      conflict.showDiskConflict(path, 'missing')
      return false
    }
    return saving.persist({ overwriting: { path, sha256 } })
  }

  return { reloadDiskChange, resolveDiskConflict }
}
