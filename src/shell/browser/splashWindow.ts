import type { Rectangle, ShellSplash } from '../desktopShell'
import { nativeWindows } from '../native/nativeWindows'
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
  const opening = open()
  opening.then((target) => target && dress(target, parts)).catch(() => {})

  /** The browser's one thread serves the program's first window first. */
  async function open() {
    await Promise.resolve()
    await parts.below()?.opened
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

async function dress(target: OpenedTarget, parts: SplashParts) {
  const { session } = target
  // The browser's own keys would open developer tools and other windows.
  void session.send('Input.setIgnoreInputEvents', { ignore: true })
  void session.send('Page.navigate', { url: parts.address })
  const below = parts.below()
  // The browser gives every new window the keyboard.
  try {
    await standAbove(target, below)
  } finally {
    below?.focus()
  }
  await moveTo(target, parts.bounds)
}

/** Where the system's windows are out of reach, it keeps its title bar. */
async function standAbove(target: OpenedTarget, below: BrowserWindow | undefined) {
  // First: both have the product's name in their title.
  const belowHandle = await below?.nativeHandle()
  const handle = await findWindowHandle(target)
  const windows = nativeWindows()
  if (!windows || !handle) return
  windows.removeFrame(handle)
  windows.hideFromTaskbar(handle)
  if (belowHandle) windows.keepAbove(handle, belowHandle, { isModal: false })
}

async function moveTo({ browser, id: targetId }: OpenedTarget, bounds: Rectangle) {
  const { x: left, y: top, width, height } = bounds
  const { windowId } = await browser.send('Browser.getWindowForTarget', { targetId })
  await browser.send('Browser.setWindowBounds', { windowId, bounds: { left, top, width, height } })
}
