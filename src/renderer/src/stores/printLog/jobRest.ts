import { toRaw } from 'vue'
import type { PlannedStart } from '@bridge/records'
import { scene } from '@/config/scene'
import type { PrintLog } from '@/core/document/records'
import { captureJobRows } from '@/core/printJobs/printSource'
import {
  isRestPlanned,
  repeatedByStart,
  restOfJob,
  type PlannedRows,
} from '@/core/printLogs/jobRest'
import { isInPrintRange } from '@/core/quantity/printRange'
import { usePrintStore } from '../print/printStore'
import type { StartConcern } from '../print/startConcerns'
import { useSheetStore } from '../sheet/sheetStore'
import { useTemplateStore } from '../template/templateStore'
import { usePrintLogStore } from './printLogStore'
import { useReprintStore } from './reprintStore'

export interface JobRest {
  readonly pieces: number
  /** The sheet's quantities are what is left: a start prints it. */
  readonly isInSheet: boolean
  /** Else: opens the reprint of it. */
  readonly reprint: () => void
}

/** Null when nothing is left of the job. */
export function jobRest(job: PrintLog): JobRest | null {
  const { balance } = usePrintLogStore()
  const pieces = restOfJob(job, balance)
  if (pieces === 0) return null
  const isInSheet = isRestPlanned(job, balance, plannedBySheet())
  return { pieces, isInSheet, reprint: () => reprintRest(job) }
}

function reprintRest(log: PrintLog): void {
  useReprintStore().subject = { log, isRestWanted: true }
}

function plannedBySheet(): PlannedRows {
  const { rows, printConfig, qtyColumnIndex } = useSheetStore()
  const { multiplier } = printConfig
  const printed = toRaw(rows).filter((row, index) => isInPrintRange(printConfig, index, row))
  return plannedRows({ rows: printed, qtyColumnIndex, multiplier })
}

function plannedRows(
  source: Parameters<typeof captureJobRows>[0] & Pick<PlannedStart['source'], 'templates'>,
): PlannedRows {
  const { selectedTemplates } = usePrintStore()
  const { activeTemplate } = useTemplateStore()
  const templates = source.templates ?? (selectedTemplates.length > 1 ? selectedTemplates : [])
  const templateIds = templates.map(({ id }) => id)
  return {
    templateIds: templateIds.length > 0 ? templateIds : activeTemplate ? [activeTemplate.id] : [],
    pieces: new Map(
      captureJobRows(source).flatMap(({ rowId, plannedPieces }) =>
        plannedPieces > 0 ? [[rowId, plannedPieces]] : [],
      ),
    ),
  }
}

/** A job that was stopped has left its quantities in the sheet: a start begins with its first label. */
export function labelsOutAlready({ source, purpose }: PlannedStart): StartConcern | null {
  const { balance, logs } = usePrintLogStore()
  const repeated = purpose === 'print' ? repeatedByStart(balance, plannedRows(source)) : null
  const job = logs.find(({ id }) => id === repeated?.jobId)
  if (!repeated || !job) return null
  const texts = scene.reprint.outAlready
  return {
    id: 'labels-out-already',
    text: texts.text(repeated.pieces),
    actions: [{ text: texts.printRest(restOfJob(job, balance)), run: () => reprintRest(job) }],
  }
}
