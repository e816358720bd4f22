import type { PlannedStart } from '@bridge/records'
import { scene } from '@/config/scene'
import type { PrintLog, Template } from '@/core/document/records'
import type { LabelSource } from '@/core/printJobs/labelSource'
import { captureJobRows, plannedPiecesOf } from '@/core/printJobs/printSource'
import { loggedTemplateIds } from '@/core/printLogs/loggedLabels'
import { unsentLabels } from '@/core/printLogs/unsentLabels'
import { printedRowIds } from '@/core/productData/linkedColumns'
import { quantitiesOf, quantityAt } from '@/core/serial/logSerial'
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
 * What the last job of these labels has left, where the start would begin it anew from its first
 * one: that was stopped, and is wanted still.
 */
export function stoppedRest({ source, ...start }: Start) {
  if (usePrinterPolicyStore().printBlock) return null
  const { logs } = usePrintLogStore()
  const rows = captureJobRows(source)
  const wanted = new Map(rows.map(({ rowId, plannedPieces }) => [rowId, plannedPieces]))
  const lastWith = (templateIds: readonly string[]) =>
    logs.findLast(
      (log) =>
        log.reprintOf === start.reprintOf &&
        loggedTemplateIds(log).some((id) => templateIds.includes(id)) &&
        isOfRows(log, wanted),
    )
  const chosenIds = loggedTemplateIds(start)
  const log = lastWith(chosenIds)
  // A rest is one of the job that it goes on with, for which the sheet still asks.
  const job = logs.find(({ id }) => start.isRest && id === start.reprintOf) ?? log
  if (!log || !job || job.status === 'completed' || isOfOthers(log, source)) return null
  if (!chosenIds.every((id) => loggedTemplateIds(log).includes(id))) return null

  const unsentOf = unsentLabels(job, logs)
  const leftOf = (templateIds: readonly string[]) =>
    log.rowIds.reduce((sum, rowId) => sum + unsentOf(rowId, templateIds), 0)
  const left = leftOf(chosenIds)
  // Templates that printed together are not chosen together any more after a restart. One of them
  // may have been printed alone since.
  const isLeft = ({ id }: Template) => leftOf([id]) > 0 && (lastWith([id]) ?? log) === log
  const others = left > 0 ? [] : useTemplateStore().templates.filter(isLeft)
  const restOf = left > 0 ? chosenIds : others.map(({ id }) => id)
  if (restOf.length === 0 || left === plannedPiecesOf(rows, chosenIds)) return null

  const unsent = (rowId: string) => unsentOf(rowId, restOf)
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

/** Whether it was to print any of these. An urgent job that comes between has others. */
function isOfRows(log: PrintLog, wanted: ReadonlyMap<string, number>): boolean {
  return log.rowIds.some((rowId, index) => wanted.get(rowId) && quantityAt(log, index) > 0)
}

/** Another order has taken its rows: none of those that it has printed still holds its code. */
function isOfOthers(log: PrintLog, { rows }: LabelSource): boolean {
  const printed = printedRowIds([log])
  const codes = new Map(log.rowSnapshots?.map((row) => [row.rowId, row.barcodeValue]))
  const known = rows.filter(({ id }) => printed.has(id) && codes.get(id))
  return known.length > 0 && known.every(({ id, cells }) => !cells.includes(codes.get(id) ?? ''))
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
