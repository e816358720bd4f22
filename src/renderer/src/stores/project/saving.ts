import { ref } from 'vue'
import { brand } from '@brands/registry'
import { diskChangeTexts } from '@/config/diskChangeTexts'
import { isWorkingCopy, withoutCloud } from '@/core/document/cloudSource'
import type { Project } from '@/core/document/records'
import type { FileErrorCode } from '@/core/fileErrorCode'
import { nextTurn } from '@/core/slices'
import { useSheetStore } from '@/stores/sheet/sheetStore'
import type { ProjectContext } from './projectContext'
import { sameProject } from './projectLife'
import { logFailure, logFileEvent } from './projectLog'
import { projectStoreTexts } from './projectStoreTexts'

export type Saving = ReturnType<typeof saving>

interface SaveOptions {
  /** Saves to a file that the user chooses. */
  readonly asNew?: boolean
  /** A version on the disk that the user agreed to lose; null: there is none. */
  readonly overwriting?: { readonly path: string; readonly sha256: string | null }
}

type SaveTarget =
  /** Written only over the expected version; null: over none. */
  | { readonly kind: 'openFile'; readonly path: string; readonly expected: string | null }
  | { readonly kind: 'otherFile'; readonly path: string }

/** Writes the open project, never over a version that the user has not seen. */
export function saving(context: ProjectContext) {
  const {
    lifecycle,
    document,
    changes,
    guards,
    autosave,
    failures,
    recent,
    disk,
    conflict,
    sender,
  } = context
  const { filePath, fileName, extensions, meta } = document
  const sheet = useSheetStore()
  const lastSaveIssue = ref<string | null>(null)
  /** Null: none is under way. */
  let lastSave: Promise<boolean> | null = null

  /** A save ends by itself: the next one waits for it, however slow the computer is. */
  async function manualSave(options: SaveOptions): Promise<boolean> {
    const isStillOpen = sameProject()
    const save = saveAfter(lastSave, options, isStillOpen)
    lastSave = save
    return save.finally(() => {
      if (lastSave === save) lastSave = null
    })
  }

  async function saveAfter(
    earlier: Promise<boolean> | null,
    options: SaveOptions,
    isStillOpen: () => boolean,
  ): Promise<boolean> {
    if (earlier) {
      await earlier
      // Whoever pressed the key again while he waited has what he asked for.
      if (!options.asNew && isStillOpen() && !changes.isDirty.value) return true
    }
    return saveNow(options, isStillOpen)
  }

  async function saveNow(options: SaveOptions, isStillOpen: () => boolean): Promise<boolean> {
    if (conflict.open.value) return false
    lastSaveIssue.value = null
    // The one that was meant may be gone by then, after a question of its own.
    const isSaved = await lifecycle.holdWhenIdle(async () => isStillOpen() && persist(options))
    if (isSaved !== null) return isSaved
    lastSaveIssue.value = projectStoreTexts.saveBusy(fileName.value)
    logFileEvent('保存放弃：等待超时，软件仍在处理别的事', filePath.value)
    return false
  }

  /** Saves for whoever holds the project already. */
  async function persist(options: SaveOptions = {}): Promise<boolean> {
    failures.clear()
    if (!guards.saveAllowed.value) {
      const reason = guards.saveGuardMessage.value
      lastSaveIssue.value = projectStoreTexts.saveNotAllowed(fileName.value, reason)
      logFileEvent('保存被拒：当前工程不能保存', filePath.value)
      return false
    }
    try {
      return await saveTo(options)
    } catch (error) {
      logFailure('保存工程', error)
      failures.reportFileError('FILE_IO_ERROR', filePath.value)
      return false
    }
  }

  async function saveTo(options: SaveOptions): Promise<boolean> {
    await autosave.settled()
    // Half of a long undo is nobody's file. With the turn after its end it has counted as a change.
    while (sheet.historyBusy) await nextTurn()
    const isUnchanged = changes.unchanged()
    const project = document.snapshot()
    const savedJobs = [...document.unsavedJobs]
    if (!guards.accepts(project, '手动保存')) return false
    const target = await chooseTarget(options)
    if (!target) return false
    const isDetached = target.kind === 'otherFile' && leavesCloud()
    const sha256 = await write(isDetached ? withoutCloud(project) : project, target)
    if (sha256 === null) return false
    sender.noteRecords(sha256, project)
    void document.settleJobs(savedJobs)
    const oldPath = filePath.value

    filePath.value = target.path
    disk.reset(sha256)
    meta.value = { ...meta.value, updatedAt: project.meta.updatedAt }
    // Whatever was edited during the writing is not in the file.
    if (isUnchanged()) changes.clearDirty()
    if (isDetached) await detachFromCloud()
    await autosave.clearBackup(oldPath)
    if (oldPath !== target.path) await autosave.clearBackup(target.path)
    await recent.remember(target.path)
    logFileEvent(options.asNew ? '工程已另存' : '工程已保存', target.path, project)
    return true
  }

  async function chooseTarget({ asNew, overwriting }: SaveOptions): Promise<SaveTarget | null> {
    if (overwriting) {
      return { kind: 'openFile', path: overwriting.path, expected: overwriting.sha256 }
    }
    const expected = disk.baseline.value
    const path = (asNew ? null : filePath.value) ?? (await askForPath())
    if (path === null) return null
    if (asNew && path !== savedFrom()) return { kind: 'otherFile', path }
    if (asNew && (disk.changed.value || conflict.open.value)) {
      lastSaveIssue.value = diskChangeTexts.chooseDifferentPath
      return null
    }
    return { kind: 'openFile', path, expected }
  }

  async function askForPath(): Promise<string | null> {
    const answer = await api.file.saveDialog(fileName.value)
    return answer.ok ? answer.data : fail(answer.error.code, null)
  }

  /** The first save of a project may have been refused for a file that it never had. */
  function savedFrom(): string | null {
    return filePath.value ?? conflict.open.value?.path ?? null
  }

  /** The digest of what was written. */
  async function write(project: Project, target: SaveTarget): Promise<string | null> {
    const { path } = target
    if (target.kind === 'otherFile') {
      const source = savedFrom() ?? undefined
      const answer = await sender.send(project, (text) =>
        api.file.writeWithDigest(path, text, source),
      )
      return answer.ok ? answer.data.sha256 : fail(answer.error.code, path)
    }
    const answer = await sender.send(project, (text) =>
      api.file.writeIfDigest(path, text, target.expected),
    )
    if (!answer.ok) {
      // Its folder is gone, so the file is too.
      if (answer.error.code !== 'FILE_NOT_FOUND') return fail(answer.error.code, path)
      conflict.showDiskConflict(path, 'missing')
      return null
    }
    if (answer.data.written) return answer.data.sha256
    conflict.showDiskConflict(path, answer.data.reason === 'MISSING' ? 'missing' : 'changed')
    return null
  }

  function fail(code: FileErrorCode, path: string | null): null {
    failures.reportFileError(code, path)
    return null
  }

  /** A copy that users of this product save elsewhere is a file of their own. */
  function leavesCloud(): boolean {
    return brand.features.sharedOntoDesktop && isWorkingCopy(document.cloudSource.value)
  }

  async function detachFromCloud(): Promise<void> {
    extensions.value = withoutCloud(extensions.value)
    context.cloud.followSource()
    await context.cloud.declareOpenContent('另存后重新认定当前内容')
  }

  return {
    lastSaveIssue,
    persist,
    save: () => manualSave({}),
    saveAs: () => manualSave({ asNew: true }),
  }
}
