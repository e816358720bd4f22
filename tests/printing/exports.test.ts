import { mkdtempSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, it } from 'vitest'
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

/** Each label has a black square of 1 cm in its corner, so that its colour is known. */
function pageOf(labels: number, pageHeightMm = 30): string {
  const square = '<div style="width:1cm;height:1cm;background:#000"></div>'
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
