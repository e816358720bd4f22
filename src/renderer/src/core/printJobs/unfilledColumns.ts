import { columnsRead, findColumnBinding } from '../document/columnBinding'
import type { LabelElement, SheetColumn } from '../document/records'
import { isBlank } from '../rendering/hiddenEnds'
import type { StoredRow } from '../sheet/data/storedRow'

/** Rows that came from a workbook with other headers: what labels print is blank in them. */
interface UnfilledColumns {
  /** What the labels print, by its header. */
  readonly printed: readonly string[]
  /** Where these rows have their content instead. */
  readonly filled: readonly string[]
  readonly rowIndexes: readonly number[]
}

/**
 * Two columns of which each row fills one are most likely the same, under two names. Null where no label
 * is the poorer for it.
 */
export function findUnfilledColumns(
  columns: readonly SheetColumn[],
  rows: readonly Pick<StoredRow, 'cells'>[],
  templates: readonly { readonly elements: readonly LabelElement[] }[],
): UnfilledColumns | null {
  const read = new Set(
    templates
      .flatMap(({ elements }) => elements)
      // Elements of a kind that only newer versions know may have no source.
      .flatMap(({ visible, source }: Partial<LabelElement>) =>
        visible && source ? columnsRead(source) : [],
      )
      .map((binding) => findColumnBinding(columns, binding).index),
  )
  const inUse = columns.map((_, column) => rows.some((row) => fills(row, column)))
  let apart = [...read].flatMap((printed) =>
    columns.flatMap((_, filled) =>
      inUse[printed] && inUse[filled] && !read.has(filled) ? { printed, filled } : [],
    ),
  )
  // In an ordinary sheet the first rows leave none of them.
  for (const row of rows) {
    if (apart.length === 0) return null
    apart = apart.filter(({ printed, filled }) => !fills(row, printed) || !fills(row, filled))
  }
  const rowsFilling = (column: number) =>
    rows.flatMap((row, index) => (fills(row, column) ? index : []))
  const pairs = apart.flatMap(({ printed, filled }) => {
    const [own, others] = [rowsFilling(printed), rowsFilling(filled)]
    const fillsAll = own.length + others.length === rows.length
    const names = { printed: columns[printed]?.name ?? '', filled: columns[filled]?.name ?? '' }
    return { ...names, rowIndexes: new Set(others), fillsAll }
  })
  const surest = pairs.find(({ fillsAll }) => fillsAll)
  if (!surest) return null
  // A row of the same workbook may leave one of its columns blank.
  const { rowIndexes } = surest
  const others = pairs.filter((pair) => [...pair.rowIndexes].every((row) => rowIndexes.has(row)))
  return {
    printed: [...new Set(others.map(({ printed }) => printed))],
    filled: [...new Set(others.map(({ filled }) => filled))],
    rowIndexes: [...rowIndexes],
  }
}

function fills({ cells }: Pick<StoredRow, 'cells'>, column: number): boolean {
  const cell = cells[column]
  return Boolean(cell) && !isBlank(cell ?? '')
}
