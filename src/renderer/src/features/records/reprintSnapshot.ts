import type { PreviewSnapshot } from '@bridge/records'
import { scene } from '@/config/scene'
import { indexToColumnKey } from '@/core/document/columnKeys'
import type { PrintLog, SheetData, Template } from '@/core/document/records'
import { clone } from '@/core/identifiers'
import { rowNumberOf } from '@/core/quantity/printRange'
import { reprintSerialInput } from '@/core/serial/logSerial'
import { originAfter } from '@/core/serial/rowOrigin'
import { SERIAL_REPLAY_KEY, type SerialReplay } from '@/core/serial/serialConfig'

interface ReprintSelection {
  readonly rowId: string
  /** For each template. */
  readonly quantity: number
  /** Labels of the row that are out and not wanted again: the numbers go on behind them. */
  readonly piecesBefore: number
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

const QUANTITY_COLUMN_WIDTH = 80

/**
 * Turns the project's ordinary snapshot into that of a reprint: the chosen rows with quantities of
 * their own, and the numbers and the date of their record. Null: the template is gone.
 */
export function createReprintSnapshot(
  request: ReprintRequest,
  { sheet, printConfig, label, loadId, columnMovesVersion, productUpdates }: PreviewSnapshot,
  templates: readonly Template[],
): PreviewSnapshot | null {
  const template = templates.find(({ id }) => id === request.templateId)
  if (!template) return null
  const qtyColumnKey = indexToColumnKey(sheet.columns.length)
  const indexById = new Map(sheet.rows.map(({ id }, index) => [id, index]))
  const chosen = request.selections.flatMap(({ rowId, quantity }) => {
    const rowIndex = indexById.get(rowId)
    return rowIndex === undefined ? [] : { rowId, rowIndex, quantity }
  })
  const rowIds = chosen.map(({ rowId }) => rowId)
  return {
    sheet: reprintSheet(sheet, chosen, qtyColumnKey),
    rowNumbers: chosen.map(({ rowIndex }) => rowNumberOf(rowIndex)),
    printConfig: {
      ...printConfig,
      qtyColumnKey,
      rangeMode: 'all',
      [SERIAL_REPLAY_KEY]: replayOf(request, rowIds),
    },
    label: clone(template.label ?? label),
    template: clone(template),
    purpose: 'reprint',
    reprintOf: request.reprintOf,
    reprintId: request.id,
    loadId,
    columnMovesVersion,
    productUpdates,
    ...templatesTogether(request, templates),
  }
}

function replayOf({ originalLog, selections }: ReprintRequest, rowIds: string[]): SerialReplay {
  const chosen = new Map(selections.map((selection) => [selection.rowId, selection]))
  const replay = reprintSerialInput(originalLog, rowIds)
  const rows = replay.rows.map((origin) => {
    const { piecesBefore = 0, quantity = 0 } = chosen.get(origin.rowId) ?? {}
    return originAfter(origin, piecesBefore, quantity)
  })
  return { ...replay, rows }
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
