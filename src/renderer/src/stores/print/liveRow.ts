/*
 * Derives the row to show, and the context for rendering it, from the sheet, the user's current
 * row and the day. `rowIndex` chooses the row and `content` joins its cells with the serial
 * offsets, so a change in one of these sources reaches the readers by itself.
 */
import { defineStore } from 'pinia'
import { computed } from 'vue'
import type { JobRow } from '@/core/printJobs/labelSource'
import type { VariableContext } from '@/core/rendering/variableSource'
import { fixJobSerial } from '@/core/serial/jobSerial'
import { serialInputForConfig } from '@/core/serial/serialConfig'
import type { StoredRow } from '@/core/sheet/data/storedRow'
import { useSheetStore } from '../sheet/sheetStore'
import { useUiStore } from '../ui/uiStore'
import { useToday } from './today'

/**
 * Takes the place of the row while `rowIndex` is -1, so readers of `content` need no null check.
 */
const NO_ROW = { id: '', cells: [] }

/** The row that the user is in: the designer and the live label show it with the next number. */
export const useLiveRow = defineStore('liveRow', () => {
  const sheet = useSheetStore()
  const ui = useUiStore()
  const today = useToday()

  /** -1 when no row has anything to show. */
  const rowIndex = computed(() => {
    const current = ui.sheetCurrentRow ?? -1
    // In a sheet of 3 rows a current row of 3 is past the end, and the first row with a non-blank
    // cell is taken instead.
    return current >= 0 && current < sheet.totalRows ? current : sheet.rows.findIndex(hasData)
  })

  const content = computed((): VariableContext & { readonly row: JobRow } => {
    const input = { today: today.value, ...serialInputForConfig(sheet.printConfig) }
    // Vue does not track `new Date()`; at midnight it is `today` that causes the new computation.
    const { batchText, today: day, pieceOffset, rowOffset } = fixJobSerial(input, new Date())
    return {
      row: sheet.rows[rowIndex.value] ?? NO_ROW,
      columns: sheet.columns,
      pieceIndex: pieceOffset,
      rowIndex: rowOffset,
      today: day,
      ...(batchText !== undefined && { batchText }),
    }
  })

  return { rowIndex, content }
})

function hasData({ cells }: StoredRow): boolean {
  return cells.some((cell) => cell.trim() !== '')
}
