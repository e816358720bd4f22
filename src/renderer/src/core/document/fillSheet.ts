/*
 * Fills the sheet of a project document, so that what follows finds its columns and rows complete.
 * The columns come first, because their number sets how many cells a row gets. Both lists are
 * counted before they are mapped, and the cells to be added are summed before one is made. A value
 * of the wrong type passes through unchanged. The frozen columns come last, since they are limited
 * by the filled column list.
 */
import { appConfig } from '@/config/appConfig'
import { indexToColumnKey } from './columnKeys'
import { normalizeFrozenColumnCount } from './frozenColumns'
import { isRecord, type JsonRecord } from './jsonRecord'
import { assertCount, mergeDefaults } from './recordFill'
import { repairNotes } from './repairNotes'
import { ProjectValidationError } from './validateProject'

export function fillSheet(sheet: unknown, notes: string[]): unknown {
  if (sheet === undefined) notes.push(repairNotes.sheetMissing)
  const filled = mergeDefaults(sheet, { name: 'Sheet1', columns: [], rows: [], frozenHeader: true })
  if (!isRecord(filled)) return filled

  const { columns, rows } = filled
  if (Array.isArray(columns)) {
    assertCount('sheet.columns', columns.length, appConfig.maxFileColumns)
    filled.columns = columns.map(fillColumn)
  }
  if (Array.isArray(rows)) {
    assertCount('sheet.rows', rows.length, appConfig.maxFileRows)
    // Null means that there is no column list to measure by: the rows then keep the cells they
    // have.
    const cellCount = Array.isArray(columns) ? columns.length : null
    assertPaddingBounded(rows, cellCount ?? 0)
    filled.rows = rows.map((row: unknown) => fillRow(row, cellCount))
  }
  return migrateFrozenColumns(filled)
}

function fillColumn(column: unknown, index: number): unknown {
  if (!isRecord(column)) return column
  return mergeDefaults(column, {
    key: indexToColumnKey(index),
    name: '',
    width: 65,
    isBlank: false,
  })
}

/** A small file can name so many columns and rows that their cells fill all memory. */
function assertPaddingBounded(rows: readonly unknown[], cellCount: number): void {
  // With 3 columns, rows of 1 and 5 cells need 2 + 0 = 2 more. Without the maximum, the surplus of
  // a long row would hide the need of a short one.
  const padding = rows
    .filter(isRecord)
    .reduce(
      (sum, { cells }) => sum + Math.max(0, cellCount - (Array.isArray(cells) ? cells.length : 0)),
      0,
    )
  if (padding > appConfig.maxPaddedCells) {
    throw new ProjectValidationError([`sheet.rows 缺少 ${padding} 个单元格，无法补齐`])
  }
}

const ROW_DEFAULTS = { checked: false, cells: [] }

function fillRow(row: unknown, cellCount: number | null): unknown {
  if (!isRecord(row)) return row
  const filled = mergeDefaults(row, ROW_DEFAULTS)
  if (cellCount !== null && Array.isArray(filled.cells)) {
    filled.cells = toLength(filled.cells, cellCount)
  }
  return filled
}

/**
 * Cuts what lies beyond the last column and pads with empty texts: one cell for three columns
 * becomes that cell and two empty ones.
 */
function toLength(cells: unknown[], length: number): unknown[] {
  const kept = cells.slice(0, length)
  while (kept.length < length) kept.push('')
  return kept
}

/** Nothing frozen is written as no count at all, any other count as the sheet's last field. */
function migrateFrozenColumns(sheet: JsonRecord): JsonRecord {
  const { frozenColumnCount, ...rest } = sheet
  if (frozenColumnCount === undefined) return sheet
  const columnCount = Array.isArray(sheet.columns) ? sheet.columns.length : 0
  // Of 5 columns, 2.7 becomes 2 and 9 becomes 5; -1 becomes 0, and the field goes.
  const count = normalizeFrozenColumnCount(frozenColumnCount, columnCount)
  return count === 0 ? rest : { ...rest, frozenColumnCount: count }
}
