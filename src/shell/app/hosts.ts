import type { ExpectedWindow, RequestHandler, ShellWindow, WindowOptions } from '../desktopShell'
import type { WindowHandle } from '../native/windowSystem'
import type { TaskbarIdentity } from './taskbarId'

/** What the program tells its shell about itself. */
export interface ProgramFacts {
  isPackaged: boolean
  version: string
  productName: string
  /** What a Linux desktop groups the windows by. */
  windowClass: string
  /** Names the data folder below the user's application data until the program sets another. */
  dataFolderName: string
  /** Where the built program lies: `dialogBridge.js` is beside its pages. */
  programFolder: string
}

/** The browser as the application half sees it. */
export interface BrowserHost {
  /** Called once, when this process holds the single-instance lock; settles when windows can be opened. */
  start: (dataFolder: string, expected?: ExpectedWindow[]) => Promise<{ engineVersion: string }>
  /** Ends the browser at once, without asking any window. */
  stop: () => void
  windows: () => ShellWindow[]
  /** Holds for every window that opens from now on. */
  setTaskbarIdentity: (identity: TaskbarIdentity) => void
}

/** Shows our own dialogs where the system has none. */
export interface DialogHost {
  /**
   * Requests of this window's page go to `serve`, not to the program. The window is none of the
   * program's: it is not listed and keeps nothing alive.
   */
  openDialogWindow: (options: WindowOptions, serve: RequestHandler) => ShellWindow
  /** The program's window that had the focus last. */
  frontWindow: () => ShellWindow | null
  nativeHandleOf: (window: ShellWindow) => Promise<WindowHandle | null>
}
