import { read, SSF, type ParsingOptions, type WorkBook } from '@e965/xlsx'
import { decodeText } from './decodeText'
import { BUILT_IN_FORMATS } from './formats/builtInFormats'
import { readXlsx } from './xlsx/readXlsx'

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
    cellNF: true,
    cellFormula: false,
    cellHTML: false,
    sheets: sheet,
    sheetRows: rowLimit,
  }
  if (startsWith(bytes, ARCHIVE)) return readXlsx(bytes, options)
  // Many stock systems save a text or a web page and call it xls, often in GBK.
  if (isPlainText(bytes)) return read(decodeText(bytes), { ...options, type: 'string' })
  // The reader would take anything else for a table of text.
  if (!OLDER_WORKBOOKS.some((signature) => startsWith(bytes, signature))) {
    throw new Error('The file is no workbook.')
  }
  // For these the reader keeps the formats it has, and puts the file's own over them.
  for (const [id, pattern] of Object.entries(BUILT_IN_FORMATS)) SSF.load(pattern, Number(id))
  return read(bytes, { ...options, type: 'array' })
}

const ARCHIVE = [0x50, 0x4b]
/** Containers of xls files, the streams of its oldest versions, and texts in UTF-16. */
const OLDER_WORKBOOKS = [[0xd0, 0xcf, 0x11, 0xe0], [0x09], [0xff, 0xfe], [0xfe, 0xff]]
const TEXT_SAMPLE_BYTES = 1024

function isPlainText(bytes: Uint8Array): boolean {
  return !bytes.subarray(0, TEXT_SAMPLE_BYTES).includes(0)
}

function startsWith(bytes: Uint8Array, signature: readonly number[]): boolean {
  return signature.every((byte, index) => bytes[index] === byte)
}
