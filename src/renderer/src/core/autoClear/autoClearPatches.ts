import { withQuantity } from '../quantity/rowCount'
import type { AutoClearPlan } from './planAutoClear'

export type SkipReason = 'cell-changed' | 'row-deleted' | 'qty-column-changed'

interface AutoClearPatch {
  readonly rowIndex: number
  readonly colIndex: number
  readonly value: string
}

interface AutoClearPatchInput {
  readonly plan: AutoClearPlan
  readonly jobQtyColumnKey: string | null
  readonly currentQtyColumnKey: string | null
  readonly currentColumns: readonly { readonly key: string }[]
  readonly currentRows: readonly { readonly id: string; readonly cells: readonly string[] }[]
}

/** Whatever the user changed while the job ran stays as the user left it. */
export function resolveAutoClearPatches(input: AutoClearPatchInput) {
  const { plan, jobQtyColumnKey, currentQtyColumnKey, currentColumns, currentRows } = input
  const colIndex = currentColumns.findIndex(({ key }) => key === jobQtyColumnKey)
  const isSameColumn = colIndex !== -1 && jobQtyColumnKey === currentQtyColumnKey
  const rowsById = new Map(currentRows.map(({ id, cells }, rowIndex) => [id, { cells, rowIndex }]))
  const patches: AutoClearPatch[] = []
  const skipped: { rowId: string; reason: SkipReason }[] = []
  for (const { rowId, qtyCellAtStart, action } of plan.rows) {
    if (action.kind === 'keep') continue
    const row = rowsById.get(rowId)
    const skip = (reason: SkipReason) => skipped.push({ rowId, reason })
    if (!isSameColumn) skip('qty-column-changed')
    else if (!row) skip('row-deleted')
    else if ((row.cells[colIndex] ?? '') !== qtyCellAtStart) skip('cell-changed')
    else {
      const value = withQuantity(qtyCellAtStart, action.target)
      patches.push({ rowIndex: row.rowIndex, colIndex, value })
    }
  }
  return { patches, skipped }
}
