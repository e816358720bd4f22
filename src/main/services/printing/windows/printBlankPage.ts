/*
 * Prints one empty page through a printer's driver with the output directed to a file. The
 * document is started first, then the page runs through start and end, and the context is deleted
 * whatever happens.
 */
import { settled } from './settled'
import type { Handle, WindowsPrinting } from './windowsPrinting'

/** What the driver sends ahead of every page ends up in the file instead of the printer. */
export async function printBlankPageToFile(
  windows: WindowsPrinting,
  deviceName: string,
  outputPath: string,
): Promise<void> {
  const context = await windows.CreateDCW(deviceName, null)
  if (context === null) throw new Error('驱动没有响应（CreateDC 失败）')
  try {
    assertAccepted(await windows.StartDocW(context, '读取驱动设置', outputPath), 'StartDoc')
    await printBlankPage(windows, context)
  } finally {
    await settled(windows.DeleteDC(context))
  }
}

async function printBlankPage(windows: WindowsPrinting, context: Handle): Promise<void> {
  try {
    assertAccepted(await windows.StartPage(context), 'StartPage')
    assertAccepted(await windows.EndPage(context), 'EndPage')
    await windows.EndDoc(context)
  } catch (error) {
    // Reached only once the document has started, so there is something to abort. It runs before
    // the caller deletes the context.
    await settled(windows.AbortDoc(context))
    throw error
  }
}

function assertAccepted(answer: number, step: string): void {
  if (answer <= 0) throw new Error(`驱动没有接受作业（${step} 失败）`)
}
