import { createHash } from 'node:crypto'
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { scratchFolder } from '@/testing/scratchFolder'
import { clickRole } from '../harness/controlBar'
import { clickLabel, enterDesigner, openPanelTab } from '../harness/designer'
import { openFileName, pressCtrl, shownFile } from '../harness/mainWindow'
import { clickMenuEntry } from '../harness/menus'
import { choosePrinter } from '../harness/settings'
import { clickCell, dropFile, typeInCell } from '../harness/sheet'
import { closeJob, startAtOnce } from '../harness/previewWindow'
import type { RunningProgram } from '../harness/startProgram'
import { useProgram } from '../harness/useProgram'
import { EXTENSIONS } from '../menus/openGarmentTag'
import { PRINTER } from '../printing/openShop'
import { useSpooler } from '../printing/useSpooler'

export const BATCH_SIZE = 10
/** Where the designer puts the first variable. */
const NUMBER_ON_LABEL = [10, 8] as const

/** So many batches come out, and then this happens. */
export interface JobCourse {
  readonly batches: number
  /** The power goes while the last batch is on its way, or when the spooler has it already. */
  readonly end: 'completed' | 'stopped' | 'refused' | 'power cut' | 'late power cut'
}

export type Desk = Awaited<ReturnType<typeof openDesk>>

/** A shop whose labels say a running number and nothing else, set up with mouse and keys. */
export async function openDesk(brand: keyof typeof EXTENSIONS, quantities: readonly number[]) {
  const folder = scratchFolder()
  const { cups, env, gate } = await useSpooler(folder, [PRINTER])
  const fileName = `流水号.${EXTENSIONS[brand]}`
  const path = join(folder, fileName)
  const start = { brand, env, dataFolder: folder }
  const program = useProgram(start)
  const desk = { program, page: await program.mainPage() }
  await openFileName(desk.page)
  await importOrder(desk.page, join(folder, 'order.csv'), quantities)
  await choosePrinter(desk.page, PRINTER, async () => {
    await clickRole(desk.page, 'settings-auto-clear')
    await desk.page.locator('[data-role="settings-batch-size"] input').click({ count: 3 })
    await desk.page.keyboard.type(String(BATCH_SIZE))
  })
  await enterDesigner(desk.page)
  await clickRole(desk.page, 'variable-launcher')
  await desk.page.locator('[data-variable="serial"]').click()
  await pressCtrl(desk.page, '1')
  await pressCtrl(desk.page, 's')
  ;(await program.dialogs.next()).pick(path)
  await shownFile(desk.page, fileName)
  void answerWith(program, ['不保存'])

  /** Answers what came out of the printer, label by label. */
  async function letPrint({ batches, end }: JobCourse, stop: () => Promise<void>) {
    const labels: string[] = []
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
    if (end === 'refused') {
      const turnBack = await gate.nextBatch()
      gate.refuse()
      await turnBack()
    }
    return labels
  }

  async function save(): Promise<void> {
    await pressCtrl(desk.page, 's')
    await shownFile(desk.page, fileName)
  }

  return {
    /** The window and the program of this moment: both change with each start. */
    now: desk,

    async print(course: JobCourse): Promise<string[]> {
      await clickRole(desk.page, 'start-print')
      return letPrint(course, () => clickRole(desk.page, 'direct-print-stop'))
    },

    async printInPreview(preview: Page, course: JobCourse): Promise<string[]> {
      await startAtOnce(preview, gate.batchCount)
      const labels = await letPrint(course, () => clickRole(preview, 'preview-print-stop'))
      if (!isPowerCut(course)) await closeJob(preview)
      return labels
    },

    async reopen(answer: '恢复' | '放弃'): Promise<void> {
      desk.program = useProgram({ ...start, files: [path] })
      void answerWith(desk.program, [answer, '不保存'])
      desk.page = await desk.program.mainPage()
      await openFileName(desk.page)
    },

    async leaveUnsaved(): Promise<void> {
      await desk.program.closeMainWindow()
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

    /** Through the sentence beside the start button, where that is shown. */
    async setNumbers(change: (page: Page) => Promise<void>): Promise<void> {
      const { page } = desk
      if (await page.$('[data-role="continue-numbers"]')) {
        await clickRole(page, 'continue-numbers')
      } else {
        await enterDesigner(page)
        await clickLabel(page, NUMBER_ON_LABEL)
        await openPanelTab(page, '数据源')
      }
      await page.waitForSelector('[data-role="serial-continues"]')
      await change(page)
      await pressCtrl(page, '1')
      await save()
    },
  }
}

export function isPowerCut({ end }: JobCourse): boolean {
  return end === 'power cut' || end === 'late power cut'
}

async function answerWith({ dialogs }: RunningProgram, buttons: readonly string[]) {
  for (;;) {
    const { options, click } = await dialogs.next()
    click(options.buttons?.find((button) => buttons.includes(button)) ?? '')
  }
}

async function importOrder(page: Page, path: string, quantities: readonly number[]) {
  writeFileSync(path, ['品名,数量', ...quantities.map((count) => `衬衫,${count}`)].join('\n'))
  await dropFile(page, path)
  await clickRole(page, 'import-start')
  await page.waitForSelector('[data-role="import-report-dialog"]')
  await page.keyboard.press('Escape')
}

/** Equal labels are equal texts. */
function labelsOf(job: Buffer): string[] {
  const labels = job.toString('latin1').matchAll(/(BITMAP [^]*?)PRINT 1,(\d+)/g)
  return [...labels].flatMap(([, bitmap = '', copies]) => {
    const label = createHash('sha1').update(bitmap, 'latin1').digest('hex')
    return Array<string>(Number(copies)).fill(label)
  })
}

export async function totalPrinted(page: Page): Promise<string> {
  await clickMenuEntry(page, 'printStats')
  await page.locator('[data-role="stats-from"]').fill('2026-01-01')
  await page.locator('[data-role="stats-to"]').fill('2028-12-31')
  const total = await page.$eval('[data-role="stats-total"]', ({ textContent }) => textContent)
  await clickRole(page, 'stats-close')
  return total?.trim() ?? ''
}
