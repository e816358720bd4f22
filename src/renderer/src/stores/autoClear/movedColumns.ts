import { watch } from 'vue'
import { columnKeyToIndex, indexToColumnKey } from '@/core/document/columnKeys'
import type { SheetStructureChange } from '../sheet/sheetContract'
import { useSheetStore } from '../sheet/sheetStore'

interface ColumnMove extends Pick<SheetStructureChange, 'mapIndex'> {
  readonly version: number
}

/**
 * Where the columns of a job stand since it began. Their keys are positions, so one inserted
 * meanwhile gives the quantity column another.
 */
export function movedColumns() {
  const sheet = useSheetStore()
  let moves: ColumnMove[] = []
  let moveCount = 0

  sheet.onStructureChange(({ axis, mapIndex }) => {
    if (axis === 'columns') moves.push({ version: ++moveCount, mapIndex })
  })
  watch(
    () => sheet.sheetGeneration,
    () => (moves = []),
    { flush: 'sync' },
  )

  /** Null for a column that was deleted. */
  function followColumnKey(key: string | null, sinceVersion?: number): string | null {
    if (key === null || sinceVersion === undefined || !/^[A-Z]+$/.test(key)) return key
    let index: number | null = columnKeyToIndex(key)
    for (const { version, mapIndex } of moves) {
      if (version > sinceVersion && index !== null) index = mapIndex(index)
    }
    return index === null ? null : indexToColumnKey(index)
  }

  return { columnMovesVersion: () => moveCount, followColumnKey }
}
