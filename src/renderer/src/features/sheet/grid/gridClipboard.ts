import type { Ref } from 'vue'
import type { CellPosition, CellRange } from '@/core/sheet/cellRange'
import type { ImportMode } from '@/core/sheet/data/prepareImport'
import type { SheetSelection } from '../selection/useSelection'

/** What the grid offers to copying, cutting and pasting. Positions are those of the grid. */
export interface ClipboardHost {
  readonly selection: SheetSelection
  /** With the row of column names. */
  readonly rowCount: () => number
  readonly columnCount: () => number
  /** Without any text, shown or not. */
  readonly isBlank: () => boolean
  readonly readCell: (row: number, col: number) => string
  readonly applyPaste: (paste: PlacedPaste) => void
  readonly applyClear: (range: CellRange) => void
  readonly notify: (text: string) => void
}

/**
 * A whole table comes in like a file. "columns" begin with their headers and make new ones where the
 * sheet ends; "cells" have none.
 */
export interface PlacedPaste {
  readonly kind: ImportMode | 'columns' | 'cells'
  readonly start: CellPosition
  readonly lines: readonly (readonly string[])[]
}

/** The clipboard events of the grid's body arrive here. */
export interface GridClipboard {
  readonly copy: (event: ClipboardEvent) => void
  readonly cut: (event: ClipboardEvent) => void
  readonly paste: (event: ClipboardEvent) => void
  /** In rows, while a large paste is being prepared. */
  readonly progress: Readonly<Ref<PasteProgress | null>>
  readonly cancelPaste: () => void
}

export interface PasteProgress {
  readonly completed: number
  readonly total: number
}
