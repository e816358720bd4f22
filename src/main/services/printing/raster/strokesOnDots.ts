import type { OffscreenPage } from '@shell/desktopShell'
import type { RasterTarget } from '../types'
import { SLACK_DOTS } from './rasterGeometry'

/**
 * The engine cuts the border of a frame down to whole dots, but gives a line of the same width every
 * dot that it mostly covers. Here both have the nearest whole number, wherever they lie.
 */
export function putStrokesOnDots(
  window: OffscreenPage,
  { dotsPerMm }: Pick<RasterTarget, 'dotsPerMm'>,
): Promise<void> {
  return window.run(roundStrokes, { dotsPerMm, slack: SLACK_DOTS, scale: window.scale })
}

interface DotScale {
  dotsPerMm: number
  /** Added to whole dots. */
  slack: number
  /** Dots for one CSS pixel. */
  scale: number
}

/** Runs in the page. Frames and broken lines are borders, a solid line is a thin filled box. */
function roundStrokes({ dotsPerMm, slack, scale }: DotScale) {
  const round = (length: string) =>
    `${(Math.max(1, Math.round(Number.parseFloat(length) * dotsPerMm)) + slack) / scale}px`
  const sides = ['top', 'right', 'bottom', 'left'].map((side) => `border-${side}-width`)
  for (const { style } of document.querySelectorAll<HTMLElement>('.label > div')) {
    const borders = sides.filter((side) => style.getPropertyValue(side).endsWith('mm'))
    for (const side of borders) style.setProperty(side, round(style.getPropertyValue(side)))
    if (borders.length > 0 || style.background === '') continue
    const thickness =
      Number.parseFloat(style.width) < Number.parseFloat(style.height) ? 'width' : 'height'
    style[thickness] = round(style[thickness])
  }
}
