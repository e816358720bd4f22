/*
 * Turns print units into one ZPL text job: each unit gives a start line, a graphic field for each
 * of its cells and a closing line with its copies.
 */
import type { BitmapCell, PrintUnit } from '../units/printUnit'

interface ZplOptions {
  widthDots: number
  heightDots: number
  rotate180: boolean
}

/** Every unit is a whole label format with its own quantity. */
export function buildZplUnitsJob(units: readonly PrintUnit[], options: ZplOptions): Buffer {
  const orientation = options.rotate180 ? 'I' : 'N'
  const start = `^XA^PW${options.widthDots}^LL${options.heightDots}^LH0,0^PO${orientation}`
  const formats = units.flatMap(({ cells, copies }) => [
    start,
    ...cells.map(graphicField),
    `^PQ${copies},0,1,Y^XZ`,
  ])
  return Buffer.from(formats.join('\n'))
}

function graphicField({ xDot, yDot, widthBytes, data }: BitmapCell): string {
  // The length stands twice, as bytes sent and bytes of the graphic, which are equal in
  // uncompressed hex.
  const size = `${data.length},${data.length},${widthBytes}`
  return `^FO${xDot},${yDot}^GFA,${size},${invertedHex(data)}^FS`
}

/** Here a set bit prints. */
function invertedHex(data: Buffer): string {
  const inverted = Buffer.from(data.map((byte) => byte ^ 0xff))
  return inverted.toString('hex').toUpperCase()
}
