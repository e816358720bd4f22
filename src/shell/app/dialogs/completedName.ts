import { existsSync } from 'node:fs'
import { basename } from 'node:path'
import type { FileDialogOptions } from '../../desktopShell'
import type { DialogKit } from './dialogKit'

/**
 * The system's dialogs ask about overwriting the name as typed. A missing extension is added
 * afterwards, and the file of that name must not be overwritten unasked either.
 */
export function askedBeforeOverwriting(
  kit: DialogKit,
  { kitAsksToo } = { kitAsksToo: true },
): DialogKit {
  async function saveFile(options: FileDialogOptions, signal: AbortSignal): Promise<string | null> {
    const chosen = await kit.saveFile(options, signal)
    const path = chosen && withExtension(chosen, options)
    if (!path || (kitAsksToo && path === chosen) || !existsSync(path)) return path
    const question = {
      type: 'warning',
      title: options.title ?? '保存',
      message: `“${basename(path)}”已存在，要替换它吗？`,
      buttons: ['替换', '取消'],
      defaultButton: 1,
      cancelButton: 1,
    } as const
    return (await kit.showMessage(question, signal)) === 0
      ? path
      : saveFile({ ...options, defaultPath: path }, signal)
  }
  return { ...kit, saveFile }
}

export function withExtension(path: string, { filters }: Pick<FileDialogOptions, 'filters'>) {
  const extensions = filters.flatMap((filter) => filter.extensions)
  const hasOne = extensions.some((extension) => path.toLowerCase().endsWith(`.${extension}`))
  return hasOne || extensions.length === 0 ? path : `${path}.${extensions[0]}`
}
