import type { OpenedSharedTemplate as SharedPackage } from '@bridge/cloud/contentRecords'
import { desktopSharedTexts } from '@/config/desktopSharedTexts'
import { isSharedRevision, readCloudSource } from '@/core/document/cloudSource'
import { parseProject } from '@/core/document/parseProject'
import type { Project } from '@/core/document/records'
import { isForAccount } from '../diskReading'
import type { ProjectContext } from '../projectContext'
import { incomingProject, type IncomingProject, type showing } from '../applyProject'

export type ApplyOpenedShared = ReturnType<typeof sharedShowing>

/** A working copy together with the package that it was made from. */
interface SharedCopy {
  readonly project: Project
  readonly opened: SharedPackage
  /** The digest of its file as it lies on the disk. */
  readonly sha256: string | null
}

/** Null when it is not this user's copy of this revision. Throws when it is no project at all. */
export function ownWorkingCopy(opened: SharedPackage, userId: string): Project | null {
  const { manifest, workingCopyText } = opened
  if (!workingCopyText) return null
  const { project } = parseProject(workingCopyText)
  const source = readCloudSource(project.cloud)
  const isOwn =
    isSharedRevision(source, manifest.distributionId, manifest.revision) &&
    source.teamId === manifest.teamId &&
    source.userId === userId
  return isOwn ? project : null
}

/** Puts the working copy of a shared template into the stores. */
export function sharedShowing(
  { document, cloud, notices, recent }: ProjectContext,
  { applyProject, selectModeAfterProjectOpen }: ReturnType<typeof showing>,
) {
  /** `restored` is from a backup, which counts only when it was made of this very revision. */
  return async function applyOpenedShared(
    { project, opened, sha256 }: SharedCopy,
    restored: IncomingProject | null,
  ): Promise<void> {
    const { manifest, access, workingCopyPath: path, desktopUpdate } = opened
    const { distributionId, name, revision } = manifest
    const isRestored =
      restored &&
      isSharedRevision(readCloudSource(restored.project.cloud), distributionId, revision)
    const shown = isRestored ? { ...restored.project, cloud: project.cloud } : project

    cloud.baseline.take(opened)
    // Known before the project is shown, it need not be asked for.
    cloud.status.sharedTemplate.value = {
      distributionId,
      name,
      openedRevision: revision,
      latestRevision: access.latestRevision,
      status: access.status,
      limits: { ...access.limits },
    }
    applyProject(incomingProject(shown, path, sha256), { withChanges: shown !== project })
    if (desktopUpdate === 'updated') {
      cloud.desktopNotice.syncDesktopUpdateNotice(document.cloudSource.value, { updated: true })
    }
    if (desktopUpdate === 'failed') notices.showTransientNotice(desktopSharedTexts.updateFailed)
    await (isForAccount({ project }) ? recent.remember(path) : recent.setLastOpened(path))
    selectModeAfterProjectOpen()
  }
}
