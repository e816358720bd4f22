/*
 * Binds the print spooler's functions and gives them plain JavaScript answers. The native
 * functions return most results through pointers, so the wrappers pass small buffers, wait for the
 * call and read the buffers only then. Where a call fails, the wrappers that read such a buffer
 * answer null instead of its content.
 */
import type { GraphicsFunction } from './graphicsThread'
import { nativeCalls } from './nativeCalls'
import type { WindowsPrinting } from './windowsPrinting'

/** Local printers and connections to shared ones. */
const ENUM_FLAGS = 2 | 4
/** The one level that answers without asking the servers of shared printers. */
const NAMES_ONLY = 4
const LONGEST_PRINTER_NAME = 512
const DOC_INFO_1 = 1

export function bindSpooler(): Omit<WindowsPrinting, GraphicsFunction> {
  const { koffi, whole, success } = nativeCalls('winspool.drv')
  const printerInfo = koffi.struct({ name: 'str16', server: 'str16', attributes: 'uint32_t' })
  const documentInfo = koffi.struct({ name: 'str16', outputFile: 'str16', dataType: 'str16' })

  const enumPrinters = success('EnumPrintersW', [
    'uint32_t',
    'void *',
    'uint32_t',
    'void *',
    'uint32_t',
    'void *',
    'void *',
  ])
  const getDefaultPrinter = success('GetDefaultPrinterW', ['void *', 'void *'])
  const openPrinter = success('OpenPrinterW', ['str16', 'void *', 'void *'])
  // Bound as a whole number because the answer is more than yes or no: a job number here, with
  // zero for failure, and a size or a negative error for `DocumentPropertiesW`.
  const startDocument = whole('StartDocPrinterW', [
    'void *',
    'uint32_t',
    koffi.pointer(documentInfo),
  ])
  const writePrinter = success('WritePrinter', ['void *', 'void *', 'uint32_t', 'void *'])
  const documentProperties = whole('DocumentPropertiesW', [
    'void *',
    'void *',
    'str16',
    'void *',
    'void *',
    'uint32_t',
  ])

  return {
    async EnumPrintersW() {
      const needed = Buffer.alloc(4)
      const found = Buffer.alloc(4)
      const read = (buffer: Buffer | null) =>
        enumPrinters(ENUM_FLAGS, null, NAMES_ONLY, buffer, buffer?.length ?? 0, needed, found)
      // The first call has no room for the list and is made only for the size that it leaves in
      // `needed`; its own answer is expected to be a failure and is ignored.
      await read(null)
      const size = needed.readUInt32LE()
      if (size === 0) return []
      const buffer = Buffer.alloc(size)
      // The list may have grown since the size was asked, and then this call fails too. Null means
      // a failure, while an empty array means no printers.
      if (!(await read(buffer))) return null
      // The names are pointers into the same buffer, so the size in bytes exceeds that of the
      // structures alone; `found` says how many there are.
      const printers: { name: string }[] = koffi.decode(buffer, printerInfo, found.readUInt32LE())
      return printers.map(({ name }) => name)
    },
    async GetDefaultPrinterW() {
      const name = Buffer.alloc(LONGEST_PRINTER_NAME * 2)
      const length = Buffer.alloc(4)
      // Counted in characters, while the buffer has two bytes for each. The call replaces it with
      // the length of the name: for "ABC" that is 4, so 3 × 2 = 6 bytes are decoded.
      length.writeUInt32LE(LONGEST_PRINTER_NAME)
      if (!(await getDefaultPrinter(name, length))) return null
      // The length counts the closing zero.
      return name.toString('utf16le', 0, (length.readUInt32LE() - 1) * 2)
    },
    async OpenPrinterW(printer) {
      const handle = Buffer.alloc(8)
      const isOpen = await openPrinter(printer, handle, null)
      // Both a refused call and a zero handle become null.
      return (isOpen && handle.readBigUInt64LE()) || null
    },
    ClosePrinter: success('ClosePrinter', ['void *']),
    DocumentPropertiesW: (handle, printer, output, input, mode) =>
      documentProperties(null, handle, printer, output, input, mode),
    StartDocPrinterW: (handle, name, dataType) =>
      startDocument(handle, DOC_INFO_1, { name, outputFile: null, dataType }),
    StartPagePrinter: success('StartPagePrinter', ['void *']),
    // Answers how many bytes the spooler took, which the caller can compare with the length of
    // `data`.
    async WritePrinter(handle, data) {
      const written = Buffer.alloc(4)
      const isDone = await writePrinter(handle, data, data.length, written)
      return isDone ? written.readUInt32LE() : null
    },
    EndPagePrinter: success('EndPagePrinter', ['void *']),
    AbortPrinter: success('AbortPrinter', ['void *']),
    EndDocPrinter: success('EndDocPrinter', ['void *']),
  }
}
