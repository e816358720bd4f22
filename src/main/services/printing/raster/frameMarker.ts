import { printRules } from '@/config/printRules'
import type { Painting } from '@shell/desktopShell'

/** The side of the square below the last page whose grey tells the frames apart. */
export const MARKER_CSS_PX = 4
const MARKER_STEP = 16
/** One less than there are steps: the last one is the white of paper, which no frame expects. */
const MARKER_CYCLE = 15

export function withFrameMarker(html: string, id: string): string {
  const size = `${MARKER_CSS_PX}px`
  const marker = `<div id="${id}" style="width:${size};height:${size};background:${printRules.paperColor}"></div>`
  const bodyEnd = html.lastIndexOf('</body>')
  return bodyEnd === -1 ? html + marker : html.slice(0, bodyEnd) + marker + html.slice(bodyEnd)
}

export function markerLevel(frameIndex: number): number {
  return frameIndex % MARKER_CYCLE
}

/** The middle of a step, so that no rounding reaches the next. */
export function markerGray(level: number): number {
  return level * MARKER_STEP + MARKER_STEP / 2
}

/** Reads the middle of the square, counted from the bottom left corner. */
export function readMarkerLevel({ pixels, width, height }: Painting, scale: number): number {
  const x = Math.min(width - 1, Math.floor((MARKER_CSS_PX / 2) * scale))
  const y = Math.max(0, height - Math.ceil((MARKER_CSS_PX / 2) * scale))
  const start = (y * width + x) * 4
  const [blue = 0, green = 0, red = 0] = pixels.subarray(start, start + 3)
  return Math.floor((blue + green + red) / 3 / MARKER_STEP)
}
