import { brand } from '@brands/registry'
import { extensionOf } from '@/core/filePath'
import { fileErrorMessage } from '@/utils/errorMessages'
import type { OpenReceivedDesktopFile } from './cloud/receivedFileOpening'
import { isForAccount, type diskReading } from './diskReading'
import type { ProjectContext } from './projectContext'
import { logFailure } from './projectLog'
import { hasNewerBackup, type recovery } from './recovery'
import { emptyProject, type showing } from './applyProject'

type StartUpServices = ReturnType<typeof diskReading> &
  ReturnType<typeof showing> &
  ReturnType<typeof recovery> & { readonly openReceivedDesktopFile: OpenReceivedDesktopFile }

/** Finds the project that a run of the program begins with. */
export function startUp(
  { guards, recent, failures, cloud }: ProjectContext,
  services: StartUpServices,
) {
  const { diskDigest, readDiskProject, applyProject, selectModeAfterProjectOpen } = services
  const { offerBackup, recoverNewer, openReceivedDesktopFile } = services

  /** Answers the file that can only be opened once the start is over. */
  async function openFirstProject(): Promise<string | null> {
    let openLast: string | null = null
    try {
      const request = await api.window.takeOpenFileRequest()
      const named = request?.path ?? null
      const isTemplate = named !== null && extensionOf(named) === brand.fileTypes.template.extension
      if (isTemplate) openLast = named
      await recent.load()
      const opened = await openAtLaunch(isTemplate ? null : named, request?.startEmpty ?? false)
      // The named file then follows, after the usual question about the unsaved work.
      if (opened === 'untitled') openLast = named
      if (opened === 'nothing') await nameWorkingCopy()
    } catch (error) {
      logFailure('启动载入', error)
      if (!guards.saveBlocked.value) await openEmpty()
    }
    return openLast
  }

  /** A failed file of the cloud's has a name that its user has never seen. */
  async function nameWorkingCopy(): Promise<void> {
    const failure = failures.latest()
    const { path, message } = failure ?? {}
    if (!failure || !path || message !== undefined) return
    const { listTasks, distributions } = api.cloud
    const [tasks, shared] = await Promise.all([listTasks(), distributions.listShared()])
    const items = [...(tasks.ok ? tasks.value : []), ...(shared.ok ? shared.value : [])]
    const name = items.find(({ id }) => path.includes(id))?.name
    if (name === undefined || failures.latest() !== failure) return
    failures.reportFileError(failure.code, path, fileErrorMessage(failure.code, name) ?? undefined)
  }

  /** Also in its place there may be work that was never saved. */
  async function openEmpty(): Promise<void> {
    const empty = emptyProject()
    // What has failed the start may fail this too.
    const recovered = await recoverNewer(empty).catch(() => null)
    applyProject(recovered ?? empty, { instead: true })
  }

  async function openAtLaunch(
    requested: string | null,
    startEmpty: boolean,
  ): Promise<'file' | 'untitled' | 'nothing'> {
    const path = startEmpty ? null : (requested ?? (await lastFile()))
    const opened =
      (await recover(path)) ?? (path !== null && (await load(path)) ? 'file' : 'nothing')
    if (opened === 'nothing') {
      await openEmpty()
      // The main process may have taken the file for opened already.
      if (path !== null) await cloud.declareOpenContent('启动载入')
    }
    // The project that was open last keeps the mode in which it was left.
    if (opened === 'file' ? requested !== null : startEmpty && opened === 'nothing')
      selectModeAfterProjectOpen()
    return opened
  }

  /**
   * The backup of a file may outlive it. Work that was never saved has no other place where it
   * would be offered again.
   */
  async function recover(path: string | null): Promise<'file' | 'untitled' | null> {
    for (const base of path === null ? [null] : [path, null]) {
      if (!(await hasNewerBackup(base))) continue
      // Taken before the question: a later save must not overwrite what comes in between. Of a
      // file that somebody holds there is none, and the save will ask.
      const sha256 = base === null ? null : await diskDigest(base).catch(() => null)
      const recovered = await offerBackup({ path: base, sha256 })
      if (recovered && base !== null && isForAccount(recovered)) {
        if (await openReceivedDesktopFile(recovered, base, recovered)) return 'file'
      } else if (recovered) {
        applyProject(recovered)
        if (base === null) return 'untitled'
        await recent.remember(base)
        return 'file'
      }
      // The file itself opens then, and work that was never saved waits for the next start.
      if (sha256 !== null) return null
    }
    return null
  }

  async function load(path: string): Promise<boolean> {
    const incoming = await readDiskProject(path)
    if (!incoming) return false
    if (isForAccount(incoming)) return openReceivedDesktopFile(incoming, path)
    applyProject(incoming)
    await recent.remember(path)
    return true
  }

  return { openFirstProject }
}

async function lastFile(): Promise<string | null> {
  const last = await api.store.get('lastOpenedFile')
  return typeof last === 'string' ? last : null
}
