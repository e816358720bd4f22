import type { PlannedStart } from '@bridge/records'
import { scene } from '@/config/scene'
import type { LabelSource } from '@/core/printJobs/labelSource'
import { captureJobRows, plannedPiecesOf } from '@/core/printJobs/printSource'
import { loggedTemplateIds } from '@/core/printLogs/loggedLabels'
import { unsentLabels } from '@/core/printLogs/unsentLabels'
import { quantitiesOf } from '@/core/serial/logSerial'
import { useDoubtfulLabels } from '../printLog/doubtfulLabels'
import { usePrintLogStore } from '../printLog/printLogStore'
import { useReprintStore } from '../printLog/reprintStore'
import { usePrinterPolicyStore } from '../printerPolicy/printerPolicyStore'
import { useTemplateStore } from '../template/templateStore'
import type { StartConcern } from './startConcerns'

const texts = scene.startConcerns

type Start = Pick<PlannedStart, 'reprintOf' | 'isRest' | 'templateId' | 'templates'> & {
  readonly source: LabelSource
}

/**
 * What the last job has left, where the start would begin it anew from its first label: that was
 * stopped, and is wanted still.
 */
export function stoppedRest({ source, ...start }: Start) {
  if (usePrinterPolicyStore().printBlock) return null
  const { logs } = usePrintLogStore()
  const log = logs.findLast(({ reprintOf }) => reprintOf === start.reprintOf)
  // A rest is one of the job that it goes on with, for which the sheet still asks.
  const job = logs.find(({ id }) => start.isRest && id === start.reprintOf) ?? log
  if (!log || !job || job.status === 'completed') return null
  const chosenIds = loggedTemplateIds(start)
  if (!chosenIds.every((id) => loggedTemplateIds(log).includes(id))) return null

  const unsentOf = unsentLabels(job, logs)
  const leftOf = (templateIds: readonly string[]) =>
    log.rowIds.reduce((sum, rowId) => sum + unsentOf(rowId, templateIds), 0)
  const left = leftOf(chosenIds)
  // Templates that printed together are not chosen together any more after a restart.
  const others = left > 0 ? [] : useTemplateStore().templates.filter(({ id }) => leftOf([id]) > 0)
  const restOf = left > 0 ? chosenIds : others.map(({ id }) => id)
  const rows = captureJobRows(source)
  if (restOf.length === 0 || left === plannedPiecesOf(rows, chosenIds)) return null

  const unsent = (rowId: string) => unsentOf(rowId, restOf)
  const wanted = new Map(rows.map(({ rowId, plannedPieces }) => [rowId, plannedPieces]))
  const planned = quantitiesOf(log)
  const isSame = (rowId: string) => {
    const pieces = wanted.get(rowId) ?? 0
    // Cleared or left out once it was printed.
    return pieces === (planned.get(rowId) ?? 0) || (pieces === 0 && unsent(rowId) === 0)
  }
  if (![...wanted.keys(), ...planned.keys()].every(isSame)) return null

  const names = others.map(({ name }) => name)
  return { job, restOf, names, rowIds: log.rowIds.filter(unsent), pieces: leftOf(restOf) }
}

export function stoppedJob(start: PlannedStart): StartConcern | null {
  const rest = stoppedRest(start)
  if (!rest) return null
  const { job, restOf, names, rowIds } = rest
  const printRest = () => {
    // Labels in doubt were named beside this.
    useDoubtfulLabels().markRead()
    useReprintStore().subject = {
      log: job,
      restOf,
      ...(start.isUpdate && { rowIds: new Set(rowIds) }),
    }
  }
  return {
    id: 'stopped-job',
    text: texts.stoppedJob(names),
    actions: [{ text: texts.printRest, run: printRest }],
    printText: texts.printFromFirst,
  }
}
