import { getColumnWidth, type ColumnLayout, type RowLayout } from '@/core/sheet/gridGeometry'

/** What the grid knows of its cells. Row 0 holds the column names. */
export interface CellSource {
  readonly columnLayout: ColumnLayout
  readonly rowLayout: RowLayout
  readonly cellText: (row: number, col: number) => string
  readonly columnFiltered: (col: number) => boolean
  /** That of the print quantities. */
  readonly rightAlignedColIndex: number | null
  readonly rowRepeated: (row: number) => boolean
  readonly cellError: (row: number, col: number) => boolean
  readonly cellHit: (row: number, col: number) => boolean
}

/** Gathered once for a column, not for each of its cells. */
export interface RenderColumn {
  readonly colIndex: number
  readonly style: string
  readonly isBlank: boolean
  readonly isRightAligned: boolean
  readonly isFiltered: boolean
}

export interface RenderCell {
  readonly colIndex: number
  readonly text: string
  readonly style: string
  readonly classes: string
  /** The sign of the filter button; none but in the names row. */
  readonly filter: 'open' | 'active' | null
}

export function renderColumn(source: CellSource, colIndex: number): RenderColumn {
  const isBlank = colIndex >= source.columnLayout.dataColCount
  return {
    colIndex,
    style: `width: ${getColumnWidth(source.columnLayout, colIndex)}px`,
    isBlank,
    isRightAligned: colIndex === source.rightAlignedColIndex,
    isFiltered: !isBlank && source.columnFiltered(colIndex),
  }
}

export function renderCells(
  // Taken apart once: each look into the pane's properties is watched, which adds up over a screen.
  { rowLayout, cellText, cellHit, cellError, rowRepeated }: CellSource,
  rowIndex: number,
  columns: readonly RenderColumn[],
): RenderCell[] {
  const isBlankRow = rowIndex > rowLayout.dataRowCount
  const isNamesRow = rowIndex === 0
  const rowClasses = !isNamesRow && rowRepeated(rowIndex) ? 'cell is-repeated' : 'cell'
  return columns.map(({ colIndex, style, isBlank, isRightAligned, isFiltered }) => {
    if (isBlank || isBlankRow) return { colIndex, text: '', style, classes: 'cell', filter: null }
    let classes = rowClasses
    if (isRightAligned && !isNamesRow) classes += ' is-right'
    if (!isNamesRow && cellError(rowIndex, colIndex)) classes += ' is-error'
    if (cellHit(rowIndex, colIndex)) classes += ' is-hit'
    const filter = isFiltered ? 'active' : 'open'
    return {
      colIndex,
      text: cellText(rowIndex, colIndex),
      style,
      classes,
      filter: isNamesRow ? filter : null,
    }
  })
}
