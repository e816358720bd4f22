/*
 * Prints bitmaps through a Windows device context, from opening a document in the queue to ending
 * or aborting it. `openGdiJob` gets driver settings with the label as paper, creates the context,
 * measures the label in printer dots and starts the document. The job it returns owns that
 * context. Pages are added one after another, and `finish` or `abort` has to come last, because
 * they delete the context.
 */
import { paperDevmode } from './devmode'
import { settled } from './settled'
import type { Handle, WindowsPrinting } from './windowsPrinting'

const DOCUMENT_NAME = '标签打印'
const MM_PER_INCH = 25.4

const LOGPIXELSX = 88
const LOGPIXELSY = 90
const PHYSICALOFFSETX = 112
const PHYSICALOFFSETY = 113
const COLORONCOLOR = 3
const BITMAPINFOHEADER_SIZE = 40

/** A document in the printer's queue, whose pages are bitmaps of the whole label. */
interface GdiJob {
  readonly dpiY: number
  addPage: (pixels: Buffer, width: number, height: number, copies: number) => Promise<void>
  finish: () => Promise<void>
  abort: () => Promise<number>
}

/** The label on the printer's paper, in its dots. */
interface Paper {
  dpiY: number
  place: { x: number; y: number; width: number; height: number }
}

export async function openGdiJob(
  windows: WindowsPrinting,
  printerName: string,
  widthMm: number,
  heightMm: number,
): Promise<GdiJob> {
  const devmode = await paperDevmode(windows, printerName, widthMm, heightMm)
  const context = await windows.CreateDCW(printerName, devmode)
  if (context === null) throw new Error(`打不开打印机「${printerName}」（CreateDC 失败）`)
  try {
    const paper = await measurePaper(windows, context, widthMm, heightMm)
    // With this mode, scaling repeats or drops pixels instead of combining them, so the edges of
    // bars and letters stay sharp.
    await windows.SetStretchBltMode(context, COLORONCOLOR)
    const document = await windows.StartDocW(context, DOCUMENT_NAME, null)
    assertAccepted(document, '打印队列没有接受这份作业（StartDoc 失败）')
    return createJob(windows, context, paper)
  } catch (error) {
    // No job exists yet that could be aborted, so the context is deleted here. `settled` keeps a
    // failed deletion from hiding the first error.
    await settled(windows.DeleteDC(context))
    throw error
  }
}

/** The bitmap starts at the paper's edge, which lies before the first dot that can be printed. */
async function measurePaper(
  windows: WindowsPrinting,
  context: Handle,
  widthMm: number,
  heightMm: number,
): Promise<Paper> {
  const dpiX = await windows.GetDeviceCaps(context, LOGPIXELSX)
  const dpiY = await windows.GetDeviceCaps(context, LOGPIXELSY)
  if (dpiX <= 0 || dpiY <= 0) throw new Error('读不到打印机分辨率（GetDeviceCaps 失败）')
  // Drawing coordinates count from the first printable dot, hence the minus signs: an offset of 24
  // dots gives x = -24. Sizes use the printer's resolution, not the bitmap's: 40 mm at 600 dpi is
  // 945 dots.
  const place = {
    x: -(await windows.GetDeviceCaps(context, PHYSICALOFFSETX)),
    y: -(await windows.GetDeviceCaps(context, PHYSICALOFFSETY)),
    width: Math.round((widthMm / MM_PER_INCH) * dpiX),
    height: Math.round((heightMm / MM_PER_INCH) * dpiY),
  }
  return { dpiY, place }
}

function createJob(windows: WindowsPrinting, context: Handle, { dpiY, place }: Paper): GdiJob {
  let isOpen = true
  // Windows prints the first pages while it still takes the others.
  let sentPages = 0
  return {
    dpiY,
    async addPage(pixels, pixelWidth, pixelHeight, copies) {
      const header = bitmapInfo(pixelWidth, pixelHeight)
      const bitmap = { ...place, pixels, pixelWidth, pixelHeight, header }
      // Each copy is drawn as a page of its own, since the driver settings ask for one copy.
      for (let copy = 0; copy < copies; copy++) {
        const page = await windows.StartPage(context)
        assertAccepted(page, '打印队列没有接受新的一页（StartPage 失败）')
        const rows = await windows.StretchDIBits(context, bitmap)
        assertAccepted(rows, '标签位图没有画到打印机上（StretchDIBits 失败）')
        // Counted before `EndPage`, so that a page whose end is refused still counts as possibly
        // out.
        sentPages++
        const end = await windows.EndPage(context)
        assertAccepted(end, '打印队列没有接受这一页（EndPage 失败）')
      }
    },
    async finish() {
      // Set before `EndDoc`, so that an `abort` after a failed `finish` only answers the count and
      // does not delete the context a second time.
      isOpen = false
      try {
        const end = await windows.EndDoc(context)
        assertAccepted(end, '作业没有交进打印队列（EndDoc 失败）')
      } finally {
        await settled(windows.DeleteDC(context))
      }
    },
    async abort() {
      if (!isOpen) return sentPages
      isOpen = false
      await settled(windows.AbortDoc(context))
      await settled(windows.DeleteDC(context))
      return sentPages
    },
  }
}

function bitmapInfo(width: number, height: number): Buffer {
  const header = Buffer.alloc(BITMAPINFOHEADER_SIZE)
  header.writeUInt32LE(BITMAPINFOHEADER_SIZE, 0)
  header.writeInt32LE(width, 4)
  // A negative height says that the rows run from top to bottom.
  header.writeInt32LE(-height, 8)
  // One plane with 32 bits a pixel, which matches the 4 bytes of a frame's pixels. The fields left
  // at zero mean uncompressed rows.
  header.writeUInt16LE(1, 12)
  header.writeUInt16LE(32, 14)
  return header
}

/**
 * The graphics calls checked here report failure as zero or a negative number instead of throwing.
 */
function assertAccepted(answer: number, reason: string): void {
  if (answer <= 0) throw new Error(reason)
}
