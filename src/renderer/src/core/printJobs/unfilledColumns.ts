import { columnsRead, findColumnBinding } from '../document/columnBinding'
import type { LabelElement, SheetColumn } from '../document/records'
import { isBlank } from '../rendering/hiddenEnds'
import type { ImportedTables } from '../sheet/data/importedTables'
import type { StoredRow } from '../sheet/data/storedRow'

/** Rows that came from a workbook without a column that labels print, or with another name for it. */
interface UnfilledColumns {
  /** What the labels print, by its header. */
  readonly printed: readonly string[]
  /** Where these rows may have their content instead. */
  readonly filled: readonly string[]
  readonly rowIndexes: readonly number[]
}

interface CheckedSheet {
  readonly columns: readonly SheetColumn[]
  readonly rows: readonly Pick<StoredRow, 'cells' | 'table'>[]
  readonly tables: ImportedTables
}

/** Empty where no label is the poorer for it. */
export function findUnfilledColumns(
  { columns, rows, tables }: CheckedSheet,
  templates: readonly { readonly elements: readonly LabelElement[] }[],
): UnfilledColumns[] {
  const read = new Set(
    templates
      .flatMap(({ elements }) => elements)
      // Elements of a kind that only newer versions know may have no source.
      .flatMap(({ visible, source }: Partial<LabelElement>) =>
        visible && source ? columnsRead(source) : [],
      )
      .map((binding) => findColumnBinding(columns, binding).index)
      .filter((index) => index !== -1),
  )
  const all = rows.map(({ cells, table }, index) => ({ cells, table, index }))
  const found = joined(tables.flatMap((_, table) => missingIn(table, tables, all, columns, read)))
  const told = new Set(found.flatMap(({ rowIndexes }) => rowIndexes))
  const others = told.size === 0 ? all : all.filter(({ index }) => !told.has(index))
  return [...found, ...underTwoNames(others, columns, read)]
}

interface PlacedRow extends Pick<StoredRow, 'cells' | 'table'> {
  readonly index: number
}

function missingIn(
  table: number,
  tables: ImportedTables,
  rows: readonly PlacedRow[],
  columns: readonly SheetColumn[],
  read: ReadonlySet<number>,
): UnfilledColumns[] {
  const absent = [...read].filter((column) => !tables[table]?.includes(nameOf(columns, column)))
  if (absent.length === 0) return []
  const own = rows.filter((row) => row.table === table)
  const isUsed = (among: readonly PlacedRow[]) => (column: number) =>
    among.some((row) => fills(row, column))
  const missing = absent.filter((column) => !isUsed(own)(column))
  if (missing.length === 0 || own.length === 0) return []
  const complete = rows.filter((row) => missing.some((column) => fills(row, column)))
  const instead = [...columns.keys()].filter(
    (column) =>
      complete.length > 0 && !read.has(column) && isUsed(own)(column) && !isUsed(complete)(column),
  )
  return [
    {
      printed: missing.map((column) => nameOf(columns, column)),
      filled: instead.map((column) => nameOf(columns, column)),
      rowIndexes: own.map(({ index }) => index),
    },
  ]
}

/** Workbooks of one customer lack the same. */
function joined(found: readonly UnfilledColumns[]): UnfilledColumns[] {
  const byColumns = new Map<string, UnfilledColumns>()
  for (const each of found) {
    const key = JSON.stringify(each.printed)
    const { filled = [], rowIndexes = [] } = byColumns.get(key) ?? {}
    byColumns.set(key, {
      ...each,
      filled: [...new Set([...filled, ...each.filled])],
      rowIndexes: [...rowIndexes, ...each.rowIndexes],
    })
  }
  return [...byColumns.values()]
}

/** Two columns of which each row fills one are most likely the same, under two names. */
function underTwoNames(
  rows: readonly PlacedRow[],
  columns: readonly SheetColumn[],
  read: ReadonlySet<number>,
): UnfilledColumns[] {
  const inUse = columns.map((_, column) => rows.some((row) => fills(row, column)))
  let apart = [...read].flatMap((printed) =>
    columns.flatMap((_, filled) =>
      inUse[printed] && inUse[filled] && !read.has(filled) ? { printed, filled } : [],
    ),
  )
  // In an ordinary sheet the first rows leave none of them.
  for (const row of rows) {
    if (apart.length === 0) return []
    apart = apart.filter(({ printed, filled }) => !fills(row, printed) || !fills(row, filled))
  }
  const rowsFilling = (column: number) =>
    rows.flatMap((row) => (fills(row, column) ? row.index : []))
  const pairs = apart.flatMap(({ printed, filled }) => {
    const [own, others] = [rowsFilling(printed), rowsFilling(filled)]
    const fillsAll = own.length + others.length === rows.length
    const names = { printed: nameOf(columns, printed), filled: nameOf(columns, filled) }
    return { ...names, rowIndexes: new Set(others), fillsAll }
  })
  const surest = pairs.find(({ fillsAll }) => fillsAll)
  if (!surest) return []
  // A row of the same workbook may leave one of its columns blank.
  const { rowIndexes } = surest
  const others = pairs.filter((pair) => [...pair.rowIndexes].every((row) => rowIndexes.has(row)))
  return [
    {
      printed: [...new Set(others.map(({ printed }) => printed))],
      filled: [...new Set(others.map(({ filled }) => filled))],
      rowIndexes: [...rowIndexes],
    },
  ]
}

function nameOf(columns: readonly SheetColumn[], index: number): string {
  return columns[index]?.name.trim() ?? ''
}

function fills({ cells }: Pick<StoredRow, 'cells'>, column: number): boolean {
  const cell = cells[column]
  return Boolean(cell) && !isBlank(cell ?? '')
}
