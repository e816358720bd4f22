import { settled } from './settled'
import type { WindowsPrinting } from './windowsPrinting'

const DM_OUT_BUFFER = 2
const DM_IN_BUFFER = 8

/** Reads up to here must lie inside the structure. */
const SMALLEST_DEVMODE = 88
const ORIENTATION = 1
const PAPER_SIZE = 2
const PAPER_LENGTH = 4
const PAPER_WIDTH = 8
const COPIES = 256
const PORTRAIT = 1
const CUSTOM_PAPER = 256

/** The driver's current settings for a printer, in a structure that only it knows to the end. */
export function readDevmode(windows: WindowsPrinting, printer: string): Promise<Buffer | null> {
  return withProperties(windows, printer, async (exchange) => {
    const size = await exchange(null, null, 0)
    if (size <= 0) return null
    const devmode = Buffer.alloc(size)
    return (await exchange(devmode, null, DM_OUT_BUFFER)) > 0 ? devmode : null
  })
}

/** The driver's settings with the label as paper; null leaves a job to the driver's own paper. */
export async function paperDevmode(
  windows: WindowsPrinting,
  printer: string,
  widthMm: number,
  heightMm: number,
): Promise<Buffer | null> {
  const devmode = await readDevmode(windows, printer)
  if (devmode === null || devmode.length <= SMALLEST_DEVMODE) return null
  applyPaperToDevmode(devmode, widthMm, heightMm)
  const merged = Buffer.alloc(devmode.length)
  const answer = await withProperties(windows, printer, (exchange) =>
    exchange(merged, devmode, DM_IN_BUFFER | DM_OUT_BUFFER),
  )
  return answer === null || answer < 0 ? devmode : merged
}

function applyPaperToDevmode(devmode: Buffer, widthMm: number, heightMm: number): void {
  const fields = devmode.readUInt32LE(72)
  const set = ORIENTATION | PAPER_SIZE | PAPER_LENGTH | PAPER_WIDTH | COPIES
  devmode.writeUInt32LE((fields | set) >>> 0, 72)
  devmode.writeInt16LE(PORTRAIT, 76)
  devmode.writeInt16LE(CUSTOM_PAPER, 78)
  devmode.writeInt16LE(Math.round(heightMm * 10), 80)
  devmode.writeInt16LE(Math.round(widthMm * 10), 82)
  // Copies are pages of their own.
  devmode.writeInt16LE(1, 86)
}

type Exchange = (output: Buffer | null, input: Buffer | null, mode: number) => Promise<number>

async function withProperties<T>(
  windows: WindowsPrinting,
  printer: string,
  work: (exchange: Exchange) => Promise<T>,
): Promise<T | null> {
  const handle = await windows.OpenPrinterW(printer)
  if (handle === null) return null
  try {
    return await work((...buffers) => windows.DocumentPropertiesW(handle, printer, ...buffers))
  } finally {
    await settled(windows.ClosePrinter(handle))
  }
}
