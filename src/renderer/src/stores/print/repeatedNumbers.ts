import { toRaw } from 'vue'
import { scene } from '@/config/scene'
import type { LabelElement } from '@/core/document/records'
import { fixJobSerial } from '@/core/serial/jobSerial'
import { repeatedNumbers, type NumberRange, type UsedPlaces } from '@/core/serial/printedNumbers'
import { hasRunningNumber, runningNumbersOf } from '@/core/serial/runningNumbers'
import { readUsedNumbers, serialInputForConfig } from '@/core/serial/serialConfig'
import { useSheetStore } from '../sheet/sheetStore'

/** What to tell the user before the next job of these labels, where it repeats numbers. */
export function repeatedNumbersText(elements: readonly LabelElement[]): string | null {
  const repeated = repeatedByNextJob(elements.filter(hasRunningNumber))
  if (!repeated) return null
  const { prefix, suffix, lowest, highest } = repeated
  const ends = [...new Set([lowest, highest])].map((value) => prefix + value + suffix)
  return scene.variable.repeatedNumbers(ends.join(' – '))
}

function repeatedByNextJob(elements: readonly LabelElement[]): NumberRange | null {
  const sheet = useSheetStore()
  const { printed } = readUsedNumbers(sheet.printConfig)
  if (elements.length === 0 || printed.length === 0 || sheet.totalPieces === 0) return null
  const serial = fixJobSerial(serialInputForConfig(sheet.printConfig), new Date())
  // A reprint is asked to repeat them.
  if (serial.rows) return null
  const { columns, isPrinted, printedBefore, printedEnds } = sheet

  function placesOf(first: number, last: number): UsedPlaces {
    const [start, end] = [printedBefore(first), printedBefore(last + 1)]
    return {
      piece: [serial.pieceOffset + start.pieces, serial.pieceOffset + end.pieces - 1],
      row: [serial.rowOffset + start.rows, serial.rowOffset + end.rows - 1],
    }
  }

  // Heard for every row, and asked of one: a reader of each would cost as much as the search.
  sheet.rows.some(() => true)
  for (const number of runningNumbersOf({ elements, columns, rows: toRaw(sheet.rows) }, serial)) {
    const { prefix, suffix, rowIndexes } = number
    if (!printed.some((range) => range.prefix === prefix && range.suffix === suffix)) continue
    const places = rowIndexes
      ? rowIndexes.filter(isPrinted).map((rowIndex) => placesOf(rowIndex, rowIndex))
      : [placesOf(...printedEnds())]
    for (const used of places) {
      const repeated = repeatedNumbers(printed, number, used)
      if (repeated) return repeated
    }
  }
  return null
}
