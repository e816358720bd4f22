/*
 * Sets up a shop in the real program and prints its order through a spooler that the test
 * controls. The spooler's gate holds each batch until the test lets it pass, which is how a job
 * can be stopped, refused or cut off at a chosen batch. Printing hands back one hash per label
 * that came out, for the caller to compare with its plan. The desk outlives the program: after an
 * end or a power cut, reopening puts a new program and page in its place.
 */
import { createHash } from 'node:crypto'
import { writeFileSync } from 'node:fs'
import { basename, join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { expect, vi } from 'vitest'
import { scratchFolder } from '@/testing/scratchFolder'
import { clickRole } from '../harness/controlBar'
import { enterDesigner } from '../harness/designer'
import { openFileName, pressCtrl, shownFile } from '../harness/mainWindow'
import { clickMenuEntry } from '../harness/menus'
import { choosePrinter } from '../harness/settings'
import { clickCell, dropFile, typeInCell } from '../harness/sheet'
import { closeJob, printFromFirst, startAtOnce } from '../harness/previewWindow'
import { useProgram } from '../harness/useProgram'
import { EXTENSIONS } from '../menus/openGarmentTag'
import { PRINTER } from '../printing/openShop'
import { useSpooler } from '../printing/useSpooler'
import { BATCH_SIZE, isPowerCut, type JobCourse } from './randomSeries'

export type Desk = Awaited<ReturnType<typeof openDesk>>

interface DeskOptions {
  readonly brand: keyof typeof EXTENSIONS
  /** The order as a file has it: its second column holds the quantities. */
  readonly lines: readonly string[]
  readonly clearsQuantities?: boolean
  readonly design: (page: Page) => Promise<void>
}

/** A shop with one order, set up with mouse and keys. */
export async function openDesk({ brand, lines, clearsQuantities = true, design }: DeskOptions) {
  const folder = scratchFolder()
  const { cups, env, gate } = await useSpooler(folder, [PRINTER])
  // Each later start takes the same brand, spooler and data folder, so settings and backups carry
  // over.
  const start = { brand, env, dataFolder: folder }
  const program = useProgram(start)
  const desk = {
    program,
    page: await program.mainPage(),
    path: join(folder, `订单.${EXTENSIONS[brand]}`),
  }
  await openFileName(desk.page)
  await importOrder(desk.page, join(folder, 'order.csv'), lines)
  await choosePrinter(desk.page, PRINTER, async () => {
    if (clearsQuantities) await clickRole(desk.page, 'settings-auto-clear')
    await desk.page.locator('[data-role="settings-batch-size"] input').click({ count: 3 })
    await desk.page.keyboard.type(String(BATCH_SIZE))
  })
  await enterDesigner(desk.page)
  await design(desk.page)
  await pressCtrl(desk.page, '1')
  // Not awaited, because it answers dialogs without end. It has to run before the first save,
  // which asks for a path and would otherwise wait for an answer.
  void answerDialogs('不保存')
  await save()

  /** Also those that ask for a file. */
  async function answerDialogs(...buttons: readonly string[]) {
    // Taken once, so a loop serves the program it began with; a reopened one gets a loop of its
    // own.
    const { dialogs } = desk.program
    for (;;) {
      const { options, click, pick } = await dialogs.next()
      if (options.buttons) click(options.buttons.find((one) => buttons.includes(one)) ?? '')
      else pick(desk.path)
    }
  }

  /** Answers what came out of the printer, label by label. */
  async function letPrint(
    { batches, end }: JobCourse,
    stop = () => clickRole(desk.page, 'direct-print-stop'),
  ) {
    const labels: string[] = []
    // The job's end falls into its last batch, while that is still held. A stop lets the batch
    // come out, and it counts. A power cut loses it: with three batches, the labels of two are
    // returned. A late one delivers the batch but keeps the spooler's answer from the program, so
    // all three are returned.
    for (let batch = 1; batch <= batches; batch++) {
      const letPass = await gate.nextBatch()
      if (batch === batches && end === 'stopped') await stop()
      // The spooler's command goes with the program.
      if (batch === batches && end === 'power cut') await desk.program.killHard()
      if (batch === batches && end === 'late power cut') gate.fallSilent()
      await letPass()
      if (batch === batches && end === 'power cut') return labels
      labels.push(...labelsOf((await cups.takeJob()).data))
    }
    if (end === 'late power cut') {
      await desk.program.killHard()
      gate.answerAgain()
    }
    // The refused batch comes on top of those counted in the course, and none of its labels are
    // returned.
    if (end === 'refused') {
      const turnBack = await gate.nextBatch()
      gate.refuse()
      await turnBack()
    }
    return labels
  }

  async function save(): Promise<void> {
    await pressCtrl(desk.page, 's')
    await shownFile(desk.page, basename(desk.path))
  }

  return {
    /** The window and the program of this moment: both change with each start. */
    now: desk,

    async print(course: JobCourse): Promise<string[]> {
      // Read before the click: the wait below presses again until the count rises, and a later
      // reading could already include the new batch.
      const before = gate.batchCount()
      await clickRole(desk.page, 'start-print')
      await vi.waitUntil(
        async () => {
          await printFromFirst(desk.page)
          return gate.batchCount() > before
        },
        { timeout: 30_000 },
      )
      return letPrint(course)
    },

    async printInPreview(preview: Page, course: JobCourse): Promise<string[]> {
      await startAtOnce(preview, gate.batchCount)
      const labels = await letPrint(course, () => clickRole(preview, 'preview-print-stop'))
      if (!isPowerCut(course)) await closeJob(preview)
      return labels
    },

    async reopen(answer: '恢复' | '放弃'): Promise<void> {
      desk.program = useProgram({ ...start, files: [desk.path] })
      // Begun before the page is awaited, so that a dialog which comes up first finds its answer.
      void answerDialogs(answer, '不保存')
      desk.page = await desk.program.mainPage()
      await openFileName(desk.page)
    },

    async leave(): Promise<void> {
      await desk.program.closeMainWindow()
      // The next start uses the same data folder, so the old process has to be gone by then.
      await desk.program.ended
    },

    async order(row: number, quantity: number): Promise<void> {
      await typeInCell(desk.page, 'B', row + 2, String(quantity))
      await save()
    },

    /** The cell stays open. */
    async beginOrder(row: number, quantity: number): Promise<void> {
      await clickCell(desk.page, 'B', row + 2)
      await desk.page.keyboard.type(String(quantity))
    },

    save,
  }
}

async function importOrder(page: Page, path: string, lines: readonly string[]) {
  writeFileSync(path, lines.join('\n'))
  await dropFile(page, path)
  await clickRole(page, 'import-start')
  await page.waitForSelector('[data-role="import-report-dialog"]')
  await page.keyboard.press('Escape')
}

/** Equal labels are equal texts. */
function labelsOf(job: Buffer): string[] {
  // Latin-1 keeps each byte as one character, so the bitmap survives the way through a string and
  // back into the hash. A block that ends in "PRINT 1,3" yields its hash three times.
  const labels = job.toString('latin1').matchAll(/(BITMAP [^]*?)PRINT 1,(\d+)/g)
  return [...labels].flatMap(([, bitmap = '', copies]) => {
    const label = createHash('sha1').update(bitmap, 'latin1').digest('hex')
    return Array<string>(Number(copies)).fill(label)
  })
}

export async function totalPrinted(page: Page): Promise<string> {
  await clickMenuEntry(page, 'printStats')
  // A single day would not do, since a series may move the page's clock ahead.
  await page.locator('[data-role="stats-from"]').fill('2026-01-01')
  await page.locator('[data-role="stats-to"]').fill('2028-12-31')
  const total = await page.$eval('[data-role="stats-total"]', ({ textContent }) => textContent)
  await clickRole(page, 'stats-close')
  return total?.trim() ?? ''
}

/** What was typed right after a job comes with its quantities, and leaves no button. */
export async function refreshPreview(preview: Page, pieces: number): Promise<void> {
  const isCurrent = async () => {
    const button = await preview.$('[data-role="preview-refresh"]')
    // The button can vanish between the lookup and the click. That failure is ignored, because the
    // next poll looks again.
    await button?.click().catch(() => {})
    const total = await preview.$('[data-role="preview-total-pieces"]')
    return Number(await total?.evaluate(({ textContent }) => textContent))
  }
  await expect.poll(isCurrent).toBe(pieces)
}
