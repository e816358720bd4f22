/*
 * Shows the system's open and save dialogs with the file filters of this program and turns their
 * outcome into a path or null. Save paths are completed with the right extension, and the user is
 * asked again if that leads to an existing file. Failures pass through mapFailure, so callers see
 * file service codes. The completion is exported for dialogs that are shown elsewhere.
 */
import { basename } from 'node:path'
import { scene } from '@/config/scene'
import { asFileName } from '@/core/filePath'
import type { FileFilter, ShellDialogs } from '@shell/desktopShell'
import { FileServiceError, mapFailure, type FailureLog } from './fileErrors'
import { exists, hasExtension, withoutLink } from './paths'

const { project, template, supportedFilter } = scene.fileTypes
const PROJECTS: FileFilter = { name: project.filter, extensions: [project.extension] }
const TEMPLATES: FileFilter = { name: template.filter, extensions: [template.extension] }
const WORKBOOKS: FileFilter = { name: scene.spreadsheetFileFilter, extensions: ['xlsx'] }
const TABLES: FileFilter = { ...WORKBOOKS, extensions: ['xlsx', 'xls', 'csv'] }
/**
 * One filter for both kinds, offered first, so that projects and templates are visible together.
 */
const ALL_OURS: FileFilter = {
  name: supportedFilter,
  extensions: [project.extension, template.extension],
}

/** Each answers the chosen path, or null when the user cancels. */
export function createFileDialogs(log: FailureLog, dialogs: ShellDialogs) {
  const open = (...filters: FileFilter[]) =>
    mapFailure(log, 'FILE_IO_ERROR', () => dialogs.openFile({ filters }))

  return {
    async openDialog() {
      const chosen = await open(ALL_OURS, PROJECTS, TEMPLATES)
      // A cancel skips the second step. That step has its own mapFailure because the one inside
      // open has already ended.
      return chosen && mapFailure(log, 'FILE_IO_ERROR', async () => withoutLink(chosen))
    },
    templateOpenDialog: () => open(TEMPLATES),
    pickImportFile: () => open(TABLES),
    saveDialog: (name: string) => save(log, dialogs, name, PROJECTS, project.extension),
    templateSaveDialog: (name: string) => save(log, dialogs, name, TEMPLATES, template.extension),
    exportSheetDialog: (name: string) => save(log, dialogs, name, WORKBOOKS, 'xlsx'),
  }
}

/**
 * The given name is only a suggestion; the answer is built from what the user chose.
 */
async function save(
  log: FailureLog,
  dialogs: ShellDialogs,
  defaultName: string,
  filter: FileFilter,
  extension: string,
): Promise<string | null> {
  // Refused before the dialog opens and outside mapFailure, as the error already carries its code
  // and needs no log entry.
  if (defaultName.trim() === '' || defaultName.includes('\0')) {
    throw new FileServiceError('INVALID_ARGUMENT')
  }
  return mapFailure(log, 'FILE_IO_ERROR', async () => {
    const chosen = await dialogs.saveFile({
      defaultPath: asFileName(defaultName),
      filters: [filter],
    })
    return chosen && withExtension(log, dialogs, chosen, extension)
  })
}

/** Completes a chosen name. Null when the user keeps the file that this leads to. */
export async function withExtension(
  log: FailureLog,
  dialogs: ShellDialogs,
  chosen: string,
  extension: string,
): Promise<string | null> {
  // The dialog has already asked about this very name, so no second question is needed.
  if (hasExtension(chosen, extension)) return chosen
  // Appends and never replaces an ending: "订单.xls" with "xlsx" becomes "订单.xls.xlsx".
  const path = `${chosen}.${extension}`
  return (await mayReplace(log, dialogs, path)) ? path : null
}

/** The system asked about the name as it was typed, which is not the name that we write to. */
async function mayReplace(log: FailureLog, dialogs: ShellDialogs, path: string): Promise<boolean> {
  // Looks at the completed path: for a typed "订单" the dialog could not know that "订单.bvkp" is
  // there.
  if (!(await exists(log, path))) return true
  // Both defaults point at the second button, so pressing Enter or closing the question keeps the
  // existing file.
  const answer = await dialogs.showMessage({
    type: 'question',
    title: '替换文件',
    message: `「${basename(path)}」已经存在。要用新内容替换它吗？`,
    buttons: ['替换', '取消'],
    defaultButton: 1,
    cancelButton: 1,
  })
  // The answer is the index of the button, and only 0, the first one, permits the replacement.
  return answer === 0
}
