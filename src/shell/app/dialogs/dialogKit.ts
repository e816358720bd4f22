import type { FileDialogOptions, MessageBoxOptions } from '../../desktopShell'

/** One way of showing dialogs. When the signal aborts, the dialog closes as if cancelled. */
export interface DialogKit {
  openFile: (options: FileDialogOptions, signal: AbortSignal) => Promise<string | null>
  saveFile: (options: FileDialogOptions, signal: AbortSignal) => Promise<string | null>
  openFolder: (options: { title?: string }, signal: AbortSignal) => Promise<string | null>
  showMessage: (options: MessageBoxOptions, signal: AbortSignal) => Promise<number>
}
