import type { AssociatedOpenRequest } from '@bridge/records'
import { statusMessageTexts } from '@/config/statusMessageTexts'
import { useActivityStore } from '@/stores/ui/activityStore'
import { useStatusStore } from '@/stores/ui/statusStore'
import type { LeaveProject } from './leaving'
import type { opening } from './opening'
import type { ProjectContext } from './projectContext'
import { logFailure } from './projectLog'
import { settling } from './settling'
import type { showing } from './applyProject'
import type { startUp } from './startUp'

type WindowLifeServices = ReturnType<typeof startUp> &
  ReturnType<typeof showing> &
  ReturnType<typeof opening> & { readonly leaveProject: LeaveProject }

/** From the first project of the page to the close of its window. */
export function windowLife(context: ProjectContext, services: WindowLifeServices) {
  const { lifecycle, document, changes, autosave, failures, notices, disk, conflict } = context
  const { openFirstProject, openProject, newProject, selectModeAfterProjectOpen, leaveProject } =
    services
  const { initialized, busy } = lifecycle
  const subscriptions: (() => void)[] = []
  let lastOpening: Promise<unknown> = Promise.resolve()
  let openingCount = 0
  let closing: Promise<boolean | null> | null = null

  async function initialize(): Promise<void> {
    if (initialized.value || busy.value) return
    subscriptions.push(
      api.window.onCloseRequested(() => void requestClose()),
      api.window.onSettleRequested(settling(context)),
      api.window.onOpenFileRequested((request) => void openInTurn(request)),
    )
    const { openLast, intervalMs } = await lifecycle.hold(async () => {
      const start = { intervalMs: await storedInterval(), openLast: await openFirstProject() }
      initialized.value = true
      return start
    })
    autosave.startAutosave(intervalMs)
    await api.window.projectReady()
    await api.window.setProjectTitle(document.fileName.value, changes.isDirty.value)
    if (openLast !== null) await openInTurn({ path: openLast, startEmpty: false })
  }

  /** Each opening may ask questions: the next one waits for their answers. */
  function openInTurn(request: AssociatedOpenRequest): Promise<unknown> {
    openingCount++
    lastOpening = lastOpening
      .then(() => (request.startEmpty ? startEmpty() : openProject(request.path)))
      .catch((error: unknown) => logFailure('处理系统文件打开请求', error))
      .finally(() => openingCount--)
    return lastOpening
  }

  async function startEmpty(): Promise<boolean> {
    const isOpen = await newProject()
    if (isOpen) selectModeAfterProjectOpen()
    return isOpen
  }

  async function requestClose(): Promise<boolean> {
    // The job would be cut off, and nothing would record what it has sent.
    if (useActivityStore().diskPrinting()) {
      useStatusStore().showSheetNotice(statusMessageTexts.jobOpen)
      return false
    }
    if (useActivityStore().isSending()) {
      useStatusStore().showSheetNotice(statusMessageTexts.busy)
      return false
    }
    // A click that comes while a save runs closes after it.
    closing ??= lifecycle.holdWhenIdle(leaveWindow).finally(() => (closing = null))
    const isClosed = await closing
    if (isClosed === null) useStatusStore().showSheetNotice(statusMessageTexts.busy)
    return isClosed ?? false
  }

  async function leaveWindow(): Promise<boolean> {
    try {
      if (!(await leaveProject(async () => true))) return false
      // Opened by the user since the close began: without this window nobody would show it.
      if (openingCount > 0) return false
      await document.settleJobs()
      await api.window.completeClose()
      disk.reset(null)
      return true
    } catch (error) {
      logFailure('关闭工程', error)
      failures.reportFileError('FILE_IO_ERROR', document.filePath.value)
      return false
    }
  }

  function dispose(): void {
    autosave.stop()
    notices.stop()
    conflict.finishDiskConflict(false)
    for (const unsubscribe of subscriptions.splice(0)) unsubscribe()
    changes.stop()
    context.cloud.stop()
  }

  return { initialize, requestClose, dispose }
}

async function storedInterval(): Promise<number | undefined> {
  try {
    const stored = await api.store.get('preferences.autosaveIntervalMs')
    return typeof stored === 'number' ? stored : undefined
  } catch {
    return undefined
  }
}
