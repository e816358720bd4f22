import { columnsRead, findColumnBinding } from '../document/columnBinding'
import type { LabelElement, SheetColumn } from '../document/records'
import { isBlank } from '../rendering/hiddenEnds'
import type { StoredRow } from '../sheet/data/storedRow'

/** Rows that came from a workbook with other headers: what labels print is blank in them. */
export interface UnfilledColumns {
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
  const filledRows = columns.map(() => new Set<number>())
  for (const [rowIndex, { cells }] of rows.entries()) {
    for (const [index, filled] of filledRows.entries()) {
      if (!isBlank(cells[index] ?? '')) filled.add(rowIndex)
    }
  }
  const pairs = columns.flatMap((column, printed) => {
    const own = filledRows[printed]
    if (!read.has(printed) || !own || own.size === 0) return []
    return columns.flatMap((other, index) => {
      const others = filledRows[index]
      if (!others || others.size === 0 || read.has(index)) return []
      if ([...others].some((row) => own.has(row))) return []
      const fillsAll = own.size + others.size === rows.length
      return { printed: column.name, filled: other.name, rowIndexes: others, fillsAll }
    })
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
