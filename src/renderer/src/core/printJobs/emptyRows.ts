import { positionsRead } from '../document/columnBinding'
import type { LabelElement, SheetColumn } from '../document/records'
import { isCodeElement } from '../elements/isCodeElement'
import { rowNumberOf } from '../quantity/printRange'
import { countOfCells } from '../quantity/rowCount'
import { saysNothing, withoutHiddenEnds } from '../rendering/hiddenEnds'
import { hasSerial } from '../serial/hasSerial'
import type { LabelSource } from './labelSource'

/** Rows that ask for labels without what those are printed for, such as the total below an order. */
export interface EmptyRows {
  readonly rowIds: readonly string[]
  /** As the user counts. */
  readonly firstRow: number
  readonly pieces: number
  /** So many of them have the word of a total where others have their code. */
  readonly totals: number
  /** The names of the columns that the others leave blank. */
  readonly columnNames: readonly string[]
}

type CountedSheet = Pick<LabelSource, 'rows' | 'columns' | 'qtyColumnIndex' | 'multiplier'> &
  Partial<Pick<LabelSource, 'rowNumbers'>>

type Design = { readonly elements: readonly LabelElement[] }

/** In the line below an order, the column of the codes says nothing, or that it is a total. */
function isOfTotal(cell: string): boolean {
  return saysNothing(cell) || /^([合总小共]\s*计|total)\s*[:：]?$/i.test(withoutHiddenEnds(cell))
}

/** Null without such rows, and for labels that are alike whatever the rows hold. */
export function findEmptyRows(
  { rows, rowNumbers, columns, qtyColumnIndex, multiplier }: CountedSheet,
  templates: readonly Design[],
  isMeant: (rowIndex: number) => boolean = () => true,
): EmptyRows | null {
  const { needed, isMissing } = neededColumns(templates, columns)
  if (needed.length === 0) return null
  const rowIds: string[] = []
  let [firstRow, pieces, totals] = [0, 0, 0]
  for (const [index, { id, cells }] of rows.entries()) {
    if (!needed.every((column) => isMissing(cells[column] ?? ''))) continue
    const { count } = countOfCells(cells, qtyColumnIndex, multiplier)
    if (count === 0 || !isMeant(index)) continue
    rowIds.push(id)
    totals += needed.every((column) => saysNothing(cells[column] ?? '')) ? 0 : 1
    firstRow ||= rowNumbers?.[index] ?? rowNumberOf(index)
    pieces += count * templates.length
  }
  const columnNames = needed.map((column) => nameOf(columns[column]))
  return rowIds.length > 0 ? { rowIds, firstRow, pieces, totals, columnNames } : null
}

/**
 * Those of the codes, whatever else a label says; else all that labels read. Serial numbers stand on
 * the label of an empty row, too.
 */
function neededColumns(templates: readonly Design[], columns: readonly SheetColumn[]) {
  // Elements of a kind that only newer versions know may have no source.
  const shown = templates
    .flatMap(({ elements }) => elements)
    .filter(({ visible, source }: Partial<LabelElement>) => visible && source)
  const codes = shown.filter((element) => isCodeElement(element) && !hasSerial(element.source))
  const ofCodes = positionsRead(codes, columns)
  if (ofCodes.length > 0) return { needed: ofCodes, isMissing: isOfTotal }
  const needed = shown.some(({ source }) => hasSerial(source)) ? [] : positionsRead(shown, columns)
  // A text may be meant to say that it is a total.
  return { needed, isMissing: saysNothing }
}

function nameOf(column: SheetColumn | undefined): string {
  return column?.name.trim() || `${column?.key} 列`
}
