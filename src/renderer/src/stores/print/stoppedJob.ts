import { toRaw } from 'vue'
import type { PlannedStart } from '@bridge/records'
import { scene } from '@/config/scene'
import { loggedTemplateIds } from '@/core/printLogs/loggedLabels'
import { unsentLabels } from '@/core/printLogs/unsentLabels'
import { countOfCells } from '@/core/quantity/rowCount'
import { quantityAt } from '@/core/serial/logSerial'
import { usePrintLogStore } from '../printLog/printLogStore'
import { useReprintStore } from '../printLog/reprintStore'
import { usePrinterPolicyStore } from '../printerPolicy/printerPolicyStore'
import { useSheetStore } from '../sheet/sheetStore'
import { usePrintStore } from './printStore'
import type { StartConcern } from './startConcerns'

const texts = scene.startConcerns

/**
 * The start would begin the last job anew from its first label: that was stopped, and the sheet
 * still asks for what it did then.
 */
export function stoppedJob({ source, purpose }: PlannedStart): StartConcern | null {
  if (usePrinterPolicyStore().printBlock) return null
  const { logs } = usePrintLogStore()
  const job = logs.findLast(({ reprintOf }) => reprintOf === null)
  if (purpose === 'reprint' || !job || job.status === 'completed') return null
  const templateIds = loggedTemplateIds(job)
  const chosenIds = usePrintStore().selectedTemplates.map(({ id }) => id)
  const printedIds = templateIds.filter((id) => chosenIds.includes(id))

  const unsent = unsentLabels(job, logs)
  const missingOf = (rowId: string, ids: readonly string[]) =>
    ids.reduce((sum, id) => sum + unsent(rowId, id), 0)
  const started = new Set(source.rows.map(({ id }) => id))
  const quantities = quantitiesNow()
  let [left, repeated] = [0, 0]
  for (const [index, rowId] of job.rowIds.entries()) {
    const quantity = quantityAt(job, index)
    if (quantity === 0) continue
    if (quantities.get(rowId) !== quantity) return null
    left += missingOf(rowId, templateIds)
    if (started.has(rowId)) repeated += quantity * printedIds.length - missingOf(rowId, printedIds)
  }
  if (left === 0 || repeated === 0) return null
  return {
    id: 'stopped-job',
    text: texts.stoppedJob(job.plannedPieces - left, left),
    actions: [
      {
        text: texts.printRest,
        run: () => (useReprintStore().subject = { log: job, isRestWanted: true }),
      },
    ],
    printText: texts.printFromFirst,
  }
}

function quantitiesNow(): ReadonlyMap<string, number> {
  const { rows, qtyColumnIndex, printConfig } = useSheetStore()
  const countOf = (cells: readonly string[]) =>
    countOfCells(cells, qtyColumnIndex, printConfig.multiplier).count
  return new Map(toRaw(rows).map(({ id, cells }) => [id, countOf(cells)]))
}
