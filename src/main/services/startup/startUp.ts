import { join } from 'node:path'
import { brand } from '@brands/registry'
import type { DesktopShell, ShellApp } from '@shell/desktopShell'
import type { Program } from '../program'
import { expectedWindows } from '../windows/expectedWindows'
import type { FatalErrors } from './fatalErrors'
import { createOpenRequests, requestFrom, type OpenRequests } from './openRequests'

/** From the start of the process to the main window's first appearance. */
export async function startUp(
  shell: DesktopShell,
  fatalErrors: FatalErrors,
  programFolder: string,
): Promise<void> {
  const { app } = shell
  const dataFolder = pinnedUserDataPath(app)
  if (dataFolder) app.setDataFolder(dataFolder)
  fatalErrors.recordBootStep('读取配置')

  const origin = { workingFolder: process.cwd(), coldStart: true }
  const coldStartRequest = requestFrom(process.argv, origin)
  if (!(await app.takeSingleInstanceLock())) return app.quit()

  const ready = app.whenReady(expectedWindows(shell))
  let program: Program | null = null
  const openRequests = createOpenRequests(() => program?.windows.getReadyMainWindow() ?? null)
  if (coldStartRequest) openRequests.queueAssociatedOpenRequest(coldStartRequest)
  /** Null while the first window is still on its way. */
  let showMainWindow: (() => void) | null = null
  listenForFiles(app, openRequests, () => showMainWindow?.())

  // The browser takes longest to start: everything else is loaded meanwhile.
  const [{ createProgram }, { bootstrap }] = await Promise.all([
    import('../createProgram'),
    import('./bootstrap'),
  ])
  program = createProgram(shell, openRequests, programFolder)
  await ready
  showMainWindow = bootstrap(program, fatalErrors)
}

/** Installed copies share a folder; the shell gives every development build its own. */
function pinnedUserDataPath({ isPackaged, folders }: ShellApp): string | null {
  return isPackaged ? join(folders.applicationData, brand.userDataDirName) : null
}

function listenForFiles(app: ShellApp, openRequests: OpenRequests, showMainWindow: () => void) {
  app.on('openFile', (path) => {
    const origin = { workingFolder: process.cwd(), coldStart: !app.isReady() }
    const request = requestFrom([path], origin)
    if (!request) return
    openRequests.queueAssociatedOpenRequest(request)
    showMainWindow()
  })
  app.on('secondInstance', (commandLine, workingFolder) => {
    const request = requestFrom(commandLine, { workingFolder, coldStart: false })
    if (request) openRequests.queueAssociatedOpenRequest(request)
    showMainWindow()
  })
}
