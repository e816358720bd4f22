import type { OffscreenPage, Painting } from '@shell/desktopShell'
import { readMarkerLevel } from './frameMarker'

/** A page that is painted and still shows something else by then will not come right. */
const LABEL_FRAME_TIMEOUT_MS = 3000

interface ExpectedFrame {
  level: number
  minWidth: number
  minHeight: number
}

/** Words the time-out from the last frame that was painted. */
export type DescribeTimeout = (level: number, last: Painting & { level: number }) => string

/** Paints until the picture provably shows the pages that were asked for. */
export async function waitForFrame(
  window: OffscreenPage,
  { level, minWidth, minHeight }: ExpectedFrame,
  describeTimeout: DescribeTimeout,
): Promise<Painting> {
  const start = performance.now()
  for (;;) {
    const painting = await window.paint()
    const shown = readMarkerLevel(painting, window.scale)
    const isLarge = painting.width >= minWidth && painting.height >= minHeight
    if (isLarge && shown === level) return painting
    if (performance.now() - start >= LABEL_FRAME_TIMEOUT_MS) {
      throw new Error(describeTimeout(level, { ...painting, level: shown }))
    }
  }
}
