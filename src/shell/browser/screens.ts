import type { Display, ShellScreen } from '../desktopShell'
import type { DevToolsSession } from './devtools/devToolsClient'

/** The displays as they were when the browser was last asked. */
export class Screens implements ShellScreen {
  #displays: Display[] = []

  displays() {
    return this.#displays
  }

  primary() {
    const [first] = this.#displays
    if (!first) throw new Error('The displays are known only when the shell is ready')
    return first
  }

  async refresh(page: DevToolsSession) {
    const { screenInfos } = await page.send('Emulation.getScreenInfos')
    this.#displays = screenInfos
      .toSorted((a, b) => Number(b.isPrimary) - Number(a.isPrimary))
      .map((screen) => ({
        bounds: { x: screen.left, y: screen.top, width: screen.width, height: screen.height },
        workArea: {
          x: screen.availLeft,
          y: screen.availTop,
          width: screen.availWidth,
          height: screen.availHeight,
        },
        scaleFactor: screen.devicePixelRatio,
      }))
  }
}
