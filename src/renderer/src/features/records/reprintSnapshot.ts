import type { PreviewSnapshot } from '@bridge/records'
import { scene } from '@/config/scene'
import { indexToColumnKey } from '@/core/document/columnKeys'
import type { PrintLog, SheetData, Template } from '@/core/document/records'
import { clone } from '@/core/identifiers'
import { firstJobOf } from '@/core/printLogs/firstJob'
import { rowNumberOf } from '@/core/quantity/printRange'
import { countOfCells, withQuantity } from '@/core/quantity/rowCount'
import { quantitiesOf, reprintSerialInput } from '@/core/serial/logSerial'
import { originAfter, type PiecePosition } from '@/core/serial/rowOrigin'
import { SERIAL_REPLAY_KEY, type SerialReplay } from '@/core/serial/serialConfig'

interface ReprintSelection {
  readonly rowId: string
  /** The labels that each template prints. */
  readonly quantity: number
  /** Labels of the row that come before them, and are left out. */
  readonly piecesBefore: number
  /** For each template those that have not been out before. */
  readonly newPieces: readonly number[]
}

export interface ReprintRequest {
  readonly originalLog: PrintLog
  readonly reprintOf: string
  readonly templateId: string
  /** In record order. */
  readonly selections: readonly ReprintSelection[]
  readonly allTemplates: boolean
  readonly isRest?: boolean
  readonly isUpdate?: boolean
}

interface PrintedProject {
  readonly templates: readonly Template[]
  readonly printLogs: readonly PrintLog[]
  /** The first of the record's numbers that the next jobs have had, with those behind it. */
  readonly nextNumbers?: PiecePosition | null
}

const QUANTITY_COLUMN_WIDTH = 80

/**
 * Turns the project's ordinary snapshot into that of a reprint: the chosen rows with quantities of
 * their own, and what their labels said of numbers, quantities and the date. Null: the template is
 * gone.
 */
export function createReprintSnapshot(
  request: ReprintRequest,
  { sheet, printConfig, label, ...ordinary }: PreviewSnapshot,
  { templates, printLogs, nextNumbers }: PrintedProject,
): PreviewSnapshot | null {
  const template = templates.find(({ id }) => id === request.templateId)
  if (!template) return null
  const qtyColumnKey = indexToColumnKey(sheet.columns.length)
  const indexById = new Map(sheet.rows.map(({ id }, index) => [id, index]))
  const chosen = request.selections.flatMap((selection) => {
    const rowIndex = indexById.get(selection.rowId)
    return rowIndex === undefined ? [] : { ...selection, rowIndex }
  })
  const rowIds = chosen.map(({ rowId }) => rowId)
  const replay = replayOf(request, rowIds)
  const isTaken = nextNumbers && lastNumberOf(replay, chosen) >= nextNumbers.pieceIndex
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
      ...(!isTaken && { [SERIAL_REPLAY_KEY]: replay }),
    },
    label: clone(template.label ?? label),
    template: clone(template),
    purpose: 'reprint',
    reprintOf: request.reprintOf,
    isRest: request.isRest,
    isUpdate: request.isUpdate,
    newPieces: (chosen[0]?.newPieces ?? []).map((_, index) =>
      chosen.map(({ newPieces }) => newPieces[index] ?? 0),
    ),
    loadId: ordinary.loadId,
    openings: ordinary.openings,
    columnMovesVersion: ordinary.columnMovesVersion,
    bookedJobs: ordinary.bookedJobs,
    productUpdates: ordinary.productUpdates,
    ...templatesTogether(request, templates),
  }
}

/** The very numbers that were planned for these labels. */
function replayOf({ originalLog, selections }: ReprintRequest, rowIds: string[]): SerialReplay {
  const chosen = new Map(selections.map((selection) => [selection.rowId, selection]))
  const replay = reprintSerialInput(originalLog, rowIds)
  const rows = replay.rows.map((origin) => {
    const { piecesBefore = 0 } = chosen.get(origin.rowId) ?? {}
    return originAfter(origin, piecesBefore)
  })
  return { ...replay, rows }
}

function lastNumberOf({ rows }: SerialReplay, chosen: readonly ReprintSelection[]): number {
  const quantities = new Map(chosen.map(({ rowId, quantity }) => [rowId, quantity]))
  const ends = rows.map(({ rowId, pieceStart, pieceSpan }) => {
    return pieceStart + Math.min(quantities.get(rowId) ?? 0, pieceSpan)
  })
  return Math.max(0, ...ends) - 1
}

/** Labels may say the quantity, which the sheet has no longer once they are out. */
function withPrintedQuantities(sheet: SheetData, job: PrintLog): SheetData {
  const column = sheet.columns.findIndex(({ key }) => key === job.qtyColumnKey)
  const quantities = quantitiesOf(job)
  const rows = sheet.rows.map((row) => {
    const quantity = quantities.get(row.id)
    if (!quantity || countOfCells(row.cells, column, 1).count === quantity) return row
    const cell = withQuantity(row.cells[column] ?? '', quantity)
    return { ...row, cells: row.cells.with(column, cell) }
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
  { originalLog: log, allTemplates }: ReprintRequest,
  current: readonly Template[],
): Pick<PreviewSnapshot, 'templates' | 'multiTemplateMode'> {
  const logged = log.templates ?? []
  const found = logged.flatMap(({ id }) => current.find((template) => template.id === id) ?? [])
  if (!allTemplates || logged.length < 2 || found.length < logged.length) return {}
  return { templates: clone(found), multiTemplateMode: log.multiTemplateMode ?? 'row' }
}
