/*
 * Keeps a list of displays that can be read without waiting, the primary one first. At the start
 * `guess` fills it from the work areas saved by an earlier run, `refresh` replaces it with what
 * the browser says, and `remember` saves the work areas for the next start.
 */
import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { isRecord, parseJson } from '@/core/document/jsonRecord'
import type { Display, Displays, Rectangle, ShellScreen } from '../desktopShell'
import { nativeWindows } from '../native/nativeWindows'
import type { DevToolsSession } from './devtools/devToolsClient'

/**
 * The last resort of `guess`. Its keys are also the fields that `isRectangle` demands of a saved
 * area.
 */
const COMMON_SCREEN = { x: 0, y: 0, width: 1920, height: 1080 }
const memoryIn = (dataFolder: string) => join(dataFolder, 'browser', 'workAreas.json')

/** The displays as they were when the browser was last asked. */
export class Screens implements ShellScreen {
  #displays: Display[] = []
  readonly #frontPage: () => Promise<DevToolsSession>

  constructor(frontPage: () => Promise<DevToolsSession>) {
    this.#frontPage = frontPage
  }

  displays() {
    return this.#displays
  }

  primary() {
    const [first] = this.#displays
    if (!first) throw new Error('The displays are known only when the shell is ready')
    return first
  }

  /**
   * The defaults apply only when nothing usable was saved: first the system's work area, then the
   * common screen. Only work areas are saved, so they stand in for the bounds too.
   */
  guess(dataFolder: string): Displays {
    const [first = nativeWindows()?.workArea() ?? COMMON_SCREEN, ...others] = recall(dataFolder)
    this.#displays = [first, ...others].map((area) => ({
      bounds: area,
      workArea: area,
      scaleFactor: 1,
    }))
    return this
  }

  remember(dataFolder: string) {
    try {
      writeFileSync(
        memoryIn(dataFolder),
        JSON.stringify(this.#displays.map(({ workArea }) => workArea)),
      )
    } catch {
      // The next start guesses less well.
    }
  }

  /**
   * The old list stays until the answer is here, and also when both ways of asking fail.
   */
  async refresh(firstPage?: DevToolsSession) {
    const page = firstPage ?? (await this.#frontPage())
    // Browsers from before the end of 2025 cannot list them.
    this.#displays = await allDisplays(page).catch(async () => [await ownDisplay(page)])
  }
}

async function allDisplays(page: DevToolsSession): Promise<Display[]> {
  const { screenInfos } = await page.send('Emulation.getScreenInfos')
  // Puts the primary screen first, as `primary` expects; the sort is stable, so the others keep
  // their order.
  return screenInfos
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

/** The one that shows the page. A page is not told where its whole screen begins. */
async function ownDisplay(page: DevToolsSession): Promise<Display> {
  // With a bar of 40 pixels at the top of a 1920 by 1080 screen, both rectangles begin at y 40,
  // with heights of 1080 and 1040.
  const expression = `(({ availLeft: x, availTop: y, availWidth, availHeight, width, height }) => ({
    bounds: { x, y, width, height },
    workArea: { x, y, width: availWidth, height: availHeight },
    scaleFactor: devicePixelRatio,
  }))(screen)`
  const { result } = await page.send('Runtime.evaluate', { expression, returnByValue: true })
  return result.value
}

function recall(dataFolder: string): Rectangle[] {
  try {
    const areas = parseJson(readFileSync(memoryIn(dataFolder), 'utf8'))
    return Array.isArray(areas) ? areas.filter(isRectangle) : []
  } catch {
    return []
  }
}

/**
 * Negative positions pass, as for a display left of the primary one; numbers written as strings do
 * not.
 */
function isRectangle(value: unknown): value is Rectangle {
  return isRecord(value) && Object.keys(COMMON_SCREEN).every((key) => Number.isFinite(value[key]))
}
