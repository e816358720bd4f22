/*
 * Reads and writes the serial start kept in the sheet's print configuration, and moves it on after
 * a job. advanceSerialStart asks nextNumbersAfter for the position and stores it through
 * setSerialContinuation. Nothing is cached, so each call sees the present configuration, settings
 * and templates.
 */
import type { PrintLog } from '@/core/document/records'
import { numbersAfter } from '@/core/serial/numbersAfter'
import type { PiecePosition } from '@/core/serial/rowOrigin'
import { readSerialContinuation, SERIAL_CONTINUATION_KEY } from '@/core/serial/serialConfig'
import { useSettingsStore } from '../settings/settingsStore'
import { useSheetStore } from '../sheet/sheetStore'
import { useTemplateStore } from '../template/templateStore'

/** Where the next job's numbers start. It is saved with the project's print configuration. */
export function serialContinuation() {
  const settings = useSettingsStore()
  const sheet = useSheetStore()
  const current = () => readSerialContinuation(sheet.printConfig)

  // A position left out of start keeps its stored value, so switching on or off alone does not
  // lose the place. A given 0 counts, since ?? passes over null and undefined only.
  function setSerialContinuation(enabled: boolean, start: Partial<PiecePosition> = {}): void {
    const continuation = {
      enabled,
      nextPieceIndex: start.pieceIndex ?? current().nextPieceIndex,
      nextRowIndex: start.rowIndex ?? current().nextRowIndex,
    }
    // The setter gets the whole configuration, so the other settings have to be spread in.
    sheet.setPrintConfig({ ...sheet.printConfig, [SERIAL_CONTINUATION_KEY]: continuation })
  }

  /** Null when its numbers do not go on. */
  function nextNumbersAfter(log: PrintLog): PiecePosition | null {
    const { autoClearQtyAfterPrint: clearsQuantities } = settings
    const { templates } = useTemplateStore()
    return current().enabled ? numbersAfter(log, { clearsQuantities, templates }) : null
  }

  function advanceSerialStart(log: PrintLog): void {
    // With continuation off, or no position to go on from, the stored start stays as it was.
    const next = nextNumbersAfter(log)
    if (next) setSerialContinuation(true, next)
  }

  return {
    serialContinuation: current,
    setSerialContinuation,
    nextNumbersAfter,
    advanceSerialStart,
  }
}
