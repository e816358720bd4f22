/*
 * Adapts a GDI job to the sink that the printing code feeds. Each page is cut out of its shared
 * frame into a buffer of exactly the target's size and drawn for all its copies, and the bytes are
 * summed for `finish`. `abort` is handed through unchanged.
 */
import type { PrintSink, RasterPage } from '../types'
import { openGdiJob } from './gdiJob'
import type { WindowsPrinting } from './windowsPrinting'

const BYTES_PER_PIXEL = 4

/** Draws each page as one picture, whatever labels lie on it. */
export async function openGdiSink(
  windows: WindowsPrinting,
  deviceName: string,
  widthMm: number,
  heightMm: number,
): Promise<PrintSink> {
  const job = await openGdiJob(windows, deviceName, widthMm, heightMm)
  let bytes = 0
  return {
    dpi: job.dpiY,
    async add(page, { widthDots, heightDots }) {
      const pixels = cropPage(page, widthDots, heightDots)
      await job.addPage(pixels, widthDots, heightDots, page.copies)
      // Added only after the job has taken every copy, so a page that fails adds nothing.
      bytes += pixels.length * page.copies
    },
    async finish() {
      await job.finish()
      return bytes
    },
    abort: job.abort,
  }
}

/** What the frame does not reach stays white. */
function cropPage(page: RasterPage, widthDots: number, heightDots: number): Buffer {
  const { frame, frameWidth, frameHeight, originY } = page
  const pixels = Buffer.alloc(widthDots * heightDots * BYTES_PER_PIXEL, 255)
  const rowBytes = Math.min(widthDots, frameWidth) * BYTES_PER_PIXEL
  for (let y = 0; y < heightDots && originY + y < frameHeight; y++) {
    const start = (originY + y) * frameWidth * BYTES_PER_PIXEL
    // Source rows are `frameWidth` pixels apart and target rows `widthDots`, so rows are copied
    // one by one; a narrower frame leaves the right edge white.
    pixels.set(frame.subarray(start, start + rowBytes), y * widthDots * BYTES_PER_PIXEL)
  }
  return pixels
}
