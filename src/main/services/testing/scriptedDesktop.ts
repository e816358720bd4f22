/*
 * Stands in for the desktop shell with in-memory parts, so that the main process can run without a
 * browser or a display. Windows are scripted objects kept in a list, message boxes are recorded
 * and answered with a preset button, and most other calls do nothing. The program hands its
 * request handler to serveRequests; ask and askFromFrame then call that handler as a page would.
 */
import { EventEmitter } from 'node:events'
import type {
  AppEvents,
  DesktopShell,
  MessageBoxOptions,
  RequestHandler,
  ShellWindow,
} from '@shell/desktopShell'
import { ScriptedWindow } from './scriptedWindow'

/**
 * Work area and bounds are the same object: there is no taskbar to subtract.
 */
const screen = { x: 0, y: 0, width: 1920, height: 1080 }
const display = { bounds: screen, workArea: screen, scaleFactor: 1 }
const displays = { primary: () => display, displays: () => [display] }

/** A desktop without a system: a test plays the user, the pages and the native boxes. */
export function createScriptedDesktop(folder: string) {
  const windows: ScriptedWindow[] = []
  const boxes: MessageBoxOptions[] = []
  let button = 0
  let serve: RequestHandler | undefined

  const shell: DesktopShell = {
    app: Object.assign(new EventEmitter<AppEvents>(), {
      isPackaged: false,
      version: '1.0.0',
      runtimeVersions: { shell: '1', engine: '1', script: '1' },
      folders: { applicationData: folder, temporary: folder, desktop: folder },
      dataFolder: folder,
      setDataFolder() {},
      // Ready from the outset, so a file opened through the app's event never counts as part of a
      // cold start.
      isReady: () => true,
      whenReady: async () => {},
      setModelId() {},
      // The lock is always granted; a second instance is played by emitting its event.
      takeSingleInstanceLock: async () => true,
      quit() {},
      exit() {},
      showErrorBox() {},
      async openAddress() {},
      showInFileManager() {},
    }),
    screen: { ...displays, guess: () => displays, refresh: async () => {} },
    dialogs: {
      // Null is the answer of a cancelled dialog; tests that need a path replace these functions.
      openFile: async () => null,
      saveFile: async () => null,
      openFolder: async () => null,
      async showMessage(options) {
        boxes.push(options)
        return button
      },
    },
    clipboard: { readText: async () => '', clear: async () => {} },
    secrets: {
      isAvailable: () => false,
      encrypt: () => Buffer.alloc(0),
      decrypt: () => '',
    },
    offscreen: {
      mayWarmUp: true,
      keepAlive: (work) => work(),
      openPage() {
        // Throwing makes a test that paints without its own output fail visibly.
        throw new Error('This desktop paints nothing')
      },
      printWithDialog: async () => {},
    },
    http: { fetch },
    createUpdater() {
      throw new Error('This desktop is not installed')
    },
    openWindow(options) {
      const window = new ScriptedWindow(options)
      // Windows are never removed from this list, so positions stay stable and a test can still
      // inspect a closed one.
      windows.push(window)
      return window
    },
    openSplash: () => ({ close() {} }),
    // The program, unlike the test, sees only the windows that still exist.
    windows: () => windows.filter((window) => !window.isDestroyed()),
    serveRequests(handler) {
      // Only the latest handler is kept; asking before there is one yields undefined.
      serve = handler
    },
  }

  return {
    shell,
    /** Every window that was ever opened. */
    windows,
    /** The message boxes shown so far. */
    boxes,
    /** The button pressed in the next message boxes. */
    press(position: number) {
      button = position
    },
    async ask(window: ShellWindow, channel: string, ...args: unknown[]) {
      return serve?.({ window, isTopFrame: true }, channel, args)
    },
    /** From a frame inside the page of the window. */
    async askFromFrame(window: ShellWindow, channel: string, ...args: unknown[]) {
      // Differs from ask only in the frame flag, so a test can check how requests from inner
      // frames are treated.
      return serve?.({ window, isTopFrame: false }, channel, args)
    },
  }
}
