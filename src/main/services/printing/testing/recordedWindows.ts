/*
 * Plays the Windows printing functions in memory. Opening a printer or a device context gives a
 * numbered handle, and starting a document adds an open record to a list. Data and bitmaps go to
 * the newest record until it is printed or aborted. Tests then read the records and count the
 * handles that are left, so calls have to come in the order that Windows expects: open, start,
 * write, end, close.
 */
import { writeFileSync } from 'node:fs'
import type { Handle, StretchedBitmap, WindowsPrinting } from '../windows/windowsPrinting'

/** What a printer received, or the file it was told to write. */
interface RecordedDocument {
  name: string
  /**
   * Comes from the handle that started the document, so it is null after OpenPrinterW, which keeps
   * none.
   */
  devmode: Buffer | null
  outputPath: string | null
  /**
   * Filled by StretchDIBits, while `data` is filled by WritePrinter.
   */
  pages: StretchedBitmap[]
  data: Buffer
  end: 'open' | 'printed' | 'aborted'
}

interface PlayedPrinter {
  name: string
  dpi: number
  /** Dots before the printable area. */
  offsetX: number
  offsetY: number
  devmode: Buffer
  /** What the driver writes for a blank page. */
  driverOutput: string
}

/**
 * The devmode must be longer than DRIVER_BYTE, or marking that byte would throw.
 */
const DEVMODE_BYTES = 220
const DRIVER_BYTE = 200

/**
 * Plays Windows with one printer and keeps what would be printed. Any function can be replaced, so
 * that it fails.
 */
export function recordWindows(
  options: Partial<PlayedPrinter> = {},
  replaced: Partial<WindowsPrinting> = {},
) {
  const printer: PlayedPrinter = {
    name: 'TSC TE244',
    dpi: 203,
    offsetX: 0,
    offsetY: 0,
    driverOutput: '',
    devmode: Buffer.alloc(DEVMODE_BYTES),
    ...options,
  }
  const documents: RecordedDocument[] = []
  // Printers and device contexts share this map and one counter, so a forgotten handle of either
  // kind shows up in the same count.
  const handles = new Map<Handle, Buffer | null>()
  let lastHandle = 0n

  function open(name: string, devmode: Buffer | null): Handle | null {
    if (name !== printer.name) return null
    handles.set(++lastHandle, devmode)
    return lastHandle
  }
  function start(handle: Handle, name: string, outputPath: string | null): number {
    const devmode = handles.get(handle) ?? null
    const content = { pages: [], data: Buffer.alloc(0) }
    // `push` returns the new length, so the first document has number 1 and a success is never 0,
    // which callers take for a failure.
    return documents.push({ name, devmode, outputPath, ...content, end: 'open' })
  }
  const current = () => {
    // Only the newest document can be open. Writing or ending without one throws, which exposes a
    // wrong order of calls.
    const document = documents.at(-1)
    if (document?.end !== 'open') throw new Error('No document is open')
    return document
  }
  function end(how: 'printed' | 'aborted'): number {
    const document = current()
    document.end = how
    // The file is there as soon as the document ends, even an aborted one. An empty `driverOutput`
    // gives a file of size 0.
    if (document.outputPath) writeFileSync(document.outputPath, printer.driverOutput)
    return 1
  }

  // Replacements are spread in last and win. A replaced function leaves nothing in the records
  // unless it does so itself.
  const played: WindowsPrinting = {
    EnumPrintersW: async () => [printer.name, 'PDF'],
    GetDefaultPrinterW: async () => printer.name,
    OpenPrinterW: async (name) => open(name, null),
    ClosePrinter: async (handle) => handles.delete(handle),
    async DocumentPropertiesW(_handle, _name, output, input, mode) {
      // Mode 0 only asks for the size. Any other mode fills `output`, from `input` if there is one
      // and otherwise from the printer's own devmode.
      if (mode === 0) return printer.devmode.length
      output?.set(input ?? printer.devmode)
      // The driver keeps settings of its own behind the common ones.
      output?.writeUInt8(input ? 1 : 0, DRIVER_BYTE)
      return 1
    },
    StartDocPrinterW: async (handle, name) => start(handle, name, null),
    StartPagePrinter: async () => true,
    async WritePrinter(_handle, data) {
      const document = current()
      document.data = Buffer.concat([document.data, data])
      return data.length
    },
    EndPagePrinter: async () => true,
    EndDocPrinter: async () => end('printed') > 0,
    AbortPrinter: async () => end('aborted') > 0,
    CreateDCW: async (name, devmode) => open(name, devmode),
    DeleteDC: async (context) => handles.delete(context),
    async GetDeviceCaps(_context, index) {
      // `??` passes an `offsetX` of 0 on as it is; only an index that is not listed gets
      // `offsetY`.
      return { 88: printer.dpi, 90: printer.dpi, 112: printer.offsetX }[index] ?? printer.offsetY
    },
    SetStretchBltMode: async () => 1,
    StartDocW: async (context, name, outputPath) => start(context, name, outputPath),
    StartPage: async () => 1,
    StretchDIBits: async (_context, bitmap) => current().pages.push(bitmap),
    EndPage: async () => 1,
    EndDoc: async () => end('printed'),
    AbortDoc: async () => end('aborted'),
    ...replaced,
  }

  return {
    access: () => played,
    printer,
    documents,
    /** Printers and device contexts that nobody has closed. */
    openHandles: () => handles.size,
  }
}
