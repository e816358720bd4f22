import { normalizeFrozenColumnCount } from '@/core/document/frozenColumns'
import type { PrintConfig, SheetColumn } from '@/core/document/records'
import { counterparts } from '@/core/sheet/data/matchColumns'
import type { ImportState } from '@/core/sheet/data/prepareImport'
import type { StoredRow } from '@/core/sheet/data/storedRow'
import { SERIAL_CONTINUATION_KEY } from '@/core/serial/serialConfig'
import type { SheetDocument } from './sheetDocument'

/** One of the two sheets, with what belongs to it while the other is shown. */
interface Side {
  readonly state: ImportState
  printConfig: Readonly<PrintConfig>
  frozenColumnCount: number | null
  /** The rows behind its own, which no step knows, with the cells that they had here. */
  appended: readonly StoredRow[]
}

/** Exchanges the sheet before an import and the one after it, as often as it is undone and redone. */
export function swapSheets(document: SheetDocument, before: ImportState, after: ImportState) {
  const { columns, printConfig, frozenColumnCount, currentRows } = document
  const sides = { before: sideOf(before), after: sideOf(after) }

  function swap(from: Side, to: Side): void {
    from.printConfig = printConfig.value
    from.frozenColumnCount = frozenColumnCount.value
    from.appended = currentRows().slice(from.state.rows.length)
    const appended = carryRows(from.appended, columns.value, to)

    const frozenCount = to.frozenColumnCount ?? frozenColumnCount.value
    frozenColumnCount.value = normalizeFrozenColumnCount(frozenCount, to.state.columns.length)
    printConfig.value = withContinuationOf(printConfig.value, to.printConfig)
    columns.value = to.state.columns
    document.replaceRows([...to.state.rows, ...appended])
    document.scanDuplicates()
  }

  return {
    apply: () => swap(sides.before, sides.after),
    revert: () => swap(sides.after, sides.before),
  }
}

function sideOf(state: ImportState): Side {
  return { state, printConfig: state.printConfig, frozenColumnCount: null, appended: [] }
}

/** Cells go by column name; one without a column waits on its side until that is shown again. */
function carryRows(
  rows: readonly StoredRow[],
  from: readonly SheetColumn[],
  { state, appended }: Side,
): StoredRow[] {
  const sources = counterparts(from, state.columns)
  return rows.map((row, rowIndex) => ({
    ...row,
    cells: sources.map((source, colIndex) =>
      source === null ? (appended[rowIndex]?.cells[colIndex] ?? '') : (row.cells[source] ?? ''),
    ),
  }))
}

/** Numbers that are on labels already must not come again, whatever is undone. */
function withContinuationOf(live: Readonly<PrintConfig>, config: Readonly<PrintConfig>) {
  if (SERIAL_CONTINUATION_KEY in live) {
    return { ...config, [SERIAL_CONTINUATION_KEY]: live[SERIAL_CONTINUATION_KEY] }
  }
  const next = { ...config }
  delete next[SERIAL_CONTINUATION_KEY]
  return next
}
