/*
 * Reads barcodes with ZXing, either from the dots of a printed bitmap or from PNG bytes. The
 * engine is prepared once, when the module is loaded, before a scan can ask for it. A picture
 * without a readable code gives an empty array.
 */
import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { prepareZXingModule, readBarcodes } from 'zxing-wasm/reader'
import type { PrintedBitmap } from './tsplBitmaps'

/**
 * The engine's bytes come from the installed package, so it need not be loaded over the network.
 */
const engine = createRequire(import.meta.url).resolve('zxing-wasm/reader/zxing_reader.wasm')
prepareZXingModule({ overrides: { wasmBinary: new Uint8Array(readFileSync(engine)).buffer } })

/** What a scanner of another maker reads on the printed label. */
export async function scan(bitmap: PrintedBitmap): Promise<string[]> {
  const { widthDots: width, heightDots: height, isBlack } = bitmap
  // Starts opaque white; a black dot clears red, green and blue but leaves alpha. With a width of
  // 8, dot (2, 1) clears bytes 40 to 42.
  const data = new Uint8ClampedArray(width * height * 4).fill(255)
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      if (isBlack(x, y)) data.fill(0, (y * width + x) * 4, (y * width + x) * 4 + 3)
    }
  }
  const found = await readBarcodes({ data, width, height, colorSpace: 'srgb' })
  return found.map(({ text }) => text)
}

/** The same for a PNG, such as a screenshot. */
export async function scanPicture(png: Uint8Array): Promise<string[]> {
  const found = await readBarcodes(png)
  return found.map(({ text }) => text)
}
