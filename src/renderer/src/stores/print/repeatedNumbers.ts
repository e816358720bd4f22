import type { LabelElement } from '@/core/document/records'
import { scene } from '@/config/scene'
import { repeatedNumbers, runningNumbersOf, type UsedPlaces } from '@/core/serial/printedNumbers'
import { fixJobSerial } from '@/core/serial/jobSerial'
import { readUsedNumbers, serialInputForConfig } from '@/core/serial/serialConfig'
import { useSheetStore } from '../sheet/sheetStore'

/** What to tell the user before the next job of these labels, where it repeats numbers. */
export function repeatedNumbersText(elements: readonly LabelElement[]): string | null {
  const sheet = useSheetStore()
  const { printed } = readUsedNumbers(sheet.printConfig)
  const numbers = printed.length > 0 ? runningNumbersOf(elements) : []
  if (numbers.length === 0 || sheet.totalPieces === 0) return null
  const serial = fixJobSerial(serialInputForConfig(sheet.printConfig), new Date())
  // A reprint is asked to repeat them.
  if (serial.rows) return null
  const places = placesOfNextJob(serial.pieceOffset, serial.rowOffset)
  for (const number of numbers) {
    const repeated = repeatedNumbers(printed, number, places)
    if (!repeated) continue
    const { prefix, suffix, lowest, highest } = repeated
    const ends = [...new Set([lowest, highest])].map((value) => prefix + value + suffix)
    return scene.variable.repeatedNumbers(ends.join(' – '))
  }
  return null
}

function placesOfNextJob(pieceOffset: number, rowOffset: number): UsedPlaces {
  const sheet = useSheetStore()
  const isPrinted = Array.from({ length: sheet.totalRows }, (_, index) => sheet.isPrinted(index))
  const place = (rowIndex: number) => rowOffset + sheet.printedBefore(rowIndex).rows
  return {
    piece: [pieceOffset, pieceOffset + sheet.totalPieces - 1],
    row: [place(isPrinted.indexOf(true)), place(isPrinted.lastIndexOf(true))],
  }
}
