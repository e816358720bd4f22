import type { PrintBatch } from '../printTransport'
import type { RasterTarget } from '../types'

const CSS_PX_PER_INCH = 96
const MM_PER_INCH = 25.4
/** Finer bitmaps only take time: Windows draws them larger without loss. */
const MAX_GDI_RASTER_DPI = 300

/**
 * The engine cuts every length down to a 64th of a dot, and a whole number of dots often reaches it
 * a hair too short. A barcode that begins near the middle of a dot would then lose a row or a column.
 */
export const SLACK_DOTS = 1 / 128

interface RasterGeometry {
  dotsPerMm: number
  /** Dots for one CSS pixel. */
  scale: number
}

export function geometryFor(dpi: number, output: PrintBatch['output']): RasterGeometry {
  const dotsPerMm =
    output === 'gdi' ? Math.min(dpi, MAX_GDI_RASTER_DPI) / MM_PER_INCH : wholeDotsPerMm(dpi)
  return { dotsPerMm, scale: (dotsPerMm * MM_PER_INCH) / CSS_PX_PER_INCH }
}

/** Label printers have 8 or 12 dots a millimetre; their "203 dpi" is a rounded name for it. */
function wholeDotsPerMm(dpi: number): number {
  return Math.round(dpi / MM_PER_INCH)
}

export function targetOf(
  { widthMm, heightMm }: { widthMm: number; heightMm: number },
  dotsPerMm: number,
): RasterTarget {
  const toDots = (mm: number) => Math.round(mm * dotsPerMm)
  return { widthDots: toDots(widthMm), heightDots: toDots(heightMm), dotsPerMm }
}
