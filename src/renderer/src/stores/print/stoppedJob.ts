import type { PlannedStart } from '@bridge/records'
import { scene } from '@/config/scene'
import { captureJobRows, plannedPiecesOf } from '@/core/printJobs/printSource'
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

/** The start would begin the last job anew from its first label: that was stopped, and is wanted still. */
export function stoppedJob({ source, purpose }: PlannedStart): StartConcern | null {
  if (usePrinterPolicyStore().printBlock) return null
  const { logs } = usePrintLogStore()
  const log = logs.findLast(({ reprintOf }) => reprintOf === null)
  if (purpose === 'reprint' || !log || log.status === 'completed') return null
  const chosenIds = usePrintStore().selectedTemplates.map(({ id }) => id)
  const templateIds = loggedTemplateIds(log).filter((id) => chosenIds.includes(id))
  if (templateIds.length < chosenIds.length) return null

  const unsentOf = unsentLabels(log, logs)
  const unsent = (rowId: string) => unsentOf(rowId, templateIds)
  const rows = captureJobRows(source)
  const wanted = new Map(rows.map(({ rowId, plannedPieces }) => [rowId, plannedPieces]))
  const planned = new Map(log.rowIds.map((rowId, index) => [rowId, quantityAt(log, index)]))
  const isSame = (rowId: string) =>
    wanted.get(rowId) === planned.get(rowId) ||
    // Cleared once it was printed.
    (wanted.get(rowId) === 0 && unsent(rowId) === 0)
  if (![...wanted.keys(), ...planned.keys()].every(isSame)) return null
  const left = log.rowIds.reduce((sum, rowId) => sum + unsent(rowId), 0)
  if (left === 0 || left === plannedPiecesOf(rows, templateIds)) return null

  const printRest = () => {
    // Labels in doubt were named beside this.
    useDoubtfulLabels().markRead()
    useReprintStore().subject = { log, restOf: templateIds }
  }
  return {
    id: 'stopped-job',
    text: texts.stoppedJob,
    actions: [{ text: texts.printRest, run: printRest }],
    printText: texts.printFromFirst,
  }
}
