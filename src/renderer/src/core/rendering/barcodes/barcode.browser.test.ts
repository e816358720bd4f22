/// <reference types="vite/client" />
import { prepareZXingModule, readBarcodes } from 'zxing-wasm/reader'
import readerUrl from 'zxing-wasm/reader/zxing_reader.wasm?url'
import { describe, expect, it } from 'vitest'
import {
  BARCODE_DEFAULTS,
  BARCODE_SYMBOLOGIES,
  type BarcodeSymbology,
} from '@/core/document/records'
import { loadLabelTools } from '../labelTools'
import { renderBarcode, renderStretchedBarcode } from './barcode'
import { symbolOptions } from './barcodeElement'
import { renderQRCode } from './qrcode'

await loadLabelTools()

prepareZXingModule({ overrides: { locateFile: () => readerUrl } })

const PIXELS_PER_DOT = 3

/** As a scanner's camera sees it: several pixels to each printer dot. */
async function photograph(dataUrl: string): Promise<ImageData> {
  const image = new Image()
  image.src = dataUrl
  await image.decode()
  const width = image.width * PIXELS_PER_DOT
  const height = image.height * PIXELS_PER_DOT
  const context = new OffscreenCanvas(width, height).getContext('2d')
  if (!context) throw new Error('The browser gives no canvas')
  context.imageSmoothingEnabled = false
  context.drawImage(image, 0, 0, width, height)
  return context.getImageData(0, 0, width, height)
}

async function scan(dataUrl: string | undefined): Promise<string[]> {
  if (!dataUrl) return []
  const symbols = await readBarcodes(await photograph(dataUrl))
  return symbols.map(({ format, text }) => `${format} ${text}`)
}

describe('an EAN-13', () => {
  const options = {
    content: '690123456789',
    symbology: 'ean13',
    moduleWidth: 3,
    heightMm: 18.28,
    quietZoneMm: 2,
    textSizePt: 8,
  } as const

  it('has one pixel for each printer dot', async () => {
    const bitmap = renderBarcode(options)
    const photo = await photograph(bitmap?.dataUrl ?? '')

    expect([photo.width, photo.height]).toEqual([351 * PIXELS_PER_DOT, 179 * PIXELS_PER_DOT])
    expect(bitmap).toMatchObject({ widthMm: 43.875, heightMm: 22.375 })
  })

  it('is the same with and without its check digit', () => {
    const complete = renderBarcode({ ...options, content: '6901234567892' })
    expect(complete?.dataUrl).toBe(renderBarcode(options)?.dataUrl)
  })
})

it('draws bars and bearers in whole dots of pure black on opaque white', async () => {
  const options = { content: '1540014128876', symbology: 'itf14', showText: false } as const
  const bitmap = renderBarcode({ ...options, moduleWidth: 2, heightMm: 8 })
  const { data, width, height } = await photograph(bitmap?.dataUrl ?? '')
  const rowAt = (dot: number) => {
    const start = dot * PIXELS_PER_DOT * width * 4
    return Array.from({ length: width / PIXELS_PER_DOT }, (_, column) => {
      const pixel = start + column * PIXELS_PER_DOT * 4
      return data.slice(pixel, pixel + 4).join()
    })
  }
  const [ink, paper] = ['0,0,0,255', '255,255,255,255']
  const narrowBars = [0, 1, 2, 3].flatMap(() => [ink, ink, paper, paper])

  expect(new Set([...rowAt(0), ...rowAt(3), ...rowAt(68), ...rowAt(71)])).toEqual(new Set([ink]))
  expect(rowAt(4).slice(0, 24)).toEqual([...Array(20).fill(paper), ...narrowBars.slice(0, 4)])
  expect(rowAt(67)).toEqual(rowAt(4))
  expect(height / PIXELS_PER_DOT).toBe(72)
})

describe('a barcode', () => {
  const draw = (boxWidthMm: number, boxHeightMm: number, textSizePt = 8) =>
    renderStretchedBarcode({ content: 'AB-12', boxWidthMm, boxHeightMm, textSizePt })?.dataUrl

  it.each([
    { widthMm: 9000, heightMm: 20, textSizePt: 8 },
    { widthMm: 40, heightMm: 1e9, textSizePt: 8 },
    { widthMm: 40, heightMm: 20, textSizePt: 1e6 },
    { widthMm: 4000, heightMm: 4000, textSizePt: 8 },
  ])('of $widthMm × $heightMm mm with $textSizePt pt fails alone', (size) => {
    expect(() => draw(size.widthMm, size.heightMm, size.textSizePt)).toThrow('条码尺寸过大')
  })

  it('is not spoiled by a very wide and a very high one before it', () => {
    const before = draw(40, 20)
    draw(4000, 20)
    draw(40, 20, 9000)
    // The same dots, but unknown to the cache.
    expect(draw(40.01, 20)).toBe(before)
  })
})

it.each(['AB-12', '6901234567892', 'https://example.com/products/AB-12'])(
  'shrinks the text below a Data Matrix to its width: %s',
  async (content) => {
    const style = { ...BARCODE_DEFAULTS, symbology: 'datamatrix', moduleWidth: 3 } as const
    const options = { ...symbolOptions(content, style), moduleWidth: 3, heightMm: 0 }
    const withoutText = renderBarcode({ ...options, showText: false })
    const { data, width } = await photograph(renderBarcode(options)?.dataUrl ?? '')
    const below = data.slice((withoutText?.heightDot ?? 0) * PIXELS_PER_DOT * width * 4)
    expect(below.some((value) => value < 128)).toBe(true)
  },
)

describe('a scanner reads', () => {
  const readings: Record<BarcodeSymbology, Record<string, string>> = {
    code128: {
      'AB-12 ~^029\\x': 'Code128 AB-12 ~^029\\x',
      '20250101123456': 'Code128 20250101123456',
    },
    ean13: { '690123456789': 'EAN13 6901234567892' },
    upca: { '03600029145': 'EAN13 0036000291452' },
    code39: { 'A-1 $/+%.Z': 'Code39 A-1 $/+%.Z' },
    itf14: { '1540014128876': 'ITF 15400141288763' },
    datamatrix: {
      '女式羽绒服 XL': 'DataMatrix 女式羽绒服 XL',
      'A^029\\x': 'DataMatrix A^029\\x',
    },
    gs1128: { '(01)06901234567892(10)A1(21)7': 'Code128 (01)06901234567892(10)A1(21)7' },
  }
  const cases = BARCODE_SYMBOLOGIES.flatMap((symbology) =>
    Object.entries(readings[symbology]).map(([content, read]) => ({ symbology, content, read })),
  )

  it.each(cases)('$symbology of $content at every module width', async (example) => {
    const { symbology, content, read } = example
    for (const moduleWidth of [1, 2, 3, 4]) {
      const bitmap = renderBarcode({ content, symbology, moduleWidth, heightMm: 15 })
      expect([moduleWidth, await scan(bitmap?.dataUrl)]).toEqual([moduleWidth, [read]])
    }
  })

  it.each(cases)('$symbology of $content stretched to a box', async (example) => {
    const { symbology, content, read } = example
    const box = { boxWidthMm: 73, boxHeightMm: 25 }
    const bitmap = renderStretchedBarcode({ content, symbology, ...box })
    expect(await scan(bitmap?.dataUrl)).toEqual([read])
  })

  it.each([
    'TESTQR123',
    '品名：女式羽绒服，颜色：黑色 ￥399',
    'https://example.com/?a=1&b=^029\\x',
  ])('the QR Code of %s at every module width and level', async (content) => {
    for (const moduleWidth of [2, 3, 4]) {
      for (const ecLevel of ['L', 'M', 'Q', 'H'] as const) {
        const bitmap = renderQRCode({ content, moduleWidth, ecLevel, quietModules: 4 })
        expect(await scan(bitmap?.dataUrl)).toEqual([`QRCode ${content}`])
      }
    }
  })
})
