/*
 * Decides which row ids belong where once a whole table has been pasted over another. The sheet is
 * captured while the step is being prepared and compared with the document after the cells are
 * written, on the first do. Ids and the set of rows known again then move together in both
 * directions.
 */
import { counterparts } from '@/core/sheet/data/matchColumns'
import type { ImportState } from '@/core/sheet/data/prepareImport'
import { sameArticles } from '@/core/sheet/data/sameArticles'
import type { CellPatch, ColumnNamePatch } from './sheetContract'
import type { SheetDocument } from './sheetDocument'

export type PastedArticles = NonNullable<ReturnType<typeof pastedArticles>>

/**
 * With a whole table that is pasted over the one before, articles change places, and their rows' ids
 * go along. Null for any other paste. Do it behind the cells and the headers, undo it before them.
 */
export function pastedArticles(
  document: SheetDocument,
  patches: readonly CellPatch[],
  headers: readonly ColumnNamePatch[],
) {
  if (!isWholeTable(document, patches, headers)) return null
  // Taken right here, so the call has to come before the paste writes anything.
  const before = stateOf(document)
  const idsBefore = before.rows.map(({ id }) => id)
  const knownBefore = document.rowsKnownAgain.value
  let idsAfter: readonly string[] | null = null

  return {
    do() {
      // Worked out on the first do and kept. Articles that are new get random ids, and a redo that
      // worked them out again would give them others.
      document.writeIds((idsAfter ??= idsOfPasted(before, stateOf(document))))
      document.knowAgain(knownAgain(idsBefore, idsAfter))
    },
    undo() {
      document.writeIds(idsBefore)
      document.rowsKnownAgain.value = knownBefore
    },
  }
}

/**
 * The ids that stood there before and still do: from a, b to b, x leaves only b.
 */
export function knownAgain(
  idsBefore: readonly string[],
  idsAfter: readonly string[],
): ReadonlySet<string> {
  const before = new Set(idsBefore)
  return new Set(idsAfter.filter((id) => before.has(id)))
}

function stateOf({ columns, printConfig, ...document }: SheetDocument): ImportState {
  return {
    columns: columns.value,
    rows: [...document.currentRows()],
    printConfig: printConfig.value,
    recordedRows: document.records.rows(),
  }
}

function idsOfPasted(before: ImportState, after: ImportState): string[] {
  const hasNewHeaders = after.columns.some(
    ({ name }, index) => name !== before.columns[index]?.name,
  )
  // Under new headers a column may come from another place, so its counterpart is looked up. Under
  // the same headers each column comes from its own place.
  const positionsBefore = hasNewHeaders
    ? counterparts(before.columns, after.columns)
    : after.columns.map((_, index) => index)
  const found = sameArticles(before, after, positionsBefore)
  // An article that was not there before has no position, which leads to index -1, to no row and
  // so to a new id. With the ids a, b, the positions 1 and null give b and a new one.
  return found.map((position) => before.rows[position ?? -1]?.id ?? crypto.randomUUID())
}

/** One that covers all there is, or all columns under new headers. */
function isWholeTable(
  { columns, currentRows }: SheetDocument,
  patches: readonly CellPatch[],
  headers: readonly ColumnNamePatch[],
): boolean {
  // Rows must run from 0 without a gap: 0, 1, 2 ends at 3 - 1 and passes, while 0, 2 ends at 2 and
  // not at 1.
  const places = new Set(patches.map(({ rowIndex }) => rowIndex))
  const lastPlace = patches.reduce((last, { rowIndex }) => Math.max(last, rowIndex), -1)
  // A filter leaves rows out.
  if (places.size === 0 || lastPlace !== places.size - 1) return false
  // With fewer than two headers the paste must reach every row. With two or more it may be shorter
  // than the table before.
  if (headers.length < 2 && places.size < currentRows().length) return false
  const covered = new Set(patches.map(({ colIndex }) => colIndex))
  // A column without a name and without any text need not be covered.
  const isBlank = (column: number) => currentRows().every(({ cells }) => !cells[column]?.trim())
  return columns.value.every(
    ({ name }, column) => covered.has(column) || (name.trim() === '' && isBlank(column)),
  )
}
