import { toBase64 } from '../../base64'
import { dotToMm } from '../../units'
import { SettingError } from '../settingError'
import { encodeGreyPng, type Band } from './png'
import type { ModuleMatrix } from './symbolEncoder'

const PAPER = 255
const INK = 0
/** Four metres. A canvas that is asked for more is lost, without an error. */
const MAX_SIDE_DOT = 32_767
/** Half a metre squared: far beyond any label, and still drawn at once. */
const MAX_AREA_DOTS = 4096 * 4096

/** A stretch of one row of printer dots. */
export interface DotSpan {
  readonly startDot: number
  readonly widthDot: number
}

/** Comes before any drawing: sizes come out of files, and may be anything. */
export function assertDrawable(widthDot: number, heightDot: number): void {
  if (Math.max(widthDot, heightDot) > MAX_SIDE_DOT || widthDot * heightDot > MAX_AREA_DOTS) {
    throw new SettingError(
      `条码尺寸过大，无法绘制：${dotToMm(widthDot)}mm × ${dotToMm(heightDot)}mm`,
    )
  }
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
