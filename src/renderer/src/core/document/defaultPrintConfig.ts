import { appConfig } from '@/config/appConfig'
import type { PrintConfig } from './records'

/** Its range, in the row numbers that the sheet shows, covers all rows. */
export function defaultPrintConfig(rowCount: number): PrintConfig {
  return {
    qtyColumnKey: null,
    barcodeColumnKey: null,
    barcodeFormat: 'CODE128',
    rangeMode: 'checked',
    rangeStart: appConfig.sheetDataRowOffset,
    rangeEnd: appConfig.sheetDataRowOffset + rowCount - 1,
    multiplier: appConfig.multiplier,
  }
}
