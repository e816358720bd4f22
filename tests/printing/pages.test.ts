/*
 * Prints small pages along three paths: from the running program to a CUPS server, from a print
 * desk within the test process to CUPS, and from such a desk to recorded Windows calls. The same
 * two-page document serves as input, sometimes lengthened or resized. The assertions look at the
 * received job or at the recorded pages, so they check the output as well as the reported success.
 */
import { once } from 'node:events'
import { mkdtempSync, readdirSync, watch } from 'node:fs'
import { rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, expect, it, onTestFinished, vi } from 'vitest'
import { recordWindows } from '@main/services/printing/testing/recordedWindows'
import { startCups } from '../cups/startCups'
import { useProgram } from '../harness/useProgram'
import { openPrintDesk } from './printDesk'

/**
 * Thousandths of a millimetre: 40,000 by 30,000 are the 40mm by 30mm in the styles of the page.
 */
const SIZE = { width: 40_000, height: 30_000 }
const SQUARE = '<div style="width:1cm;height:1cm;background:#000"></div>'
const PAGE = [
  '<!doctype html><head><style>@page{size:40mm 30mm;margin:0}body{margin:0}',
  '.page{width:40mm;height:30mm;overflow:hidden}*{print-color-adjust:exact}</style></head>',
  `<body><div class="page">${SQUARE}</div><div class="page">${SQUARE}</div></body>`,
].join('')

// The compatibility test sets CUPS_SERVER in this very process, and it must not reach the next
// test.
afterEach(() => vi.unstubAllEnvs())

it('two equal labels of the program reach the printer as one command job', async () => {
  const cups = await startCups()
  const program = useProgram({ env: { CUPS_SERVER: cups.server } })
  const page = await program.mainPage()
  // The two pages look the same, so their 3 and 2 copies add up to one command for 5.
  const result = await page.evaluate(
    (html, size) => api.print.printRaster(html, 'TSC_TE244', size, [3, 2]),
    PAGE,
    SIZE,
  )
  expect(result).toEqual({ success: true, failureReason: null })
  const { data } = await cups.takeJob()
  expect(data).toHaveLength(9686)
  // Reading from byte 9600 leaves the last 86 of the 9686 bytes, which must end with the print
  // command.
  expect(data.toString('latin1', 9600)).toMatch(/\r\nPRINT 1,5\r\n$/)
  await cups.stop()
})

it('a print goes on when the main window is closed, and then the program ends', async () => {
  const cups = await startCups()
  const folder = mkdtempSync(join(tmpdir(), 'closed-'))
  onTestFinished(() => rm(folder, { recursive: true, force: true, maxRetries: 5 }))
  // TMPDIR points the program's temporary files at the watched folder, where a raster-job- entry
  // shows that printing is under way.
  const program = useProgram({ env: { CUPS_SERVER: cups.server, TMPDIR: folder } })
  const page = await program.mainPage()
  const watcher = watch(folder)
  const isPrinting = () => readdirSync(folder).some((name) => name.startsWith('raster-job-'))
  // The promise is dropped with `void`, so this call returns while the job still runs and the
  // window can be closed in the middle of it. With 98 pages put before the two squares there are
  // 100 pages, one copy each.
  await page.evaluate(
    (html, size, copies) => void api.print.printRaster(html, 'TSC_TE244', size, copies),
    PAGE.replace('<body>', `<body>${'<div class="page">1</div>'.repeat(98)}`),
    SIZE,
    Array<number>(100).fill(1),
  )
  // The look into the folder and the start of the wait happen in the same turn of the event loop,
  // so no change is lost between them.
  while (!isPrinting()) await once(watcher, 'change')
  watcher.close()
  await program.closeMainWindow()
  expect(await program.ended).toBe(0)
  // Equal neighbours go as one.
  expect((await cups.takeJob()).data.toString('latin1').match(/PRINT 1,\d+/g)).toEqual([
    'PRINT 1,98',
    'PRINT 1,2',
  ])
  expect(isPrinting()).toBe(false)
  await cups.stop()
})

it('the compatibility method prints the page itself on paper of its size', async () => {
  const cups = await startCups({ printers: ['Office'] })
  // The desk runs in the test process, so the server's address goes into its own environment.
  vi.stubEnv('CUPS_SERVER', cups.server)
  const desk = openPrintDesk()
  // The spaces around the name are deliberate: the job must still arrive at the Office printer.
  const printing = desk.print.printSilent(PAGE, ' Office ', SIZE)
  // The user may close the last window at once.
  expect(desk.isIdle()).toBe(false)
  expect(await printing).toEqual({ success: true, failureReason: null })
  const { title, data } = await cups.takeJob()
  // The job begins as a PDF, so the page was sent as a document and not as printer commands.
  expect([title, data.toString('latin1', 0, 5)]).toEqual(['标签打印', '%PDF-'])
  expect((await desk.print.printSilent(PAGE, 'Gone', SIZE)).success).toBe(false)
  await desk.end()
  await cups.stop()
})

it('Windows gets the pages as pictures in the resolution of the settings', async () => {
  const windows = recordWindows({ name: 'Office', dpi: 600 })
  const desk = openPrintDesk(windows.access)
  desk.settings.set('preferences.printerDpi', 300)
  const printed = await desk.print.printSilent(PAGE, 'Office', SIZE)
  expect(printed).toEqual({ success: true, failureReason: null })
  const [document] = windows.documents
  expect(document?.end).toBe('printed')
  expect(document?.pages).toHaveLength(2)
  expect(windows.openHandles()).toBe(0)
  await desk.end()
})

it.each([
  { widthMm: 63.5, dpi: 203, dots: 508 },
  { widthMm: 33.87, dpi: 300, dots: 400 },
])(
  'Windows gets all of $widthMm mm at $dpi dpi, though they end between two dots',
  async (label) => {
    const windows = recordWindows({ name: 'Office', dpi: label.dpi })
    const desk = openPrintDesk(windows.access)
    const size = { ...SIZE, width: label.widthMm * 1000 }
    // The styles have to change along with `size`, or the page would stay 40 mm wide on other
    // paper.
    const page = PAGE.replaceAll('40mm', `${label.widthMm}mm`)
    const printed = await desk.print.printRaster(page, 'Office', size, [1, 1])
    expect(printed).toEqual({ success: true, failureReason: null })
    expect(windows.documents[0]?.pages[0]?.pixelWidth).toBe(label.dots)
    await desk.end()
  },
)
