import type { LabelLayout } from '../document/records'
import { isCommandOutput, type PrintOutput } from '../printing/printMethod'
import {
  computePageGeometry,
  isMultiUp,
  tscRowGeometry,
  type PageGeometry,
  type PlacedLayout,
} from '../rendering/pageGeometry'

export interface PaperSize {
  /** The name of the first template on this paper. */
  readonly name: string
  readonly widthMm: number
  readonly heightMm: number
}

type PaperLayout = Pick<PlacedLayout, 'width' | 'height'> & Partial<PlacedLayout>

/** Equal for two labels exactly when they need the same paper. Margins of single labels do not count. */
export function paperLayoutKey(label: PaperLayout): string {
  const layout = layoutOf(label)
  const { width, height, cols, rows, gap, rowGap, marginTop, marginLeft } = layout
  return isMultiUp(layout)
    ? [width, height, cols, rows, gap, rowGap, marginTop, marginLeft].join('|')
    : `${width}x${height}`
}

export function distinctPaperCount(labels: readonly PaperLayout[]): number {
  return new Set(labels.map(paperLayoutKey)).size
}

export function templatePaperSizes(
  templates: readonly { readonly name: string; readonly label: PaperLayout }[],
): PaperSize[] {
  const sizes = new Map<string, PaperSize>()
  for (const { name, label } of templates) {
    const key = paperLayoutKey(label)
    if (!sizes.has(key)) sizes.set(key, { name, widthMm: label.width, heightMm: label.height })
  }
  return [...sizes.values()]
}

/** One printed page of several labels; a single label is its own page and has none. */
export function printPageGeometry(label: LabelLayout, output: PrintOutput): PageGeometry | null {
  if (!isMultiUp(label)) return null
  return isCommandOutput(output) ? tscRowGeometry(label) : computePageGeometry(label)
}

function layoutOf(label: PaperLayout): Required<PlacedLayout> {
  const { width, height, cols = 1, rows = 1, gap = 0, marginTop = 0, marginLeft = 0 } = label
  return { width, height, cols, rows, gap, rowGap: label.rowGap ?? gap, marginTop, marginLeft }
}
