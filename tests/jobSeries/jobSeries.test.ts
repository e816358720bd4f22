/*
 * Plays a random series of a shop's days in the real program and keeps books of it beside. Each
 * step acts in the windows and notes the same in the books, where the program has to agree on the
 * quantities left and the next number. The labels of a job are planned from the books before it
 * prints, because noting the job changes both. After each step the two are compared, so a
 * difference shows at the step that caused it; the printed total is checked once, at the end.
 */
import type { Page } from 'puppeteer-core'
import { expect, it } from 'vitest'
import { scene } from '@/config/scene'
import { readSerialContinuation } from '@/core/serial/serialConfig'
import { shiftClock } from '../cloud/midJobChanges'
import { clickRole } from '../harness/controlBar'
import { enterDesigner } from '../harness/designer'
import { pressCtrl, projectInPage } from '../harness/mainWindow'
import { clickMenuEntry } from '../harness/menus'
import { openPreview, shownText } from '../harness/previewWindow'
import { openBooks, type BookedLabel, type Books } from './books'
import { openDesk, refreshPreview, totalPrinted, type Desk } from './desk'
import { drawNumber, openNumber } from './numberOnLabel'
import {
  beginSeries,
  brand,
  courseOf,
  isPowerCut,
  labelReader,
  outcomeOf,
  seed,
  wholeJob,
  type JobCourse,
  type Series,
} from './randomSeries'

// Now and then by hand, where quantities stay, too:
// STEPS=60 SEED=7 BRAND=norlune QUANTITIES=kept TRAIL=steps.txt npm test -- jobSeries
const steps = Number(process.env.STEPS ?? 8)
const clearsQuantities = process.env.QUANTITIES !== 'kept'

const { doubtful } = scene.controlBar.directPrint

/**
 * Eight steps allow 120,000 + 8 × 40,000 ms, which is 7 minutes and 20 seconds.
 */
const STEP_MS = 40_000
/**
 * The empty row in the middle takes no number: the first job gives 1 to 14 to row 0 and 15 to 23
 * to row 2.
 */
const ORDER = [14, 0, 9]
const DAY_MS = 24 * 60 * 60_000

it(
  `numbers each garment once and counts every label (seed ${seed})`,
  { timeout: 120_000 + steps * STEP_MS },
  async () => {
    const series = beginSeries()
    const desk = await openDesk({
      brand,
      lines: ['品名,数量', ...ORDER.map((count) => `衬衫,${count}`)],
      clearsQuantities,
      // The books are opened with `isContinuing`, so the number on the label has to continue from
      // job to job as well.
      async design(page) {
        await drawNumber(page)
        await openNumber(page)
        await clickRole(page, 'serial-continues')
      },
    })
    const shop = {
      ...series,
      desk,
      books: openBooks({ quantities: ORDER, clearsQuantities, isContinuing: true }),
      readLabels: labelReader(),
      preview: null,
      days: 0,
    }
    for (let step = 0; step < steps; step++) {
      await series.random.pick(STEPS)(shop)
      await compare(shop)
    }
    // Reprints count too, but labels in doubt do not: 6 out and 4 in doubt add 6.
    const pieces = sumOf(shop.books.printed)
    expect(await totalPrinted(desk.now.page)).toBe(scene.stats.total(pieces))
  },
)

interface Shop extends Series {
  readonly desk: Desk
  readonly books: Books
  readonly readLabels: ReturnType<typeof labelReader>
  preview: { page: Page; needsRefresh: boolean } | null
  /** Since the first. */
  days: number
}

type Step = (shop: Shop) => Promise<void>

/**
 * Repeated entries make a step more likely: printing takes six of the twelve places, half of them
 * in the preview.
 */
const STEPS: [Step, ...Step[]] = [
  print,
  print,
  print,
  printInPreview,
  printInPreview,
  printInPreview,
  order,
  order,
  printRest,
  chooseNext,
  nextDay,
  leave,
]

async function print(shop: Shop): Promise<void> {
  const { desk, books, note } = shop
  await orderIfDone(shop)
  note(`print ${books.left.join('+')}`)
  const labels = books.planned()
  const course = courseOf(labels.length, shop)
  checkLabels(shop, labels, await desk.print(course))
  await finish(shop, course, labels)
}

async function printInPreview(shop: Shop): Promise<void> {
  const { desk, books, random, note } = shop
  await orderIfDone(shop)
  if (!shop.preview) {
    shop.preview = { page: await openPreview(desk.now.program, desk.now.page), needsRefresh: false }
  } else if (shop.preview.needsRefresh) {
    await refreshPreview(shop.preview.page, sumOf(books.left))
    shop.preview.needsRefresh = false
  }
  const { page } = shop.preview
  // The preview is a page with a clock of its own, which the main page's shift does not reach.
  await showDay(shop, page)
  const isTyping = random.below(3) === 0
  if (isTyping) {
    // At least 1, so that the job is not empty even when this row is the only one left.
    const [row, quantity] = [random.below(ORDER.length), 1 + random.below(24)]
    note(`type ${quantity} into row ${row}, and start at once`)
    await desk.beginOrder(row, quantity)
    books.order(row, quantity)
  }
  // A power cut would take along what was not saved.
  note(`print ${books.left.join('+')} in the preview`)
  const labels = books.planned()
  const course = courseOf(labels.length, shop, { mayLosePower: !isTyping })
  checkLabels(shop, labels, await desk.printInPreview(page, course))
  // The cell was left open through the start on purpose; only now may it be saved, before the
  // comparison.
  if (isTyping) await desk.save()
  await finish(shop, course, labels)
}

async function finish(
  shop: Shop,
  course: JobCourse,
  labels: readonly BookedLabel[],
): Promise<void> {
  const { books, desk } = shop
  const { out, doubtful: inDoubt } = outcomeOf(course, labels.length)
  books.noteJob(labels, out, inDoubt)
  // What a job has left comes by itself, with the quantities that were typed before.
  if (shop.preview && course.batches > 0) shop.preview.needsRefresh = false
  if (!isPowerCut(course)) return
  await reopen(shop)
  await shownText(desk.now.page, 'doubtful-pieces', doubtful(inDoubt))
  await clickRole(desk.now.page, 'doubtful-labels-read')
}

function checkLabels(
  { readLabels }: Shop,
  planned: readonly BookedLabel[],
  labels: readonly string[],
) {
  // Both lists are in printing order, but a job that was cut short has fewer labels than were
  // planned.
  readLabels(
    planned.map(({ number }) => String(number)),
    labels,
  )
}

async function printRest(shop: Shop): Promise<void> {
  const { desk, books, note } = shop
  // The sheet has it.
  if (clearsQuantities) return
  // Before the first job this is -1, for which the books have no rest, and the step ends below.
  const job = books.lastJob()
  const missing = books.rest(job)
  if (missing.length === 0) return
  note(`reprint the rest, ${missing.length} from ${missing[0]?.number}`)
  const { page, program } = desk.now
  await clickMenuEntry(page, 'printLogs')
  await clickRole(page, 'print-log-row')
  await clickRole(page, 'print-log-reprint')
  await clickRole(page, 'reprint-select-unsubmitted')
  await clickRole(page, 'reprint-confirm')
  await page.waitForSelector('[data-role="reprint-dialog"]', { hidden: true })
  const preview = await program.previewPage()
  await showDay(shop, preview)
  await shownText(preview, 'preview-total-pieces', String(missing.length))
  checkLabels(shop, missing, await desk.printInPreview(preview, wholeJob(missing.length)))
  // If 10 of the first 23 labels came out, 13 wait from number 11. The next number is already 24,
  // and the reprint leaves it there.
  books.noteRest(job, missing, missing.length)
  // The whole sheet comes back with the next opening.
  shop.preview = null
}

async function order(shop: Shop): Promise<void> {
  const { desk, books, random, note } = shop
  const [row, quantity] = [random.below(ORDER.length), random.below(25)]
  if (books.left[row] === quantity) return
  note(`order ${quantity} of row ${row}`)
  await desk.order(row, quantity)
  books.order(row, quantity)
  if (shop.preview) shop.preview.needsRefresh = true
}

async function orderIfDone(shop: Shop): Promise<void> {
  // One order may not be enough: it can set a row to 0 or repeat the quantity that is there.
  while (sumOf(shop.books.left) === 0) await order(shop)
}

async function chooseNext({ desk, books, random, note }: Shop): Promise<void> {
  // Whoever goes back wants numbers twice.
  const number = books.next() + random.below(60)
  note(`begin at ${number}`)
  const { page } = desk.now
  await enterDesigner(page)
  await openNumber(page)
  await page.locator('[data-role="serial-next"]').click({ count: 3 })
  await page.keyboard.type(`${number}\n`)
  await pressCtrl(page, '1')
  // Saved at once, since a later start may discard the backup while the books count on the new
  // number.
  await desk.save()
  books.startAt(number)
}

async function nextDay(shop: Shop): Promise<void> {
  shop.note('the next day')
  shop.days += 1
  await showDay(shop, shop.desk.now.page)
}

/** A page that is new shows the first day. */
async function showDay({ days }: Shop, page: Page): Promise<void> {
  // How far the page's clock runs ahead of its own running time, about 0 when unshifted. A page
  // that shows day 2 while the shop is at day 3 gets one more day; rounding swallows the
  // milliseconds.
  const shownMs = await page.evaluate(() => Date.now() - performance.timeOrigin - performance.now())
  await shiftClock(page, (days - Math.round(shownMs / DAY_MS)) * DAY_MS)
}

async function leave(shop: Shop): Promise<void> {
  shop.note('leave')
  await shop.desk.save()
  await shop.desk.leave()
  await reopen(shop)
}

async function reopen(shop: Shop): Promise<void> {
  // Either answer has to lead to the same quantities and next number, as the books do not learn
  // which it was.
  const answer = shop.random.pick(['恢复', '放弃'] as const)
  shop.note(`  open again: ${answer}`)
  await shop.desk.reopen(answer)
  await showDay(shop, shop.desk.now.page)
  shop.preview = null
}

/** What the user reads before the next start. */
async function compare({ desk, books }: Shop): Promise<void> {
  const shown = async () => {
    const { sheet, printConfig } = await projectInPage(desk.now.page)
    const left = sheet.rows.map(({ cells }) => Number(cells[1]))
    // The program counts pieces from 0 and the books from 1: index 23 is number 24.
    return { left, next: readSerialContinuation(printConfig).nextPieceIndex + 1 }
  }
  await expect.poll(shown).toEqual({ left: books.left, next: books.next() })
  // A number counts as given twice when two different jobs sent it; a reprint belongs to its old
  // job.
  expect(books.twice()).toEqual([])
}

function sumOf(counts: readonly number[]): number {
  return counts.reduce((sum, count) => sum + count, 0)
}
