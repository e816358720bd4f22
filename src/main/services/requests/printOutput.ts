import type { ExportDpi, PageSizeMicrons, PrinterInfo, PrintResult } from '../../../bridge/records'
import type { ShellWindow } from '../../../shell/desktopShell'

/** What the request handlers need of printing. Failures come back in the answers. */
export interface PrintOutput {
  listPrinters: (options: { withStatus: boolean }) => Promise<PrinterInfo[]>
  /** Tests `copies` itself: one whole number of at least 1 for each label of the document. */
  printRaster: (
    html: string,
    deviceName: string,
    pageSize: PageSizeMicrons,
    copies: unknown,
  ) => Promise<PrintResult>
  printSilent: (html: string, deviceName: string, pageSize: PageSizeMicrons) => Promise<PrintResult>
  printWithDialog: (html: string, pageSize: PageSizeMicrons) => Promise<PrintResult>
}

/** The pickers answer null when the user cancels; a failed export throws. */
export interface ExportOutput {
  pickPdfTarget: (owner: ShellWindow, fileName: string) => Promise<string | null>
  pickPngDirectory: (owner: ShellWindow) => Promise<string | null>
  /** Answers the number of labels written. */
  exportPdf: (html: string, pageSize: PageSizeMicrons, path: string) => Promise<number>
  exportPng: (
    html: string,
    pageSize: PageSizeMicrons,
    dpi: ExportDpi,
    parentFolder: string,
    baseName: string,
  ) => Promise<{ folder: string; files: number }>
}
