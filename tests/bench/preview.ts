/*
 * Compares the work of the preview with something measured on the same computer, so that most
 * limits are ratios instead of times: the first page of 20,000 labels against 200, the background
 * pass against bare rendering, a snapshot against an autosave. A project made by tags is put
 * behind the refresh button by offer, and msAfterRefresh clicks that button and waits for a goal.
 * The order matters, because without the button the click does nothing. Heap growth alone has an
 * absolute limit, in MB.
 */
import type { Page } from 'puppeteer-core'
import type { Project } from '@/core/document/records'
import { newElement } from '@/core/templates/newElement'
import { orderProject } from '@/testing/orderProject'
import { openHeadlessPage } from '../../scripts/labels/headlessPage'
import { storeOf } from '../harness/mainWindow'
import { openPreview, shownText } from '../harness/previewWindow'
import { atMost, median, type BenchResult } from './benchResult'
import { inProgram } from './inProgram'
import type { RenderedBatches } from './page/renderBatches'

const LABELS = 2000
const ROUNDS = { firstPage: 15, background: 3, snapshot: 9 }
const LIMITS = { firstPage: 2, background: 2, growthMb: 20, snapshot: 1.5 }
/** Long enough for the delay of a snapshot and for all its pieces to leave the page. */
const WATCH_MS = 1500

/** From the click on the refresh button: the opening of a window would hide the difference. */
export async function benchFirstPage(): Promise<BenchResult[]> {
  const [small, large]: [number[], number[]] = [[], []]
  await inProgram(tags(1, 1), async (program, main) => {
    const preview = await openPreview(program, main)
    for (let round = 0; round < ROUNDS.firstPage; round++) {
      for (const [quantity, times] of [[1, small] as const, [100, large] as const]) {
        // Round and quantity go into the texts, as in 0-100-, so no label was seen in an earlier
        // pass. 200 rows make 200 labels at quantity 1 and 20,000 at quantity 100.
        await offer(main, preview, tags(200, quantity, `${round}-${quantity}-`))
        times.push(await msAfterRefresh(preview, 'firstPage'))
        await preview.evaluate(() =>
          document.querySelector<HTMLElement>('[data-role="x-progress-cancel"]')?.click(),
        )
      }
    }
  })
  const [smallMs, largeMs] = [median(small), median(large)]
  const name = `the first page of 20,000 labels (${largeMs.toFixed(1)} ms) against 200 (${smallMs.toFixed(1)} ms)`
  return [atMost(name, largeMs / smallMs, '×', LIMITS.firstPage)]
}

/** Both halves of a round run in pages that have seen none of the labels. */
export async function benchBackgroundPass(): Promise<BenchResult[]> {
  const project = tags(LABELS, 1)
  const ratios: number[] = []
  // NaN until round 0 replaces it: comparisons with NaN are false, whereas a 0 would look like a
  // heap that did not grow.
  let growthMb = NaN
  for (let round = 0; round < ROUNDS.background; round++) {
    const bareMs = await renderBare(project)
    await inProgram(tags(1, 1), async (program, main) => {
      const preview = await openPreview(program, main)
      const before = await collectedHeapMb(preview)
      await offer(main, preview, project)
      ratios.push((await msAfterRefresh(preview, 'allPages')) / bareMs)
      // Each label has a problem, so the full count shows that the pass looked at all of them.
      await shownText(preview, 'preview-issue-toggle', `有 ${LABELS} 张存在问题`)
      // Only the first round measures the heap, against the amount before the project was offered.
      if (round > 0) return
      await scrollThrough(preview)
      growthMb = (await collectedHeapMb(preview)) - before
    })
  }
  return [
    atMost(
      `the background pass over ${LABELS} labels against bare rendering`,
      median(ratios),
      '×',
      LIMITS.background,
    ),
    atMost(
      `the preview's heap after scrolling through ${LABELS} labels`,
      growthMb,
      'MB',
      LIMITS.growthMb,
    ),
  ]
}

export async function benchSnapshot(): Promise<BenchResult[]> {
  const [snapshots, autosaves]: [number[], number[]] = [[], []]
  const project = tags(20_000, 1)
  await inProgram(project, async (_program, main) => {
    const link = await storeOf<{ schedulePreviewSync(): void }>(main, 'previewLink')
    const store = await storeOf<{ markDirty(): void; autosaveNow(): void }>(main, 'project')
    for (let round = 0; round < ROUNDS.snapshot; round++) {
      await link.evaluate((it) => void setTimeout(it.schedulePreviewSync))
      snapshots.push(await longestTaskMs(main))
      // Marked as changed first; the autosave waits 200 ms, so that longestTaskMs can be watching
      // when it starts.
      await store.evaluate((it) => void (it.markDirty(), setTimeout(() => it.autosaveNow(), 200)))
      autosaves.push(await longestTaskMs(main))
    }
  })
  const [snapshotMs, autosaveMs] = [median(snapshots), median(autosaves)]
  const name = `the longest task of a snapshot of 20,000 rows (${snapshotMs.toFixed(1)} ms) against an autosave (${autosaveMs.toFixed(1)} ms)`
  return [atMost(name, snapshotMs / autosaveMs, '×', LIMITS.snapshot)]
}

/** Every label has a barcode, a QR Code and a problem: the QR Code is larger than its box. */
function tags(rowCount: number, quantity: number, series = ''): Project {
  const project = orderProject(
    Array.from({ length: rowCount }, (_, index) => [
      `女式羽绒服 ${series}${index}`,
      `S${series}${index}`,
      String(quantity),
    ]),
  )
  const columnBinding = { columnKey: 'A', columnName: '品名' }
  const qrcode = newElement('qrcode', { x: 38, y: 1 }, { columnBinding }, [])
  // The size set here replaces the one from newElement; 6 by 6 is what makes the box too small for
  // the code.
  project.templates[0]?.elements.push({ ...qrcode, width: 6, height: 6 })
  return project
}

/** Puts the project's snapshot behind the preview's refresh button. */
async function offer(main: Page, preview: Page, project: Project): Promise<void> {
  const { sheet, printConfig, label, templates } = project
  const link = await storeOf<{ createPreviewSnapshot(): object }>(main, 'previewLink')
  // The offered fields come last and replace those of the program's own snapshot; whatever else it
  // holds stays as it is.
  await link.evaluate(
    (it, offered) => api.designer.notifySheetChanged({ ...it.createPreviewSnapshot(), ...offered }),
    { sheet, printConfig, label, template: templates[0] ?? null },
  )
  await preview.waitForSelector('[data-role="preview-refresh"]')
}

/** Clicked at the start of a frame, so that no waiting for the screen hides the work. */
function msAfterRefresh(preview: Page, until: 'firstPage' | 'allPages'): Promise<number> {
  return preview.evaluate(async (goal) => {
    const has = (selector: string) => document.querySelector(selector) !== null
    const isReached = () =>
      goal === 'firstPage'
        ? has('[data-page-index="0"] [data-rendered="yes"]')
        : !has('[data-role="preview-preparation"]')
    await new Promise(requestAnimationFrame)
    await new Promise(requestAnimationFrame)
    const startedAt = performance.now()
    document.querySelector<HTMLElement>('[data-role="preview-refresh"]')?.click()
    for (;;) {
      // A message is heard after the frame has been painted.
      const { port1, port2 } = new MessageChannel()
      const painted = new Promise((resolve) => port1.addEventListener('message', resolve))
      port1.start()
      port2.postMessage(null)
      // Lets updates that are already queued as microtasks run before the look. The goal allPages
      // is the absence of an element, so a look before that element has appeared would count as
      // done.
      await Promise.resolve()
      // The goal is read before the paint but the clock after it: the time ends when the result
      // can be seen, not when the DOM has it.
      const wasReached = isReached()
      await painted
      if (wasReached) return performance.now() - startedAt
      await new Promise(requestAnimationFrame)
    }
  }, until)
}

function scrollThrough(preview: Page): Promise<void> {
  return preview.$eval('[data-role="preview-scroll"]', async (area) => {
    // A page counts when its box overlaps the visible area, even in part; blank pages further away
    // do not hold up the scrolling.
    const isBlankInView = () =>
      [...area.querySelectorAll('[data-rendered="no"]')].some((page) => {
        const { top, bottom } = page.getBoundingClientRect()
        const view = area.getBoundingClientRect()
        return top < view.bottom && bottom > view.top
      })
    // One pixel of tolerance, for scrollTop can be fractional and might never reach the exact end.
    while (area.scrollTop + area.clientHeight < area.scrollHeight - 1) {
      area.scrollTop += area.clientHeight
      do await new Promise(requestAnimationFrame)
      while (isBlankInView())
    }
  })
}

async function renderBare(project: Project): Promise<number> {
  const page = await openHeadlessPage(new URL('page/renderBatches.ts', import.meta.url))
  const { renderMs } = await page
    .call<RenderedBatches>(JSON.stringify({ project, batchSize: LABELS }))
    .finally(page.close)
  return renderMs
}

async function collectedHeapMb(page: Page): Promise<number> {
  const devtools = await page.createCDPSession()
  // Without a collection the figure would include objects that are already dead.
  await devtools.send('HeapProfiler.collectGarbage')
  return (await devtools.send('Runtime.getHeapUsage')).usedSize / 1e6
}

/** The longest time in which the page answered no timer. */
function longestTaskMs(page: Page): Promise<number> {
  // The function runs in the page, where the constants of this module do not exist; hence the
  // argument.
  return page.evaluate(async (watchMs) => {
    const end = performance.now() + watchMs
    let longest = 0
    for (let last = performance.now(); last < end; last = performance.now()) {
      // Each turn waits for a timer without delay. A task that blocks the page for 120 ms holds
      // the timer up about as long, and the gap between two readings shows it. An idle page still
      // gives a small value, not 0.
      await new Promise((resolve) => setTimeout(resolve))
      longest = Math.max(longest, performance.now() - last)
    }
    return longest
  }, WATCH_MS)
}
