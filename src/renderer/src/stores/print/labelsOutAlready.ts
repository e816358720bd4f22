import type { PlannedStart } from '@bridge/records'
import { scene } from '@/config/scene'
import type { LabelSource } from '@/core/printJobs/labelSource'
import { restOfJob } from '@/core/printLogs/jobRest'
import { repeatedLabels, type RepeatedLabels } from '@/core/printLogs/repeatedLabels'
import { startedAgain, type StartedAgain } from '@/core/printLogs/startedAgain'
import { reprintRest } from '../printLog/jobRest'
import { usePrintLogStore } from '../printLog/printLogStore'
import { useProjectStore } from '../project/projectStore'
import { useSettingsStore } from '../settings/settingsStore'
import { useSheetStore } from '../sheet/sheetStore'
import { useTemplateStore } from '../template/templateStore'
import {
  printedToday,
  rowsOfFormerVersions,
  withFormerRows,
  type FormerRows,
} from './formerVersions'
import { printOnly } from './printOnly'
import { usePrintStore } from './printStore'
import { sheetLabels } from './sheetLabels'
import type { StartConcern } from './startConcerns'
import { startOf } from './startOf'

type LabelStart = Pick<PlannedStart, 'purpose'> & { readonly source: LabelSource }

const texts = scene.reprint.outAlready
const CONCERN_ID = 'labels-out-already'

/**
 * A start prints all that the sheet asks for, also what is out: the last order, when the next one
 * stands below it; what a stopped job has sent; the done half of an order that was corrected.
 */
export function labelsOutAlready({ source, purpose }: LabelStart): StartConcern | null {
  if (purpose === 'reprint') return null
  const { balance } = usePrintLogStore()
  const { rowsKnownAgain, cutRows } = useSheetStore()
  const isRest = (rowId: string) => !rowsKnownAgain.has(rowId) && cutRows.has(rowId)
  const isRevised = hasRevisedQuantities()
  const planned = startOf(source)
  const { rows, templateIds } = planned
  const former = rowsOfFormerVersions(planned)
  const isOfToday = printedToday(templateIds[0])
  const find = (known: FormerRows): RepeatedLabels | null =>
    repeatedLabels(rows, templateIds, withFormerRows(balance, known), {
      isRest,
      areRevised: isRevised,
      isOfTable: (rowId) => rowsKnownAgain.has(rowId) || known.has(rowId),
      mayBeSame: (rowId) => known.has(rowId) || (rowsKnownAgain.has(rowId) && isOfToday(rowId)),
      areCleared: areQuantitiesCleared(),
    })
  const repeated = find(former)
  const ofOwnRows = former.size > 0 ? find(new Map()) : null
  const again = startedAgain(rows, templateIds, balance, isRest)
  const begunAnew = again && again.repeated > 0 ? again : null
  const concern =
    (begunAnew && stoppedJobAgain(begunAnew, repeated)) ??
    (repeated &&
      rowsAgain(source, repeated, {
        isBegunAnew: begunAnew !== null,
        isRevised,
        former,
        ofOwnRows,
      }))
  return concern && { ...concern, newPieces: begunAnew?.newPieces }
}

/** Null where the start prints more than the rest of one job beside what is out. */
function stoppedJobAgain(
  { stoppedIds, repeated: pieces, isChanged }: StartedAgain,
  repeated: RepeatedLabels | null,
): StartConcern | null {
  const rest = restOfOne(repeated?.jobIds ?? stoppedIds)
  if (repeated && repeated.left !== rest?.pieces) return null
  const actions = rest ? [rest.action] : []
  return { id: CONCERN_ID, text: texts.stopped(pieces, isChanged), actions }
}

interface RowsRule {
  readonly isBegunAnew: boolean
  readonly isRevised: boolean
  readonly former: FormerRows
  /** What is repeated beside a table that came again, whose rows were never printed. */
  readonly ofOwnRows: RepeatedLabels | null
}

function rowsAgain(
  source: LabelSource,
  repeated: RepeatedLabels,
  { isBegunAnew, isRevised, former, ofOwnRows }: RowsRule,
): StartConcern {
  const { pieces, piecesOfRows, isUneven, jobIds } = repeated
  const printed = new Map([...piecesOfRows].filter(([id]) => !former.has(id)))
  const ownPieces = [...printed.values()].reduce((sum, each) => sum + each, 0)
  const rowNumbers = source.rowNumbers.filter((_, index) =>
    printed.has(source.rows[index]?.id ?? ''),
  )
  const leaveOut = {
    text: texts.restOnly,
    run: () => printRestOnly(source, { repeated, former, isCorrection: true }),
  }
  const action = isUneven && !isBroughtAnew() ? lastRest(jobIds)?.action : leaveOut
  // The next order may be nearly that of yesterday.
  const wholeTable = ofOwnRows && {
    text: texts.wholeTable,
    run: () => printRestOnly(source, { repeated: ofOwnRows, former, isCorrection: false }),
  }
  // A factory may have typed the rest by hand: that must not be cut once more.
  const actions = isRevised ? [] : [action, wholeTable].filter((each) => each != null)
  // The table that came again has its labels from the rows before it: they count once.
  const text =
    (ownPieces > 0 ? texts.rows(rowNumbers, ownPieces, isBegunAnew) : '') +
    (pieces > ownPieces ? texts.tableAgain(pieces - ownPieces) : '')
  return { id: CONCERN_ID, text, actions }
}

function restOfOne(jobIds: ReadonlySet<string | null>) {
  return jobIds.size === 1 && !isBroughtAnew() ? lastRest(jobIds) : null
}

/** Of the last of these jobs that has any. */
function lastRest(jobIds: ReadonlySet<string | null>) {
  const { balance, logs } = usePrintLogStore()
  const stopped = logs.findLast((job) => jobIds.has(job.id) && restOfJob(job, balance) > 0)
  if (!stopped) return null
  const pieces = restOfJob(stopped, balance)
  return { pieces, action: { text: texts.printRest(pieces), run: () => reprintRest(stopped) } }
}

/** Such a table has quantities of its own, which a reprint would leave. */
function isBroughtAnew(): boolean {
  return useSheetStore().rowsKnownAgain.size > 0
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

export function areQuantitiesCleared(): boolean {
  return useSettingsStore().autoClearQtyAfterPrint && useSheetStore().qtyColumnIndex !== null
}

/** Where printed quantities stay in their cells, a revision brings those of the whole order, too. */
function hasRevisedQuantities(): boolean {
  const { cloudSource } = useProjectStore()
  const isRevised = cloudSource && 'revision' in cloudSource && cloudSource.revision > 1
  return isRevised === true && !areQuantitiesCleared()
}

interface RestRule {
  readonly repeated: RepeatedLabels
  readonly former: FormerRows
  /** The later version of a table takes the place of the one before, with its labels. */
  readonly isCorrection: boolean
}

/** Where quantities stay after a print, they stay here too: rows that are done lose their tick. */
function printRestOnly(source: LabelSource, { repeated, former, isCorrection }: RestRule): void {
  const { rows: left, unrecorded } = repeated
  const sheet = useSheetStore()
  const areCleared = areQuantitiesCleared()
  const { multiplier } = sheet.printConfig
  const colIndex = sheet.qtyColumnIndex ?? -1
  const replaced = isCorrection ? [...former.values()] : []
  const cut = new Map([
    ...[...left].filter(([id, pieces]) => areCleared || pieces > 0 || unrecorded.has(id)),
    ...replaced.map((id) => [id, 0] as const),
  ])
  const patches = sheet.rows.flatMap(({ id }, rowIndex) => {
    const pieces = cut.get(id)
    const value = String(Math.ceil((pieces ?? 0) / multiplier))
    return pieces === undefined ? [] : { rowIndex, colIndex, value }
  })
  const meant = new Set(source.rows.flatMap(({ id }) => (left.get(id) === 0 ? [] : id)))
  const rowIndexes = new Set([...sheet.rows.keys()].filter((i) => meant.has(sheet.rows[i]!.id)))
  if (isCorrection) sheet.cutToRest(patches, new Set(cut.keys()), former)
  else sheet.cutToRest(patches, new Set([...cut.keys(), ...former.keys()]), new Map())
  if (!areCleared) printOnly((_, rowIndex) => rowIndexes.has(rowIndex))
}
