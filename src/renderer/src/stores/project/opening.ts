import { brand } from '@brands/registry'
import { extensionOf, fileNameOf } from '@/core/filePath'
import type { OpenReceivedDesktopFile } from './cloud/receivedFileOpening'
import { isForAccount, type diskReading } from './diskReading'
import type { LeaveProject } from './leaving'
import type { ProjectContext } from './projectContext'
import { logFailure, logFileEvent } from './projectLog'
import { projectStoreTexts } from './projectStoreTexts'
import { hasNewerBackup, type recovery } from './recovery'
import { emptyProject, type IncomingProject, type showing } from './applyProject'
import type { templateOpening } from './templateOpening'

type OpeningServices = ReturnType<typeof diskReading> &
  ReturnType<typeof showing> &
  ReturnType<typeof recovery> &
  ReturnType<typeof templateOpening> & {
    readonly leaveProject: LeaveProject
    readonly openReceivedDesktopFile: OpenReceivedDesktopFile
  }

/** Puts another project in the place of the open one. */
export function opening(context: ProjectContext, services: OpeningServices) {
  const { lifecycle, document, changes, failures, notices, recent, cloud } = context
  const { readDiskProject, applyProject, selectModeAfterProjectOpen, recoverNewer, leaveProject } =
    services

  async function openProject(path: string): Promise<boolean> {
    const isOpen = await lifecycle.holdWhenIdle(() => openFile(path))
    if (isOpen !== null) return isOpen
    notices.showTransientNotice(projectStoreTexts.openBusy(fileNameOf(path)))
    logFileEvent('打开放弃：等待超时，软件仍在处理别的事', path)
    return false
  }

  async function openFile(path: string): Promise<boolean> {
    const { project, template } = brand.fileTypes
    const extension = extensionOf(path)
    if (extension === template.extension) return services.openTemplateFile(path)
    if (extension !== project.extension) return false
    const reading: { isUntouched?: () => boolean } = {}
    try {
      const incoming = await leaveProject(() => {
        reading.isUntouched = changes.untouched()
        return readOrRecover(path)
      })
      if (!incoming || !(await showOrRecover(incoming))) {
        // The main process may have taken the file for opened already.
        await cloud.declareOpenContent('打开工程')
        if (reading.isUntouched?.() === false)
          notices.showTransientNotice(projectStoreTexts.openEdited(fileNameOf(path)))
        return false
      }
      if (!isForAccount(incoming)) await recent.remember(path)
      logFileEvent('工程已打开', path, incoming.project)
      selectModeAfterProjectOpen()
      return true
    } catch (error) {
      logFailure('打开工程', error)
      failures.reportFileError('FILE_CORRUPTED', path)
      return false
    }
  }

  /** A file that is damaged or gone may have left its backup. */
  async function readOrRecover(path: string): Promise<IncomingProject | null> {
    const incoming = await readDiskProject(path)
    if (incoming || !(await hasNewerBackup(path))) return incoming
    const sha256 = await services.diskDigest(path).catch(() => null)
    return services.offerBackup({ path, sha256 })
  }

  async function newProject(labelWidthMm?: number, labelHeightMm?: number): Promise<boolean> {
    return lifecycle.holdIfIdle(async () => {
      try {
        const incoming = await leaveProject(async () => emptyProject(labelWidthMm, labelHeightMm))
        if (!incoming || !(await showOrRecover(incoming))) return false
        await recent.setLastOpened(null)
        return true
      } catch (error) {
        logFailure('新建工程', error)
        failures.reportFileError('FILE_IO_ERROR', document.filePath.value)
        return false
      }
    })
  }

  /** False: the open project stays, as it does when it was edited meanwhile. */
  async function showOrRecover(incoming: IncomingProject): Promise<boolean> {
    const isUntouched = changes.untouched()
    const recovered = incoming.isBackup ? incoming : await recoverNewer(incoming)
    if (!isUntouched()) return false
    if (incoming.path !== null && isForAccount(incoming)) {
      return services.openReceivedDesktopFile(incoming, incoming.path, recovered)
    }
    applyProject(recovered ?? incoming)
    return true
  }

  return { openProject, newProject }
}
