import type { LogService } from '../../log/logService'
import type { PrintWindows } from '../pool/printWindows'

export interface ExportServices {
  windows: Pick<PrintWindows, 'createPrintWindow' | 'createRasterWindow'>
  fontDirectory: string
  log: Pick<LogService, 'info' | 'warn'>
}
