/*
 * Drives one document through a window, from loading to handing over each page as part of a
 * painted frame. Page count and label places are read once the document is loaded, and places are
 * moved onto dots before painting starts. Each page is awaited by the consumer before the next, so
 * pages go out in document order.
 */
import type { OffscreenPage } from '@shell/desktopShell'
import { countLabels } from '../pages/pageContent'
import type { StageTimer } from '../stageTimer'
import type { RasterPage, RasterTarget } from '../types'
import { openLabels, paintLabels } from './paintLabels'
import { putSlotsOnDots, readPageSlots } from './pageSlots'
import type { DescribeTimeout } from './waitForFrame'

export const RASTER_MARKER_ID = 'tsc-frame-marker'
/** Higher frames take longer than they save. */
const MAX_FRAME_DOTS = 6000
export const MAX_LABELS_PER_FRAME = 16

interface RasterRun {
  window: OffscreenPage
  /** The document with its frame marker. */
  htmlPath: string
  /** One for each page. */
  copies: readonly number[]
  target: RasterTarget
  timer: StageTimer
  maxPerFrame: number
}

/** Paints the pages of a document in order and answers their number. */
export async function rasterizeLabels(
  { window, htmlPath, copies, target, timer, maxPerFrame }: RasterRun,
  consume: (page: RasterPage) => Promise<void>,
): Promise<number> {
  const run = {
    window,
    target,
    perFrame: labelsPerFrame(target.heightDots, maxPerFrame),
    markerId: RASTER_MARKER_ID,
    describeTimeout,
  }
  await openLabels(run, htmlPath, timer.mark)
  const pageCount = await countLabels(window)
  // Checked before any page goes out, since copies are matched to pages by position.
  if (pageCount !== copies.length) {
    throw new Error(`页面里有 ${pageCount} 张标签，份数却给了 ${copies.length} 个`)
  }
  const slots = await readPageSlots(window)
  // Flattening keeps document order, by which the places find their elements again.
  await putSlotsOnDots(window, slots.flat(), target)
  timer.mark('等条码')
  for await (const { painting, start, count } of paintLabels(run, pageCount)) {
    const { pixels, width, height } = painting
    const frame = { frame: pixels, frameWidth: width, frameHeight: height }
    for (let page = start; page < start + count; page++) {
      // Pages of a frame share its pixels: with 480 rows each, the third begins at row 960.
      const originY = (page - start) * target.heightDots
      await consume({ ...frame, originY, slots: slots[page] ?? [], copies: copies[page] ?? 1 })
    }
  }
  timer.mark('画成位图并交出')
  return pageCount
}

function labelsPerFrame(heightDots: number, maxPerFrame: number): number {
  const fitting = Math.floor(MAX_FRAME_DOTS / Math.max(1, heightDots))
  // At 480 dots 12 pages fit; at 7000 none would, so one is still painted.
  return Math.max(1, Math.min(maxPerFrame, MAX_LABELS_PER_FRAME, fitting))
}

/**
 * A level of null brings Latin letters into the parentheses, so the user's text loses them.
 */
const describeTimeout: DescribeTimeout = (level, last) =>
  `标签画面渲染超时（最后一帧 ${last.width}×${last.height}，色块 ${last.level}，应为 ${level}）`
