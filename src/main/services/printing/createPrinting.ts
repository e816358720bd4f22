/*
 * Wires printing and export together around one transport, one set of windows and one font folder.
 * `createPrinting` makes the transport first, because the windows take their preferences from it,
 * and then bundles both with the log into the services that every print or export call receives.
 * The print calls and the two exports run inside `keepAlive`, while listing printers and picking a
 * target do not. Whether Windows access exists is settled once, when the object is built.
 */
import { platform } from 'node:os'
import type { DesktopShell } from '@shell/desktopShell'
import type { LogService } from '../log/logService'
import type { ExportService, PrintService } from '../requests/printServices'
import type { SettingsStore } from '../settings/settingsStore'
import { exportPdf } from './export/exportPdf'
import { exportPng } from './export/exportPng'
import type { JoinPdfs } from './export/joinInThread'
import { pickPdfTarget, pickPngDirectory } from './export/exportTargets'
import { performPrint } from './pages/printPage'
import { createPrintWindows, type PrintWindows } from './pool/printWindows'
import { createPrintTransport } from './printTransport'
import { printRaster } from './raster/printRaster'
import { createWindowsAccess, type WindowsAccess } from './windows/windowsAccess'

export interface PrintingServices {
  shell: Pick<DesktopShell, 'offscreen' | 'dialogs'>
  settings: Pick<SettingsStore, 'get'>
  log: Pick<LogService, 'info' | 'warn' | 'error'>
  /** Holds the files of the embedded fonts. */
  fontDirectory: string
  joinPdfs: JoinPdfs
  /** Null on every other system. */
  windowsAccess?: WindowsAccess | null
}

export interface Printing {
  print: PrintService
  export: ExportService
  printWindows: PrintWindows
}

/** Labels on paper, in PDF files and in pictures. */
export function createPrinting({
  shell: { offscreen, dialogs },
  settings,
  log,
  fontDirectory,
  joinPdfs,
  windowsAccess = platform() === 'win32' ? createWindowsAccess() : null,
}: PrintingServices): Printing {
  const transport = createPrintTransport({ settings, log, windows: windowsAccess })
  const windows = createPrintWindows(offscreen, transport.preferences, fontDirectory)
  // Follows the access and not the platform: a caller that passes null gets false even on Windows,
  // since the default above applies only to undefined.
  const isWindows = windowsAccess !== null
  // Whoever closes the last window right after a click still gets what was asked for.
  const { keepAlive } = offscreen
  const services = { transport, windows, offscreen, fontDirectory, joinPdfs, isWindows, log }
  return {
    printWindows: windows,
    print: {
      listPrinters: transport.listPrinters,
      // Only this path takes a number of copies. What belongs to the job travels as `settings` in
      // the request, apart from the settings store, which only the transport was given.
      printRaster: (html, deviceName, pageSize, copies, ofJob) =>
        keepAlive(() =>
          printRaster(services, { html, deviceName, pageSize, copies, settings: ofJob }),
        ),
      printSilent: (html, deviceName, pageSize, ofJob) =>
        keepAlive(() => performPrint(services, { html, deviceName, pageSize, settings: ofJob })),
      // Shares `performPrint` with the silent path; the null device name and the absent job
      // settings are what set it apart.
      printWithDialog: (html, pageSize) =>
        keepAlive(() => performPrint(services, { html, deviceName: null, pageSize })),
    },
    export: {
      // The pickers get the dialogs and the owner window directly and need none of the bundled
      // services.
      pickPdfTarget: (owner, fileName) => pickPdfTarget(log, dialogs, owner, fileName),
      pickPngDirectory: (owner, folder) => pickPngDirectory(dialogs, owner, folder),
      exportPdf: (html, pageSize, targetPath, onProgress) =>
        keepAlive(() => exportPdf(services, { html, pageSize, targetPath, onProgress })),
      exportPng: (html, pageSize, dpi, parentFolder, baseName, onProgress) =>
        keepAlive(() =>
          exportPng(services, { html, pageSize, dpi, parentFolder, baseName, onProgress }),
        ),
    },
  }
}
