import {
  CFB,
  parse_xlscfb as readContainer,
  read,
  set_cptable,
  SSF,
  type ParsingOptions,
  type WorkBook,
} from '@e965/xlsx'
import { CHINESE_CODE_PAGE, codePages } from './codePages'
import { decodeText, markedEncoding } from './decodeText'
import { BUILT_IN_FORMATS, withNamedFormats } from './formats/builtInFormats'
import { readXlsx } from './xlsx/readXlsx'

declare module '@e965/xlsx' {
  /** Reads a container that is open already. */
  export function parse_xlscfb(container: unknown, options: ParsingOptions): WorkBook
}

interface ReadOptions {
  /** A name or a position; all sheets without it. */
  readonly sheet?: string | number
  /** Rows read of each sheet; all without it. */
  readonly rowLimit?: number
}

set_cptable(codePages)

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
  if (isText(bytes))
    return read(withNamedFormats(decodeText(bytes)), { ...options, type: 'string' })
  // The reader would take anything else for a table of text.
  if (!OLDER_WORKBOOKS.some((signature) => startsWith(bytes, signature))) {
    throw new Error('The file is no workbook.')
  }
  // For these the reader keeps the formats it has, and puts the file's own over them.
  for (const [id, pattern] of Object.entries(BUILT_IN_FORMATS)) SSF.load(pattern, Number(id))
  const older = { ...options, type: 'array', codepage: CHINESE_CODE_PAGE } as const
  const container = startsWith(bytes, CONTAINER) ? CFB.read(bytes, { type: 'array' }) : null
  if (!container || CFB.find(container, 'EncryptedPackage')) return read(bytes, older)
  for (const name of PROPERTIES) Object.assign(CFB.find(container, name) ?? {}, { size: 0 })
  return readContainer(container, older)
}

const ARCHIVE = [0x50, 0x4b]
const CONTAINER = [0xd0, 0xcf, 0x11, 0xe0]
/** Containers of xls files, and the streams of its oldest versions. */
const OLDER_WORKBOOKS = [CONTAINER, [0x09]]
/** Title and author. The reader believes how many there are: one wrong byte keeps it for hours. */
const PROPERTIES = ['/!DocumentSummaryInformation', '/!SummaryInformation']
const TEXT_SAMPLE_BYTES = 1024

function isText(bytes: Uint8Array): boolean {
  return markedEncoding(bytes) !== null || !bytes.subarray(0, TEXT_SAMPLE_BYTES).includes(0)
}

function startsWith(bytes: Uint8Array, signature: readonly number[]): boolean {
  return signature.every((byte, index) => bytes[index] === byte)
}
