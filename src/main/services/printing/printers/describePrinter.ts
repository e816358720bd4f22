/*
 * Merges what the spooler, the Windows query and the CUPS default say of one printer into a single
 * record. Any source can make it the default. For the status Windows goes first, then the spooler,
 * and 未知 is left when neither tells.
 */
import type { PrinterInfo } from '@bridge/records'
import type { WindowsPrinterMetadata } from './windowsStates'

/** What the spooler itself says of a printer. */
export interface SystemPrinter {
  name: string
  displayName: string
  isDefault: boolean
  state: string | null
  /** Why it does not print; "none" when nothing is wrong. */
  stateReasons: string | null
}

const STATUS_UNKNOWN = '未知'
const WINDOWS_PRINTER_STATUS = new Map([
  [1, '其他'],
  [2, STATUS_UNKNOWN],
  [3, '空闲'],
  [4, '打印中'],
  [5, '预热中'],
  [6, '已停止'],
  [7, '离线'],
])

export function describePrinter(
  printer: SystemPrinter,
  windowsStates: ReadonlyMap<string, WindowsPrinterMetadata> | null,
  defaultName: string | null,
): PrinterInfo {
  const { name } = printer
  const displayName = printer.displayName || name
  const windows = windowsStates?.get(name) ?? windowsStates?.get(displayName)
  // A null default name matches nothing, as both names are strings.
  const isNamedDefault = defaultName === name || defaultName === displayName
  return {
    name,
    displayName,
    isDefault: printer.isDefault || windows?.Default === true || isNamedDefault,
    status: (windows && windowsStatus(windows)) ?? spoolerStatus(printer),
  }
}

function windowsStatus({ WorkOffline, PrinterStatus }: WindowsPrinterMetadata): string | null {
  // Goes before the number: PrinterStatus 3 with WorkOffline true gives 离线, not 空闲.
  if (WorkOffline === true) return '离线'
  if (typeof PrinterStatus !== 'number') return null
  // A number outside the table is shown as it is, so 9 becomes "9".
  return WINDOWS_PRINTER_STATUS.get(PrinterStatus) ?? String(PrinterStatus)
}

function spoolerStatus({ state, stateReasons }: SystemPrinter): string {
  if (stateReasons && stateReasons !== 'none') return stateReasons
  return state ?? STATUS_UNKNOWN
}
