import { normalizeFrozenColumnCount } from '@/core/document/frozenColumns'
import type { PrintConfig } from '@/core/document/records'
import type { ColumnPositions } from '@/core/sheet/data/matchColumns'
import type { ImportState } from '@/core/sheet/data/prepareImport'
import type { StoredRow } from '@/core/sheet/data/storedRow'
import { SERIAL_CONTINUATION_KEY } from '@/core/serial/serialConfig'
import type { SheetDocument } from './sheetDocument'

interface ImportSide {
  readonly state: ImportState
  /** For each of its columns the position of its counterpart on the other side. */
  readonly sources: ColumnPositions
}

/** One of the two sheets, with what belongs to it while the other is shown. */
interface Side extends ImportSide {
  printConfig: Readonly<PrintConfig>
  frozenColumnCount: number | null
  /** The rows behind its own, which no step knows, with the cells that they had here. */
  appended: readonly StoredRow[]
}

/** Exchanges the sheet before an import and the one after it, as often as it is undone and redone. */
export function swapSheets(
  document: SheetDocument,
  { before, after }: Record<'before' | 'after', ImportSide>,
) {
  const { columns, printConfig, frozenColumnCount, currentRows } = document
  const sides = { before: sideOf(before), after: sideOf(after) }

  function swap(from: Side, to: Side): void {
    from.printConfig = printConfig.value
    from.frozenColumnCount = frozenColumnCount.value
    from.appended = currentRows().slice(from.state.rows.length)
    const appended = carryRows(from.appended, to)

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

function sideOf({ state, sources }: ImportSide): Side {
  return { state, sources, printConfig: state.printConfig, frozenColumnCount: null, appended: [] }
}

/** A cell without a column on this side waits on its own until that is shown again. */
function carryRows(rows: readonly StoredRow[], { sources, appended }: Side): StoredRow[] {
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
