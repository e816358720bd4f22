import { appConfig } from '@/config/appConfig'
import type { PrintConfig, RangeMode } from '@/core/document/records'
import type { SheetContext } from './sheetContext'

/** Which rows are printed, and which columns say how often and with which barcode. */
export function printSettings({ document, policy }: SheetContext) {
  const { printConfig, currentRows } = document

  function setPrintConfig(config: PrintConfig): void {
    const before = printConfig.value
    const after = { ...config, multiplier: appConfig.multiplier }
    printConfig.value = after
    const counted = ['qtyColumnKey', 'rangeMode', 'rangeStart', 'rangeEnd'] as const
    if (counted.some((field) => after[field] !== before[field])) document.totals.rebuild()
    if (after.barcodeColumnKey !== before.barcodeColumnKey) document.scanDuplicates()
  }

  function setQtyColumn(columnKey: string | null): boolean {
    const isChange = columnKey !== printConfig.value.qtyColumnKey
    if (isChange && policy.editPolicy.value.readOnly) return policy.refuse()
    setPrintConfig({ ...printConfig.value, qtyColumnKey: columnKey })
    return true
  }

  function setPrintRange(
    rangeMode: RangeMode,
    rangeStart: number = appConfig.sheetDataRowOffset,
    rangeEnd: number = currentRows().length + appConfig.sheetDataRowOffset - 1,
  ): void {
    setPrintConfig({ ...printConfig.value, rangeMode, rangeStart, rangeEnd })
  }

  return { setPrintConfig, setQtyColumn, setPrintRange }
}
