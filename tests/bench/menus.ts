import { mkdtempSync, readFileSync, writeFileSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import type { Project } from '@/core/document/records'
import { pressCtrl, shownFile } from '../harness/mainWindow'
import { clickCell } from '../harness/sheet'
import { startProgram } from '../harness/startProgram'
import { atMost, median, type BenchResult } from './benchResult'

const MENUS = ['edit', 'print'] as const
const ROUNDS = 41
const LIMIT = 1.5

/** The two menus whose rules look at the sheet, with every cell selected. */
export async function benchMenus(): Promise<BenchResult[]> {
  const small = await openingMs(200)
  const large = await openingMs(20_000)
  return MENUS.map((menu, index) => {
    const [smallMs = NaN, largeMs = NaN] = [small[index], large[index]]
    const name = `opening the ${menu} menu at 20,000 rows (${largeMs.toFixed(1)} ms) against 200 (${smallMs.toFixed(1)} ms)`
    return atMost(name, largeMs / smallMs, '×', LIMIT)
  })
}

async function openingMs(rowCount: number): Promise<number[]> {
  const folder = mkdtempSync(join(tmpdir(), 'bench-menus-'))
  const program = startProgram({ dataFolder: folder, files: [writeTags(folder, rowCount)] })
  try {
    const page = await program.mainPage()
    await shownFile(page, 'tags.bvkp')
    const medians: number[] = []
    for (const menu of MENUS) {
      const times: number[] = []
      for (let round = 0; round < ROUNDS; round++) {
        // A new selection each time: what the rules worked out for the last one is of no use.
        await clickCell(page, 'A', 2)
        await pressCtrl(page, 'a')
        times.push(await msUntilDrawn(page, menu))
        await page.keyboard.press('Escape')
      }
      medians.push(median(times))
    }
    return medians
  } finally {
    await program.stop()
    await rm(folder, { recursive: true, force: true, maxRetries: 5 })
  }
}

/** Clicked at the start of a frame, so that no waiting for the screen hides the work. */
function msUntilDrawn(page: Page, menu: string): Promise<number> {
  return page.$eval(`button[data-menu="${menu}"]`, async (button) => {
    await new Promise(requestAnimationFrame)
    await new Promise(requestAnimationFrame)
    const startedAt = performance.now()
    button.click()
    // A message is heard after the frame has been painted.
    const { port1, port2 } = new MessageChannel()
    await new Promise((resolve) => {
      port1.addEventListener('message', resolve)
      port1.start()
      port2.postMessage(null)
    })
    if (!document.querySelector('nav [role="menu"]')) throw new Error('The menu did not open')
    return performance.now() - startedAt
  })
}

function writeTags(folder: string, rowCount: number): string {
  const sample = new URL('../samples/garment-tag.bvkp', import.meta.url)
  const project: Project = JSON.parse(readFileSync(sample, 'utf8'))
  const { rows: samples } = project.sheet
  const rows = Array.from({ length: rowCount }, (_, index) => ({
    ...samples[index % samples.length],
    id: `row_${index}`,
  }))
  const path = join(folder, 'tags.bvkp')
  writeFileSync(path, JSON.stringify({ ...project, sheet: { ...project.sheet, rows } }))
  return path
}
