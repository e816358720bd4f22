import type { PlannedStart } from '@bridge/records'
import { revisionTexts as texts } from '@/config/revisionTexts'
import { captureJobRows } from '@/core/printJobs/printSource'
import { createLabelTextOf } from '@/core/printLogs/labelTexts'
import { usePrintLogStore } from '../printLog/printLogStore'
import { useProjectStore } from '../project/projectStore'
import { useSettingsStore } from '../settings/settingsStore'
import { useSheetStore } from '../sheet/sheetStore'
import { usePrintStore } from './printStore'
import type { StartConcern } from './startConcerns'

interface PrintedRow {
  readonly rowId: string
  readonly plannedPieces: number
  /** Labels that are out and say what the row says now. */
  readonly out: number
}

/**
 * A corrected table comes with the quantities of the whole order. Where half of that is done, it
 * would be printed from the beginning.
 */
export function orderBroughtAnew({ source, purpose }: PlannedStart): StartConcern | null {
  const { rowsKnownAgain } = useSheetStore()
  const isRevised = hasRevisedQuantities()
  if (purpose !== 'print' || (rowsKnownAgain.size === 0 && !isRevised)) return null
  const piecesOut = labelsOut()
  const rows = captureJobRows(source).map(({ rowId, plannedPieces }, index): PrintedRow => {
    const isMeant = isRevised || rowsKnownAgain.has(rowId)
    const out = isMeant ? piecesOut(rowId, source.rows[index]?.cells ?? []) : 0
    // More than it asks for are of an earlier order.
    return { rowId, plannedPieces, out: out <= plannedPieces ? out : 0 }
  })
  const printed = rows.filter(({ out }) => out > 0)
  const pieces = printed.reduce((sum, { out }) => sum + out, 0)
  const left = rows.reduce((sum, { plannedPieces }) => sum + plannedPieces, -pieces)
  if (pieces === 0 || left === 0) return null
  const text = texts.isOut(printed.length, pieces)
  // A factory may have typed the rest by hand: that must not be cut once more.
  const actions = isRevised ? [] : [{ text: texts.restOnly, run: () => leaveOut(printed) }]
  return { id: 'order-brought-anew', text, actions }
}

/** Where printed quantities stay in their cells, a revision brings those of the whole order, too. */
function hasRevisedQuantities(): boolean {
  const { cloudSource } = useProjectStore()
  const isRevised = cloudSource && 'revision' in cloudSource && cloudSource.revision > 1
  return isRevised === true && !useSettingsStore().autoClearQtyAfterPrint
}

/** Of a row, what each of the templates has that print now. */
function labelsOut(): (rowId: string, cells: readonly string[]) => number {
  const { recorded } = usePrintLogStore()
  const { columns, printConfig } = useSheetStore()
  const sheet = { columns, qtyColumnKey: printConfig.qtyColumnKey }
  const templates = usePrintStore().selectedTemplates.map(({ id, elements }) => {
    return { id, labelTextOf: createLabelTextOf(elements, sheet) }
  })
  return (rowId, cells) =>
    Math.min(
      ...templates.map(
        ({ id, labelTextOf }) =>
          recorded.out(rowId, id) - recorded.older(rowId, id, labelTextOf(cells)),
      ),
    )
}

function leaveOut(printed: readonly PrintedRow[]): void {
  const sheet = useSheetStore()
  const left = new Map(
    printed.map(({ rowId, plannedPieces, out }) => [
      rowId,
      String(Math.ceil((plannedPieces - out) / sheet.printConfig.multiplier)),
    ]),
  )
  const colIndex = sheet.qtyColumnIndex ?? -1
  const patches = sheet.rows.flatMap(({ id }, rowIndex) => {
    const value = left.get(id)
    return value === undefined ? [] : { rowIndex, colIndex, value }
  })
  sheet.applyAutoClear(patches)
}
