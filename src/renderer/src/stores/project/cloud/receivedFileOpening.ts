/*
 * Opens a shared template found as a desktop file by asking the cloud for its content, and uses
 * the file itself mainly for its source and digest. A good answer becomes the user's own working
 * copy, content that no longer exists becomes a local project, and other refusals are reported
 * while the open project stays.
 */
import { desktopSharedTexts } from '@/config/desktopSharedTexts'
import { readCloudSource, withoutCloud } from '@/core/document/cloudSource'
import type { FileErrorCode } from '@/core/fileErrorCode'
import { fileNameOf } from '@/core/filePath'
import { writeLog } from '@/stores/pageLog'
import { fileRefused, sharedOpenErrorText } from '@/utils/errorMessages'
import type { ProjectContext } from '../projectContext'
import { incomingProject, type IncomingProject, type showing } from '../applyProject'
import { ownWorkingCopy, type ApplyOpenedShared } from './sharedCopy'

export type OpenReceivedDesktopFile = ReturnType<typeof receivedFileOpening>

type ReceivedFileServices = ReturnType<typeof showing> & {
  readonly applyOpenedShared: ApplyOpenedShared
}

/** A shared template on the desktop opens through the account, which says what may be done. */
export function receivedFileOpening(context: ProjectContext, services: ReceivedFileServices) {
  const { changes, failures, notices } = context
  const { applyOpenedShared, applyProject, selectModeAfterProjectOpen } = services

  // Without its cloud part the project is no longer tied to the account. It starts with unsaved
  // changes, since no file holds it in this form.
  function openAsLocalCopy({ project }: IncomingProject): true {
    applyProject(incomingProject(withoutCloud(project), null, null), { withChanges: true })
    notices.showTransientNotice(desktopSharedTexts.openedAsLocalCopy)
    selectModeAfterProjectOpen()
    return true
  }

  /** False: the open project stays. */
  return async function openReceivedDesktopFile(
    file: IncomingProject,
    path: string,
    restored: IncomingProject | null = null,
  ): Promise<boolean> {
    // Reports and returns false in one go, so that each refusal below can be a single return.
    const refuse = (code: FileErrorCode, message?: string) => {
      failures.reportFileError(code, path, message)
      return false
    }
    // Taken before the first await; later, an edit made during the session or cloud call would go
    // unnoticed.
    const isUntouched = changes.untouched()
    const source = readCloudSource(file.project.cloud)
    if (source?.kind !== 'shared') return refuse('FILE_IO_ERROR')
    const { session } = await api.cloud.getState()
    if (!session) return refuse('CLOUD_CONTENT_FORBIDDEN')

    const answer = await api.cloud.distributions.openShared(
      source.distributionId,
      source.revision,
      { mode: 'file', path },
    )
    // Comes before the answer is looked at, so after an edit even an error is not reported.
    // Nothing is awaited between here and the replacement.
    if (!isUntouched()) return false
    if (!answer.ok) {
      const { code } = answer
      // The restored state is preferred to the file, because it may hold work that the file lacks.
      if (code === 'NOT_FOUND') return openAsLocalCopy(restored ?? file)
      writeLog('warn', '打开桌面共享工程失败', { code })
      const isForbidden = code === 'FORBIDDEN' || code === 'NOT_LOGGED_IN'
      if (isForbidden) return refuse('CLOUD_CONTENT_FORBIDDEN')
      return refuse('FILE_IO_ERROR', fileRefused(fileNameOf(path), sharedOpenErrorText(code)))
    }
    const project = ownWorkingCopy(answer.value, session.user.id)
    if (!project) return refuse('FILE_CORRUPTED')
    // The digest is that of the file on disk, even where `restored` supplies the work.
    await applyOpenedShared({ project, opened: answer.value, sha256: file.sha256 }, restored)
    return true
  }
}
