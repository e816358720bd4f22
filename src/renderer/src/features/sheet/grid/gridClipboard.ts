import type { Ref } from 'vue'
import type { CellRange } from '@/core/sheet/cellRange'
import type { PastedBlock } from '@/core/sheet/data/readPaste'
import type { SheetSelection } from '../selection/useSelection'

/** What the grid offers to copying, cutting and pasting. Positions are those of the grid. */
export interface ClipboardHost {
  readonly selection: SheetSelection
  /** All rows shown, with that of the column names. */
  readonly rowCount: () => number
  readonly shownRows: () => readonly number[]
  readonly readCell: (row: number, col: number) => string
  readonly applyPaste: (block: PastedBlock) => void
  readonly applyClear: (range: CellRange) => void
  readonly notify: (text: string) => void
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
