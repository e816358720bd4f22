/*
 * Answers from the sheet's total where printing clears the quantities, and from the print records
 * otherwise.
 */
import { toRaw } from 'vue'
import { unsentLabels } from '@/core/printLogs/unsentLabels'
import { countOfCells } from '@/core/quantity/rowCount'
import { quantitiesOf } from '@/core/serial/logSerial'
import { useSettingsStore } from '../settings/settingsStore'
import { useSheetStore } from '../sheet/sheetStore'
import { usePrintLogStore } from './printLogStore'

/** Whether the last job and its reprints have sent all labels that the sheet asks for. */
export function isAllOut(): boolean {
  const sheet = useSheetStore()
  const { autoClearQtyAfterPrint: isCleared } = useSettingsStore()
  if (isCleared && sheet.qtyColumnIndex !== null) return sheet.totalPieces === 0
  const { logs } = usePrintLogStore()
  // The records are oldest first, so this is the newest job proper. Its reprints are counted by
  // unsentLabels instead.
  const log = logs.findLast(({ reprintOf }) => reprintOf === null)
  if (!log) return false
  const { multiplier } = sheet.printConfig
  const unsent = unsentLabels(log, logs)
  const planned = quantitiesOf(log)
  return toRaw(sheet.rows).every(({ id, cells }, rowIndex) => {
    if (!sheet.isPrinted(rowIndex)) return true
    const { count } = countOfCells(cells, sheet.qtyColumnIndex, multiplier)
    // Both halves matter: a row printed with 3 and now set to 4 has nothing unsent, yet one more
    // is asked for. A row that the job did not have has no planned count and fails too.
    return count === planned.get(id) && unsent(id) === 0
  })
}
