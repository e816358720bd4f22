/*
 * Lists what an export is given: window makers, the font folder, the PDF joiner and a log.
 */
import type { LogService } from '../../log/logService'
import type { PrintWindows } from '../pool/printWindows'
import type { JoinPdfs } from './joinInThread'

export interface ExportServices {
  windows: Pick<PrintWindows, 'createPrintWindow' | 'createRasterWindow'>
  fontDirectory: string
  joinPdfs: JoinPdfs
  log: Pick<LogService, 'info' | 'warn'>
}
