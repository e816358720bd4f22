import { execFileSync } from 'node:child_process'
import { startVirtualDisplay } from '@shell/virtualDisplay.mjs'

/** Further than any screen reaches: the pointer stops in the last corner. */
const FAR_AWAY_PX = '30000'

/**
 * Gives this process, and the programs it starts from now on, a display that nobody else uses.
 * The pointer of a new display rests in its middle, where the windows open, and would move into
 * them between a test's own press and release.
 */
export async function useOwnDisplay(): Promise<void> {
  if (process.platform !== 'linux') return
  delete process.env.WAYLAND_DISPLAY
  process.env.DISPLAY = await startVirtualDisplay()
  execFileSync('xdotool', ['mousemove', FAR_AWAY_PX, FAR_AWAY_PX])
}
