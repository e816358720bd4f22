import type { PreviewSnapshot } from '@bridge/records'
import { scene } from '@/config/scene'
import { indexToColumnKey } from '@/core/document/columnKeys'
import type { PrintLog, SheetData, Template } from '@/core/document/records'
import { clone } from '@/core/identifiers'
import { firstJobOf } from '@/core/printLogs/firstJob'
import { createGarmentPlaces } from '@/core/printLogs/garmentPlaces'
import { loggedTemplateIds, sentLabels } from '@/core/printLogs/loggedLabels'
import type { Garments } from '@/core/printLogs/rowAccount'
import { shareAfter, type ReprintShare } from '@/core/printLogs/reprintShare'
import { rowNumberOf } from '@/core/quantity/printRange'
import { countOfCells } from '@/core/quantity/rowCount'
import { quantityAt, reprintSerialInput } from '@/core/serial/logSerial'
import { originAfter, originOfPlaces } from '@/core/serial/rowOrigin'
import { SERIAL_REPLAY_KEY, type SerialReplay } from '@/core/serial/serialConfig'

interface ReprintSelection extends ReprintShare {
  readonly rowId: string
  /** For each template, with the labels that it leaves out. */
  readonly quantity: number
  /** The labels to repeat, where they are those of several jobs. */
  readonly garments?: readonly Garments[]
}

export interface ReprintRequest {
  readonly id: string
  readonly originalLog: PrintLog
  readonly reprintOf: string
  readonly templateId: string
  /** In record order. */
  readonly selections: readonly ReprintSelection[]
  readonly allTemplates: boolean
}

interface PrintedProject {
  readonly templates: readonly Template[]
  readonly printLogs: readonly PrintLog[]
  /** Those that have printed this request already. */
  readonly ownJobs?: readonly PrintLog[]
}

const QUANTITY_COLUMN_WIDTH = 80

/**
 * Turns the project's ordinary snapshot into that of a reprint: the chosen rows with quantities of
 * their own, and what their labels said of numbers, quantities and the date. Null: the template is
 * gone.
 */
export function createReprintSnapshot(
  request: ReprintRequest,
  { sheet, printConfig, label, loadId, columnMovesVersion, productUpdates }: PreviewSnapshot,
  { templates, printLogs, ownJobs = [] }: PrintedProject,
): PreviewSnapshot | null {
  const template = templates.find(({ id }) => id === request.templateId)
  if (!template) return null
  const qtyColumnKey = indexToColumnKey(sheet.columns.length)
  const indexById = new Map(sheet.rows.map(({ id }, index) => [id, index]))
  const selections = selectionsLeft(request, ownJobs)
  const chosen = selections.flatMap((selection) => {
    const rowIndex = indexById.get(selection.rowId)
    return rowIndex === undefined ? [] : { ...selection, rowIndex }
  })
  const rowIds = chosen.map(({ rowId }) => rowId)
  // A reprint only knows the quantities of a repair.
  const job = firstJobOf(request.originalLog, printLogs)
  const isSameColumn = job?.qtyColumnKey === printConfig.qtyColumnKey
  return {
    sheet: reprintSheet(
      isSameColumn ? withPrintedQuantities(sheet, job) : sheet,
      chosen,
      qtyColumnKey,
    ),
    rowNumbers: chosen.map(({ rowIndex }) => rowNumberOf(rowIndex)),
    printConfig: {
      ...printConfig,
      qtyColumnKey,
      rangeMode: 'all',
      [SERIAL_REPLAY_KEY]: replayOf({ ...request, selections }, rowIds),
    },
    label: clone(template.label ?? label),
    template: clone(template),
    purpose: 'reprint',
    reprintOf: request.reprintOf,
    reprintId: request.id,
    reprinted: {
      qtyColumnKey: printConfig.qtyColumnKey,
      newPieces: (chosen[0]?.newPieces ?? []).map((_, index) =>
        chosen.map(({ newPieces }) => newPieces[index] ?? 0),
      ),
    },
    loadId,
    columnMovesVersion,
    productUpdates,
    ...templatesTogether({ ...request, selections }, templates),
  }
}

/** The preview stays open behind a job: what that has sent is not offered there once more. */
function selectionsLeft(
  { originalLog, selections, templateId, allTemplates }: ReprintRequest,
  jobs: readonly PrintLog[],
): readonly ReprintSelection[] {
  const templateIds = allTemplates ? loggedTemplateIds(originalLog) : [templateId]
  return jobs.map(sentLabels).reduce((left, sentOf) => {
    const sent = (rowId: string) => templateIds.map((id) => sentOf(rowId, id))
    return left.map((selection) => shareAfter(selection, sent(selection.rowId)))
  }, selections)
}

/** The very numbers that the garments have. */
function replayOf({ originalLog, selections }: ReprintRequest, rowIds: string[]): SerialReplay {
  const chosen = new Map(selections.map((selection) => [selection.rowId, selection]))
  const replay = reprintSerialInput(originalLog, rowIds)
  const placesOf = createGarmentPlaces(replay.today ?? null)
  const rows = replay.rows.flatMap((logged) => {
    const selection = chosen.get(logged.rowId)
    if (!selection) return []
    const { garments, piecesBefore, quantity } = selection
    const origin = garments ? originOfPlaces(logged.rowId, placesOf(garments)) : logged
    return originAfter(origin, piecesBefore, quantity)
  })
  return { ...replay, rows }
}

/** Labels may say the quantity, which the sheet has no longer once they are out. */
function withPrintedQuantities(sheet: SheetData, job: PrintLog): SheetData {
  const column = sheet.columns.findIndex(({ key }) => key === job.qtyColumnKey)
  const quantities = new Map(job.rowIds.map((rowId, index) => [rowId, quantityAt(job, index)]))
  const rows = sheet.rows.map((row) => {
    const quantity = quantities.get(row.id)
    if (!quantity || countOfCells(row.cells, column, 1).count === quantity) return row
    return { ...row, cells: row.cells.with(column, String(quantity)) }
  })
  return { ...sheet, rows }
}

function reprintSheet(
  sheet: SheetData,
  chosen: readonly { rowIndex: number; quantity: number }[],
  key: string,
): SheetData {
  const column = { key, name: scene.reprint.quantity, width: QUANTITY_COLUMN_WIDTH, isBlank: false }
  const rows = chosen.flatMap(({ rowIndex, quantity }) => {
    const row = sheet.rows[rowIndex]
    return row ? { ...row, checked: true, cells: [...row.cells, String(quantity)] } : []
  })
  return { ...sheet, columns: [...sheet.columns, column], rows }
}

function templatesTogether(
  { originalLog: log, allTemplates, selections }: ReprintRequest,
  current: readonly Template[],
): Pick<PreviewSnapshot, 'templates' | 'multiTemplateMode'> {
  const logged = log.templates ?? []
  const found = logged.flatMap(({ id }) => current.find((template) => template.id === id) ?? [])
  if (!allTemplates || logged.length < 2 || found.length < logged.length) return {}
  const omittedBy = (index: number) =>
    Object.fromEntries(selections.map(({ rowId, omitted }) => [rowId, omitted[index] ?? 0]))
  const templates = clone(found).map((template, index) => ({
    ...template,
    omitted: omittedBy(index),
  }))
  return { templates, multiTemplateMode: log.multiTemplateMode ?? 'row' }
}
