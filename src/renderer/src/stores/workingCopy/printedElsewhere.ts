import { defineStore } from 'pinia'
import type { PlannedStart } from '@bridge/records'
import { handoverTexts as texts } from '@/config/handoverTexts'
import type { PrintLog } from '@/core/document/records'
import { jobLayout } from '@/core/printJobs/jobLayout'
import { captureJobRows, plannedPiecesOf } from '@/core/printJobs/printSource'
import { countedPieces, knownPieces } from '@/core/printLogs/knownPieces'
import { fixJobSerial } from '@/core/serial/jobSerial'
import { withNumbersElsewhere } from '@/core/serial/numbersElsewhere'
import { runningNumbersOf } from '@/core/serial/runningNumbers'
import type { StartConcern } from '../print/startConcerns'
import { projectRef, sameProject } from '../project/projectLife'
import { useProjectStore } from '../project/projectStore'
import { useSheetStore } from '../sheet/sheetStore'

/** What is out of the open order, and the copy on this computer does not know. */
export const usePrintedElsewhere = defineStore('printedElsewhere', () => {
  const project = useProjectStore()
  const sheet = useSheetStore()
  /** Everybody's labels, as of the last start. */
  const out = projectRef(0)
  /** With so many of them out the user was left to choose his rows, of these pieces. */
  const choice = projectRef({ out: 0, pieces: 0 })
  /** He may start again without a look at them: only what has changed is chosen. */
  const settled = () => (sheet.totalPieces === choice.value.pieces ? 0 : choice.value.out)

  async function printedElsewhere({ source, purpose }: PlannedStart): Promise<StartConcern | null> {
    const kind = project.cloudSource?.kind
    if (kind !== 'task' && kind !== 'shared') return null
    const isSameProject = sameProject()
    const answer = await api.cloud.countPrinted()
    if (!answer.ok || !isSameProject()) return null

    const { pieces: total, scope } = answer.value
    out.value = total
    const known = knownPieces(project.printLogs)
    const planned = plannedPiecesOf(captureJobRows(source), source.templates)
    const { columns, rows } = source
    const elements = jobLayout({ ...source, rows: [] }).templates.flatMap((each) => each.elements)
    // A reprint repeats the numbers that it had.
    const numbers =
      purpose === 'print'
        ? runningNumbersOf({ elements, columns, rows }, fixJobSerial(source.serial, new Date()))
        : []
    const isNumbered = numbers.length > 0
    const isFirst = project.printLogs.length === 0 && settled() === 0
    if (total <= Math.max(known, settled())) {
      if (scope !== 'thisComputer' || !isFirst || !isNumbered) return null
      return concern(texts.notTold(isNumbered))
    }
    if (scope === 'severalPoints') {
      return isFirst ? concern(texts.severalPoints(total, planned)) : null
    }
    if (isNumbered) {
      const { printConfig } = sheet
      const counted = countedPieces(project.printLogs)
      const moved = withNumbersElsewhere(printConfig, numbers, { total, known: counted })
      if (moved !== printConfig) sheet.setPrintConfig(moved)
    }
    return concern(texts.printedElsewhere(kind, total - known, planned, isNumbered))
  }

  function concern(text: string): StartConcern {
    return {
      id: 'printed-elsewhere',
      text,
      actions: [{ text: texts.chooseRows, run: chooseRows }],
    }
  }

  function chooseRows(): void {
    const { rangeStart, rangeEnd } = sheet.printConfig
    sheet.setPrintRange('checked', rangeStart, rangeEnd)
    choice.value = { out: Math.max(out.value, 1), pieces: sheet.totalPieces }
    project.showTransientNotice(texts.rowsToChoose)
  }

  /** The record of a job says what its user knew: the next question is about what came after. */
  function withOutBefore(log: PrintLog): PrintLog {
    return out.value > 0 ? { ...log, outBefore: out.value } : log
  }

  return { printedElsewhere, withOutBefore }
})
