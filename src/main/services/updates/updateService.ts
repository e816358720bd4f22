/*
 * Keeps one update status, which moves from checking to available, downloading and ready, and
 * sends each change to the main window. `start` schedules the single check of a run; `download`
 * works only from 'available' and `markInstallOnQuit` only from 'ready'. The wish to install is a
 * separate flag: setting it installs nothing until `quitAndInstall` is called.
 */
import { appConfig } from '@/config/appConfig'
import { sceneUpdateFeed } from '@/config/scene/brandWording'
import type { UpdateStatus } from '@/core/updateStatus'
import type { DesktopShell, ShellUpdater } from '@shell/desktopShell'
import type { LogService } from '../log/logService'
import { sendEvent } from '../requests/sendEvent'
import type { AppWindows } from '../windows/windowContract'
import { toPlainNotes } from './releaseNotes'

declare const __UPDATE_FEED_URL__: string | undefined

/** A build may be given another feed. A run may not: what the feed names is installed. */
const FEED_URL =
  (typeof __UPDATE_FEED_URL__ === 'string' && __UPDATE_FEED_URL__) || sceneUpdateFeed.feedUrl

export type UpdateService = ReturnType<typeof createUpdateService>

interface UpdateDependencies {
  shell: DesktopShell
  log: LogService
  windows: Pick<AppWindows, 'getMainWindow'>
}

/** Looks once in a run for a newer version. Nothing is fetched or installed unasked. */
export function createUpdateService({ shell, log, windows }: UpdateDependencies) {
  const { app } = shell
  let status: UpdateStatus = { phase: 'idle' }
  let updater: ShellUpdater | null = null
  let started = false
  let installOnQuit = false

  function publish(next: UpdateStatus): void {
    // Stored before it is sent, so `getStatus` already agrees with what the page hears.
    status = next
    sendEvent(windows.getMainWindow(), 'update:status', status)
  }

  function resolveUpdater(): ShellUpdater {
    const logger = {
      info: (line: string) => log.info(`[更新] ${line}`),
      warn: (line: string) => log.warn(`[更新] ${line}`),
    }
    // Created at first use and then kept, so the download goes through the updater that made the
    // check.
    return (updater ??= shell.createUpdater({ feedUrl: FEED_URL, logger }))
  }

  function start(): void {
    if (started) return
    // Set in an unpackaged run too, so a repeated call neither checks nor logs again.
    started = true
    if (app.isPackaged) setTimeout(check, appConfig.updateCheckDelayMs)
    else log.info('开发运行，跳过检查更新')
  }

  async function check(): Promise<void> {
    publish({ phase: 'checking' })
    try {
      const offer = await resolveUpdater().checkForUpdates()
      if (!offer) return publish({ phase: 'idle' })
      const { version } = offer
      log.info('发现新版本', { version, current: app.version })
      const releaseNotes = toPlainNotes(offer.releaseNotes)
      publish({ phase: 'available', version, releaseNotes, canAutoUpdate: canAutoInstall() })
    } catch (error) {
      log.warn('检查更新失败', error)
      publish({ phase: 'failed', reason: 'CHECK_FAILED' })
    }
  }

  async function download(): Promise<void> {
    // A 'failed' status does not pass either. As the check is not repeated, a failed download ends
    // updating for this run.
    if (status.phase !== 'available' || !status.canAutoUpdate) return
    // Read beforehand, because progress reports replace `status` while the download runs.
    const { version } = status
    try {
      await resolveUpdater().downloadUpdate((progress) =>
        publish({ phase: 'downloading', version, ...progress }),
      )
      log.info('新版本下载完成', { version })
      publish({ phase: 'ready', version })
    } catch (error) {
      log.warn('下载新版本失败', error)
      publish({ phase: 'failed', reason: 'DOWNLOAD_FAILED' })
    }
  }

  function markInstallOnQuit(): void {
    if (status.phase !== 'ready') return
    installOnQuit = true
    log.info('已登记退出时安装新版本', { version: status.version })
  }

  function cancelInstallOnQuit(): void {
    // Without a registered wish there is nothing to undo, and the log stays free of a false
    // cancellation.
    if (!installOnQuit) return
    installOnQuit = false
    log.info('已取消退出时安装新版本')
  }

  async function quitAndInstall(): Promise<void> {
    log.info('退出并安装新版本')
    try {
      await resolveUpdater().quitAndInstall()
    } catch (error) {
      log.error('拉起安装程序失败', error)
      // The program still ends when the installer cannot be started, since ending it was part of
      // the request.
      app.quit()
    }
  }

  async function openDownloadPage(): Promise<void> {
    const address = sceneUpdateFeed.downloadPageUrl
    if (!address.startsWith('https://'))
      return log.error('下载页地址不是 https，已拒绝打开', address)
    await app.openAddress(address).catch((error: unknown) => log.warn('没能打开浏览器', error))
  }

  return {
    start,
    getStatus: () => status,
    download,
    markInstallOnQuit,
    cancelInstallOnQuit,
    shouldInstallOnQuit: () => installOnQuit,
    quitAndInstall,
    openDownloadPage,
  }
}

function canAutoInstall(): boolean {
  // With this variable set, or on macOS, a new version is only announced: `canAutoUpdate` is false
  // and `download` returns at once.
  return !process.env.PORTABLE_EXECUTABLE_DIR && process.platform !== 'darwin'
}
