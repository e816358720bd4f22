import { fixJobSerial } from '@/core/serial/jobSerial'
import { placeBehindPrinted, type UsedNumbers } from '@/core/serial/printedNumbers'
import type { PiecePosition } from '@/core/serial/rowOrigin'
import { runningNumbersOf } from '@/core/serial/runningNumbers'
import {
  readSerialContinuation,
  readUsedNumbers,
  withContinuation,
  withUsedNumbers,
} from '@/core/serial/serialConfig'
import { useSheetStore } from '../sheet/sheetStore'
import { useTemplateStore } from '../template/templateStore'

/**
 * Which running numbers are on labels, and where the next job's start. It is saved with the
 * project's print configuration.
 */
export function serialContinuation() {
  const sheet = useSheetStore()
  const templates = useTemplateStore()
  const current = () => readSerialContinuation(sheet.printConfig)

  function write(enabled: boolean, used: UsedNumbers): void {
    sheet.setPrintConfig(withContinuation(sheet.printConfig, enabled, used))
  }

  /** Without a start, the numbers go on behind those that are on labels. */
  function setSerialContinuation(enabled: boolean, start?: Partial<PiecePosition>): void {
    const used = readUsedNumbers(sheet.printConfig)
    const { series, next, printed } = used
    if (start) return write(enabled, { ...used, series: series + 1, next: { ...next, ...start } })
    const elements = templates.templates.flatMap((template) => template.elements)
    const { columns, rows } = sheet
    const numbers = runningNumbersOf({ elements, columns, rows }, fixJobSerial({}, new Date()))
    write(enabled, { ...used, next: placeBehindPrinted(printed, numbers, next) })
  }

  function noteNumbers(used: UsedNumbers | null): void {
    const config = withUsedNumbers(sheet.printConfig, used)
    if (config !== sheet.printConfig) sheet.setPrintConfig(config)
  }

  return { serialContinuation: current, setSerialContinuation, noteNumbers }
}
