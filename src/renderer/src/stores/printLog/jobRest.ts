/*
 * Works out how many pieces of a job are still wanted, and whether starting a print from the sheet
 * would give exactly those. A first computed narrows the job to its unfinished rows, with what
 * each template has left. A second one weighs these against the sheet's present quantities, print
 * range and templates, so an edit costs a look at few rows. Where the sheet does not match, the
 * result's reprint hands the job to the reprint store.
 */
import { computed, toRaw } from 'vue'
import type { PrintLog } from '@/core/document/records'
import { isStillOrdered } from '@/core/autoClear/sheetRest'
import { loggedTemplateIds } from '@/core/printLogs/loggedLabels'
import { isInPrintRange } from '@/core/quantity/printRange'
import { countOfCells } from '@/core/quantity/rowCount'
import { usePrintStore } from '../print/printStore'
import { useSettingsStore } from '../settings/settingsStore'
import { useSheetStore } from '../sheet/sheetStore'
import { useTemplateStore } from '../template/templateStore'
import { usePrintLogStore } from './printLogStore'
import { useReprintStore } from './reprintStore'

export interface JobRest {
  /**
   * Summed over rows and templates: a row with 2 left in each of two templates counts as 4.
   */
  readonly pieces: number
  /** The sheet's quantities are what is left: a start prints it. */
  readonly isInSheet: boolean
  /** Else: opens the reprint of it. */
  readonly reprint: () => void
}

/**
 * Null when nothing is left of the job. It follows each edit of a sheet of any length: only rows of
 * which something was left are looked at.
 */
export function useJobRest(currentJob: () => PrintLog | null) {
  const printLog = usePrintLogStore()
  const settings = useSettingsStore()
  const sheet = useSheetStore()

  const unfinishedRows = computed(() => {
    const job = currentJob()
    if (!job) return []
    // Row ids are looked up by a map, as a search per job row would grow with the square of the
    // length. toRaw keeps this from tracking each row.
    const places = new Map(toRaw(sheet.rows).map(({ id }, rowIndex) => [id, rowIndex]))
    const { recorded } = printLog
    return job.rowIds.flatMap((rowId) => {
      const templates = loggedTemplateIds(job).map((id) => {
        return {
          id,
          left: recorded.leftOf(job, rowId, id),
          repeatedLeft: recorded.repeatedLeftOf(job, rowId, id),
          lastJob: recorded.lastJob(rowId, id),
        }
      })
      const isDone = templates.every(({ left }) => left === 0)
      // A row that has left the sheet gets -1, which finds no row below: its planned count is then
      // 0, and anything still wanted of it rules the sheet out.
      return isDone ? [] : { rowIndex: places.get(rowId) ?? -1, templates }
    })
  })

  return computed((): JobRest | null => {
    const job = currentJob()
    if (!job || unfinishedRows.value.length === 0) return null
    // Heard for every row, and asked of few.
    sheet.rows.some(() => true)
    const rows = toRaw(sheet.rows)
    const { printConfig, qtyColumnIndex, totalPieces } = sheet
    const templateIds = printedTemplateIds()
    let pieces = 0
    let isInSheet = true
    for (const { rowIndex, templates } of unfinishedRows.value) {
      const row = rows[rowIndex]
      const quantity = row && countOfCells(row.cells, qtyColumnIndex, printConfig.multiplier).count
      const planned = row && isInPrintRange(printConfig, rowIndex, row) ? quantity : 0
      for (const { id, left, repeatedLeft, lastJob } of templates) {
        // Without clearing, all that is left stays wanted. With it, a row whose quantity no longer
        // stands for the last job's order keeps just its repeatedLeft.
        const isKept = !settings.autoClearQtyAfterPrint || isStillOrdered(lastJob, quantity)
        const wanted = isKept ? left : repeatedLeft
        pieces += wanted
        // A template that the next start would not print plans 0, so any piece wanted of it means
        // the sheet alone is not enough.
        if (wanted !== (templateIds.includes(id) ? planned : 0)) isInSheet = false
      }
    }
    if (pieces === 0) return null
    // The loop saw unfinished rows only. If they want 5 pieces of one template but the sheet
    // totals 8, other rows would print 3 more, and the sheet is not the rest.
    isInSheet &&= pieces === totalPieces * templateIds.length
    return { pieces, isInSheet, reprint: () => reprintRest(job) }
  })
}

export function reprintRest(log: PrintLog): void {
  useReprintStore().subject = { log, isRestWanted: true }
}

function printedTemplateIds(): string[] {
  // The selection counts from two templates on. With fewer it is the active template, or an empty
  // list when there is none.
  const { selectedTemplates } = usePrintStore()
  const { activeTemplate } = useTemplateStore()
  if (selectedTemplates.length > 1) return selectedTemplates.map(({ id }) => id)
  return activeTemplate ? [activeTemplate.id] : []
}
