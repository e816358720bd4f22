const LETTERS = 26
const CODE_OF_A = 65

/** The spreadsheet letters of a column position: "A" for 0, "AA" for 26. */
export function indexToColumnKey(index: number): string {
  let position = Number.isFinite(index) ? Math.floor(index) : 0
  if (position < 0) throw new RangeError('列索引不能为负数')
  let key = ''
  for (; position >= 0; position = Math.floor(position / LETTERS) - 1) {
    key = String.fromCharCode(CODE_OF_A + (position % LETTERS)) + key
  }
  return key
}
