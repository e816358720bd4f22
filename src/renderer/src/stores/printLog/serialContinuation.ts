import { furthestPosition, type PiecePosition } from '@/core/serial/rowOrigin'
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

  /** Never back: a job may be booked after a later one, and each number exists once. */
  function advanceSerialStart(next: PiecePosition | null): boolean {
    const { enabled, nextPieceIndex: pieceIndex, nextRowIndex: rowIndex } = current()
    if (!enabled || !next) return false
    setSerialContinuation(true, furthestPosition(next, { pieceIndex, rowIndex }))
    return true
  }

  return { serialContinuation: current, setSerialContinuation, advanceSerialStart }
}
