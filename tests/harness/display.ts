import { startVirtualDisplay } from '../../src/shell/virtualDisplay.mjs'

/** Windows need a display: one serves the whole run of the tests. */
export default async function provideDisplay(): Promise<void> {
  const hasOne = process.platform !== 'linux' || process.env.DISPLAY || process.env.WAYLAND_DISPLAY
  if (!hasOne) process.env.DISPLAY = await startVirtualDisplay()
}
