import type { RowInfo } from '@e965/xlsx'

/** The tag of a row with the one behind it: programs that do not number rows may number cells. */
const ROW_STARTS = /<(?:\w+:)?row(?:\s[^<>]*)?(?<!\/)>\s*<[^<>]*/g
const NUMBER = /\sr=["'][A-Z]*(\d+)/
const HIDDEN = /\shidden=["'](?:1|true)["']/

/**
 * As the reader itself tells of them in other files. In these it would do so only together with the
 * widths of the columns, of which a file can claim any number.
 */
export function findHiddenRows(sheet: Uint8Array): RowInfo[] {
  const rows: RowInfo[] = []
  let number = 0
  for (const [start] of new TextDecoder().decode(sheet).matchAll(ROW_STARTS)) {
    number = Number(NUMBER.exec(start)?.[1] ?? number + 1)
    if (HIDDEN.test(start)) rows[number - 1] = { hidden: true }
  }
  return rows
}
