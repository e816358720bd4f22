import { nativeWindows, waitForWindow } from '../native/nativeWindows'
import type { NativeWindow, WindowHandle } from '../native/windowSystem'
import type { OpenedTarget } from './windowPage'

/** A window is on the desktop long before; in a sandbox of its own the browser's are never found. */
const SEARCH_MS = 3000

/** Each belongs to one open window. */
const taken = new Set<WindowHandle>()

/**
 * The browser does not say which of the system's windows shows a page. It is the one with the
 * page's title, and among several of those the one of the same shape.
 */
export async function findWindowHandle(target: OpenedTarget): Promise<WindowHandle | null> {
  if (!nativeWindows()) return null
  const { processInfo } = await target.browser.send('SystemInfo.getProcessInfo')
  const pid = processInfo.find(({ type }) => type === 'browser')?.id ?? -1
  const search = AbortSignal.timeout(SEARCH_MS)
  const found = await waitForWindow(pid, (windows) => chooseWindow(target, windows), search)
  if (!found) return null
  taken.add(found.handle)
  target.session.once('ended', () => taken.delete(found.handle))
  return found.handle
}

async function chooseWindow({ browser, id: targetId }: OpenedTarget, windows: NativeWindow[]) {
  const [{ targetInfo }, { bounds }] = await Promise.all([
    browser.send('Target.getTargetInfo', { targetId }),
    browser.send('Browser.getWindowForTarget', { targetId }),
  ])
  // Sizes cannot be compared: the system counts dots, the browser scaled pixels.
  const shape = (bounds.width ?? 1) / (bounds.height ?? 1)
  const unlikeness = ({ width, height }: NativeWindow) => Math.abs(width / height - shape)
  return windows
    .filter(({ handle, title }) => !taken.has(handle) && title.includes(targetInfo.title))
    .toSorted((a, b) => unlikeness(a) - unlikeness(b))[0]
}
