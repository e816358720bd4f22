import { sheetOpsTexts } from '@/config/sheetOpsTexts'
import {
  frozenCountAfterDelete,
  frozenCountAfterInsert,
  restoreColumnKeyAfterDelete,
  restoreIndexAfterDelete,
  shiftColumnKeyForDelete,
  shiftColumnKeyForInsert,
  shiftIndexForDelete,
  shiftIndexForInsert,
} from '@/core/sheet/gridGeometry'
import { makeColumns } from '@/core/sheetData/columns'
import { positionsFrom, validPositions } from '@/core/sheetData/positions'
import { putColumnsIn, takeColumnsOut, type ColumnBlock } from './columnBlock'
import { columnFollow } from './columnFollow'
import { holdingBindings } from './heldBindings'
import type { SheetContext } from './sheetContext'
import type { SheetStructureChange } from './sheetContract'

interface ColumnMove {
  readonly move: () => void
  readonly mapIndex: SheetStructureChange['mapIndex']
}

export function columnStructure({ document, history, policy, announce }: SheetContext) {
  const { columns } = document

  function insertColumns(at: number, count: number): boolean {
    if (history.isBusy.value) return false
    if (policy.editPolicy.value.readOnly) return policy.refuse()
    if (!Number.isInteger(at) || !Number.isInteger(count) || count < 1) {
      throw new RangeError('插入列的位置和列数必须是整数')
    }
    const position = Math.max(0, Math.min(at, columns.value.length))
    const positions = positionsFrom(position, count)
    const pointers = columnFollow(document)
    let block: ColumnBlock = { columns: makeColumns(positions.map(() => '')), cells: [] }
    return commitMove(
      sheetOpsTexts.undo.insertColumns,
      {
        move() {
          pointers.follow(
            (key) => shiftColumnKeyForInsert(key, position, count),
            (frozenCount) => frozenCountAfterInsert(frozenCount, position, count),
          )
          putColumnsIn(document, positions, block)
        },
        mapIndex: (index) => shiftIndexForInsert(index, position, count),
      },
      {
        move() {
          pointers.followBack(
            (key) => shiftColumnKeyForDelete(key, positions),
            columns.value.length - count,
          )
          // Rows that were appended past the history may have texts there.
          block = takeColumnsOut(document, positions)
        },
        mapIndex: (index) => shiftIndexForDelete(index, positions),
      },
    )
  }

  /** At least one column always remains. */
  function deleteColumns(indexes: readonly number[]): boolean {
    if (history.isBusy.value) return false
    if (policy.editPolicy.value.readOnly) return policy.refuse()
    const positions = validPositions(indexes, columns.value.length)
    if (positions.length === 0 || positions.length === columns.value.length) return false
    const pointers = columnFollow(document)
    let block: ColumnBlock = { columns: [], cells: [] }
    return commitMove(
      sheetOpsTexts.undo.deleteColumns,
      {
        move() {
          pointers.follow(
            (key) => shiftColumnKeyForDelete(key, positions),
            (frozenCount) => frozenCountAfterDelete(frozenCount, positions),
          )
          block = takeColumnsOut(document, positions)
        },
        mapIndex: (index) => shiftIndexForDelete(index, positions),
      },
      {
        move() {
          pointers.followBack(
            (key) => restoreColumnKeyAfterDelete(key, positions),
            columns.value.length + positions.length,
          )
          putColumnsIn(document, positions, block)
        },
        mapIndex: (index) => restoreIndexAfterDelete(index, positions),
      },
    )
  }

  function commitMove(label: string, forward: ColumnMove, back: ColumnMove): boolean {
    const steps = holdingBindings({ apply: forward.move, revert: back.move })
    return history.record(label, {
      do() {
        steps.do()
        announce({ axis: 'columns', mapIndex: forward.mapIndex })
      },
      undo() {
        steps.undo()
        announce({ axis: 'columns', mapIndex: back.mapIndex })
      },
    })
  }

  return { insertColumns, deleteColumns }
}
