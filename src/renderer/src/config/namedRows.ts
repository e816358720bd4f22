/** More of them would hide what is to be done. */
const NAMED_ROWS = 5

/** Rows by the numbers that the sheet shows, in its order. */
export function namedRows(rowNumbers: readonly number[]): string {
  const [first = 0, last = 0] = [rowNumbers[0], rowNumbers.at(-1)]
  if (rowNumbers.length <= NAMED_ROWS) return `第 ${rowNumbers.join('、')} 行`
  if (last - first === rowNumbers.length - 1) return `第 ${first} 到 ${last} 行`
  return `第 ${rowNumbers.slice(0, NAMED_ROWS).join('、')} 等 ${rowNumbers.length} 行`
}
