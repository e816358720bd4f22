import { findColumnBinding } from '../document/columnBinding'
import type { ElementSource, LabelElement, SheetColumn } from '../document/records'
import { isVariableMode } from '../document/sourceModes'
import { evaluateVariableSource, type VariableContext } from './variableSource'

interface PreviewRow {
  readonly cells: readonly string[]
}

/**
 * What an element's source gives for one row of the sheet, as a fixed text. Every row counts as one
 * piece. Without a valid current row the first one is shown.
 */
export function resolvePreviewSource(
  { source }: Pick<LabelElement, 'source'>,
  rows: readonly PreviewRow[],
  columns: readonly SheetColumn[],
  currentRow: number | null,
  today: string | Date = new Date(),
): ElementSource {
  const rowIndex = currentRow !== null && rows[currentRow] ? currentRow : 0
  const cells = [...(rows[rowIndex]?.cells ?? [])]
  if (source.mode === 'column') {
    const { prefix, suffix, emptyBehavior } = source
    const value = cells[findColumnBinding(columns, source).index] ?? ''
    return { mode: 'static', value, prefix, suffix, emptyBehavior }
  }
  if (!isVariableMode(source.mode)) return source
  const context = { row: { cells }, columns, pieceIndex: rowIndex, rowIndex, today }
  const value = valueOrReason(source, context)
  // The value has the affixes already.
  return {
    mode: 'static',
    value,
    prefix: '',
    suffix: '',
    emptyBehavior: source.emptyBehavior,
  }
}

/** A source with an impossible setting must stay in view, where it can be put right. */
function valueOrReason(source: ElementSource, context: VariableContext): string {
  try {
    return evaluateVariableSource(source, context).value
  } catch (error) {
    if (error instanceof RangeError) return error.message
    throw error
  }
}
