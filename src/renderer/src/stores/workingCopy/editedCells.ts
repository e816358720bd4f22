import type { PlannedStart } from '@bridge/records'
import { handoverTexts as texts } from '@/config/handoverTexts'
import type { SentOrder } from '@/core/cloudRules/orderProgress'
import { cutText } from '@/core/cutText'
import type { StartConcern } from '../print/startConcerns'
import { sameProject } from '../project/projectLife'
import { useProjectStore } from '../project/projectStore'
import { useSheetStore } from '../sheet/sheetStore'

/** Enough to know an article or a price by. */
const SHOWN_LENGTH = 20

/**
 * Without the right to edit them, the cells are the office's. Those that were edited before nobody
 * here can correct.
 */
export async function editedCells({ source }: PlannedStart): Promise<StartConcern | null> {
  const sheet = useSheetStore()
  const project = useProjectStore()
  if (project.cloudSource?.kind !== 'shared' || sheet.editPolicy.cellsEditable) return null
  const isSameProject = sameProject()
  const sent = await project.sharedAsSent()
  if (!sent || !isSameProject()) return null
  const found = source.rows.flatMap((row, index) =>
    editsOf(row, sent).map((edit) => ({ ...edit, rowNumber: source.rowNumbers[index] ?? 0 })),
  )
  const [first] = found
  if (!first) return null
  const name = source.columns[first.colIndex]?.name || source.columns[first.colIndex]?.key
  const [text, sentText] = [first.text, first.sentText].map((cell) => cutText(cell, SHOWN_LENGTH))
  return {
    id: 'edited-cells',
    text: texts.editedCells(
      found.length,
      texts.editedCell(first.rowNumber, name ?? '', text ?? '', sentText ?? ''),
    ),
    actions: [{ text: texts.restore, run: () => restore(sent) }],
  }
}

/** Of all rows: the others are printed some day, too. */
function restore(sent: SentOrder): void {
  const sheet = useSheetStore()
  const patches = Array.from(sheet.rows, (row, rowIndex) =>
    editsOf(row, sent).map(({ colIndex, sentText: value }) => ({ rowIndex, colIndex, value })),
  )
  sheet.restoreSentCells(patches.flat())
}

interface PrintedRow {
  readonly id: string
  readonly cells: readonly string[]
}

/** Quantities have a right of their own. A reprint has a column more, with its own. */
function editsOf({ id, cells }: PrintedRow, { rows, qtyIndex }: SentOrder) {
  const sentCells = rows.get(id)
  if (!sentCells) return []
  return cells.slice(0, sentCells.length).flatMap((text, colIndex) => {
    const sentText = sentCells[colIndex] ?? ''
    return colIndex === qtyIndex || text === sentText ? [] : { colIndex, text, sentText }
  })
}
