import { parseDelimited } from './parseDelimited'

/** Of equally likely ones the first is taken. */
const DELIMITERS = [',', '\t', ';']
const CSV_DELIMITER_SNIFF_CHARS = 64 * 1024
const SAMPLE_ROWS = 20

/** The delimiter that cuts most of the first rows into the same number of fields. */
export function detectCsvDelimiter(text: string): string {
  const sample = text.slice(0, CSV_DELIMITER_SNIFF_CHARS)
  const isCut = sample.length < text.length
  const scores = DELIMITERS.map((delimiter) => scoreOf(sample, isCut, delimiter))
  return DELIMITERS[scores.indexOf(Math.max(...scores))] ?? ','
}

function scoreOf(sample: string, isCut: boolean, delimiter: string): number {
  const limit = SAMPLE_ROWS + 1
  const rows = parseDelimited(sample, delimiter, { limit, nonBlankOnly: true })
  // The end of the sample may have cut the last row.
  if (isCut && rows.length < limit && rows.length > 1) rows.pop()
  const rowsByWidth = new Map<number, number>()
  for (const { length } of rows.slice(0, SAMPLE_ROWS)) {
    if (length > 1) rowsByWidth.set(length, (rowsByWidth.get(length) ?? 0) + 1)
  }
  // The width only decides between widths that are equally common.
  return Math.max(0, ...[...rowsByWidth].map(([width, count]) => count * 1000 + width))
}
