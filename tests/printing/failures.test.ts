import { cpSync, mkdtempSync, readdirSync, renameSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { afterAll, afterEach, beforeAll, beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { startCups, type TestCups } from '../cups/startCups'
import { mountTinyDisk } from '../tinyDisk'
import { openPrintDesk } from './printDesk'

const HINT = '可以先到「工具 → 打印机与首选项」里把打印方式换成「兼容模式」继续打。'
const PRINTER = 'TSC_TE244'
const SIZE = { width: 40_000, height: 30_000 }

let folder: string
let cups: TestCups
let desk: ReturnType<typeof openPrintDesk>
beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'failures-'))
  cups = await startCups({ printers: [PRINTER, 'ZPL'] })
  desk = openPrintDesk()
})
beforeEach(() => {
  vi.stubEnv('CUPS_SERVER', cups.server)
  vi.stubEnv('TMPDIR', folder)
})
afterEach(() => vi.unstubAllEnvs())
afterAll(async () => {
  await desk.end()
  await cups.stop()
  await rm(folder, { recursive: true, force: true, maxRetries: 5 })
})

function pageOf(...contents: string[]): string {
  const pages = contents.map((content) => `<div class="page">${content}</div>`)
  const style = 'body{margin:0}.page{width:40mm;height:30mm;overflow:hidden}'
  return `<style>${style}</style><body>${pages.join('')}</body>`
}

const print = (html: string, printer = PRINTER) => desk.print.printRaster(html, printer, SIZE, [1])

/** The browser and the spare window keep folders of their own. */
const leftovers = () => readdirSync(folder).filter((name) => name.includes('-job-'))

it.each([
  {
    name: 'more labels than counts of copies',
    html: pageOf('', ''),
    reason: '打印没有完成：页面里有 2 张标签，份数却给了 1 个。',
  },
  {
    name: 'a picture that cannot be shown',
    html: pageOf('<img src="data:image/png;base64,AAAA">'),
    reason: '打印没有完成：页面中存在无法显示的图片：第 1 张图片没有像素。',
  },
  {
    name: 'a label beside the paper',
    html: pageOf(
      '<div class="slot" data-slot-x-mm="41" data-slot-y-mm="0" data-slot-width-mm="9" data-slot-height-mm="9"></div>',
    ),
    reason: '打印没有完成：标签位置超出了纸张范围。',
  },
  {
    name: 'an unknown printer',
    html: pageOf(''),
    printer: 'TSC_GONE',
    reason: '打印没有完成：提交到打印队列失败。',
  },
  {
    name: 'no print command',
    html: pageOf(''),
    path: '/nowhere',
    reason: '打印没有完成。',
  },
])('$name: $reason', async ({ html, printer, path, reason }) => {
  // The browser must be there before its folder is out of reach.
  expect(await print(pageOf(''))).toEqual({ success: true, failureReason: null })
  if (path) vi.stubEnv('PATH', path)
  expect(await print(html, printer)).toEqual({ success: false, failureReason: reason + HINT })
  expect(leftovers()).toEqual([])
})

it('a window that dies before the first label has gone out is replaced', async () => {
  desk.printWindows.disposePrintWindows()
  desk.killNextPage()
  expect(await print(pageOf(''))).toEqual({ success: true, failureReason: null })
  const retry = '位图打印第一次渲染失败，换新窗口重试'
  expect(desk.logged.filter(({ message }) => message === retry).at(-1)?.detail).toMatchObject({
    message: expect.stringContaining('closed'),
  })
})

it('a font that is out of reach for a while fails its prints: no other stands in for it', async () => {
  const [fonts, away] = [join(folder, 'fonts'), join(folder, 'away')]
  cpSync(fileURLToPath(new URL('../../src/renderer/public/fonts', import.meta.url)), fonts, {
    recursive: true,
  })
  // A program that has just begun: what was read before does not count.
  vi.resetModules()
  const shop = (await import('./printDesk')).openPrintDesk(null, fonts)
  onTestFinished(() => shop.end())
  const label = pageOf('<span style="font-family: \'Source Han Sans CN\'">0031</span>')
  const printLabel = (fitted: string) =>
    shop.print.printRaster(`<html data-fonts="${fitted}">${label}`, PRINTER, SIZE, [1])
  const failureReason = `打印没有完成：标签的字体这次没能读出来，请再打一次。${HINT}`
  const [printed, failed] = [
    { success: true, failureReason: null },
    { success: false, failureReason },
  ]
  renameSync(fonts, away)
  expect(await printLabel('')).toEqual(printed)
  expect(await printLabel('Source Han Sans CN')).toEqual(failed)
  renameSync(away, fonts)
  expect(await printLabel('Source Han Sans CN')).toEqual(printed)
  renameSync(fonts, away)
  expect(await printLabel('')).toEqual(failed)
})

it('a full disk for temporary files fails one print, not the next', async () => {
  const disk = mountTinyDisk()
  if (!disk) return
  vi.stubEnv('TMPDIR', disk.folder)
  const large = pageOf(`<!--${'x'.repeat(100_000)}-->`)
  const failureReason = `打印没有完成：磁盘空间已经不够了，请清理一些空间再打。${HINT}`
  expect(await print(large)).toEqual({ success: false, failureReason })
  expect(readdirSync(disk.folder).filter((name) => name.startsWith('raster'))).toEqual([])
  vi.stubEnv('TMPDIR', folder)
  expect(await print(pageOf(''))).toEqual({ success: true, failureReason: null })
  desk.printWindows.disposePrintWindows()
  disk.remove()
})
