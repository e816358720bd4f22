import type { ShellDialogs, ShellWindow } from '@shell/desktopShell'
import { sanitizeBaseName } from './exportNames'

const PDF_ENDING = /\.pdf$/i

export async function pickPdfTarget(
  dialogs: ShellDialogs,
  owner: ShellWindow,
  suggestedName: unknown,
): Promise<string | null> {
  const path = await dialogs.saveFile(
    {
      title: '导出 PDF',
      defaultPath: `${sanitizeBaseName(suggestedName)}.pdf`,
      filters: [{ name: 'PDF', extensions: ['pdf'] }],
    },
    openOwner(owner),
  )
  if (!path) return null
  return PDF_ENDING.test(path) ? path : `${path}.pdf`
}

export function pickPngDirectory(dialogs: ShellDialogs, owner: ShellWindow) {
  return dialogs.openFolder({ title: '选择导出图片的位置' }, openOwner(owner))
}

function openOwner(owner: ShellWindow): ShellWindow | null {
  return owner.isDestroyed() ? null : owner
}
