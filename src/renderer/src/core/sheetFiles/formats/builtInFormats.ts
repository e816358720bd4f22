import { escapeHtml } from '@/core/escapeHtml'

const YEAR_MONTH = 'yyyy"年"m"月"'
const MONTH_DAY = 'm"月"d"日"'
const HALF_DAY_MINUTES = '上午/下午h"时"mm"分"'
const HALF_DAY_SECONDS = '上午/下午h"时"mm"分"ss"秒"'

/**
 * A file names these formats by number alone, and each language shows them in its own way. These
 * are the Chinese ones, where they differ from the reader's.
 */
export const BUILT_IN_FORMATS: Readonly<Record<number, string>> = {
  5: '"¥"#,##0;"¥"\\-#,##0',
  6: '"¥"#,##0;[Red]"¥"\\-#,##0',
  7: '"¥"#,##0.00;"¥"\\-#,##0.00',
  8: '"¥"#,##0.00;[Red]"¥"\\-#,##0.00',
  14: 'yyyy/m/d',
  22: 'yyyy/m/d h:mm',
  27: YEAR_MONTH,
  28: MONTH_DAY,
  29: MONTH_DAY,
  30: 'm-d-yy',
  31: 'yyyy"年"m"月"d"日"',
  32: 'h"时"mm"分"',
  33: 'h"时"mm"分"ss"秒"',
  34: HALF_DAY_MINUTES,
  35: HALF_DAY_SECONDS,
  36: YEAR_MONTH,
  41: '_ * #,##0_ ;_ * \\-#,##0_ ;_ * "-"_ ;_ @_ ',
  42: '_ "¥"* #,##0_ ;_ "¥"* \\-#,##0_ ;_ "¥"* "-"_ ;_ @_ ',
  43: '_ * #,##0.00_ ;_ * \\-#,##0.00_ ;_ * "-"??_ ;_ @_ ',
  44: '_ "¥"* #,##0.00_ ;_ "¥"* \\-#,##0.00_ ;_ "¥"* "-"??_ ;_ @_ ',
  47: 'mm:ss.0',
  50: YEAR_MONTH,
  51: MONTH_DAY,
  52: YEAR_MONTH,
  53: MONTH_DAY,
  54: MONTH_DAY,
  55: HALF_DAY_MINUTES,
  56: HALF_DAY_SECONDS,
  57: YEAR_MONTH,
  58: MONTH_DAY,
}

/** As a workbook of plain XML calls them. */
const NAMED_FORMATS: Readonly<Record<string, number>> = {
  'General Date': 22,
  'Short Date': 14,
  'Long Date': 31,
  Currency: 8,
}

/** The reader would show 5 March as 3/5/24, and yuan as dollars. */
export function withNamedFormats(xml: string): string {
  return xml.replaceAll(/(?<=:Format=")[\w ]+(?=")/g, (name) => {
    const pattern = BUILT_IN_FORMATS[NAMED_FORMATS[name] ?? -1]
    return pattern === undefined ? name : escapeHtml(pattern)
  })
}
