import { numbersAfter, type PrintJobReport } from '@/core/printJobs/jobReport'
import type { PiecePosition } from '@/core/serial/rowOrigin'
import { readSerialContinuation, SERIAL_CONTINUATION_KEY } from '@/core/serial/serialConfig'
import { useSettingsStore } from '../settings/settingsStore'
import { useSheetStore } from '../sheet/sheetStore'

/** Where the next job's numbers start. It is saved with the project's print configuration. */
export function serialContinuation() {
  const settings = useSettingsStore()
  const sheet = useSheetStore()
  const current = () => readSerialContinuation(sheet.printConfig)

  function setSerialContinuation(enabled: boolean, start: Partial<PiecePosition> = {}): void {
    const continuation = {
      enabled,
      nextPieceIndex: start.pieceIndex ?? current().nextPieceIndex,
      nextRowIndex: start.rowIndex ?? current().nextRowIndex,
    }
    sheet.setPrintConfig({ ...sheet.printConfig, [SERIAL_CONTINUATION_KEY]: continuation })
  }

  function advanceSerialStart(report: PrintJobReport): void {
    const isRestInSheet = settings.autoClearQtyAfterPrint && report.qtyColumnKey !== ''
    const next = numbersAfter(report, { isRestInSheet })
    if (current().enabled && next) setSerialContinuation(true, next)
  }

  return { serialContinuation: current, setSerialContinuation, advanceSerialStart }
}
