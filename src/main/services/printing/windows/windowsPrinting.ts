/** Names a printer or a device context. */
export type Handle = bigint

/** The pixels of a page and the place on the paper that they fill, in the printer's dots. */
export interface StretchedBitmap {
  x: number
  y: number
  width: number
  height: number
  pixels: Buffer
  pixelWidth: number
  pixelHeight: number
  header: Buffer
}

/**
 * The functions of Windows that print, by their own names. Each answers as Windows does: null, 0,
 * a negative number or false say that it failed. None of them blocks the program.
 */
export interface WindowsPrinting {
  /** Local printers and connections to shared ones. */
  EnumPrintersW: () => Promise<string[] | null>
  GetDefaultPrinterW: () => Promise<string | null>

  OpenPrinterW: (printer: string) => Promise<Handle | null>
  ClosePrinter: (handle: Handle) => Promise<boolean>
  /** Without buffers it answers the size that they need. */
  DocumentPropertiesW: (
    handle: Handle,
    printer: string,
    output: Buffer | null,
    input: Buffer | null,
    mode: number,
  ) => Promise<number>

  StartDocPrinterW: (handle: Handle, name: string, dataType: string) => Promise<number>
  StartPagePrinter: (handle: Handle) => Promise<boolean>
  /** Answers how many bytes it took. */
  WritePrinter: (handle: Handle, data: Buffer) => Promise<number | null>
  EndPagePrinter: (handle: Handle) => Promise<boolean>
  EndDocPrinter: (handle: Handle) => Promise<boolean>
  AbortPrinter: (handle: Handle) => Promise<boolean>

  /** Without a DEVMODE the driver's current settings hold. */
  CreateDCW: (printer: string, devmode: Buffer | null) => Promise<Handle | null>
  DeleteDC: (context: Handle) => Promise<boolean>
  GetDeviceCaps: (context: Handle, index: number) => Promise<number>
  SetStretchBltMode: (context: Handle, mode: number) => Promise<number>
  /** With an output path the driver writes there, and nothing is printed. */
  StartDocW: (context: Handle, name: string, outputPath: string | null) => Promise<number>
  StartPage: (context: Handle) => Promise<number>
  StretchDIBits: (context: Handle, bitmap: StretchedBitmap) => Promise<number>
  EndPage: (context: Handle) => Promise<number>
  EndDoc: (context: Handle) => Promise<number>
  AbortDoc: (context: Handle) => Promise<number>
}
