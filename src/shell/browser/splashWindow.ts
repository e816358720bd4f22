import type { Rectangle, ShellSplash } from '../desktopShell'
import { nativeWindows } from '../native/nativeWindows'
import type { WindowHandle } from '../native/windowSystem'
import type { BrowserWindow } from './browserWindow'
import { findWindowHandle } from './windowHandle'
import type { OpenedTarget } from './windowPage'

interface SplashParts {
  openTarget: () => Promise<OpenedTarget>
  /** The program's window over which it stands. */
  below: () => BrowserWindow | undefined
  address: string
  bounds: Rectangle
}

/** It is a picture only: whatever goes wrong with it, the program starts as it would without. */
export function openSplashWindow(parts: SplashParts): ShellSplash {
  let isClosed = false
  let below: WindowHandle | null | undefined
  const opening = open()
  opening.then((target) => target && dress(target, parts, below)).catch(() => {})

  /** The program's window is found while it is alone: the two are alike in title and shape. */
  async function open() {
    await Promise.resolve()
    below = await parts.below()?.nativeHandle()
    return isClosed ? null : parts.openTarget()
  }

  return {
    close() {
      isClosed = true
      opening
        .then((target) => target?.browser.send('Target.closeTarget', { targetId: target.id }))
        .catch(() => {})
    },
  }
}

async function dress(target: OpenedTarget, parts: SplashParts, below?: WindowHandle | null) {
  const { session } = target
  // The browser's own keys would open developer tools and other windows.
  void session.send('Input.setIgnoreInputEvents', { ignore: true })
  void session.send('Page.navigate', { url: parts.address })
  // The browser gives every new window the keyboard.
  try {
    if (below) await standAbove(target, below)
  } finally {
    parts.below()?.focus()
  }
  await moveTo(target, parts.bounds)
}

/** Where the system's windows are out of reach, it keeps its title bar. */
async function standAbove(target: OpenedTarget, below: WindowHandle) {
  const handle = await findWindowHandle(target)
  const windows = nativeWindows()
  if (!windows || !handle) return
  windows.removeFrame(handle)
  windows.hideFromTaskbar(handle)
  windows.keepAbove(handle, below, { isModal: false })
}

async function moveTo({ browser, id: targetId }: OpenedTarget, bounds: Rectangle) {
  const { x: left, y: top, width, height } = bounds
  const { windowId } = await browser.send('Browser.getWindowForTarget', { targetId })
  await browser.send('Browser.setWindowBounds', { windowId, bounds: { left, top, width, height } })
}
