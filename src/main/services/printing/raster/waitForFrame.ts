import type { OffscreenPage, Painting } from '@shell/desktopShell'
import { readMarkerLevel } from './frameMarker'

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
  let last: (Painting & { level: number }) | null = null
  let isOver = false

  async function paintUntilExpected(): Promise<Painting> {
    for (;;) {
      const painting = await window.paint()
      const shown = readMarkerLevel(painting, window.scale)
      const isLarge = painting.width >= minWidth && painting.height >= minHeight
      if (isOver || (isLarge && shown === level)) return painting
      last = { ...painting, level: shown }
    }
  }

  let timer: NodeJS.Timeout | undefined
  const timeout = new Promise<never>((_resolve, reject) => {
    timer = setTimeout(() => {
      isOver = true
      reject(new Error(describeTimeout(level, last)))
    }, LABEL_FRAME_TIMEOUT_MS)
  })
  try {
    return await Promise.race([paintUntilExpected(), timeout])
  } finally {
    clearTimeout(timer)
  }
}
