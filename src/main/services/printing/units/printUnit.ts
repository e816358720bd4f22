/** A label's bitmap and its place on the page, in printer dots. */
export interface BitmapCell {
  xDot: number
  yDot: number
  widthBytes: number
  heightDots: number
  /** Rows from top to bottom; the leftmost dot is the highest bit. A set bit stays white. */
  data: Buffer
}

/** One printed page of a command job. */
export interface PrintUnit {
  cells: readonly BitmapCell[]
  copies: number
}

/** Neighbours that look the same become one with more copies: the printer gets them only once. */
export function mergeIdenticalUnits(units: readonly PrintUnit[]): PrintUnit[] {
  const merged: PrintUnit[] = []
  for (const unit of units) {
    const last = merged.at(-1)
    if (last && sameCells(last.cells, unit.cells)) last.copies += unit.copies
    else merged.push({ ...unit })
  }
  return merged
}

function sameCells(a: readonly BitmapCell[], b: readonly BitmapCell[]): boolean {
  return a.length === b.length && a.every((cell, index) => isSameCell(cell, b[index]))
}

function isSameCell(a: BitmapCell, b: BitmapCell | undefined): boolean {
  return (
    b !== undefined &&
    a.xDot === b.xDot &&
    a.yDot === b.yDot &&
    a.widthBytes === b.widthBytes &&
    a.heightDots === b.heightDots &&
    a.data.equals(b.data)
  )
}
