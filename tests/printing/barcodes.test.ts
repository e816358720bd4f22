import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import { openHeadlessPage } from '../../scripts/labels/headlessPage'
import type { BarcodeJob } from '../bench/page/barcodeLabels'
import { startCups, type TestCups } from '../cups/startCups'
import { openPrintDesk } from './printDesk'
import { scan } from './scanner'
import { readTsplBitmaps, runsOf, type PrintedBitmap } from './tsplBitmaps'

const LABELS = 16
const contents = Array.from({ length: LABELS }, (_, index) => `SKU-${4321 + index * 7}`)

let cups: TestCups
let desk: ReturnType<typeof openPrintDesk>
let barcodePage: string
let equalPage: string
beforeAll(async () => {
  cups = await startCups()
  vi.stubEnv('CUPS_SERVER', cups.server)
  desk = openPrintDesk()
  const page = await openHeadlessPage(new URL('../bench/page/barcodeLabels.ts', import.meta.url))
  const job: BarcodeJob = { contents, widthMm: 40, heightMm: 30, hasText: false }
  barcodePage = await page.call(JSON.stringify(job))
  const equal: BarcodeJob = {
    contents: contents.map(() => 'SKU'),
    widthMm: 40,
    heightMm: 25.4,
    hasText: true,
  }
  equalPage = await page.call(JSON.stringify(equal))
  await page.close()
})
afterAll(async () => {
  await desk.end()
  await cups.stop()
  vi.unstubAllEnvs()
})

async function print(html: string, heightMm: number, widthMm = 40): Promise<PrintedBitmap[]> {
  const size = { width: widthMm * 1000, height: heightMm * 1000 }
  const copies = Array<number>(LABELS).fill(1)
  const result = await desk.print.printRaster(html, 'TSC_TE244', size, copies)
  expect(result).toEqual({ success: true, failureReason: null })
  return readTsplBitmaps((await cups.takeJob()).data)
}

const rowsOf = ({ heightDots }: PrintedBitmap) => Array.from({ length: heightDots }, (_, y) => y)

it.each([
  { dpi: 203, moduleDots: 2, barRows: 96 },
  { dpi: 300, moduleDots: 3, barRows: 144 },
])('at $dpi dpi every bar has whole modules of $moduleDots dots', async ({ dpi, ...expected }) => {
  desk.settings.set('preferences.printerDpi', dpi)
  const bitmaps = await print(barcodePage, 30)
  expect(await Promise.all(bitmaps.map(scan))).toEqual(contents.map((content) => [content]))
  const barRows = bitmaps.map((bitmap) => {
    const rows = rowsOf(bitmap).map((y) => runsOf(bitmap, y))
    return rows.filter((runs) => runs.length > 0)
  })
  const { moduleDots } = expected
  expect(barRows.map((rows) => rows.length)).toEqual(contents.map(() => expected.barRows))
  expect(barRows.flat(2).filter((run) => run % moduleDots !== 0)).toEqual([])
})

it('a bitmap that begins near the middle of a dot keeps its size on every label of a frame', async () => {
  desk.settings.set('preferences.printerDpi', 203)
  const blackPixel = 'data:image/gif;base64,R0lGODlhAQABAIAAAAAAAAAAACwAAAAAAQABAAACAkQBADs='
  const heightsDots = Array.from({ length: 16 }, (_, index) => 165 + index)
  const pictures = heightsDots.map((dots, index) => {
    const place = `left:${index * 2 + 1.19}mm;top:${index * 3 + (index % 2 ? 1.19 : 1.0625)}mm`
    return `<img src="${blackPixel}" style="position:absolute;${place};width:1mm;height:${dots / 8}mm">`
  })
  const page = `<div class="page">${pictures.join('')}</div>`
  const style = 'body{margin:0}.page{width:40mm;height:80mm}'
  const bitmaps = await print(`<style>${style}</style><body>${page.repeat(LABELS)}</body>`, 80)
  const heights = bitmaps.map((bitmap) =>
    heightsDots.map(
      (_, index) => rowsOf(bitmap).filter((y) => bitmap.isBlack(index * 16 + 13, y)).length,
    ),
  )
  // Equal neighbours are sent once.
  expect(heights).toEqual([heightsDots])
})

it('a label whose height is no whole number of dots shows nothing of its neighbours', async () => {
  desk.settings.set('preferences.printerDpi', 203)
  const heightMm = 12.19
  const pages = contents.map((_, index) => {
    const colour = index % 2 === 0 ? '#000' : '#FFF'
    return `<div class="page"><div style="height:100%;background:${colour}"></div></div>`
  })
  const style = `body{margin:0}.page{width:40mm;height:${heightMm}mm;overflow:hidden}`
  const bitmaps = await print(`<style>${style}</style><body>${pages.join('')}</body>`, heightMm)
  const black = bitmaps.map(
    (bitmap) => rowsOf(bitmap).filter((y) => runsOf(bitmap, y).length > 0).length,
  )
  expect(black).toEqual(contents.map((_, index) => (index % 2 === 0 ? 98 : 0)))
})

it('a line along the edge of a label is printed wherever the label lies in its row', async () => {
  desk.settings.set('preferences.printerDpi', 203)
  const slotOf = (xMm: number, widthMm: number) => {
    const places = { 'x-mm': xMm, 'y-mm': 0, 'width-mm': widthMm, 'height-mm': 10 }
    const data = Object.entries(places).map(([name, mm]) => `data-slot-${name}="${mm}"`)
    return `<div class="slot" ${data.join(' ')} style="left:${xMm}mm;width:${widthMm}mm"></div>`
  }
  // The second one ends between two dots, and the page ends before the last dot of the third.
  const page = `<div class="page">${slotOf(0, 12.3)}${slotOf(13.3, 12.3)}${slotOf(27.7, 12.2)}</div>`
  const style = [
    'body{margin:0}.page{width:39.9mm;height:10mm;overflow:hidden}',
    '.slot{position:absolute;height:10mm;box-sizing:border-box;border:.125mm solid #000}',
  ]
  const html = `<style>${style.join('')}</style><body>${page.repeat(LABELS)}</body>`
  const bitmaps = await print(html, 10, 39.9)
  expect(bitmaps.map((bitmap) => runsOf(bitmap, 40))).toEqual([
    [1, 96, 1],
    [1, 96, 1],
    [1, 95, 1],
  ])
})

it('equal labels come out equal, though their height is no whole number of dots', async () => {
  desk.settings.set('preferences.printerDpi', 300)
  // Equal neighbours are sent once.
  expect(await print(equalPage, 25.4)).toHaveLength(1)
})

it.each([
  { dpi: 203, strokes: { 0.2: 2, 0.4: 3, 0.5: 4 } },
  { dpi: 300, strokes: { 0.2: 2, 0.4: 5, 0.5: 6 } },
])('frames and lines have equal strokes at $dpi dpi, wherever they lie', async (example) => {
  desk.settings.set('preferences.printerDpi', example.dpi)
  const labels = Object.keys(example.strokes).map((mm) => {
    const boxes = [0, 0.03, 0.06, 0.09].map((offset, index) => {
      const place = `position:absolute;box-sizing:border-box;top:1mm;height:5mm`
      const at = (start: number) => `left:${(start + index * 9 + offset).toFixed(2)}mm`
      return [
        `<div style="${place};${at(1)};width:4mm;border:${mm}mm solid #000000"></div>`,
        `<div style="${place};${at(6)};width:${mm}mm;background:#000000"></div>`,
        `<div style="${place};${at(8)};width:${mm}mm;border-left:${mm}mm solid #000000"></div>`,
      ].join('')
    })
    return `<div class="page"><div class="label">${boxes.join('')}</div></div>`
  })
  const pages = labels.join('') + labels[0]?.repeat(LABELS - labels.length)
  const html = `<style>body{margin:0}.page{width:40mm;height:10mm}</style><body>${pages}</body>`
  const bitmaps = await print(html, 10)
  const strokes = bitmaps.slice(0, labels.length).map((bitmap) => {
    const runs = runsOf(bitmap, 4 * Math.round(example.dpi / 25.4))
    return new Set(runs.filter((_, index) => index % 2 === 0))
  })
  expect(strokes).toEqual(Object.values(example.strokes).map((dots) => new Set([dots])))
})
