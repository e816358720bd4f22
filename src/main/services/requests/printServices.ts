import type { PageSizeMicrons } from '@/core/printing/pageSize'
import type { PrintSettings } from '@/core/printing/printSettings'
import type { ExportDpi, PrinterInfo, PrintResult } from '@bridge/records'
import type { ShellWindow } from '@shell/desktopShell'

/**
 * What the request handlers need of printing. Failures come back in the answers. A batch without
 * the settings of its job prints by those of this moment.
 */
export interface PrintService {
  listPrinters: (options: { withStatus: boolean }) => Promise<PrinterInfo[]>
  /** Tests `copies` itself: one whole number of at least 1 for each label of the document. */
  printRaster: (
    html: string,
    deviceName: string,
    pageSize: PageSizeMicrons,
    copies: unknown,
    settings?: PrintSettings,
  ) => Promise<PrintResult>
  printSilent: (
    html: string,
    deviceName: string,
    pageSize: PageSizeMicrons,
    settings?: PrintSettings,
  ) => Promise<PrintResult>
  printWithDialog: (html: string, pageSize: PageSizeMicrons) => Promise<PrintResult>
}

/** Hears from 0 to 1 how far an export has come. */
export type ReportFraction = (fraction: number) => void

/**
 * The pickers answer null when the user cancels; a failed export throws. Suggested names come from
 * the page as they are: the export cleans them.
 */
export interface ExportService {
  pickPdfTarget: (owner: ShellWindow, fileName: unknown) => Promise<string | null>
  pickPngDirectory: (owner: ShellWindow, folder?: string) => Promise<string | null>
  /** Answers the number of labels written. */
  exportPdf: (
    html: string,
    pageSize: PageSizeMicrons,
    path: string,
    onProgress?: ReportFraction,
  ) => Promise<number>
  exportPng: (
    html: string,
    pageSize: PageSizeMicrons,
    dpi: ExportDpi,
    parentFolder: string,
    baseName: unknown,
    onProgress?: ReportFraction,
  ) => Promise<{ folder: string; files: number }>
}
