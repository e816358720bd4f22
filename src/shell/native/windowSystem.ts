import type { Rectangle, Size } from '../desktopShell'

/** A window as the system knows it: its number on X11, its handle on Windows. */
export type WindowHandle = bigint

export interface NativeWindow extends Size {
  handle: WindowHandle
  title: string
}

/** What the browser cannot do for its windows. A window that has gone meanwhile is no failure. */
export interface WindowSystem {
  /** The windows of a process that are on the desktop. */
  windowsOf: (pid: number) => NativeWindow[]
  /** Of the primary display. */
  workArea: () => Rectangle | null
  /** With `isModal` the owner also hands the keyboard on, where the system can. */
  keepAbove: (window: WindowHandle, owner: WindowHandle, options: { isModal: boolean }) => void
  /** Takes title bar and border away. */
  removeFrame: (window: WindowHandle) => void
  hideFromTaskbar: (window: WindowHandle) => void
}
