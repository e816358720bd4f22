/*
 * Writes column widths and the frozen header and columns to the shared sheet document, and answers
 * whether that changed anything. A width becomes a pair of writes that the history can replay,
 * while the other two are set directly.
 */
import { scene } from '@/config/scene'
import { normalizeFrozenColumnCount } from '@/core/document/frozenColumns'
import { clampColumnWidth } from '@/core/sheet/gridGeometry'
import type { SheetContext } from './sheetContext'

/** How the sheet is shown. The frozen parts are saved with it but are no undo steps. */
export function viewSettings({ document, history }: SheetContext) {
  const { columns, frozenColumnCount, frozenHeader } = document

  function setColumnWidth(colIndex: number, widthPx: number): boolean {
    const before = columns.value[colIndex]?.width
    const after = clampColumnWidth(widthPx)
    // Undefined means that there is no such column. The comparison uses the clamped width, so
    // pulling a column further past its limit records no empty step.
    if (before === undefined || before === after) return false
    const write = (width: number) => {
      // Starts from the columns as they are when it runs and replaces only the width at this
      // index.
      columns.value = columns.value.map((column, i) =>
        i === colIndex ? { ...column, width } : column,
      )
    }
    return history.record(scene.resizeColumn, { do: () => write(after), undo: () => write(before) })
  }

  function setFrozenColumnCount(count: number): boolean {
    const before = frozenColumnCount.value
    // The answer rests on the normalized count, so a request that normalizes to the present count
    // answers false.
    frozenColumnCount.value = normalizeFrozenColumnCount(count, columns.value.length)
    return frozenColumnCount.value !== before
  }

  function setFrozenHeader(isFrozen: boolean): boolean {
    const before = frozenHeader.value
    frozenHeader.value = isFrozen
    return isFrozen !== before
  }

  return { setColumnWidth, setFrozenColumnCount, setFrozenHeader }
}
