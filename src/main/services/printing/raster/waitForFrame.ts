import type { OffscreenPage, Painting } from '@shell/desktopShell'
import { readMarkerLevel } from './frameMarker'

/** A busy computer took half a minute for a frame, and it was right. Beyond this, the painter hangs. */
const LONGEST_PAINTING_MS = 120_000
/** A page that is painted and still shows something else by then will not come right. */
const LABEL_FRAME_TIMEOUT_MS = 3000

export interface ExpectedFrame {
  level: number
  minWidth: number
  minHeight: number
}

/** Words the time-out from the last frame that was painted. */
export type DescribeTimeout = (level: number, last: (Painting & { level: number }) | null) => string

/** Paints until the picture provably shows the pages that were asked for. */
export async function waitForFrame(
  window: OffscreenPage,
  { level, minWidth, minHeight }: ExpectedFrame,
  describeTimeout: DescribeTimeout,
): Promise<Painting> {
  const start = performance.now()
  let last: (Painting & { level: number }) | null = null
  do {
    const painting = await paintInTime(window)
    if (!painting) break
    const shown = readMarkerLevel(painting, window.scale)
    const isLarge = painting.width >= minWidth && painting.height >= minHeight
    if (isLarge && shown === level) return painting
    last = { ...painting, level: shown }
  } while (performance.now() - start < LABEL_FRAME_TIMEOUT_MS)
  throw new Error(describeTimeout(level, last))
}

/** Null when the painter hangs. */
async function paintInTime(window: OffscreenPage): Promise<Painting | null> {
  let timer: NodeJS.Timeout | undefined
  const hung = new Promise<null>((resolve) => {
    timer = setTimeout(resolve, LONGEST_PAINTING_MS, null)
  })
  try {
    return await Promise.race([window.paint(), hung])
  } finally {
    clearTimeout(timer)
  }
}
