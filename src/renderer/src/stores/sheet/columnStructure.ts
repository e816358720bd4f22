import { sheetOpsTexts } from '@/config/sheetOpsTexts'
import { clamp } from '@/core/clamp'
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
import { makeColumns } from '@/core/sheet/data/columns'
import { insertAt, positionsFrom, removeAt, validPositions } from '@/core/sheet/data/positions'
import { newRow } from '@/core/sheet/data/storedRow'
import { changeWithBindings } from './changeWithBindings'
import { putColumnsIn, takeColumnsOut, writtenColumns, type ColumnBlock } from './columnBlock'
import { columnFollow } from './columnFollow'
import type { SheetContext } from './sheetContext'
import type { CellPatch, ColumnNamePatch, MoveKey, SheetStructureChange } from './sheetContract'

interface ColumnMove {
  readonly moveColumns: () => void
  readonly moveKey: MoveKey
  readonly moveFrozenCount: (count: number) => number
  readonly mapIndex: SheetStructureChange['mapIndex']
}

export function columnStructure(sheet: SheetContext) {
  const { document, history, policy, announce } = sheet
  const { columns } = document

  function insertColumns(at: number, count: number): boolean {
    if (history.isBusy.value) return false
    if (policy.editPolicy.value.readOnly) return policy.refuse()
    if (!Number.isInteger(at) || !Number.isInteger(count) || count < 1) {
      throw new RangeError('插入列的位置和列数必须是整数')
    }
    const blank = { columns: makeColumns(Array<string>(count).fill('')), cells: [] }
    return putIn(sheetOpsTexts.undo.insertColumns, clamp(at, 0, columns.value.length), blank)
  }

  function writeBeside(
    label: string,
    patches: readonly CellPatch[],
    headers: readonly ColumnNamePatch[] = [],
  ): boolean {
    if (!policy.canEditColumnName()) return policy.refuse()
    const position = columns.value.length
    return putIn(label, position, writtenColumns(position, patches, headers))
  }

  /** Cells below the last row begin new ones. */
  function putIn(label: string, position: number, added: ColumnBlock): boolean {
    const count = added.columns.length
    const positions = positionsFrom(position, count)
    const [columnCount, rowCount] = [columns.value.length, document.currentRows().length]
    const rowsAt = positionsFrom(rowCount, Math.max(0, added.cells.length - rowCount))
    const newRows = rowsAt.map(() => newRow(columnCount, true))
    let block = added
    return commitMove(
      label,
      {
        moveColumns() {
          document.replaceRows(insertAt(document.currentRows(), rowsAt, newRows))
          putColumnsIn(document, positions, block)
        },
        moveKey: (key) => shiftColumnKeyForInsert(key, position, count),
        moveFrozenCount: (frozenCount) => frozenCountAfterInsert(frozenCount, position, count),
        // Past the last column lie the letters of labels that were made before their sheet.
        mapIndex: (index) =>
          position < columnCount ? shiftIndexForInsert(index, position, count) : index,
      },
      {
        moveColumns() {
          // Rows that were appended past the history may have texts there.
          block = takeColumnsOut(document, positions)
          document.replaceRows(removeAt(document.currentRows(), rowsAt))
        },
        moveKey: (key) => shiftColumnKeyForDelete(key, positions),
        moveFrozenCount: (frozenCount) => Math.min(frozenCount, columns.value.length - count),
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
    let block: ColumnBlock = { columns: [], cells: [] }
    return commitMove(
      sheetOpsTexts.undo.deleteColumns,
      {
        moveColumns: () => (block = takeColumnsOut(document, positions)),
        moveKey: (key) => shiftColumnKeyForDelete(key, positions),
        moveFrozenCount: (frozenCount) => frozenCountAfterDelete(frozenCount, positions),
        mapIndex: (index) => shiftIndexForDelete(index, positions),
      },
      {
        moveColumns: () => putColumnsIn(document, positions, block),
        moveKey: (key) => restoreColumnKeyAfterDelete(key, positions),
        moveFrozenCount: (frozenCount) => frozenCount,
        mapIndex: (index) => restoreIndexAfterDelete(index, positions),
      },
    )
  }

  function commitMove(label: string, forward: ColumnMove, back: ColumnMove): boolean {
    const followColumns = columnFollow(document)
    const followOutside = sheet.followersOfStep()
    const withPointers = ({ moveColumns, mapIndex, moveKey, moveFrozenCount }: ColumnMove) => ({
      findMove: () => ({ mapIndex, isSame: () => true }),
      change() {
        followColumns(moveKey, moveFrozenCount)
        followOutside(moveKey)
        moveColumns()
      },
    })
    const steps = changeWithBindings(document, withPointers(forward), withPointers(back))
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

  return { insertColumns, writeBeside, deleteColumns }
}
