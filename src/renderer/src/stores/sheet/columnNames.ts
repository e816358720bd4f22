import { moveToHeaders } from '@/core/sheet/data/columnMoves'
import { changeWithBindings } from './changeWithBindings'
import type { ColumnNamePatch } from './sheetContract'
import type { SheetDocument } from './sheetDocument'

/** The change of the names row, null when it changes nothing. The last name for a column counts. */
export function changeOfNames(document: SheetDocument, patches: readonly ColumnNamePatch[]) {
  const { columns } = document
  if (!patches.every(({ value }) => typeof value === 'string')) {
    throw new TypeError('列名必须是字符串')
  }
  const requested = new Map(patches.map(({ colIndex, value }) => [colIndex, value]))
  const changes = columns.value.flatMap(({ name }, colIndex) => {
    const after = requested.get(colIndex) ?? name
    return after === name ? [] : [{ colIndex, before: name, after }]
  })
  if (changes.length === 0) return null

  function write(side: 'before' | 'after'): void {
    const names = new Map(changes.map((change) => [change.colIndex, change[side]]))
    columns.value = columns.value.map((column, colIndex) => ({
      ...column,
      name: names.get(colIndex) ?? column.name,
    }))
  }

  const writing = (side: 'before' | 'after') => ({
    change: () => write(side),
    findMove: moveToHeaders,
  })
  return changeWithBindings(document, writing('after'), writing('before'))
}
