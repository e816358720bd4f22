import type { PrintRowRange } from '@/core/sheet/gridGeometry'
import { followingValue } from './followingValue'
import type { SheetContext } from './sheetContext'
import type { SheetStructureChange } from './sheetContract'
import type { StoredRow } from '@/core/sheet/data/storedRow'

/** Rows that come, go or change places, and how positions follow them. */
export interface RowMove {
  readonly arrange: (rows: readonly StoredRow[]) => StoredRow[]
  readonly range: (range: PrintRowRange) => PrintRowRange
  readonly mapIndex: SheetStructureChange['mapIndex']
}

/** One undo step, on which the print range follows its rows. */
export function commitRowMove(
  { document, history, announce }: SheetContext,
  label: string,
  forward: RowMove,
  back: RowMove,
): boolean {
  const { printConfig } = document
  const followRange = followingValue(isSameRange)

  function move({ arrange, range, mapIndex }: RowMove): void {
    const { rangeStart, rangeEnd } = printConfig.value
    const { start, end } = followRange({ start: rangeStart, end: rangeEnd }, range)
    printConfig.value = { ...printConfig.value, rangeStart: start, rangeEnd: end }
    document.replaceRows(arrange(document.currentRows()))
    document.scanDuplicates()
    announce({ axis: 'rows', mapIndex })
  }

  return history.record(label, { do: () => move(forward), undo: () => move(back) })
}

function isSameRange(left: PrintRowRange, right: PrintRowRange): boolean {
  return left.start === right.start && left.end === right.end
}
