import type { PlannedStart } from '@bridge/records'
import { scene } from '@/config/scene'
import { isMultiTemplate } from '@/core/printJobs/jobLayout'
import type { LabelSource } from '@/core/printJobs/labelSource'
import { captureJobRows } from '@/core/printJobs/printSource'
import { restOfJob } from '@/core/printLogs/jobRest'
import { createLabelTextOf } from '@/core/printLogs/labelTexts'
import { repeatedLabels, type RepeatedLabels } from '@/core/printLogs/repeatedLabels'
import { reprintRest } from '../printLog/jobRest'
import { usePrintLogStore } from '../printLog/printLogStore'
import { useProjectStore } from '../project/projectStore'
import { useSettingsStore } from '../settings/settingsStore'
import { useSheetStore } from '../sheet/sheetStore'
import { useTemplateStore } from '../template/templateStore'
import { printOnly } from './printOnly'
import { usePrintStore } from './printStore'
import { sheetLabels } from './sheetLabels'
import type { StartConcern } from './startConcerns'

type PlannedLabels = Pick<PlannedStart, 'purpose'> & { readonly source: LabelSource }

const texts = scene.reprint.outAlready

const useCutRows = () => useSheetStore().cutRows

/**
 * A start prints all that the sheet asks for, also what is out: the last order, when the next one
 * stands below it; what a stopped job has sent; the done half of an order that was corrected.
 */
export function labelsOutAlready({ source, purpose }: PlannedLabels): StartConcern | null {
  const { balance, logs } = usePrintLogStore()
  const isRevised = hasRevisedQuantities()
  const repeated = purpose === 'print' ? findRepeated(source, isRevised) : null
  if (!repeated) return null
  const { pieces, left, rows, isUneven, jobIds } = repeated

  const stopped = logs.findLast((job) => jobIds.has(job.id) && restOfJob(job, balance) > 0)
  const rest = stopped ? restOfJob(stopped, balance) : 0
  const reprint = stopped && { text: texts.printRest(rest), run: () => reprintRest(stopped) }
  // A table that came anew has quantities of its own, which a reprint would leave.
  const isBroughtAnew = useSheetStore().rowsKnownAgain.size > 0
  if (reprint && rest === left && jobIds.size === 1 && !isBroughtAnew) {
    return { id: 'labels-out-already', text: texts.stopped(pieces), actions: [reprint] }
  }
  const rowNumbers = source.rowNumbers.filter((_, index) => rows.has(source.rows[index]?.id ?? ''))
  const leaveOut = { text: texts.restOnly, run: () => printRestOnly(source, rows) }
  const action = isUneven && !isBroughtAnew ? reprint : leaveOut
  return {
    id: 'labels-out-already',
    text: texts.rows(rowNumbers, pieces),
    // A factory may have typed the rest by hand: that must not be cut once more.
    actions: isRevised || !action ? [] : [action],
  }
}

/** Of a start that would come now. */
export function labelsOutNow(): StartConcern | null {
  const { selectedTemplates: templates } = usePrintStore()
  const { activeTemplate } = useTemplateStore()
  if (!activeTemplate) return null
  const { elements, autoCompleteBarcodeCheckDigit } = activeTemplate
  const { label } = useProjectStore()
  const source = sheetLabels({ elements, autoCompleteBarcodeCheckDigit, label, templates })
  return labelsOutAlready({ source, purpose: 'print' })
}

function findRepeated(source: LabelSource, isRevised: boolean): RepeatedLabels | null {
  const { rowsKnownAgain } = useSheetStore()
  const cutRows = useCutRows()
  const { activeTemplate } = useTemplateStore()
  const { columns, elements, qtyColumnIndex, rows } = source
  const templates = isMultiTemplate(source.templates)
    ? (source.templates ?? [])
    : [{ id: activeTemplate?.id ?? '', elements }]
  const qtyColumnKey = columns[qtyColumnIndex ?? -1]?.key ?? null
  const textsOf = templates.map((each) =>
    createLabelTextOf(each.elements, { columns, qtyColumnKey }),
  )
  return repeatedLabels(
    captureJobRows(source).map(({ rowId, plannedPieces }, index) => {
      const cells = rows[index]?.cells ?? []
      return { rowId, planned: plannedPieces, texts: textsOf.map((textOf) => textOf(cells)) }
    }),
    templates.map(({ id }) => id),
    usePrintLogStore().balance,
    {
      isRest: (rowId) => !rowsKnownAgain.has(rowId) && cutRows.has(rowId),
      isWholeOrder: (rowId) => isRevised || rowsKnownAgain.has(rowId),
      areCleared: areQuantitiesCleared(),
    },
  )
}

function areQuantitiesCleared(): boolean {
  return useSettingsStore().autoClearQtyAfterPrint && useSheetStore().qtyColumnIndex !== null
}

/** Where printed quantities stay in their cells, a revision brings those of the whole order, too. */
function hasRevisedQuantities(): boolean {
  const { cloudSource } = useProjectStore()
  const isRevised = cloudSource && 'revision' in cloudSource && cloudSource.revision > 1
  return isRevised === true && !areQuantitiesCleared()
}

/** Where quantities stay after a print, they stay here too: rows that are done lose their tick. */
function printRestOnly(source: LabelSource, left: RepeatedLabels['rows']): void {
  const sheet = useSheetStore()
  const areCleared = areQuantitiesCleared()
  const { multiplier } = sheet.printConfig
  const colIndex = sheet.qtyColumnIndex ?? -1
  const cut = new Map([...left].filter(([, pieces]) => areCleared || pieces > 0))
  const patches = sheet.rows.flatMap(({ id }, rowIndex) => {
    const pieces = cut.get(id)
    const value = String(Math.ceil((pieces ?? 0) / multiplier))
    return pieces === undefined ? [] : { rowIndex, colIndex, value }
  })
  sheet.cutToRest(patches, new Set(cut.keys()))
  if (areCleared) return
  const rowIds = new Set(source.rows.flatMap(({ id }) => (left.get(id) === 0 ? [] : id)))
  printOnly((id) => rowIds.has(id))
}
