import { createPinia } from 'pinia'
import { effectScope, watchEffect } from 'vue'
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

  return { editMs, close: () => scope.stop() }
}
