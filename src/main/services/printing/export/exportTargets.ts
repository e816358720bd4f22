/*
 * Asks the user where an export should go, with dialogs that belong to the window that asked. A
 * cancelled PDF dialog answers null; a chosen path still passes through `withExtension`, which may
 * ask again or answer null itself.
 */
import type { ShellDialogs, ShellWindow } from '@shell/desktopShell'
import { withExtension } from '../../files/fileDialogs'
import type { FailureLog } from '../../files/fileErrors'
import { sanitizeBaseName } from './exportNames'

export async function pickPdfTarget(
  log: FailureLog,
  dialogs: ShellDialogs,
  owner: ShellWindow,
  suggestedName: unknown,
): Promise<string | null> {
  const chosen = await dialogs.saveFile(
    {
      title: '导出 PDF',
      defaultPath: `${sanitizeBaseName(suggestedName)}.pdf`,
      filters: [{ name: 'PDF', extensions: ['pdf'] }],
    },
    openOwner(owner),
  )
  return chosen ? withExtension(log, dialogs, chosen, 'pdf') : null
}

export function pickPngDirectory(dialogs: ShellDialogs, owner: ShellWindow, folder?: string) {
  return dialogs.openFolder({ title: '选择导出图片的位置', folder }, openOwner(owner))
}

/**
 * The owner may be closed before the dialog opens; the dialog then gets no owner.
 */
function openOwner(owner: ShellWindow): ShellWindow | null {
  return owner.isDestroyed() ? null : owner
}
