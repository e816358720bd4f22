import { ref, shallowRef } from 'vue'
import type { CellPatch, ColumnNamePatch, EditPolicy } from './sheetContract'
import type { SheetDocument } from './sheetDocument'
import type { SheetHistory } from './sheetHistory'

/** What the printer role may change. */
export function createEditPolicy({ qtyColumnIndex }: SheetDocument, history: SheetHistory) {
  const editPolicy = shallowRef<EditPolicy>({ readOnly: false, qtyEditable: true })
  const editBlocked = ref(0)

  function setEditPolicy({ readOnly, qtyEditable, cellsEditable }: EditPolicy): void {
    const becomesReadOnly = readOnly && !editPolicy.value.readOnly
    editPolicy.value = { readOnly, qtyEditable, ...(cellsEditable === true && { cellsEditable }) }
    // Nothing done before the printer role took over may be undone under it.
    if (becomesReadOnly) history.clearWhenSettled()
  }

  function canEditColumn(colIndex: number): boolean {
    const { readOnly, qtyEditable, cellsEditable } = editPolicy.value
    if (!readOnly) return true
    return colIndex === qtyColumnIndex.value ? qtyEditable : cellsEditable === true
  }

  function canEditColumnName(): boolean {
    return !editPolicy.value.readOnly
  }

  function canWrite(
    patches: Iterable<CellPatch>,
    headers: readonly ColumnNamePatch[] = [],
  ): boolean {
    if (!editPolicy.value.readOnly) return true
    for (const { colIndex } of patches) if (!canEditColumn(colIndex)) return false
    return headers.length === 0
  }

  /** Counted, so that the screen can tell the user why nothing happened. */
  function refuse(): false {
    editBlocked.value++
    return false
  }

  return {
    editPolicy,
    editBlocked,
    setEditPolicy,
    canEditColumn,
    canEditColumnName,
    canWrite,
    refuse,
  }
}
