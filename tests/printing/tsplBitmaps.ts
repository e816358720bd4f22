export interface PrintedBitmap {
  widthDots: number
  heightDots: number
  /** Whether the printer burns this dot. */
  isBlack: (x: number, y: number) => boolean
}

const COMMAND = /BITMAP \d+,\d+,(\d+),(\d+),0,/y

/** Cuts the pictures out of the bytes that a printer received. */
export function readTsplBitmaps(job: Buffer): PrintedBitmap[] {
  const text = job.toString('latin1')
  const bitmaps: PrintedBitmap[] = []
  for (let at = text.indexOf('BITMAP '); at >= 0; at = text.indexOf('BITMAP ', at)) {
    COMMAND.lastIndex = at
    const [command = '', widthBytes = 0, heightDots = 0] = COMMAND.exec(text) ?? []
    const [rowBytes, rows] = [Number(widthBytes), Number(heightDots)]
    const start = at + command.length
    at = start + rowBytes * rows
    bitmaps.push({
      widthDots: rowBytes * 8,
      heightDots: rows,
      isBlack: (x, y) => (job.readUInt8(start + y * rowBytes + (x >> 3)) & (0x80 >> (x & 7))) === 0,
    })
  }
  return bitmaps
}

/** The lengths of a row's stretches of equal dots, its white margins left out. */
export function runsOf({ widthDots, isBlack }: PrintedBitmap, y: number): number[] {
  const runs: number[] = []
  let lastColour = false
  for (let x = 0; x < widthDots; x++) {
    const colour = isBlack(x, y)
    if (colour === lastColour) runs[runs.length - 1]! += 1
    else runs.push(1)
    lastColour = colour
  }
  return lastColour ? runs : runs.slice(0, -1)
}
