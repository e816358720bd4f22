/** In millimetres from the top left corner of the label. */
export interface MmPoint {
  readonly x: number
  readonly y: number
}

export interface MmSize {
  readonly width: number
  readonly height: number
}

export interface MmRect extends MmPoint, MmSize {}

export interface MmBounds {
  readonly left: number
  readonly right: number
  readonly top: number
  readonly bottom: number
}

/** Takes at least one rectangle. */
export function boundsFor(rects: readonly MmRect[]): MmBounds {
  return {
    left: Math.min(...rects.map((rect) => rect.x)),
    right: Math.max(...rects.map((rect) => rect.x + rect.width)),
    top: Math.min(...rects.map((rect) => rect.y)),
    bottom: Math.max(...rects.map((rect) => rect.y + rect.height)),
  }
}

export function boundingBox(rects: readonly MmRect[]): MmRect | null {
  if (rects.length === 0) return null
  const { left, right, top, bottom } = boundsFor(rects)
  return { x: left, y: top, width: right - left, height: bottom - top }
}

/** The rectangle between two corners, in whichever order they come. */
export function marqueeRect(start: MmPoint, end: MmPoint): MmRect {
  return {
    x: Math.min(start.x, end.x),
    y: Math.min(start.y, end.y),
    width: Math.abs(end.x - start.x),
    height: Math.abs(end.y - start.y),
  }
}

/** Touching counts: a thin line has next to no area. */
export function rectsIntersect(a: MmRect, b: MmRect): boolean {
  return (
    a.x <= b.x + b.width && a.x + a.width >= b.x && a.y <= b.y + b.height && a.y + a.height >= b.y
  )
}

/** How far the rectangle reaches beyond the paper; negative when it lies within. */
export function overhang({ x, y, width, height }: MmRect, paper: MmSize): number {
  return Math.max(-x, -y, x + width - paper.width, y + height - paper.height)
}

/** The box of an element, without the rest of it. */
export function rectOf({ x, y, width, height }: MmRect): MmRect {
  return { x, y, width, height }
}
