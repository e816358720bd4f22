import { createPrinterList } from '@main/services/printing/printers/printerList'
import { sendRaw } from '@main/services/printing/raw/sendRaw'
import { openGdiJob } from '@main/services/printing/windows/gdiJob'
import { createWindowsAccess } from '@main/services/printing/windows/windowsAccess'

const access = createWindowsAccess()

export const listPrinters = () => createPrinterList(access, { warn() {} })({ withStatus: false })

export const sendRawJob = (printer: string, data: Buffer) => sendRaw(access, printer, data)

/** At 8 dots a millimetre. Answers the printer's resolution. */
export async function printBitmap(printer: string, pixels: Buffer, width: number, height: number) {
  const job = await openGdiJob(access(), printer, width / 8, height / 8)
  await job.addPage(pixels, width, height, 1)
  await job.finish()
  return job.dpiY
}
