import type { OffscreenPage, Painting } from '@shell/desktopShell'
import { prepareImagesForRaster, waitForFontsReady } from '../pages/pageContent'
import type { RasterTarget } from '../types'
import { MARKER_CSS_PX, markerGray, markerLevel } from './frameMarker'
import { SLACK_DOTS } from './rasterGeometry'
import { putStrokesOnDots } from './strokesOnDots'
import { waitForFrame, type DescribeTimeout } from './waitForFrame'

interface LabelPainting {
  window: OffscreenPage
  target: RasterTarget
  /** How many pages share a frame, one below the other. */
  perFrame: number
  markerId: string
  describeTimeout: DescribeTimeout
}

interface LabelFrame {
  painting: Painting
  /** The position of its first page in the document. */
  start: number
  /** Its pages lie one below the other, each as many rows as the target has. */
  count: number
}

/** Loads the document, complete with fonts and pictures. */
export async function openLabels(
  { window, target, perFrame }: LabelPainting,
  htmlPath: string,
  mark: (stage: string) => void = () => {},
): Promise<void> {
  await sizeFor(window, target, perFrame)
  await window.load(htmlPath)
  mark('载入页面')
  await waitForFontsReady(window)
  mark('等字体')
  await prepareImagesForRaster(window)
  await putStrokesOnDots(window, target)
}

/** Paints the pages in order, some at a time. */
export async function* paintLabels(
  painting: LabelPainting,
  pageCount: number,
): AsyncGenerator<LabelFrame> {
  const { perFrame } = painting
  const paintFrom = (start: number) =>
    paintFrame(painting, start, Math.min(perFrame, pageCount - start))

  let next = paintFrom(0)
  for (let start = 0; start < pageCount; start += perFrame) {
    const frame = await next
    if (start + perFrame < pageCount) {
      // The browser goes on while this frame is taken apart.
      next = paintFrom(start + perFrame)
      // Nobody waits for it when that fails.
      next.catch(() => {})
    }
    yield frame
  }
}

async function paintFrame(
  { window, target, perFrame, markerId, describeTimeout }: LabelPainting,
  start: number,
  count: number,
): Promise<LabelFrame> {
  if (count < perFrame) await sizeFor(window, target, count)
  const level = markerLevel(start / perFrame)
  const spacing = target.heightDots / window.scale
  const slack = SLACK_DOTS / window.scale
  await window.run(showLabels, { start, count, spacing, slack, markerId, gray: markerGray(level) })
  const minHeight = target.heightDots * count
  const expected = { level, minWidth: target.widthDots, minHeight }
  return { painting: await waitForFrame(window, expected, describeTimeout), start, count }
}

function sizeFor(
  window: OffscreenPage,
  { widthDots, heightDots }: RasterTarget,
  pageCount: number,
) {
  return window.setSize({
    // A page may end between two dots: one that is wider than the window would get a scroll bar.
    width: Math.ceil((widthDots + 1) / window.scale),
    height: Math.ceil((heightDots * pageCount) / window.scale) + MARKER_CSS_PX,
  })
}

interface ShownLabels {
  start: number
  count: number
  /** From one page to the next, in CSS pixels. */
  spacing: number
  /** Added to what must be whole dots, in CSS pixels. */
  slack: number
  markerId: string
  gray: number
}

/**
 * Runs in the page. Left to themselves, pages begin between two dots, and later ones of a frame
 * are painted differently or show a row of their neighbour. So each is put on a whole dot.
 */
function showLabels({ start, count, spacing, slack, markerId, gray }: ShownLabels) {
  const pages = [...document.querySelectorAll<HTMLElement>('.page')]
  const shown = pages.slice(start, start + count)
  for (const page of pages) page.style.display = shown.includes(page) ? 'block' : 'none'
  const marker = document.getElementById(markerId)
  if (marker) marker.style.background = `rgb(${gray}, ${gray}, ${gray})`
  for (const [index, element] of (marker ? [...shown, marker] : shown).entries()) {
    element.style.position = 'absolute'
    element.style.top = `${index * spacing + slack}px`
  }
  for (const { style } of shown.flatMap((page) => [...page.querySelectorAll('img')])) {
    style.width = `calc(${style.width} + ${slack}px)`
    style.height = `calc(${style.height} + ${slack}px)`
  }
}
