import type {
  FileDialogOptions,
  FolderDialogOptions,
  MessageBoxOptions,
  ShellWindow,
} from '../../desktopShell'
import type { CommandResult } from '../commands'

/** One way of showing dialogs. A dialog that gave no answer of the user's throws. */
export interface DialogKit {
  openFile: (options: FileDialogOptions, stage: DialogStage) => Promise<string | null>
  saveFile: (options: FileDialogOptions, stage: DialogStage) => Promise<string | null>
  openFolder: (options: FolderDialogOptions, stage: DialogStage) => Promise<string | null>
  showMessage: (options: MessageBoxOptions, stage: DialogStage) => Promise<number>
}

/** The desktop around one dialog. */
export interface DialogStage {
  /** Closes the dialog: nobody waits for its answer any more. */
  signal: AbortSignal
  /** Keeps a window of ours above the one that asks. */
  raiseWindow: (window: ShellWindow) => void
  /** The same for a command's window. Returns a function that says whether one has appeared. */
  raiseCommand: (pid: number) => () => boolean
}

export const DIALOG_TITLES = { open: '打开', save: '保存', folder: '选择文件夹' }

export function commandFailure(name: string, { code, complaint }: CommandResult): Error {
  return new Error(`${name} gave no answer (${code ?? 'not run to its end'}): ${complaint.trim()}`)
}
