import type { diskReading } from './diskReading'
import type { FileFailure } from './fileFailures'
import type { ProjectContext } from './projectContext'
import type { Blocked } from './projectContract'
import { sameProject } from './projectLife'
import { logFailure } from './projectLog'
import type { ReloadFromDisk } from './reloading'

interface DiskCheckServices extends Pick<ReturnType<typeof diskReading>, 'diskDigest'> {
  readonly reloadFromDisk: ReloadFromDisk
}

interface OngoingCheck {
  readonly path: string
  /** False once the project was saved or replaced: the check says nothing about it any more. */
  readonly isCurrent: () => boolean
  /** False while something else needs the project as it is. */
  readonly canCheckDisk: () => boolean
}

/** Keeps an eye on the project's file: other programs and synced folders change it too. */
export function diskChecks(
  { lifecycle, document, changes, disk, conflict, failures }: ProjectContext,
  { diskDigest, reloadFromDisk }: DiskCheckServices,
) {
  let isChecking = false
  /** What the checks have said of a file that could not be read, and of which version of it. */
  let told: FileFailure | null = null
  let toldOf: string | null | undefined

  async function checkDisk(blocked: Blocked = () => false): Promise<void> {
    const path = document.filePath.value
    if (!lifecycle.initialized.value || path === null) return
    const canCheckDisk = () => lifecycle.isIdle() && !conflict.open.value && !blocked()
    if (!canCheckDisk() || isChecking) {
      disk.isCheckPending.value = true
      return
    }
    disk.isCheckPending.value = false
    isChecking = true
    const isCurrent = sameVersion()
    const saidBefore = failures.latest()
    try {
      await check({ path, isCurrent, canCheckDisk })
    } catch (error) {
      if (isCurrent()) logFailure('检查工程的磁盘版本', error)
    } finally {
      isChecking = false
      if (failures.latest() !== saidBefore) told = failures.latest()
    }
  }

  function sameVersion(): () => boolean {
    const path = document.filePath.value
    const isSameProject = sameProject()
    const baseline = disk.baseline.value
    return () =>
      isSameProject() && document.filePath.value === path && disk.baseline.value === baseline
  }

  async function check(ongoing: OngoingCheck): Promise<void> {
    const { path, isCurrent, canCheckDisk } = ongoing
    const lastSeen = toldOf
    toldOf = undefined
    const sha256 = await diskDigest(path, isCurrent)
    toldOf = sha256
    // Another program had only half written it, or held it for a moment.
    if (sha256 !== lastSeen) failures.withdraw(told)
    if (!isCurrent()) return
    if (!canCheckDisk()) {
      disk.isCheckPending.value = true
      return
    }
    if (disk.notice(sha256, changes.isDirty.value) === 'reload') await follow(sha256, ongoing)
  }

  /** A project without changes of its own follows its file. */
  async function follow(
    sha256: string | null,
    { path, isCurrent, canCheckDisk }: OngoingCheck,
  ): Promise<void> {
    const mayReplace = () => isCurrent() && canCheckDisk() && !changes.isDirty.value
    if (await reloadFromDisk(path, { mayReplace, discard: false })) return
    if (!isCurrent()) return
    if (canCheckDisk()) disk.noticeFailedReload(sha256, changes.isDirty.value)
    else disk.isCheckPending.value = true
  }

  return { checkDisk }
}
