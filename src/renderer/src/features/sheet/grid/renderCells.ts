import { getColumnWidth, type ColumnLayout, type RowLayout } from '@/core/sheet/gridGeometry'

/** What the grid knows of its cells. Row 0 holds the column names. */
export interface CellSource {
  readonly columnLayout: ColumnLayout
  readonly rowLayout: RowLayout
  readonly cellText: (row: number, col: number) => string
  readonly columnFiltered: (col: number) => boolean
  /** The column whose filter panel is open. */
  readonly openFilter: number | null
  /** The column of the print quantities. */
  readonly rightAlignedColIndex: number | null
  readonly rowRepeated: (row: number) => boolean
  readonly cellError: (row: number, col: number) => boolean
  readonly cellHit: (row: number, col: number) => boolean
}

/** Gathered once for a column, not for each of its cells. */
export interface RenderColumn {
  readonly colIndex: number
  readonly style: string
  /** More characters than this never fit, however narrow they are. */
  readonly textLimit: number
  readonly isBlank: boolean
  readonly isRightAligned: boolean
}

interface RenderCell {
  readonly colIndex: number
  readonly text: string
  readonly classes: string
  readonly style: string
}

const NARROWEST_CHARACTER_PX = 2

export function renderColumn(source: CellSource, colIndex: number): RenderColumn {
  const widthPx = getColumnWidth(source.columnLayout, colIndex)
  return {
    colIndex,
    style: `width: ${widthPx}px`,
    textLimit: Math.ceil(widthPx / NARROWEST_CHARACTER_PX),
    isBlank: colIndex >= source.columnLayout.dataColCount,
    isRightAligned: colIndex === source.rightAlignedColIndex,
  }
}

/** The cells of a data row. */
export function renderCells(
  // Taken apart once: each look into the pane's properties is watched, which adds up over a screen.
  { rowLayout, cellText, cellHit, cellError, rowRepeated }: CellSource,
  rowIndex: number,
  columns: readonly RenderColumn[],
): RenderCell[] {
  const isBlankRow = rowIndex > rowLayout.dataRowCount
  const rowClasses = rowRepeated(rowIndex) ? 'cell is-repeated' : 'cell'
  return columns.map(({ colIndex, style, isBlank, isRightAligned, textLimit }) => {
    if (isBlank || isBlankRow) return { colIndex, text: '', classes: 'cell', style }
    let classes = rowClasses
    if (isRightAligned) classes += ' is-right'
    if (cellError(rowIndex, colIndex)) classes += ' is-error'
    if (cellHit(rowIndex, colIndex)) classes += ' is-hit'
    const text = visiblePart(cellText(rowIndex, colIndex), textLimit)
    return { colIndex, text, classes, style }
  })
}

/** The browser shapes every character it is given, also those behind the next cell. */
function visiblePart(text: string, limit: number): string {
  return text.length > limit ? text.replace(/\s+/g, ' ').slice(0, limit) : text
}
