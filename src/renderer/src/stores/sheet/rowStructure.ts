import { scene } from '@/config/scene'
import { sheetOpsTexts } from '@/config/sheetOpsTexts'
import { clamp } from '@/core/clamp'
import { plainQuantity } from '@/core/quantity/rowCount'
import { sortRowsByColumn } from '@/core/sheet/filterEngine'
import {
  restoreIndexAfterDelete,
  rowRangeAfterDelete,
  rowRangeAfterInsert,
  rowRangeRestoreAfterDelete,
  shiftIndexForDelete,
  shiftIndexForInsert,
} from '@/core/sheet/gridGeometry'
import { insertAt, positionsFrom, removeAt, validPositions } from '@/core/sheet/data/positions'
import { newRow } from '@/core/sheet/data/storedRow'
import { commitRowMove, type RowMove } from './commitRowMove'
import type { SheetContext } from './sheetContext'
import type { SortDirection } from './sheetContract'

export function rowStructure(sheet: SheetContext) {
  const { document, history, policy } = sheet
  const { currentRows, columns } = document

  function insertRows(at: number, count: number): string[] | false {
    if (history.isBusy.value) return false
    if (policy.editPolicy.value.readOnly) return policy.refuse()
    if (!Number.isInteger(at) || !Number.isInteger(count) || count < 1) {
      throw new RangeError('插入行的位置和行数必须是整数')
    }
    const position = clamp(at, 0, currentRows().length)
    const positions = positionsFrom(position, count)
    const added = positions.map(() => newRow(columns.value.length, false))
    const insertion: RowMove = {
      arrange: (rows) => insertAt(rows, positions, added),
      range: (range) => rowRangeAfterInsert(range, position, count),
      mapIndex: (index) => shiftIndexForInsert(index, position, count),
    }
    const isDone = commitRowMove(
      sheet,
      sheetOpsTexts.undo.insertRows,
      insertion,
      removal(positions),
    )
    return isDone && added.map(({ id }) => id)
  }

  function deleteRows(indexes: readonly number[]): boolean {
    if (policy.editPolicy.value.readOnly) return policy.refuse()
    const positions = validPositions(indexes, currentRows().length)
    const removed = positions.flatMap((index) => currentRows()[index] ?? [])
    if (removed.length === 0) return false
    return commitRowMove(sheet, scene.deleteRows, removal(positions), {
      arrange: (rows) => insertAt(rows, positions, removed),
      range: (range) => rowRangeRestoreAfterDelete(range, positions),
      mapIndex: (index) => restoreIndexAfterDelete(index, positions),
    })
  }

  function sortRows(colIndex: number, direction: SortDirection): boolean {
    if (history.isBusy.value) return false
    if (policy.editPolicy.value.readOnly) return policy.refuse()
    if (!columns.value[colIndex]) return false
    const isQuantity = colIndex === document.qtyColumnIndex.value
    const texts = currentRows().map(({ cells: { [colIndex]: text = '' } }) => ({
      cells: [(isQuantity && plainQuantity(text)) || text],
    }))
    const indexOf = new Map(texts.map((row, index) => [row, index]))
    const sorted = sortRowsByColumn(texts, 0, direction)
    const order = sorted.map((row) => indexOf.get(row) ?? -1)
    if (order.every((from, to) => from === to)) return false
    return commitRowMove(
      sheet,
      sheetOpsTexts.undo.sortRows,
      reordering(order),
      reordering(inverse(order)),
    )
  }

  return { insertRows, deleteRows, sortRows }
}

function removal(positions: readonly number[]): RowMove {
  return {
    arrange: (rows) => removeAt(rows, positions),
    range: (range) => rowRangeAfterDelete(range, positions),
    mapIndex: (index) => shiftIndexForDelete(index, positions),
  }
}

/** `order` holds for each place the one its row came from; rows behind those stay there. */
function reordering(order: readonly number[]): RowMove {
  const placeOf = inverse(order)
  return {
    arrange: (rows) => [...order.flatMap((from) => rows[from] ?? []), ...rows.slice(order.length)],
    range: (range) => range,
    mapIndex: (index) => placeOf[index] ?? index,
  }
}

function inverse(order: readonly number[]): number[] {
  const places = order.map(() => 0)
  order.forEach((from, to) => (places[from] = to))
  return places
}
