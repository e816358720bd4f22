import { columnsRead, findColumnBinding } from '../document/columnBinding'
import type { ElementSource, LabelElement, PrintConfig, SheetColumn } from '../document/records'
import { isInPrintRange, rowNumberOf } from '../quantity/printRange'
import { countOfCells } from '../quantity/rowCount'
import { isBlank } from '../rendering/hiddenEnds'
import type { StoredRow } from '../sheet/data/storedRow'

/** Rows that ask for labels and have nothing to put on them, such as the total below an order. */
export interface EmptyRows {
  readonly rowCount: number
  /** As the user counts. */
  readonly firstRow: number
  readonly pieces: number
}

interface PrintedSheet {
  readonly rows: readonly StoredRow[]
  readonly columns: readonly SheetColumn[]
  readonly printConfig: PrintConfig
  readonly qtyColumnIndex: number | null
}

/** Null without such rows, and for labels that are alike whatever the rows hold. */
export function findEmptyRows(
  { rows, columns, printConfig, qtyColumnIndex }: PrintedSheet,
  templates: readonly { readonly elements: readonly LabelElement[] }[],
  firstIndex = 0,
): EmptyRows | null {
  const printed = printedColumns(templates, columns)
  if (printed.length === 0) return null
  let [rowCount, firstRow, pieces] = [0, 0, 0]
  for (let index = firstIndex; index < rows.length; index++) {
    const { cells = [] } = rows[index] ?? {}
    if (!printed.every((column) => isBlank(cells[column] ?? ''))) continue
    if (!isInPrintRange(printConfig, index, rows[index])) continue
    const { count } = countOfCells(cells, qtyColumnIndex, printConfig.multiplier)
    if (count === 0) continue
    rowCount += 1
    firstRow ||= rowNumberOf(index)
    pieces += count * templates.length
  }
  return rowCount > 0 ? { rowCount, firstRow, pieces } : null
}

/** Those that labels read; none where serial numbers stand on a label of an empty row, too. */
function printedColumns(
  templates: readonly { readonly elements: readonly LabelElement[] }[],
  columns: readonly SheetColumn[],
): number[] {
  const sources = templates
    .flatMap(({ elements }) => elements)
    // Elements of a kind that only newer versions know may have no source.
    .flatMap(({ visible, source }: Partial<LabelElement>) => (visible && source ? source : []))
  if (sources.some(hasSerial)) return []
  const indexes = sources
    .flatMap(columnsRead)
    .map((binding) => findColumnBinding(columns, binding).index)
  return [...new Set(indexes)].filter((index) => index !== -1)
}

function hasSerial(source: ElementSource): boolean {
  if (source.mode !== 'concat') return source.mode === 'serial'
  return source.parts.some((part) => part.kind === 'variable' && hasSerial(part.source))
}
