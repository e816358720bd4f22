import type { PrintRowRange } from '@/core/sheet/gridGeometry'
import type { SheetContext } from './sheetContext'
import type { SheetStructureChange } from './sheetContract'
import type { StoredRow } from '@/core/sheetData/storedRow'

/** Rows that come, go or change places, and how positions follow them. */
export interface RowMove {
  readonly arrange: (rows: readonly StoredRow[]) => StoredRow[]
  readonly range: (range: PrintRowRange) => PrintRowRange
  readonly mapIndex: SheetStructureChange['mapIndex']
}

/** One undo step. The way back restores the print range, unless the user has changed it since. */
export function commitRowMove(
  { document, history, announce }: SheetContext,
  label: string,
  forward: RowMove,
  back: RowMove,
): boolean {
  const { printConfig } = document
  let rangeBefore = currentRange()
  let rangeAfter = rangeBefore

  function move({ arrange, mapIndex }: RowMove, { start, end }: PrintRowRange): void {
    printConfig.value = { ...printConfig.value, rangeStart: start, rangeEnd: end }
    document.replaceRows(arrange(document.currentRows()))
    document.scanDuplicates()
    announce({ axis: 'rows', mapIndex })
  }

  function currentRange(): PrintRowRange {
    return { start: printConfig.value.rangeStart, end: printConfig.value.rangeEnd }
  }

  return history.record(label, {
    do() {
      rangeBefore = currentRange()
      rangeAfter = forward.range(rangeBefore)
      move(forward, rangeAfter)
    },
    undo() {
      const range = currentRange()
      const isUnchanged = range.start === rangeAfter.start && range.end === rangeAfter.end
      move(back, isUnchanged ? rangeBefore : back.range(range))
    },
  })
}
