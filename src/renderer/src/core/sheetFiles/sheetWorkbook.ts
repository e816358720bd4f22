import { utils, write } from '@e965/xlsx'
import { cutText } from '../cutText'
import { indexToColumnKey } from '../document/columnKeys'
import { toLength } from '@/core/sheet/data/storedRow'

export interface WorkbookInput {
  readonly sheetName: string
  readonly columns: readonly { readonly name: string; readonly width: number }[]
  readonly rows: readonly { readonly cells: readonly string[] }[]
}

/** An xlsx file with one sheet of texts, its column names in the first row. */
export function buildSheetWorkbookBase64({ sheetName, columns, rows }: WorkbookInput): string {
  if (columns.length === 0) throw new RangeError('没有列可以导出')
  const header = columns.map(({ name }, index) =>
    name.trim() === '' ? indexToColumnKey(index) : name,
  )
  const texts = [header, ...rows.map(({ cells }) => toLength(cells, columns.length))]
  const sheet = utils.aoa_to_sheet(
    texts.map((row) => row.map(asWritten)),
    { dense: true },
  )
  sheet['!cols'] = columns.map(({ width }) => ({ wpx: width }))
  const workbook = utils.book_new()
  utils.book_append_sheet(workbook, sheet, toWorkbookSheetName(sheetName))
  // Without a list of texts the writer passes them off as results of formulas.
  return write(workbook, { type: 'base64', bookType: 'xlsx', compression: true, bookSST: true })
}

/**
 * Spreadsheet programs break lines with a line feed alone and show a return before it as "_x000d_".
 * A text that holds such a code itself would be read as the character.
 */
function asWritten(text: string): string {
  return text.replaceAll('\r\n', '\n').replaceAll(/_(?=x[\da-f]{4}_)/gi, '_x005F_')
}

/** The longest that spreadsheet programs take. */
const SHEET_NAME_MAX = 31

/** They also refuse a quote at either end, and the name under which they list changes. */
export function toWorkbookSheetName(text: string): string {
  const allowed = text.replaceAll(/[[\]:*?/\\]/g, '_').trim()
  const name = cutText(allowed, SHEET_NAME_MAX).replaceAll(/^'|'$/g, '_')
  return /^history$/i.test(name) ? `${name}_` : name || 'Sheet1'
}
