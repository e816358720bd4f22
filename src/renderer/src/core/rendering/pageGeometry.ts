import { printRules } from '@/config/printRules'
import type { PageSizeMicrons } from '@/core/printing/pageSize'
import type { LabelLayout } from '../document/records'
import { toPositiveInteger } from './pagination'

/** A page of several labels, in millimetres. */
export interface PageGeometry {
  readonly cols: number
  readonly rows: number
  readonly perPage: number
  readonly widthMm: number
  readonly heightMm: number
  readonly labelWidthMm: number
  readonly labelHeightMm: number
  /** Row by row, from the left; never more than `MAX_SLOTS`. */
  readonly slots: readonly PageSlot[]
}

export interface PageSlot {
  readonly col: number
  readonly row: number
  /** The label's top left corner on the page. */
  readonly xMm: number
  readonly yMm: number
}

interface LayoutWidthCheck {
  readonly ok: boolean
  readonly rowWidthMm: number
  readonly maxWidthMm: number
}

/** A label that was never filled has one gap for both directions. */
export type PlacedLayout = Pick<
  LabelLayout,
  'width' | 'height' | 'cols' | 'rows' | 'gap' | 'marginTop' | 'marginLeft'
> &
  Partial<Pick<LabelLayout, 'rowGap'>>

/** No real sheet has as many, but a file may ask for millions: those get their size and a corner. */
const MAX_SLOTS = 10_000

/** The page ends with its last column and its last row: there is no margin behind them. */
export function computePageGeometry(layout: PlacedLayout): PageGeometry {
  const { width: labelWidthMm, height: labelHeightMm } = layout
  const cols = toPositiveInteger(layout.cols)
  const rows = toPositiveInteger(layout.rows)
  const gap = nonNegativeMm(layout.gap)
  const rowGap = nonNegativeMm(layout.rowGap ?? gap)
  const marginLeft = nonNegativeMm(layout.marginLeft)
  const marginTop = nonNegativeMm(layout.marginTop)

  const slots = Array.from({ length: Math.min(cols * rows, MAX_SLOTS) }, (_, index) => {
    const col = index % cols
    const row = Math.floor(index / cols)
    return {
      col,
      row,
      xMm: marginLeft + col * (labelWidthMm + gap),
      yMm: marginTop + row * (labelHeightMm + rowGap),
    }
  })
  return {
    cols,
    rows,
    perPage: cols * rows,
    widthMm: marginLeft + cols * labelWidthMm + (cols - 1) * gap,
    heightMm: marginTop + rows * labelHeightMm + (rows - 1) * rowGap,
    labelWidthMm,
    labelHeightMm,
    slots,
  }
}

/** Command printers feed one row of labels at a time. */
export function tscRowGeometry(layout: PlacedLayout): PageGeometry {
  return computePageGeometry({ ...layout, rows: 1, marginTop: 0 })
}

export function isMultiUp({ cols, rows }: Pick<LabelLayout, 'cols' | 'rows'>): boolean {
  return toPositiveInteger(cols) * toPositiveInteger(rows) > 1
}

export function checkLayoutWidth(
  layout: PlacedLayout,
  maxWidthMm: number = printRules.maxLabelWidthMm,
): LayoutWidthCheck {
  const rowWidthMm = round2(computePageGeometry(layout).widthMm)
  return { ok: rowWidthMm <= maxWidthMm, rowWidthMm, maxWidthMm }
}

/** The page size that goes to the printer with its document. */
export function toPageSizeMicrons({
  widthMm,
  heightMm,
}: Pick<PageGeometry, 'widthMm' | 'heightMm'>): PageSizeMicrons {
  return { width: Math.round(widthMm * 1000), height: Math.round(heightMm * 1000) }
}

/** Page lengths have 2 decimals, halves upward. */
export function round2(mm: number): number {
  return Math.round(mm * 100) / 100
}

/** Whatever is no usable length counts as 0. */
function nonNegativeMm(value: number): number {
  return Number.isFinite(value) ? Math.max(0, value) : 0
}
