import type { EventChannel, Events } from '@bridge/contract'
import type { ShellWindow } from '@shell/desktopShell'

/** An event to a window that is not open is dropped. */
export function sendEvent<C extends EventChannel>(
  window: ShellWindow | null,
  channel: C,
  payload: Events[C],
): void {
  window?.send(channel, payload)
}
