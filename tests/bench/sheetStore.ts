import { createPinia } from 'pinia'
import { effectScope, shallowReactive, toRaw, watchEffect } from 'vue'
import { useSheetStore } from '@/stores/sheet/sheetStore'
import { atMost, median, type BenchResult } from './benchResult'

const FEW_ROWS = 200
const MANY_ROWS = 20_000
const COLUMNS = 20
const SHOWN_ROWS = 40
const ROUNDS = 31
const EDITS_PER_ROUND = 2000
const EDIT_LIMIT_MS = 16
const RATIO_LIMIT = 1.5

const LONG_SHEET_ROWS = 100_000
const LONG_SHEET_ROUNDS = 5
const TIMES_BARE = { clear: 5, undo: 3 }

/** What a committed cell edit costs before the grid draws it, in a long sheet and in a short one. */
export async function benchSheetStore(): Promise<BenchResult[]> {
  const few = openSheet(FEW_ROWS)
  const many = openSheet(MANY_ROWS)
  // Both halves of a round run next to each other, so that a busy computer slows both.
  const rounds = Array.from({ length: ROUNDS }, () => ({ few: few.editMs(), many: many.editMs() }))
  few.close()
  many.close()
  return [
    atMost(
      'committed cell edit in the store at 20,000 rows',
      median(rounds.map((round) => round.many)),
      'ms',
      EDIT_LIMIT_MS,
    ),
    atMost(
      'committed cell edit in the store, 20,000 rows against 200',
      median(rounds.map((round) => round.many / round.few)),
      '×',
      RATIO_LIMIT,
    ),
  ]
}

/** All cells of a long sheet in one step, against writing its rows into a list with readers. */
export async function benchLongSheetSteps(): Promise<BenchResult[]> {
  const sheet = openSheet(LONG_SHEET_ROWS)
  const rounds: { clear: number; undo: number }[] = []
  for (let round = 0; round < LONG_SHEET_ROUNDS; round++) {
    const bareMs = await durationMs(sheet.writeBare)
    const clearMs = await durationMs(sheet.clear)
    const undoMs = await durationMs(sheet.undo)
    rounds.push({ clear: clearMs / bareMs, undo: undoMs / bareMs })
  }
  sheet.close()
  return (['clear', 'undo'] as const).map((step) =>
    atMost(
      `${step} 100,000 × ${COLUMNS} cells, against writing them barely`,
      median(rounds.map((round) => round[step])),
      '×',
      TIMES_BARE[step],
    ),
  )
}

function openSheet(rowCount: number) {
  const store = useSheetStore(createPinia())
  const names = Array.from({ length: COLUMNS }, (_, column) => `列${column}`)
  const rows = Array.from({ length: rowCount }, (_, row) => names.map((name) => `${name}-${row}`))
  store.importRows('overwrite', names, rows)
  store.setQtyColumn('A')

  const scope = effectScope()
  scope.run(() => {
    // The grid and the totals on the screen: an edit that nobody hears of would cost too little.
    const shown = Array.from({ length: SHOWN_ROWS }, (_, i) => rowCount - 1 - i)
    for (const rowIndex of shown) watchEffect(() => store.rows[rowIndex], { flush: 'sync' })
    watchEffect(() => [store.totalPieces, store.canUndo], { flush: 'sync' })
  })

  /** Of one edit, on average. */
  function editMs(): number {
    const start = performance.now()
    for (let edit = 0; edit < EDITS_PER_ROUND; edit++) {
      store.setCell(rowCount - 1 - (edit % SHOWN_ROWS), 0, `${edit + start}`)
    }
    return (performance.now() - start) / EDITS_PER_ROUND
  }

  function writeBare(): void {
    const list = shallowReactive([...toRaw(store.rows)])
    for (const [index, row] of toRaw(list).entries()) {
      list[index] = { ...row, cells: row.cells.map(() => '') }
    }
  }

  function clear(): void {
    const [startRowIndex, startColIndex] = [0, 0]
    const [endRowIndex, endColIndex] = [rowCount - 1, COLUMNS - 1]
    store.clearCells([{ startRowIndex, endRowIndex, startColIndex, endColIndex }])
  }

  return { editMs, writeBare, clear, undo: () => store.undo(), close: () => scope.stop() }
}

async function durationMs(work: () => unknown): Promise<number> {
  const start = performance.now()
  await work()
  return performance.now() - start
}
