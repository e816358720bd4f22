import { mkdtempSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { orderProject } from '@/testing/orderProject'
import { openHeadlessPage } from '../../scripts/labels/headlessPage'
import { clickRole } from '../harness/controlBar'
import { clickMenuEntry } from '../harness/menus'
import { openPrintDesk } from '../printing/printDesk'
import { atMost, median, type BenchResult } from './benchResult'
import { inProgram } from './inProgram'
import type { BarcodeJob } from './page/barcodeLabels'
import { watchStops } from './watchStops'

const FEW_LABELS = 200
const MANY_LABELS = 4000
const ROUNDS = 3
const SIZE = { width: 40_000, height: 30_000 }
const LIMITS = { timesFew: 1, stopPercent: 10 }

/** What a label costs in a PDF of many, against one of few. */
export async function benchPdfExport(): Promise<BenchResult[]> {
  const html = await drawLabels(MANY_LABELS)
  const few = html.split('<div class="page">', FEW_LABELS + 1).join('<div class="page">')
  const folder = mkdtempSync(join(tmpdir(), 'bench-pdf-'))
  const desk = openPrintDesk()
  const labelMs = async (document: string) => {
    const start = performance.now()
    const labels = await desk.export.exportPdf(document, SIZE, join(folder, 'labels.pdf'))
    return (performance.now() - start) / labels
  }
  try {
    await labelMs(few)
    const ratios: number[] = []
    for (let round = 0; round < ROUNDS; round++) {
      ratios.push((await labelMs(html)) / (await labelMs(few)))
    }
    const name = `a label in a PDF of ${MANY_LABELS}, against one in a PDF of ${FEW_LABELS}`
    return [atMost(name, median(ratios), '×', LIMITS.timesFew)]
  } finally {
    await desk.end()
    await rm(folder, { recursive: true, force: true, maxRetries: 5 })
  }
}

/** From the click to the dialog that asks for the place, all labels are drawn. */
export async function benchExportDrawing(): Promise<BenchResult[]> {
  const rows = Array.from({ length: 1000 }, (_, row) => [`女式羽绒服 ${row}`, `SKU-${row}`, '1'])
  let stopPercent = NaN
  await inProgram(orderProject(rows), async (program, page) => {
    await clickMenuEntry(page, 'exportPdf')
    const stops = await watchStops(page)
    const start = performance.now()
    await clickRole(page, 'export-start')
    await program.dialogs.next()
    const drawingMs = performance.now() - start
    stopPercent = (100 * (await stops.longestMs())) / drawingMs
  })
  const name = `the longest stop of the window while ${rows.length} labels are drawn for a PDF`
  return [atMost(name, stopPercent, '% of that time', LIMITS.stopPercent)]
}

async function drawLabels(count: number): Promise<string> {
  const page = await openHeadlessPage(new URL('page/barcodeLabels.ts', import.meta.url))
  const contents = Array.from({ length: count }, (_, index) => `SKU-${10_000 + index}`)
  const job: BarcodeJob = { contents, widthMm: 40, heightMm: 30, hasText: true }
  return page.call<string>(JSON.stringify(job)).finally(page.close)
}
