import { scene } from '@/config/scene'
import { assertPreviewSnapshot } from '@bridge/checks/previewSnapshot'
import type { DesktopShell } from '@shell/desktopShell'
import type { Guards } from '../cloud/fileGuards'
import type { OpenRequests } from '../startup/openRequests'
import { waitAtMost } from '../waitAtMost'
import type { AppWindows } from '../windows/windowContract'
import { assertBoolean, assertEditCommand, assertString, assertWindowName } from './argumentChecks'
import type { RequestRegistry } from './requestRegistry'
import type { SenderRules } from './senderRules'

interface WindowServices {
  shell: DesktopShell
  guards: Guards
  windows: AppWindows
  openRequests: Pick<OpenRequests, 'takePendingAssociatedOpenRequest'>
  senders: SenderRules
}

/** They answer within a few milliseconds, or not at all. */
const DISPLAYS_LIMIT_MS = 300

const SNAPSHOT_MESSAGES = {
  notRecord: '参数 previewSnapshot 必须是对象',
  invalid: '参数 previewSnapshot 缺少有效字段',
}

export function registerWindowHandlers(registry: RequestRegistry, services: WindowServices): void {
  registerLifecycle(registry, services)
  registerPreview(registry, services)

  registry.handle('window:close', (sender, name) => {
    services.senders.assertMainOrPreview(sender)
    assertWindowName(name)
    if (name === 'preview') services.windows.closePreviewWindow()
    else services.windows.getMainWindow()?.close()
  })
  registry.handle('window:edit', (sender, command) => {
    services.senders.assertMainSender(sender)
    assertEditCommand(command)
    sender.window.edit(command)
  })
}

function registerLifecycle(
  registry: RequestRegistry,
  { guards, windows, openRequests, senders }: WindowServices,
): void {
  registry.handle('window:setProjectTitle', (sender, fileName, isDirty) => {
    senders.assertMainSender(sender)
    assertBoolean(isDirty, 'isDirty')
    assertString(fileName, 'fileName')
    guards.localFiles.noteUnsavedWork(isDirty)
    sender.window.setTitle(scene.projectWindowTitle(fileName, isDirty))
  })
  registry.handle('window:takeOpenFileRequest', (sender) => {
    senders.assertMainSender(sender)
    guards.localFiles.notePageLoaded()
    return openRequests.takePendingAssociatedOpenRequest()
  })
  registry.handle('window:projectReady', (sender) => {
    senders.assertMainSender(sender)
    windows.enableProjectCloseGuard()
  })
  registry.handle('window:completeClose', (sender) => {
    senders.assertMainSender(sender)
    windows.completeProjectClose()
  })
  registry.handle('window:answered', (sender, id, isDone, answer) => {
    senders.assertMainSender(sender)
    if (typeof id === 'number') windows.noteMainPageAnswer(id, { isDone: isDone === true, answer })
  })
}

function registerPreview(
  registry: RequestRegistry,
  { shell, windows, senders }: WindowServices,
): void {
  registry.handle('window:openPreview', async (sender) => {
    senders.assertMainSender(sender)
    try {
      // On a display that has gone meanwhile, nobody would see it.
      await waitAtMost(DISPLAYS_LIMIT_MS, shell.screen.refresh())
    } catch {
      // It opens where they were last seen.
    }
    await windows.openPreviewWindow().opened
  })
  registry.handle('window:isPreviewOpen', (sender) => {
    senders.assertMainSender(sender)
    return windows.getPreviewWindow() !== null
  })
  registry.handle('designer:sheetChanged', (sender, snapshot) => {
    senders.assertMainSender(sender)
    assertPreviewSnapshot(snapshot, SNAPSHOT_MESSAGES)
    windows.cachePreviewData(snapshot)
  })
}
