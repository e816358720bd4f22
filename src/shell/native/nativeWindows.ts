import { setTimeout as delay } from 'node:timers/promises'
import { openWin32Windows } from './win32Windows'
import type { NativeWindow, WindowSystem } from './windowSystem'
import { openX11Windows } from './x11Windows'

const LOOK_EVERY_MS = 25

let system: WindowSystem | null | undefined

/** Null where windows are out of our reach: on macOS, on Wayland, without the native library. */
export function nativeWindows(): WindowSystem | null {
  if (system === undefined) system = openWindowSystem()
  return system
}

/** Looks until `choose` takes one of a process's windows. Null when the signal ends the search. */
export async function waitForWindow(
  pid: number,
  choose: (windows: NativeWindow[]) => NativeWindow | undefined | Promise<NativeWindow | undefined>,
  signal: AbortSignal,
): Promise<NativeWindow | null> {
  const windows = nativeWindows()
  if (!windows) return null
  while (!signal.aborted) {
    const found = await choose(windows.windowsOf(pid))
    if (found) return found
    await delay(LOOK_EVERY_MS)
  }
  return null
}

function openWindowSystem(): WindowSystem | null {
  try {
    if (process.platform === 'win32') return openWin32Windows()
    const isX11 = process.platform === 'linux' && !process.env.WAYLAND_DISPLAY
    return isX11 ? openX11Windows() : null
  } catch {
    // Windows work without these manners, and the error box must not depend on them.
    return null
  }
}
