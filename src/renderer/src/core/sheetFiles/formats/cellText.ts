import { SSF, type CellObject } from '@e965/xlsx'
import { format, isDateFormat } from 'numfmt'
import { withChineseNumerals } from './chineseNumerals'

/** It may stand behind a language tag or a colour. */
const NO_FORMAT = /^(?:\[(?!DBNum)[^\]]*\])*(?:General|@)$/i
/** A barcode of 13 digits would show as 6.90E+12. */
const NO_FORMAT_OF_WHOLE = new RegExp(`${NO_FORMAT.source}|[#0]E\\+0`, 'i')
const DAYS_FROM_1900_TO_1904 = 1462
const ROOM_MARK = '\uffff'
/** A format can leave room as wide as some character, so that the digits of a column line up. */
const ROOM = new RegExp(`${ROOM_MARK}.`, 'gu')
/** A language tag, with the currency that it may hold. */
const LANGUAGE = /\[\$([^\]-]*)-[^\]]*\]/g
const ELAPSED_TIME = /\[(?:h+|m+|s+)\]/i

/**
 * What the spreadsheet program shows in a cell. The reader's own text will not do where there is a
 * format: it rounds in binary and takes a language tag for a dollar sign.
 */
export function cellText(cell: CellObject, { is1904 }: { readonly is1904: boolean }): string {
  const { t: type, v: value = '', z: pattern } = cell
  const readersText = cell.w ?? String(value)
  if (type === 'b') return value ? 'TRUE' : 'FALSE'
  if (type === 'e' || typeof value === 'object') return readersText
  const noFormat = Number.isSafeInteger(value) ? NO_FORMAT_OF_WHOLE : NO_FORMAT
  if (typeof pattern !== 'string' || noFormat.test(pattern)) {
    return typeof value === 'number' ? generalText(value) : String(value)
  }
  try {
    const isDay = is1904 && isDateFormat(pattern) && !ELAPSED_TIME.test(pattern)
    const shown = isDay && typeof value === 'number' ? value + DAYS_FROM_1900_TO_1904 : value
    // As a blank it would become part of the barcode.
    const text = format(inChinese(pattern), shown, { skipChar: ROOM_MARK }).replace(ROOM, '')
    return typeof value === 'number' ? withChineseNumerals(text, pattern) : text
  } catch {
    // A format that only its own program knows.
    return readersText
  }
}

/** A barcode of 13 digits would show as 6.90123E+12. */
function generalText(value: number): string {
  return Number.isSafeInteger(value) ? String(value) : SSF.format('General', value)
}

/** Formats that leave their words to the computer on which they are shown. */
function inChinese(pattern: string): string {
  if (/^\[\$-(?:F800|x-sysdate)\]/i.test(pattern)) return 'yyyy"年"m"月"d"日"'
  if (/^\[\$-(?:F400|x-systime)\]/i.test(pattern)) return 'h:mm:ss'
  if (pattern.includes('上午/下午')) return `[$-804]${pattern.replaceAll('上午/下午', 'AM/PM')}`
  // Otherwise a German format would show 1200 as "1.200", which reads as 1.
  if (!isDateFormat(pattern))
    return pattern.replace(LANGUAGE, (_, currency) => currency && `[$${currency}]`)
  // One program writes a weekday with the comma behind it that it does not show.
  return pattern.replace(/dddd,\\? $/, 'dddd')
}
