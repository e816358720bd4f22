import type { EventEmitter } from 'node:events'

/**
 * The desktop as the main process sees it. Nothing outside this folder knows what stands behind
 * it, so that another shell could.
 */
export interface DesktopShell {
  readonly app: ShellApp
  readonly screen: ShellScreen
  readonly dialogs: ShellDialogs
  readonly clipboard: ShellClipboard
  readonly secrets: ShellSecrets
  readonly offscreen: ShellOffscreen
  readonly http: ShellHttp
  createUpdater: (options: UpdaterOptions) => ShellUpdater
  /** Returns at once; the window starts hidden where the system can and loads its page. */
  openWindow: (options: WindowOptions) => ShellWindow
  /** Stands over the window that is opened next. It is not among `windows` and keeps nothing alive. */
  openSplash: (options: SplashOptions) => ShellSplash
  /** Every window that is not closed yet, hidden ones included. */
  windows: () => ShellWindow[]
  /** One handler answers the requests of all pages. What it throws reaches the page as an error with exactly its message. */
  serveRequests: (handler: RequestHandler) => void
}

export interface AppEvents {
  secondInstance: [commandLine: string[], workingFolder: string]
  openFile: [path: string]
  activate: []
  allWindowsClosed: []
  beforeQuit: []
  resume: []
  /** The user logs out or shuts the computer down: it goes on without the program in a few seconds. */
  sessionEnding: []
  /** The system's dialog gave no answer; the user is asked again with one of our own. */
  dialogFailed: [reason: string]
  /** Between two of our windows, the loss arrives before the gain. */
  focusLost: [window: ShellWindow]
  focusGained: [window: ShellWindow]
}

export interface ShellApp extends EventEmitter<AppEvents> {
  readonly isPackaged: boolean
  readonly version: string
  readonly runtimeVersions: { shell: string; engine: string; script: string }
  readonly folders: { applicationData: string; temporary: string; desktop: string }
  readonly dataFolder: string
  /** Only before anything has read it. */
  setDataFolder: (folder: string) => void
  isReady: () => boolean
  /** The first call starts the shell. Fails with a `BrowserStartError` when the user can help. */
  whenReady: (expected?: ExpectedWindow[]) => Promise<void>
  /** Windows groups taskbar buttons and finds the installed copy by it. */
  setModelId: (id: string) => void
  /** False when another instance runs: it has received our arguments and our working folder. */
  takeSingleInstanceLock: () => Promise<boolean>
  /** Closes all windows, each of which may refuse, then ends the process with code 0. */
  quit: () => void
  /** Ends the process at once, without asking any window. */
  exit: (code: number) => void
  /** Works before anything else does and returns when the user has closed the box. */
  showErrorBox: (title: string, message: string) => void
  /** Rejects when no browser could be started. */
  openAddress: (url: string) => Promise<void>
  showInFileManager: (path: string) => void
}

export interface Size {
  width: number
  height: number
}
export interface Rectangle extends Size {
  x: number
  y: number
}

export interface Display {
  bounds: Rectangle
  workArea: Rectangle
  scaleFactor: number
}

export interface Displays {
  primary: () => Display
  displays: () => Display[]
}

export interface ShellScreen extends Displays {
  /** Before the shell is ready: the displays of the last run, else what the system tells. */
  guess: (dataFolder: string) => Displays
  /** Otherwise they are as they were when a window last gained the keyboard. */
  refresh: () => Promise<void>
}

/**
 * Announced when the shell starts, a window appears in its place instead of jumping there. The
 * first one announced is the first that the program opens; the others are known again by their
 * minimum, or without one by their size.
 */
export type ExpectedWindow = Pick<WindowOptions, 'title' | 'bounds' | 'minimum' | 'maximized'>

export interface WindowOptions {
  title: string
  /** Without a position the window is centred. */
  bounds: Size & { x?: number; y?: number }
  minimum?: Size
  maximized?: boolean
  /** A page file of the program with an optional fragment, or any address. */
  page: { file: string; fragment?: string } | { address: string }
  /** Defines `installBridge(transport)`, which runs before any script of the page, on every load. */
  bridgeScript: string
  /** Whether the page may change the window's title. */
  titleFromPage: boolean
  /** Whether the user can open them by their usual keys. */
  developerTools: boolean
  /** Judges every navigation that the page starts itself. New windows are always denied. */
  isNavigationAllowed: (url: string) => boolean
}

/** Centred, without frame, scripts or input. */
export interface SplashOptions {
  title: string
  bounds: Size
  address: string
}

export interface ShellSplash {
  close: () => void
}

export type CopyShortcut = 'copy' | 'cut'

export interface WindowEvents {
  firstShown: []
  moved: []
  resized: []
  /** The page makes way for the next, as in a reload: when that is allowed, and when it has gone. */
  unloaded: []
  /** The page has loaded, again after every reload. */
  loaded: []
  /** Somebody wants to close the window; `refuse` keeps it open. */
  closing: [attempt: { refuse: () => void }]
  closed: []
  pageGone: [details: { reason: string; exitCode: number }]
  unresponsive: []
  responsive: []
  copyShortcutStopped: [shortcut: CopyShortcut]
}

export interface ShellWindow extends EventEmitter<WindowEvents> {
  /** Fails when the window cannot be opened; then it closes too. */
  readonly opened: Promise<unknown>
  setTitle: (title: string) => void
  show: () => void
  focus: () => void
  minimize: () => void
  maximize: () => void
  restore: () => void
  isMinimized: () => boolean
  /** Also of a minimised window that returns to it. */
  isMaximized: () => boolean
  isDestroyed: () => boolean
  /** The bounds that the window has, or returns to, when it is not maximised. */
  normalBounds: () => Rectangle
  /** Asks first: see `closing`. */
  close: () => void
  /** Closes the window without asking its page. */
  destroy: () => void
  reload: () => void
  /** Events arrive in order; those to a page that has not loaded or is gone are dropped. */
  send: (channel: string, payload?: unknown) => void
  /** Fires the real clipboard event at the focused element. */
  edit: (command: 'copy' | 'cut' | 'paste') => void
  /** Keeps the keys that copy and cut from the page, except in editable fields. Outlasts a reload. */
  guardCopyShortcuts: (isGuarded: boolean) => void
  /** The page gets neither mouse nor keyboard until the answer is called. */
  holdInput: () => () => void
}

export interface RequestSender {
  readonly window: ShellWindow
  readonly isTopFrame: boolean
}
export type RequestHandler = (
  sender: RequestSender,
  channel: string,
  args: unknown[],
) => Promise<unknown>

export interface FileFilter {
  name: string
  /** Without the dot. */
  extensions: readonly string[]
}

export interface FileDialogOptions {
  title?: string
  defaultPath?: string
  filters: readonly FileFilter[]
}

export interface FolderDialogOptions {
  title?: string
  /** Where the dialog begins; the user's own folder where it is absent. */
  folder?: string
}

export interface MessageBoxOptions {
  type: 'question' | 'warning' | 'error'
  title: string
  message: string
  detail?: string
  buttons: readonly string[]
  defaultButton: number
  /** The answer when the box is closed. */
  cancelButton: number
}

/** With an owner the dialog belongs to that window and blocks it. One that cannot be shown fails. */
export interface ShellDialogs {
  openFile: (options: FileDialogOptions, owner?: ShellWindow | null) => Promise<string | null>
  /** Asks before overwriting. */
  saveFile: (options: FileDialogOptions, owner?: ShellWindow | null) => Promise<string | null>
  openFolder: (options: FolderDialogOptions, owner?: ShellWindow | null) => Promise<string | null>
  /** Answers the position of the chosen button; that of `cancelButton` when the box is withdrawn. */
  showMessage: (
    options: MessageBoxOptions,
    owner?: ShellWindow | null,
    withdrawn?: AbortSignal,
  ) => Promise<number>
}

export interface ShellClipboard {
  readText: () => Promise<string>
  clear: () => Promise<void>
}

/** Short texts that only this user of this computer can read again. */
export interface ShellSecrets {
  isAvailable: () => boolean
  encrypt: (text: string) => Buffer
  /** Throws when the data cannot be deciphered. */
  decrypt: (data: Buffer) => string
}

export interface HttpRequest {
  method?: string
  headers?: Record<string, string>
  body?: string
  /** Ends the exchange, also while its body is being read. */
  signal?: AbortSignal
  /** With "error" a redirect fails the request. */
  redirect?: 'follow' | 'error'
}

/** Unlike Node's own, it knows the system's proxy and certificates. No cookies, no cache. */
export interface ShellHttp {
  /**
   * For http and https addresses only. Settles with the head of the answer; its `body` can be read
   * in pieces. When a kept connection is cut before the answer, a GET is sent once more, and
   * nothing else is.
   */
  fetch: (url: string, request?: HttpRequest) => Promise<Response>
  /** Where a first request needs a slow start, this makes it, before the request's time runs. */
  warmUp?: () => Promise<void>
}

export interface UpdaterOptions {
  /** An HTTPS folder. */
  feedUrl: string
  logger: Record<'info' | 'warn', (line: string) => void>
}

interface DownloadProgress {
  percent: number
  transferredBytes: number
  totalBytes: number
}

/** Does nothing by itself. Each step needs the one before it, and fails with an error. */
export interface ShellUpdater {
  /** Null unless the feed has a higher version. The notes are unchecked. */
  checkForUpdates: () => Promise<{ version: string; releaseNotes: unknown } | null>
  /** Reports the first progress before it returns. */
  downloadUpdate: (onProgress: (progress: DownloadProgress) => void) => Promise<void>
  /** The installer shows itself, and starts the program again. */
  quitAndInstall: () => Promise<void>
}

/** Pages that nobody sees, for print jobs and exports. While one is open, the program goes on. */
export interface ShellOffscreen {
  /** Whether a page may be prepared before anybody has printed. */
  mayWarmUp: boolean
  /** As if a page were open: the work may need a moment to its first one, or after its last. */
  keepAlive: <Result>(work: () => Promise<Result>) => Promise<Result>
  /**
   * Returns an empty page at once. Each of its CSS pixels is painted as `scale` × `scale` dots,
   * and pictures that fit these dots come out unchanged.
   */
  openPage: (scale: number) => OffscreenPage
  /**
   * Shows a page file in a window; settles when the user has closed the system's print dialog, and
   * fails when the window goes before it.
   */
  printWithDialog: (file: string) => Promise<void>
}

/** Whatever is asked of a page fails when the page crashes or is destroyed. */
export interface OffscreenPage {
  readonly scale: number
  isDestroyed: () => boolean
  destroy: () => void
  /** In CSS pixels. */
  setSize: (size: Size) => Promise<void>
  /** Fonts and pictures may still be on their way when it settles. */
  load: (file: string) => Promise<void>
  /** Runs in the page, where the function knows nothing of what surrounds it here. */
  run: <Args extends unknown[], Answer>(
    script: (...args: Args) => Answer,
    ...args: Args
  ) => Promise<Awaited<Answer>>
  /** The whole page as it is now. */
  paint: () => Promise<Painting>
  /** One sheet after another, without margins; a size in the page's own style wins. */
  toPdf: (sheetInches: Size) => Promise<Buffer>
}

export interface Painting extends Size {
  /** Rows from top to bottom, 4 bytes a pixel: blue, green, red and one without meaning. */
  pixels: Uint8Array
}
