import type { FileFilter, MessageBoxOptions } from '@shell/desktopShell'

export interface FileChoice {
  kind: 'file'
  purpose: 'open' | 'save' | 'folder'
  title: string
  filters: readonly FileFilter[]
  folder: string
  name: string
}

/** What a dialog page draws. */
export type DialogContent = { kind: 'message'; options: MessageBoxOptions } | FileChoice

export interface FolderListing {
  folder: string
  parent: string | null
  folders: string[]
  files: string[]
}

/** What a dialog page asks the shell. */
interface DialogRequests {
  'dialog:describe': () => DialogContent
  /** Null when the folder cannot be read. */
  'dialog:list': (folder: string, filter: number) => FolderListing | null
  'dialog:answer': (answer: number | string | null) => void
}

export type AskShell = <C extends keyof DialogRequests>(
  channel: C,
  ...args: Parameters<DialogRequests[C]>
) => Promise<ReturnType<DialogRequests[C]>>
