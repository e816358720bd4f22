import { MayBeOutError } from '../batchFailure'
import { settled } from '../windows/settled'
import type { Handle, WindowsPrinting } from '../windows/windowsPrinting'

/** Past the driver: the printer reads the bytes itself. */
export async function sendRawWindows(
  windows: WindowsPrinting,
  deviceName: string,
  title: string,
  data: Buffer,
): Promise<void> {
  const printer = await windows.OpenPrinterW(deviceName)
  if (printer === null) throw new Error(`打不开打印机「${deviceName}」（OpenPrinter 失败）`)
  try {
    await sendDocument(windows, printer, title, data)
  } finally {
    await settled(windows.ClosePrinter(printer))
  }
}

async function sendDocument(
  windows: WindowsPrinting,
  printer: Handle,
  title: string,
  data: Buffer,
) {
  const document = await windows.StartDocPrinterW(printer, title, 'RAW')
  if (document === 0) throw new Error('打印队列没有接受这份作业（StartDocPrinter 失败）')
  try {
    if (!(await windows.StartPagePrinter(printer))) {
      throw new Error('打印队列没有接受这份作业（StartPagePrinter 失败）')
    }
    await writeAll(windows, printer, data)
    await windows.EndPagePrinter(printer)
  } catch (error) {
    // Ended like a whole one, the half job would be printed.
    await settled(windows.AbortPrinter(printer))
    throw error
  }
  if (!(await windows.EndDocPrinter(printer))) {
    await settled(windows.AbortPrinter(printer))
    throw new MayBeOutError('作业没有交进打印队列（EndDocPrinter 失败）')
  }
}

/** The queue may take less than it is given. */
async function writeAll(windows: WindowsPrinting, printer: Handle, data: Buffer) {
  for (let offset = 0; offset < data.length;) {
    const written = await windows.WritePrinter(printer, data.subarray(offset))
    // Windows prints the first labels while it still takes the others.
    const Failure = offset > 0 ? MayBeOutError : Error
    if (written === null) throw new Failure('数据没有写进打印队列（WritePrinter 失败）')
    if (written <= 0) throw new Failure('数据没有写进打印队列（WritePrinter 写入 0 字节）')
    offset += written
  }
}
