import type { SheetColumn } from '@/core/document/records'
import { moveNowhere } from '@/core/sheet/data/columnMoves'
import { changeWithBindings } from './changeWithBindings'
import type { ColumnNamePatch } from './sheetContract'
import type { SheetDocument } from './sheetDocument'

/** The change of the names row, null when it changes nothing. The last name for a column counts. */
export function changeOfNames(document: SheetDocument, patches: readonly ColumnNamePatch[]) {
  if (!patches.every(({ value }) => typeof value === 'string')) {
    throw new TypeError('列名必须是字符串')
  }
  const { columns } = document
  const before = columns.value
  const names = new Map(patches.map(({ colIndex, value }) => [colIndex, value]))
  const after = before.map((column, index) => withName(column, names.get(index)))
  if (after.every((column, index) => column === before[index])) return null

  const writing = (named: readonly SheetColumn[]) => ({
    change() {
      columns.value = columns.value.map((column, index) => withName(column, named[index]?.name))
    },
    findMove: moveNowhere,
  })
  return changeWithBindings(document, writing(after), writing(before))
}

function withName(column: SheetColumn, name = column.name): SheetColumn {
  return name === column.name ? column : { ...column, name }
}
