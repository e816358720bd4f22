import { isRecord, readJson, type JsonRecord } from '../document/jsonRecord'
import type { Project, SheetColumn, SheetData, SheetRow } from '../document/records'
import { now } from '../identifiers'
import {
  assertFilledText,
  assertPositive,
  assertText,
  assertUtcTime,
  ContentTooLargeError,
  refuse,
} from './packageChecks'

const FORMAT = 'velmora.dataset'
const FORMAT_VERSION = 1
/** What the cloud stores at most. */
const MAX_COLUMNS = 100
const MAX_ROWS = 20_000
const MAX_CELL_LENGTH = 1000

/** A data sheet as a document of its own. Keys unknown here are kept at every level. */
export interface DatasetSnapshot {
  format: typeof FORMAT
  formatVersion: typeof FORMAT_VERSION
  meta: { name: string; exportedAt: string; appVersion: string; sourceFileName?: string }
  sheet: Omit<SheetData, 'columns' | 'rows'> & {
    columns: (Omit<SheetColumn, 'isBlank'> & { isBlank?: boolean })[]
    rows: Omit<SheetRow, 'checked'>[]
  }
}

export interface SnapshotOptions {
  appVersion: string
  name?: string
  exportedAt?: string
  sourceFileName?: string
}

/** Checks nothing: a sheet beyond the limits gives a snapshot that the reader refuses. */
export function toDatasetSnapshot(
  { sheet, meta }: Project,
  options: SnapshotOptions,
): DatasetSnapshot {
  const { name = sheet.name, exportedAt = now(), appVersion, sourceFileName } = options
  return {
    format: FORMAT,
    formatVersion: FORMAT_VERSION,
    meta: {
      name: name || meta.name,
      exportedAt,
      appVersion,
      ...(sourceFileName !== undefined && { sourceFileName }),
    },
    sheet: {
      ...sheet,
      columns: sheet.columns.map((column) => ({ ...column })),
      rows: sheet.rows.map(({ checked: _checked, ...row }) => ({
        ...row,
        cells: [...row.cells],
      })),
    },
  }
}

/** Throws a `TaskPackageValidationError` for the first thing that is wrong. */
export function parseDatasetSnapshot(text: string): DatasetSnapshot {
  let value: unknown
  try {
    value = readJson(text)
  } catch {
    refuse('资料快照不是有效 JSON')
  }
  assertSnapshot(value)
  return value
}

function assertSnapshot(value: unknown): asserts value is DatasetSnapshot {
  const { format, formatVersion, meta, sheet } = isRecord(value) ? value : ({} as JsonRecord)
  if (
    format !== FORMAT ||
    formatVersion !== FORMAT_VERSION ||
    !isRecord(meta) ||
    !isRecord(sheet)
  ) {
    refuse('资料快照格式或版本无效')
  }
  assertFilledText(meta.name, 'meta.name')
  assertUtcTime(meta.exportedAt, 'meta.exportedAt')
  assertFilledText(meta.appVersion, 'meta.appVersion')
  if (meta.sourceFileName !== undefined) assertText(meta.sourceFileName, 'meta.sourceFileName')
  assertText(sheet.name, 'sheet.name')

  const { columns, rows, frozenHeader } = sheet
  if (typeof frozenHeader !== 'boolean' || !Array.isArray(columns) || !Array.isArray(rows)) {
    refuse('资料快照表格结构无效')
  }
  if (columns.length > MAX_COLUMNS || rows.length > MAX_ROWS)
    throw new ContentTooLargeError('资料快照超过行列上限')
  checkColumns(columns)
  checkRows(rows, columns.length)
}

function checkColumns(columns: readonly unknown[]): void {
  const keys = new Set<string>()
  columns.forEach((column, index) => {
    const place = `第 ${index + 1} 列`
    if (!isRecord(column)) refuse(`${place}格式无效`)
    assertFilledText(column.key, `${place} key`)
    assertText(column.name, `${place} name`)
    assertPositive(column.width, `${place} width`)
    if (column.isBlank !== undefined && typeof column.isBlank !== 'boolean') {
      refuse(`${place} isBlank 无效`)
    }
    if (keys.has(column.key)) refuse('资料快照列 key 不能重复')
    keys.add(column.key)
  })
}

function checkRows(rows: readonly unknown[], columnCount: number): void {
  const ids = new Set<string>()
  rows.forEach((row, index) => {
    const place = `第 ${index + 1} 行`
    if (!isRecord(row) || !Array.isArray(row.cells)) refuse(`${place}格式无效`)
    assertFilledText(row.id, `${place} id`)
    if (ids.has(row.id)) refuse('资料快照行 id 不能重复')
    ids.add(row.id)
    // The agreed words, also for a cell that is too long.
    const problem = `${place}单元格必须与列数一致且全部为文本`
    if (row.cells.length !== columnCount || !row.cells.every((cell) => typeof cell === 'string'))
      refuse(problem)
    if (row.cells.some((cell) => cell.length > MAX_CELL_LENGTH))
      throw new ContentTooLargeError(problem)
  })
}
