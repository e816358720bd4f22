import type { OffscreenPage, Painting } from '../../../../shell/desktopShell'
import { prepareImages, waitForFontsReady } from '../pages/pageContent'
import type { RasterTarget } from '../types'
import { MARKER_CSS_PX, markerGray, markerLevel } from './frameMarker'
import { toCssPixels } from './rasterGeometry'
import { waitForFrame, type DescribeTimeout } from './waitForFrame'

export interface LabelPainting {
  window: OffscreenPage
  target: RasterTarget
  /** How many pages share a frame, one below the other. */
  perFrame: number
  markerId: string
  describeTimeout: DescribeTimeout
}

export interface LabelFrame {
  painting: Painting
  /** The position of its first page in the document. */
  start: number
  /** For each page the row of the frame where it begins. */
  originRows: number[]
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
  await prepareImages(window)
}

/** Paints the pages in order, some at a time. */
export async function* paintLabels(
  { window, target, perFrame, markerId, describeTimeout }: LabelPainting,
  pageCount: number,
): AsyncGenerator<LabelFrame> {
  for (let index = 0, start = 0; start < pageCount; index++, start += perFrame) {
    const count = Math.min(perFrame, pageCount - start)
    if (count < perFrame) await sizeFor(window, target, count)
    const originRows = Array.from({ length: count }, (_, offset) =>
      Math.round(offset * target.heightMm * target.dotsPerMm),
    )
    const level = markerLevel(index)
    const tops = originRows.map((row) => row / window.scale)
    await window.run(showLabels, start, tops, markerId, markerGray(level))
    const expected = {
      level,
      minWidth: target.widthDots,
      minHeight: Math.round(target.heightDots * count),
    }
    yield { painting: await waitForFrame(window, expected, describeTimeout), start, originRows }
  }
}

function sizeFor(window: OffscreenPage, { widthMm, heightMm }: RasterTarget, pageCount: number) {
  return window.setSize({
    width: Math.ceil(toCssPixels(widthMm)),
    height: Math.ceil(toCssPixels(heightMm) * pageCount) + MARKER_CSS_PX,
  })
}

/**
 * Runs in the page. The browser lays out in 64ths of a pixel, which adds up from page to page: each
 * is moved to its exact place, so that the last one of a frame is painted like the first.
 */
function showLabels(start: number, tops: readonly number[], markerId: string, gray: number) {
  const pages = [...document.querySelectorAll<HTMLElement>('.page')]
  const shown = pages.slice(start, start + tops.length)
  for (const page of pages) page.style.display = shown.includes(page) ? 'block' : 'none'
  const moves = shown.map((page, index) => (tops[index] ?? 0) - page.getBoundingClientRect().top)
  for (const [index, page] of shown.entries()) {
    page.style.position = 'relative'
    page.style.top = `${moves[index]}px`
  }
  const marker = document.getElementById(markerId)
  if (marker) marker.style.background = `rgb(${gray}, ${gray}, ${gray})`
}
