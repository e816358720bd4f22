/*
 * Moves whole sheets between their stored form and the live document, and takes in rows without
 * recording a step. Loading a sheet or taking changed rows empties the history first; appending
 * rows leaves it as it is. Fields that the code does not know wait in `extension` between setSheet
 * and getFrame.
 */
import { ref } from 'vue'
import { normalizeFrozenColumnCount } from '@/core/document/frozenColumns'
import type { SheetData, SheetRow } from '@/core/document/records'
import type { PlacedRow } from '@/core/productData/boundFileChanges'
import { clampColumnWidth } from '@/core/sheet/gridGeometry'
import { fitUntouchedColumns, reorderColumns } from '@/core/sheet/data/columns'
import { copyRow } from '@/core/sheet/data/storedRow'
import { headerMeasure } from './headerMeasure'
import type { SheetContext } from './sheetContext'

/** From here on, a new list of all rows costs less. */
const ROWS_ONE_BY_ONE = 10_000

/** Whole sheets in and out, and rows that arrive past the history. */
export function loading({ document, history, policy }: SheetContext) {
  const { name, columns, frozenHeader, frozenColumnCount, currentRows } = document
  // Here only setSheet raises it, so a new number stands for another sheet and not for an edited
  // one.
  const sheetGeneration = ref(0)
  /** Fields of the loaded sheet that only other versions know go back into the file. */
  let extension: object = {}

  function setSheet(sheet: SheetData): void {
    const { rows, columns: givenColumns, frozenColumnCount: givenFrozenCount, ...others } = sheet
    // Older versions noted these of each import. They would be wrong after the next change.
    const { importedTables: _tables, rowsKnownAgain: _known, cutRows: _cut, ...rest } = others
    // Rows and widths are prepared before the first write. A cell that is no text therefore stops
    // the load while the old sheet and its history are still whole.
    const nextRows = rows.map(({ table: _table, ...row }) => copyRow(row, givenColumns.length))
    const bounded = givenColumns.map((column) => ({
      ...column,
      width: clampColumnWidth(column.width),
    }))
    history.clear()
    sheetGeneration.value++
    extension = rest
    name.value = sheet.name
    frozenHeader.value = sheet.frozenHeader
    frozenColumnCount.value = normalizeFrozenColumnCount(givenFrozenCount, givenColumns.length)
    columns.value = fitUntouchedColumns(reorderColumns(bounded), headerMeasure)
    document.replaceRows(nextRows)
    document.scanDuplicates()
  }

  function takeRows(changed: readonly PlacedRow[]): void {
    history.clear()
    const rowCount = currentRows().length
    // With 3 rows, a change at index 3 makes the sheet longer, and that needs a new list however
    // few the changes are.
    const isLonger = changed.some(({ rowIndex }) => rowIndex >= rowCount)
    if (!isLonger && changed.length <= ROWS_ONE_BY_ONE) {
      document.placeRows(changed)
      return
    }
    const rows = [...currentRows()]
    // Rows past the end have to follow on without a gap, or the list would have holes.
    for (const { rowIndex, row } of changed) rows[rowIndex] = row
    document.replaceRows(rows)
  }

  function getSheet(): SheetData {
    // Rows and cell lists are copied, so the caller can change what it gets without touching the
    // document.
    const rows = currentRows().map((row) => ({ ...row, cells: [...row.cells] }))
    return { ...getFrame(), rows }
  }

  // The extension also holds the name and header setting from loading, so it must come first for
  // the present values to win. The frozen count was taken out of it on loading: a count of 0 is
  // left out here, and an old one would otherwise come back.
  function getFrame(): Omit<SheetData, 'rows'> {
    return {
      ...extension,
      name: name.value,
      frozenHeader: frozenHeader.value,
      ...(frozenColumnCount.value > 0 && { frozenColumnCount: frozenColumnCount.value }),
      columns: columns.value.map((column) => ({ ...column })),
    }
  }

  // False means that nothing was added, be it for a busy history, an empty list or a refusal. The
  // copies are made for the present number of columns.
  function appendRows(added: readonly SheetRow[]): boolean {
    if (history.isBusy.value || added.length === 0) return false
    if (policy.editPolicy.value.readOnly) return policy.refuse()
    const rows = added.map((row) => copyRow(row, columns.value.length))
    document.replaceRows([...currentRows(), ...rows])
    return true
  }

  // setSheet calls this itself; takeRows and appendRows do not.
  const { scanDuplicates } = document
  return { sheetGeneration, setSheet, takeRows, scanDuplicates, getSheet, getFrame, appendRows }
}
