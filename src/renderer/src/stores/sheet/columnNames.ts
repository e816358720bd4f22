import type { SheetColumn } from '@/core/document/records'
import { moveToHeaders, writtenHeaders } from '@/core/sheet/data/columnMoves'
import { changeWithBindings } from './changeWithBindings'
import { pastedTableFollow } from './pastedTableFollow'
import type { SheetContext } from './sheetContext'
import type { ColumnNamePatch } from './sheetContract'

/**
 * The change of the names row, null when it changes nothing. Do and undo it behind the rows: it may
 * choose another column to count them by.
 */
export function changeOfNames(sheet: SheetContext, patches: readonly ColumnNamePatch[]) {
  const { columns, totals, scanDuplicates } = sheet.document
  const before = columns.value
  const after = withNames(before, patches)
  if (after.every((column, index) => column === before[index])) return null
  const isTable = writtenHeaders(before, after).length > 1
  const followTable = isTable ? pastedTableFollow(sheet) : null

  function write(names: readonly SheetColumn[]): void {
    const from = columns.value
    const to = from.map((column, index) => withName(column, names[index]?.name))
    columns.value = to
    if (!followTable) return
    followTable({ from, to })
    totals.rebuild()
    scanDuplicates()
  }

  const writing = (names: readonly SheetColumn[]) => ({
    change: () => write(names),
    findMove: moveToHeaders,
  })
  return changeWithBindings(sheet.document, writing(after), writing(before))
}

/** The last name for a column counts. */
export function withNames(
  columns: readonly SheetColumn[],
  patches: readonly ColumnNamePatch[],
): SheetColumn[] {
  if (!patches.every(({ value }) => typeof value === 'string')) {
    throw new TypeError('列名必须是字符串')
  }
  const names = new Map(patches.map(({ colIndex, value }) => [colIndex, value]))
  return columns.map((column, index) => withName(column, names.get(index)))
}

function withName(column: SheetColumn, name = column.name): SheetColumn {
  return name === column.name ? column : { ...column, name }
}
