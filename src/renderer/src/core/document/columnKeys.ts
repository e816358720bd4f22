const ALPHABET_SIZE = 26
const LETTER_A = 65

/** For a column that is gone, where an empty key says that there was none: no column has this one. */
export const LOST_COLUMN_KEY = '-'

/** The spreadsheet letters of a column position: "A" for 0, "AA" for 26. */
export function indexToColumnKey(index: number): string {
  let position = Number.isFinite(index) ? Math.floor(index) : 0
  if (position < 0) throw new RangeError('列索引不能为负数')
  let key = ''
  for (; position >= 0; position = Math.floor(position / ALPHABET_SIZE) - 1) {
    key = String.fromCharCode(LETTER_A + (position % ALPHABET_SIZE)) + key
  }
  return key
}

/** Small letters are refused: a key always has the form that `indexToColumnKey` gives it. */
export function columnKeyToIndex(key: string): number {
  if (!key) throw new RangeError('列标不能为空')
  if (!/^[A-Z]+$/.test(key)) {
    throw new RangeError(`列标只能由大写字母 A-Z 组成，收到：${key}`)
  }
  const digits = [...key].map((letter) => letter.charCodeAt(0) - LETTER_A + 1)
  return digits.reduce((value, digit) => value * ALPHABET_SIZE + digit, 0) - 1
}
