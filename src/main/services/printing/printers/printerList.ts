import type { PrinterInfo } from '@bridge/records'
import type { LogService } from '../../log/logService'
import type { WindowsAccess } from '../windows/windowsAccess'
import { queryCupsDefaultPrinterName } from './cupsDefault'
import { readCupsPrinters } from './cupsPrinters'
import { describePrinter, type SystemPrinter } from './describePrinter'
import { readWindowsPrinters } from './windowsPrinters'
import { queryWindowsPrinterMetadata } from './windowsStates'

/** Never fails: at worst nothing is known of any printer. */
export type ListPrinters = (options: { withStatus: boolean }) => Promise<PrinterInfo[]>

/**
 * States cost a command of the system's that may take seconds, so only who shows them asks for
 * them. Who asks while a list is being made gets the same list.
 */
export function createPrinterList(
  access: WindowsAccess | null,
  log: Pick<LogService, 'warn'>,
): ListPrinters {
  const inflightPrinterLists = new Map<boolean, Promise<PrinterInfo[]>>()

  const readPrinters = (): Promise<SystemPrinter[]> =>
    (access ? readWindowsPrinters(access()) : readCupsPrinters()).catch(() => [])

  async function enumeratePrinters(withStatus: boolean): Promise<PrinterInfo[]> {
    const [printers, states, defaultName] = await Promise.all([
      readPrinters(),
      withStatus && access ? queryWindowsPrinterMetadata(log) : null,
      withStatus && !access ? queryCupsDefaultPrinterName() : null,
    ])
    return printers.map((printer) => describePrinter(printer, states, defaultName))
  }

  return ({ withStatus }) => {
    const shared = inflightPrinterLists.get(withStatus)
    if (shared) return shared
    const list = enumeratePrinters(withStatus).finally(() =>
      inflightPrinterLists.delete(withStatus),
    )
    inflightPrinterLists.set(withStatus, list)
    return list
  }
}
