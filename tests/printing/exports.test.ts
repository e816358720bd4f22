import { execFileSync } from 'node:child_process'
import { mkdtempSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { afterAll, beforeAll, describe, expect, it } from 'vitest'
import { toPageSizeMicrons } from '@/core/rendering/pageGeometry'
import { buildPrintPage } from '@/core/rendering/printPageBuilder'
import { joinInThread } from '@main/services/printing/export/joinInThread'
import { openPrintDesk } from './printDesk'

const SIZE = { width: 50_000, height: 30_000 }

let folder: string
let desk: ReturnType<typeof openPrintDesk>
beforeAll(() => {
  folder = mkdtempSync(join(tmpdir(), 'exports-'))
  desk = openPrintDesk()
})
afterAll(async () => {
  await desk.end()
  await rm(folder, { recursive: true, force: true, maxRetries: 5 })
})

const SQUARE = '<div style="width:1cm;height:1cm;background:#000"></div>'

/** Each label has a black square of 1 cm in its corner, so that its colour is known. */
function pageOf(labels: number, pageHeightMm = 30, square = SQUARE): string {
  const style = [
    `@page{size:50mm ${pageHeightMm}mm;margin:0}`,
    'body{margin:0}',
    `.page{width:50mm;height:${pageHeightMm}mm;overflow:hidden;break-after:page}`,
    '.page:last-child{break-after:auto}',
    'div{print-color-adjust:exact}',
  ]
  const pages = `<div class="page">${square}</div>`.repeat(labels)
  return `<!doctype html><head><style>${style.join('')}</style></head><body>${pages}</body>`
}

it('a PDF has one page of its own size for each label, or the old file stays', async () => {
  const path = join(folder, '标签.pdf')
  expect(await desk.export.exportPdf(pageOf(3), SIZE, path)).toBe(3)
  const written = readFileSync(path)
  expect(written.subarray(0, 5).toString()).toBe('%PDF-')
  await expect(desk.export.exportPdf(pageOf(3, 40), SIZE, path)).rejects.toThrow('PDF 页面')
  await expect(desk.export.exportPdf('<body></body>', SIZE, path)).rejects.toThrow('没有标签')
  expect(readFileSync(path).equals(written)).toBe(true)
  expect(readdirSync(folder)).toEqual(['标签.pdf'])
})

it.each([34, 51, 100])(
  'a label of %d mm is one page of its size, whatever lies beside and below it',
  async (heightMm) => {
    const path = join(folder, `${heightMm}.pdf`)
    const size = { widthMm: 50, heightMm }
    const pictureWith = async (element: string) => {
      const style = `position:relative;width:50mm;height:${heightMm}mm;overflow:hidden`
      const label = `<div style="${style}">${SQUARE}${element}</div>`
      const html = buildPrintPage([label, label], size)
      expect(await desk.export.exportPdf(html, toPageSizeMicrons(size), path)).toBe(2)
      return execFileSync('pdftoppm', ['-gray', '-r', '203', path], { maxBuffer: 1e7 })
    }
    const parked = SQUARE.replace(
      'style="',
      `style="position:absolute;left:60mm;top:${heightMm}mm;`,
    )
    expect((await pictureWith(parked)).equals(await pictureWith(''))).toBe(true)
  },
)

describe('a long PDF', () => {
  const numbers = Array.from({ length: 300 }, (_, index) => `款号 ${index}`)
  const labelled = (texts: readonly string[]) =>
    texts.reduce((html, text) => html.replace('<i></i>', text), pageOf(texts.length, 30, '<i></i>'))

  it('shows all labels in their order, and holds what they share once', async () => {
    const [few, many] = [join(folder, '少.pdf'), join(folder, '多.pdf')]
    const progress: number[] = []
    await desk.export.exportPdf(labelled(numbers.slice(0, 200)), SIZE, few)
    await desk.export.exportPdf(labelled(numbers), SIZE, many, (done) => void progress.push(done))
    const texts = execFileSync('pdftotext', [many, '-'], { encoding: 'utf8' }).split('\f')
    expect(texts.slice(0, -1).map((text) => text.trim())).toEqual(numbers)
    expect(progress).toEqual([1 / 3, 2 / 3])
    expect(statSync(many).size).toBeLessThan(2 * statSync(few).size)
  })

  it('is joined by a thread of the built program, or fails with its reason', async () => {
    const script = new URL('../../out/brenvik/joinPdfs.js', import.meta.url)
    const joinPdfs = joinInThread(fileURLToPath(script))
    const path = join(folder, '一.pdf')
    await desk.export.exportPdf(pageOf(2), SIZE, path)
    const part = readFileSync(path)
    expect((await joinPdfs([part, part])).inspection.pageCount).toBe(4)
    await expect(joinPdfs([part, Buffer.from('%PDF')])).rejects.toThrow()
  })
})

it('a frame in a PDF lies where it does on the label, as thick as there', async () => {
  const path = join(folder, '边框.pdf')
  const place = 'position:absolute;box-sizing:border-box;left:5.2mm;top:5mm;width:20mm;height:9mm'
  const frame = `<div style="${place};border:0.5mm solid #000"></div>`
  await desk.export.exportPdf(pageOf(1, 30, frame), SIZE, path)
  const dotsPerMm = 20
  const options = ['-gray', '-r', String(dotsPerMm * 25.4), path]
  const picture = execFileSync('pdftoppm', options, { maxBuffer: 1e7 })
  const widthDots = Number(picture.toString('latin1', 3).split(/\s/, 1))
  const row = picture.subarray(-widthDots * 20 * dotsPerMm)
  const isBlack = (x: number) => row.readUInt8(x) < 128
  const edges = Array.from({ length: widthDots - 1 }, (_, x) => x + 1)
    .filter((x) => isBlack(x) !== isBlack(x - 1))
    .map((x) => x / dotsPerMm)
  const wanted = [5.2, 5.7, 24.7, 25.2]
  expect(edges).toHaveLength(wanted.length)
  // A dot of the finest label printer measures 0.08 mm.
  expect(edges.filter((edge, index) => Math.abs(edge - wanted[index]!) > 0.08)).toEqual([])
})

it.each([
  { dpi: 203, size: [400, 240], pixelsPerMetre: 8000 },
  { dpi: 300, size: [600, 360], pixelsPerMetre: 12_000 },
] as const)('each label is a picture of its dots at $dpi dpi', async ({ dpi, ...expected }) => {
  const { folder: pictures, files } = await desk.export.exportPng(
    pageOf(17),
    SIZE,
    dpi,
    folder,
    `发货${dpi}.png`,
  )
  const names = readdirSync(pictures)
  expect([files, names.length, names[0]]).toEqual([17, 17, `发货${dpi}-0001.png`])
  const [first, last] = [names[0], names[16]].map((name) => readFileSync(join(pictures, name!)))
  expect([first!.readUInt32BE(16), first!.readUInt32BE(20)]).toEqual(expected.size)
  expect(first!.readUInt32BE(first!.indexOf('pHYs') + 4)).toBe(expected.pixelsPerMetre)
  expect(last!.equals(first!)).toBe(true)
})

it('pictures never mix with those of an earlier export', async () => {
  writeFileSync(join(folder, 'taken'), '')
  const target = join(folder, 'taken')
  await expect(desk.export.exportPng(pageOf(1), SIZE, 203, target, '')).rejects.toThrow()
})
