/*
 * Turns the pages of a batch into one TSPL or ZPL job and sends it in a single call. Each added
 * page becomes a unit of cells with its number of copies; finishing merges identical units, builds
 * the job and passes it to `sendRaw`. Until then the units are only in memory, so aborting has
 * nothing to take back from the printer.
 */
import type { LogService } from '../../log/logService'
import type { PrintBatch } from '../printTransport'
import type { DriverSettings } from '../tspl/driverSettings'
import { buildTsplUnitsJob } from '../tspl/tsplJob'
import type { PrintSink, RasterTarget } from '../types'
import { cellsFromFrame } from '../units/cellsFromFrame'
import { mergeIdenticalUnits, type PrintUnit } from '../units/printUnit'
import type { PrinterDpi } from '../windows/printerDpi'
import { buildZplUnitsJob } from '../zpl/zplJob'

interface CommandServices {
  log: Pick<LogService, 'info'>
  queryPrinterDpi: PrinterDpi
  readDriverSettings: DriverSettings
  /** Settles when the whole job has been handed over. */
  sendRaw: (deviceName: string, data: Buffer) => Promise<void>
}

interface Batch extends PrintBatch {
  output: 'tspl' | 'zpl'
}

/** Collects the whole batch before the printer gets any of it. */
export async function openCommandSink(services: CommandServices, batch: Batch): Promise<PrintSink> {
  const { queryPrinterDpi, sendRaw } = services
  // The resolution that the printer reports goes before the one in the settings, which is used
  // only when the query has no answer.
  const printerDpi = await queryPrinterDpi(batch.deviceName)
  let units: PrintUnit[] = []
  let lastTarget: RasterTarget | null = null
  return {
    dpi: printerDpi ?? batch.settings.dpi,
    async add(page, target) {
      // A job has one size, so the target of the last page gives the dots for all units of a ZPL
      // job.
      lastTarget = target
      units.push({ cells: cellsFromFrame(page, target), copies: page.copies })
    },
    async finish() {
      // Without a page there is no target and nothing is sent; otherwise the result is the length
      // of the job in bytes.
      if (lastTarget === null) return 0
      const job = await buildJob(services, batch, mergeIdenticalUnits(units), lastTarget)
      await sendRaw(batch.deviceName, job)
      return job.length
    },
    async abort() {
      units = []
      return 0
    },
  }
}

async function buildJob(
  services: CommandServices,
  { deviceName, output, settings, widthMm, heightMm }: Batch,
  units: readonly PrintUnit[],
  { widthDots, heightDots }: RasterTarget,
): Promise<Buffer> {
  const { rotate180, advanced } = settings
  // ZPL leaves before the driver is asked, so it never pays for the blank page that reading the
  // settings can cost.
  if (output === 'zpl') return buildZplUnitsJob(units, { widthDots, heightDots, rotate180 })
  // Settings of ours replace some of the driver's, so both are needed.
  const driver = await services.readDriverSettings(deviceName)
  // Failing to read the driver does not stop the job: `lines` is then null and the reason goes
  // into the log.
  services.log.info('快速打印设置来源', {
    source: advanced ? 'software' : 'computer',
    driverLines: driver.lines,
    driverCached: driver.cached,
    driverError: driver.error,
    software: advanced,
  })
  const driverSettings = driver.lines
  return buildTsplUnitsJob(units, { widthMm, heightMm, rotate180, advanced, driverSettings })
}
