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
  /** The work area of the primary display. */
  workArea: () => Rectangle | null
  /** With `isModal` the owner also hands the keyboard on, where the system can. */
  keepAbove: (window: WindowHandle, owner: WindowHandle, options: { isModal: boolean }) => void
  /** Takes title bar and border away. */
  removeFrame: (window: WindowHandle) => void
  hideFromTaskbar: (window: WindowHandle) => void
  /** Only where the system draws them: on Windows the browser draws its own. */
  titleBars?: TitleBars
}

/** What is written here holds until the window's owner writes again. */
export interface TitleBars {
  /** Each call of the answer lists the windows made since, also those not yet shown. */
  watchNewWindows: () => () => Pick<NativeWindow, 'handle' | 'title'>[]
  setTitle: (window: WindowHandle, title: string) => void
  /** Null when there is none to be seen. */
  iconOf: (window: WindowHandle) => 'grey' | 'coloured' | null
  hideIcon: (window: WindowHandle) => void
}
