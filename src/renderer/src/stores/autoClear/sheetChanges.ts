import { watch } from 'vue'
import { columnKeyToIndex, indexToColumnKey } from '@/core/document/columnKeys'
import type { SheetStructureChange } from '../sheet/sheetContract'
import { useSheetStore } from '../sheet/sheetStore'

interface ColumnMove extends Pick<SheetStructureChange, 'mapIndex'> {
  readonly version: number
  readonly at: number
}

/**
 * What became of the sheet since a job began. Column keys are positions, so a column inserted
 * meanwhile gives the quantity column another key. The preview window tells only when its job began.
 */
export function sheetChanges() {
  const sheet = useSheetStore()
  let replacedAt = -Infinity
  let moves: ColumnMove[] = []
  let moveCount = 0

  sheet.onStructureChange(({ axis, mapIndex }) => {
    if (axis === 'columns') moves.push({ version: ++moveCount, at: Date.now(), mapIndex })
  })
  watch(
    () => sheet.sheetGeneration,
    () => {
      replacedAt = Date.now()
      moves = []
    },
    { flush: 'sync' },
  )

  /** Null when the sheet of that time is open no longer. */
  function generationAt(startedAt: string): number | null {
    return replacedAt <= Date.parse(startedAt) ? sheet.sheetGeneration : null
  }

  function columnMovesVersionAt(startedAt: string): number | undefined {
    const time = Date.parse(startedAt)
    if (Number.isNaN(time)) return undefined
    const firstLater = moves.find(({ at }) => at > time)
    return firstLater ? firstLater.version - 1 : moveCount
  }

  /** Null for a column that was deleted. */
  function followColumnKey(key: string | null, sinceVersion?: number): string | null {
    if (key === null || sinceVersion === undefined || !/^[A-Z]+$/.test(key)) return key
    let index: number | null = columnKeyToIndex(key)
    for (const { version, mapIndex } of moves) {
      if (version > sinceVersion && index !== null) index = mapIndex(index)
    }
    return index === null ? null : indexToColumnKey(index)
  }

  return {
    generationAt,
    columnMovesVersion: () => moveCount,
    columnMovesVersionAt,
    followColumnKey,
  }
}
