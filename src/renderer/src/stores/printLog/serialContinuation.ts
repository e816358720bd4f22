import { nextSerialStart } from '@/core/serial/jobNumbering'
import type { JobSerial } from '@/core/serial/jobSerial'
import type { PiecePosition } from '@/core/serial/rowOrigin'
import { readSerialContinuation, SERIAL_CONTINUATION_KEY } from '@/core/serial/serialConfig'
import { useSheetStore } from '../sheet/sheetStore'

/** Where the next job's numbers start. It is saved with the project's print configuration. */
export function serialContinuation() {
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

  /** A replay repeats old numbers and uses up no new ones. */
  function advanceSerialStart(
    serial: JobSerial | null,
    plannedPerRow: readonly number[],
    submittedPieces: number,
  ): boolean {
    if (!current().enabled || !serial || serial.rows || submittedPieces <= 0) return false
    setSerialContinuation(true, nextSerialStart(serial, plannedPerRow, submittedPieces))
    return true
  }

  return { serialContinuation: current, setSerialContinuation, advanceSerialStart }
}
