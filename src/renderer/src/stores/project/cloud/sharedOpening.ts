import type { OpenedSharedTemplate as SharedPackage } from '@bridge/cloud/contentRecords'
import { boundTo, readCloudSource } from '@/core/document/cloudSource'
import { parseProject } from '@/core/document/parseProject'
import type { Project } from '@/core/document/records'
import { isForAccount } from '../diskReading'
import { logFailure } from '../projectLog'
import type { recovery } from '../recovery'
import { digestWorkingText, type OpenFromCloud } from './cloudOpening'
import { ownWorkingCopy, type ApplyOpenedShared } from './sharedCopy'

export type OpenCloudDistribution = ReturnType<typeof sharedOpening>

interface SharedOpeningServices extends Pick<ReturnType<typeof recovery>, 'recoverNewer'> {
  readonly openFromCloud: OpenFromCloud
  readonly applyOpenedShared: ApplyOpenedShared
}

/** Opens a revision of a shared template: from the account's cache, or as a file on the desktop. */
export function sharedOpening(services: SharedOpeningServices) {
  const { openFromCloud, applyOpenedShared, recoverNewer } = services

  /** Without a revision the newest that can be had opens. */
  return (distributionId: string, revision?: number, desktop?: 'receive' | 'update') =>
    openFromCloud({
      action: '打开共享模板',
      async fetch(userId) {
        const mode = desktop && { mode: desktop }
        const answer = await api.cloud.distributions.openShared(distributionId, revision, mode)
        if (!answer.ok) return answer.code
        const project = ownWorkingCopy(answer.value, userId)
        return project ? { project, opened: answer.value } : 'PACKAGE_INVALID'
      },
      async show({ project, opened }, isUntouched) {
        const sha256 =
          (await desktopFileDigest(project, opened)) ??
          (await digestWorkingText(opened.workingCopyText))
        const restored = await recoverNewer({ path: opened.workingCopyPath, sha256 })
        if (!isUntouched()) return { ok: false, code: 'CANCELLED' }
        await applyOpenedShared({ project, opened, sha256 }, restored)
        return opened.desktopUpdate ? { ok: true, desktopNoticeShown: true } : { ok: true }
      },
    })
}

/**
 * A file on the desktop may still name the colleague who received it. Where that is all it differs
 * in, a save may replace it.
 */
async function desktopFileDigest(project: Project, opened: SharedPackage): Promise<string | null> {
  if (!isForAccount({ project })) return null
  try {
    const answer = await api.file.readWithDigest(opened.workingCopyPath, true)
    if (!answer.ok) return null
    const onDisk = boundTo(
      parseProject(answer.data.content).project,
      readCloudSource(project.cloud),
    )
    return JSON.stringify(onDisk) === JSON.stringify(project) ? answer.data.sha256 : null
  } catch (error) {
    logFailure('核对桌面共享工程的磁盘原件', error)
    return null
  }
}
