import { read, type ParsingOptions, type WorkBook } from '@e965/xlsx'
import { decodeText } from './decodeText'

interface ReadOptions {
  /** A name or a position; all sheets without it. */
  readonly sheet?: string | number
  /** Rows read of each sheet; all without it. */
  readonly rowLimit?: number
}

/** Throws when the bytes are no workbook that can be read. */
export function readWorkbook(bytes: Uint8Array, { sheet, rowLimit }: ReadOptions): WorkBook {
  const options: ParsingOptions = {
    dense: true,
    // Texts stay as typed where the file holds nothing but text: 007 is no number.
    raw: true,
    // A date in the system's own short form reads as the program that wrote it shows it.
    dateNF: 'yyyy/m/d',
    cellFormula: false,
    cellHTML: false,
    sheets: sheet,
    sheetRows: rowLimit,
  }
  // Many stock systems save a text or a web page and call it xls, often in GBK.
  if (isPlainText(bytes)) return read(decodeText(bytes), { ...options, type: 'string' })
  if (!isWorkbook(bytes)) throw new Error('The file is no workbook, or its end is missing.')
  return read(bytes, { ...options, type: 'array' })
}

const TEXT_SAMPLE_BYTES = 1024

function isPlainText(bytes: Uint8Array): boolean {
  return !startsWith(bytes, ZIP) && !bytes.subarray(0, TEXT_SAMPLE_BYTES).includes(0)
}

const ZIP = [0x50, 0x4b]
/** Containers of xls files, the streams of its oldest versions, and texts in UTF-16. */
const OTHER_SIGNATURES = [[0xd0, 0xcf, 0x11, 0xe0], [0x09], [0xff, 0xfe], [0xfe, 0xff]]

/** The reader takes anything else for a table of text, and a cut archive can keep it for ever. */
function isWorkbook(bytes: Uint8Array): boolean {
  if (startsWith(bytes, ZIP)) return hasArchiveEnd(bytes)
  return OTHER_SIGNATURES.some((signature) => startsWith(bytes, signature))
}

const ARCHIVE_END = [0x50, 0x4b, 0x05, 0x06]
const ARCHIVE_END_BYTES = 22

function hasArchiveEnd(bytes: Uint8Array): boolean {
  for (let at = bytes.length - ARCHIVE_END_BYTES; at >= 0; at--) {
    if (startsWith(bytes, ARCHIVE_END, at)) return true
  }
  return false
}

function startsWith(bytes: Uint8Array, signature: readonly number[], at = 0): boolean {
  return signature.every((byte, index) => bytes[at + index] === byte)
}
