/*
 * Builds the texts for failed spreadsheet imports and exports, and carries the cause of an import
 * failure across the worker boundary. The error makers put a recognisable English phrase into the
 * message, and describeExcelImportFailure finds it again and picks the Chinese text. Maker and
 * matcher must therefore change together.
 */
import { sendDiagnostics } from './sendDiagnostics'

export const spreadsheetExportFailed = (fileName: string) =>
  `表格没有导出成功，文件「${fileName}」还没有生成。生成 Excel 文件的过程中出了问题，可能是这张表太大，电脑暂时腾不出足够的内存。请关掉其他程序后再导出一次；仍然不行的话，${sendDiagnostics}`

export const excelImportFailed = (fileName: string) =>
  `无法读取「${fileName}」。这个文件可能已损坏，或者不是 Excel 能正常打开的表格文件。请先用 Excel 打开它确认能正常显示，另存一份新的 xlsx 文件后再导入。`

export const excelFileEncrypted = (fileName: string) =>
  `无法读取「${fileName}」，因为这个文件设置了打开密码，本软件不能解密。请用 Excel 打开它，在「文件 → 信息 → 保护工作簿」里取消密码并保存，然后再导入。`

export const emptySheet = (fileName: string) =>
  `「${fileName}」里没有读到任何数据，所以没有导入。文件的第一个工作表可能是空的，或者数据在别的工作表里。请用 Excel 打开它，把要导入的数据放到第一个工作表，保存后再导入。`

export const sheetTooWide = (fileName: string, lastColumn: string) =>
  `「${fileName}」一直用到了 ${lastColumn} 列，每一行都补齐到这么宽，表格就太大了，所以没有导入。多半是很靠右的单元格里留有多余的内容。请用 Excel 打开它，删掉用不到的列，保存后再导入。`

export const tableTooLarge = (fileName: string) =>
  `「${fileName}」里的内容太多，电脑的内存放不下，所以没有导入。请用 Excel 打开它，删掉用不到的行和列，或者把它分成几个文件，保存后再导入。`

/**
 * TOO_LARGE is declared below, which works because it is read only when this function is called.
 */
export const tableTooLargeError = () => new RangeError(TOO_LARGE)
const TOO_LARGE = 'The table is larger than memory.'

/** Only the message of an error leaves the import worker. */
export const sheetTooWideError = (lastColumn: string) =>
  new RangeError(`The sheet is too wide: it reaches column ${lastColumn}.`)

/** The spreadsheet reader tells a protected file only by the word in its message. */
export function describeExcelImportFailure(fileName: string, thrown: unknown): string {
  const detail = String(thrown)
  // "RangeError: The sheet is too wide: it reaches column XFD." yields "XFD", as the full stop
  // ends the letters. Without a match the empty array leaves lastColumn undefined and the next
  // checks go on.
  const [, lastColumn] = /too wide: it reaches column ([A-Z]+)/.exec(detail) ?? []
  if (lastColumn) return sheetTooWide(fileName, lastColumn)
  if (detail.includes(TOO_LARGE)) return tableTooLarge(fileName)
  return /password/i.test(detail) ? excelFileEncrypted(fileName) : excelImportFailed(fileName)
}
