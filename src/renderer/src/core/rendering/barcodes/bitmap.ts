import { toBase64 } from '../../base64'
import { encodeGreyPng, type Band } from './png'
import type { ModuleMatrix } from './symbolEncoder'

const PAPER = 255
const INK = 0

/** A stretch of one row of printer dots. */
export interface DotSpan {
  readonly startDot: number
  readonly widthDot: number
}

/** Rows of paper with black spans. */
export function band(widthDot: number, heightDot: number, spans: readonly DotSpan[] = []): Band {
  const greys = new Uint8Array(widthDot).fill(PAPER)
  for (const span of spans) greys.fill(INK, span.startDot, span.startDot + span.widthDot)
  return { greys, height: heightDot }
}

/** A matrix symbol within its quiet zone; each module is a square of whole dots. */
export function matrixBands(matrix: ModuleMatrix, moduleDot: number, quietZoneDot: number): Band[] {
  const widthDot = matrix.cols * moduleDot + 2 * quietZoneDot
  const quietZone = band(widthDot, quietZoneDot)
  const rows = Array.from({ length: matrix.rows }, (_, row) => {
    const modules = matrix.pixs.slice(row * matrix.cols, (row + 1) * matrix.cols)
    const spans = modules.flatMap((dark, column) =>
      dark === 1 ? [{ startDot: quietZoneDot + column * moduleDot, widthDot: moduleDot }] : [],
    )
    return band(widthDot, moduleDot, spans)
  })
  return [quietZone, ...rows, quietZone]
}

export function toDataUrl(widthDot: number, bands: readonly Band[]): string {
  return `data:image/png;base64,${toBase64(encodeGreyPng(widthDot, bands))}`
}
