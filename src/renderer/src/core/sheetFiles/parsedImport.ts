import { appConfig } from '@/config/appConfig'
import { tableTooLargeError } from '@/utils/errorMessages'
import { indexToColumnKey } from '../document/columnKeys'
import { toLength } from '@/core/sheet/data/storedRow'
import { assertPaddingBounded } from './paddingLimit'

export interface ImportParseOptions {
  /** True unless said otherwise. */
  readonly firstRowIsHeader?: boolean
  /** The first sheet without it; a CSV file has only one. */
  readonly sheetName?: string
}

export interface ParsedImport {
  readonly columns: readonly { readonly name: string }[]
  /** Each as long as there are columns, none of them blank. */
  readonly rows: readonly (readonly string[])[]
  /** The positions of those that the file's own program does not show. */
  readonly hiddenRows: readonly number[]
  readonly warnings: readonly ImportWarning[]
}

export interface ImportWarning {
  readonly kind:
    'empty-sheet' | 'missing-header' | 'row-limit' | 'errors' | 'merged-cells' | 'empty-column'
  /** A sentence for the user. */
  readonly detail: string
}

/** Hears from 0 to 1 how far the work has come. */
export type ReportFraction = (fraction: number) => void

/** Rows as a file holds them: of any length, blank ones among them. */
export function toParsedImport(
  records: readonly (readonly string[])[],
  { firstRowIsHeader = true }: ImportParseOptions,
  mergedAreaCount = 0,
  hidden: ReadonlySet<readonly string[]> = new Set(),
): ParsedImport {
  if (records.every(isBlankRow)) return EMPTY_IMPORT
  const width = records.reduce((widest, { length }) => Math.max(widest, length), 0)
  const filled = records.slice(firstRowIsHeader ? 1 : 0).filter((row) => !isBlankRow(row))
  const { cellCount, characters, errorCount } = contentOf(filled)
  assertPaddingBounded({
    firstColumn: 0,
    lastColumn: width - 1,
    rowCount: filled.length,
    cellCount,
  })
  if (filled.length > appConfig.maxFileRows) throw tableTooLargeError()
  // Thousands of cells may share one long text in a file; in the sheet each has its own.
  if (characters > appConfig.maxSheetCharacters) throw tableTooLargeError()
  const shown = (row: readonly string[]) =>
    (row.length === width ? row : toLength(row, width)).map(shownText)
  const letters = Array.from({ length: width }, (_, index) => indexToColumnKey(index))
  const header = firstRowIsHeader ? shown(records[0] ?? []) : letters
  const rows = filled.map(shown)
  const hiddenRows = filled.flatMap((row, index) => (hidden.has(row) ? index : []))
  const limit = appConfig.importWarningRowLimit
  const warnings = [
    ...missingHeaderWarning(header, rows),
    ...warningIf(rows.length > limit, 'row-limit', `有 ${rows.length} 行数据，超过 ${limit} 行`),
    ...warningIf(
      errorCount > 0,
      'errors',
      `有 ${errorCount} 个单元格显示错误（例如 #N/A），已留空`,
    ),
    ...warningIf(mergedAreaCount > 0, 'merged-cells', `有 ${mergedAreaCount} 处合并单元格`),
    ...emptyColumnWarnings(header, rows),
  ]
  return { columns: header.map((name) => ({ name })), rows, hiddenRows, warnings }
}

function contentOf(rows: readonly (readonly string[])[]) {
  let [cellCount, characters, errorCount] = [0, 0, 0]
  for (const row of rows) {
    cellCount += row.length
    for (const cell of row) {
      characters += cell.length
      if (ERROR.test(cell)) errorCount += 1
    }
  }
  return { cellCount, characters, errorCount }
}

const EMPTY_IMPORT: ParsedImport = {
  columns: [],
  rows: [],
  hiddenRows: [],
  warnings: [{ kind: 'empty-sheet', detail: '这个文件里没有数据' }],
}

/** What a formula shows that has failed, such as #N/A or #REF! */
const ERROR = /^#(?:N\/A|REF!|VALUE!|NAME\?|DIV\/0!|NUM!|NULL!|SPILL!)$/
/** Files write ="00123" or '00123 to keep a text from being read as a number. */
const KEPT_TEXT = /^="([^"]*)"$|^'(?=[0-9]+$)/
/** How they begin, which hardly one of a million cells does. */
const MARKS = [0x23, 0x27, 0x3d]

/** What its owner reads in a cell; an error tells him that nothing is there. */
export function shownText(cell: string): string {
  if (!MARKS.includes(cell.charCodeAt(0))) return cell
  return ERROR.test(cell) ? '' : cell.replace(KEPT_TEXT, '$1')
}

export function isBlankRow(row: readonly string[]): boolean {
  return row.every((cell) => shownText(cell) === '')
}

function warningIf(isDue: boolean, kind: ImportWarning['kind'], detail: string): ImportWarning[] {
  return isDue ? [{ kind, detail }] : []
}

/** A title above the headers leaves most of the columns without a name. */
function missingHeaderWarning(
  header: readonly string[],
  rows: readonly (readonly string[])[],
): ImportWarning[] {
  const used = header.filter((name, index) => name.trim() || rows.some((row) => row[index]?.trim()))
  const namelessCount = used.filter((name) => !name.trim()).length
  if (namelessCount < 2 || namelessCount * 2 < used.length) return []
  const detail = `第一行不像表头，有 ${namelessCount} 列没有列名。表头上面如果还有标题，请先点一下表格，按 Ctrl+Z 撤销这次导入，在 Excel 里删掉那几行，再重新导入`
  return [{ kind: 'missing-header', detail }]
}

function emptyColumnWarnings(
  header: readonly string[],
  rows: readonly (readonly string[])[],
): ImportWarning[] {
  if (rows.length === 0) return []
  return header.flatMap((name, index) => {
    const isEmpty = rows.every((row) => row[index] === '')
    const detail = `${name || indexToColumnKey(index)} 列有 ${rows.length} 行为空`
    return warningIf(isEmpty, 'empty-column', detail)
  })
}
