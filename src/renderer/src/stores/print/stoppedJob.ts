import type { PlannedStart } from '@bridge/records'
import { scene } from '@/config/scene'
import { captureJobRows } from '@/core/printJobs/printSource'
import { loggedTemplateIds } from '@/core/printLogs/loggedLabels'
import { unsentLabels } from '@/core/printLogs/unsentLabels'
import { quantityAt } from '@/core/serial/logSerial'
import { useDoubtfulLabels } from '../printLog/doubtfulLabels'
import { usePrintLogStore } from '../printLog/printLogStore'
import { useReprintStore } from '../printLog/reprintStore'
import { usePrinterPolicyStore } from '../printerPolicy/printerPolicyStore'
import { usePrintStore } from './printStore'
import type { StartConcern } from './startConcerns'

const texts = scene.startConcerns

/**
 * The start would begin the last job anew from its first label: that was stopped, and the sheet
 * still asks for what it did then, and for nothing else.
 */
export function stoppedJob({ source, purpose }: PlannedStart): StartConcern | null {
  if (usePrinterPolicyStore().printBlock) return null
  const { logs } = usePrintLogStore()
  const log = logs.findLast(({ reprintOf }) => reprintOf === null)
  if (purpose === 'reprint' || !log || log.status === 'completed') return null
  const templateIds = loggedTemplateIds(log)
  const chosenIds = usePrintStore().selectedTemplates.map(({ id }) => id)
  const printedIds = templateIds.filter((id) => chosenIds.includes(id))

  const quantities = new Map(log.rowIds.map((rowId, index) => [rowId, quantityAt(log, index)]))
  const rows = captureJobRows(source).filter(({ plannedPieces }) => plannedPieces > 0)
  if (rows.some(({ rowId, plannedPieces }) => quantities.get(rowId) !== plannedPieces)) return null

  const unsent = unsentLabels(log, logs)
  const isBegun = rows.some(({ rowId, plannedPieces }) =>
    printedIds.some((id) => unsent(rowId, id) < plannedPieces),
  )
  const isUnfinished = log.rowIds.some((rowId) => templateIds.some((id) => unsent(rowId, id) > 0))
  if (!isBegun || !isUnfinished) return null

  const printRest = () => {
    // Labels in doubt were named beside this.
    useDoubtfulLabels().markRead()
    useReprintStore().subject = { log, isRestWanted: true }
  }
  return {
    id: 'stopped-job',
    text: texts.stoppedJob,
    actions: [{ text: texts.printRest, run: printRest }],
    printText: texts.printFromFirst,
  }
}
