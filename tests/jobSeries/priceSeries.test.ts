/*
 * Drives a desk through random steps and keeps a model of what should be out beside it. Where
 * STEPS is above 0, the test lays out three articles, then picks one step after another. A step
 * acts on the windows and books the same thing in the open file's LabelBooks, after which compare
 * holds the sheet's quantities and prices and the offered rest against the model. Steps leave
 * early where their action would not apply or its outcome would be ambiguous. The Shop is the
 * state they share. Picks come from the seeded random, so a step that draws more or fewer numbers
 * changes what follows for a given seed.
 */
import type { Page } from 'puppeteer-core'
import { expect, it } from 'vitest'
import { scene } from '@/config/scene'
import { openLabelBooks, type LabelBooks } from '@/features/records/testing/labelBooks'
import { clickRole } from '../harness/controlBar'
import { chooseInList, drag, openPanelTab, type MmPlace } from '../harness/designer'
import { pressCtrl, projectInPage } from '../harness/mainWindow'
import { clickMenuEntry } from '../harness/menus'
import { shownText, turnTo } from '../harness/previewWindow'
import { typeInCell } from '../harness/sheet'
import { openDesk, refreshPreview, type Desk } from './desk'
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

// By hand: STEPS=20 SEED=7 BRAND=norlune QUANTITIES=kept TRAIL=steps.txt npm test -- priceSeries
const steps = Number(process.env.STEPS ?? 0)
/**
 * Decides which of two rule sets quantityOf, repeatedBy and restOf follow: cells that shrink to
 * what is left, or cells that keep the number typed.
 */
const clearsQuantities = process.env.QUANTITIES !== 'kept'

const { doubtful, printRest } = scene.controlBar.directPrint

/**
 * Allowed for each step on top of a fixed two minutes: with STEPS=20 the timeout is 120,000 + 20 ×
 * 60,000 ms, or 22 minutes.
 */
const STEP_MS = 60_000
const ORDER = [9, 0, 8]
const ARTICLES = [0, 1, 2]
/**
 * The default seed 1 gives two templates, and seeds such as 3 or 6 give one. The print steps touch
 * the template panel only when there are two.
 */
const TEMPLATES = seed % 3 === 0 ? ['甲'] : ['甲', '乙']
/**
 * All have three digits, so the article's number in front keeps cells apart: article 1 at 259
 * reads 2259, article 2 at 259 reads 3259.
 */
const PRICES = ['199', '259', '159'] as const
/** No two articles ever cost the same: the price is all that a label says. */
const cellOf = (index: number, price: string) => `${index + 1}${price}`

/** All that a file knows. */
interface File {
  readonly books: LabelBooks
  /** By article: the quantity that was typed last. */
  readonly ordered: number[]
  /**
   * Prices at the last save. reread puts them back wherever unsaved typing is lost, and isSaved
   * compares against them.
   */
  saved: readonly string[]
  /** Labels that may be out, as long as the file does not know that somebody has read of them. */
  doubt: number
}

/**
 * One object goes through the whole series. Steps change it in place, and openOther puts another
 * File into it, so read shop.file afresh after a step that may swap it.
 */
interface Shop extends Series {
  readonly desk: Desk
  readonly readLabels: ReturnType<typeof labelReader>
  file: File
  /**
   * By path, the files that are not open. The open one is never in here: saveAs and openOther
   * store a file under the path that is about to be left, and openOther removes the one it opens.
   */
  readonly others: Map<string, File>
}

type Step = (shop: Shop) => Promise<void>
type Labels = ReturnType<LabelBooks['inOrder']>

it.skipIf(steps === 0)(
  `offers what garments lack, wherever it offers a print (seed ${seed})`,
  { timeout: 120_000 + steps * STEP_MS },
  async () => {
    const series = beginSeries()
    const rows = ORDER.map((count, index) => `衬衫,${count},${cellOf(index, PRICES[0])}`)
    const desk = await openDesk({
      brand,
      lines: ['品名,数量,价格', ...rows],
      clearsQuantities,
      design: drawTemplates,
    })
    const books = openLabelBooks(ARTICLES.map(String), PRICES[0])
    // The quantities are copied because order writes into them, while ORDER must stay as it is.
    const shop = {
      ...series,
      desk,
      readLabels: labelReader(),
      file: { books, ordered: [...ORDER], saved: pricesIn(books), doubt: 0 },
      others: new Map(),
    }
    for (let step = 0; step < steps; step++) {
      await series.random.pick(STEPS)(shop)
      // Compared after each step, so a deviation shows up at the step that caused it, which is the
      // last one in the trail.
      await compare(shop)
    }
  },
)

/**
 * Repeated entries are weights: print stands for 3 of the 14, restFromStrip and typePrice for 2
 * each. The cast is needed because concat loses the knowledge that the list is not empty.
 */
const STEPS: [Step, ...Step[]] = [order, print, print, print].concat([
  restFromStrip,
  restFromStrip,
  restFromRecord,
  replace,
  typePrice,
  typePrice,
  save,
  saveAs,
  openOther,
  leave,
]) as never

/**
 * One price field on each template, so that a label's look depends on the price alone. The dialog
 * must be gone before the second drag, which would otherwise meet it instead of the paper.
 */
async function drawTemplates(page: Page): Promise<void> {
  await drawPrice(page, [22, 8])
  if (TEMPLATES.length === 1) return
  await clickMenuEntry(page, 'newTemplate')
  await clickRole(page, 'template-manage-confirm')
  await page.waitForSelector('[data-role="template-manage-dialog"]', { hidden: true })
  await drawPrice(page, [22, 20])
}

async function drawPrice(page: Page, place: MmPlace): Promise<void> {
  await drag(page, '[data-tool="field"]', place)
  await openPanelTab(page, '数据源')
  await chooseInList(page, '[data-role="source-column"]', '价格')
}

/**
 * Types a new quantity and saves it at once, so unsaved changes elsewhere in the series are prices
 * only. The model marks the article as a new order, which makes quantityOf return the typed number
 * instead of what is missing.
 */
async function order(shop: Shop): Promise<void> {
  const { random, note, desk, file } = shop
  const [index, quantity] = [random.pick([0, 1, 2] as const), random.below(16)]
  const { planned, missing } = file.books.articles[index]!
  // Who types one of these may mean what is left of an order, or as many again.
  if ([quantityOf(file, index), planned, ...missing.values()].includes(quantity)) return
  note(`order ${quantity} of ${index}`)
  // Article 0 stands in row 2, hence the offset. Column B holds the quantity and column C the
  // price.
  await typeInCell(desk.now.page, 'B', index + 2, String(quantity))
  file.ordered[index] = quantity
  file.books.articles[index]!.isNewOrder = true
  await save(shop)
}

/** One cell cannot say that a template is done and another is not: then it says the whole order. */
function quantityOf({ books, ordered }: File, index: number): number {
  // With 9 planned and 4 missing on both templates the cell says 4. With 0 missing on one and 9 on
  // the other it says 9, as one number cannot hold both.
  const { isNewOrder, planned } = books.articles[index]!
  const [left = 0, ...others] = TEMPLATES.map((template) => books.missing(index, template))
  if (isNewOrder || !clearsQuantities) return ordered[index]!
  return others.every((missing) => missing === left) ? left : planned
}

/**
 * Starts a job from the quantities now in the sheet and checks whether the program warns of labels
 * that would come out twice. It leaves early when nothing is ordered or when mayRepeatPrices finds
 * a case the model does not decide.
 */
async function print(shop: Shop): Promise<void> {
  const { random, note, desk, file } = shop
  const ordered = ARTICLES.map((index) => quantityOf(file, index))
  if (!ordered.some(Boolean) || ARTICLES.some((index) => mayRepeatPrices(file, index))) return
  const mode = random.pick(['row', 'template'] as const)
  note(`print ${ordered.join('+')} by ${mode}`)
  if (TEMPLATES.length > 1) await tickTemplates(desk.now.page, mode)
  const job = { templates: TEMPLATES, mode, ordered }
  // A stopped job that this one would begin anew takes precedence. Its pieces are then the number
  // expected in the question, and its articles go on to noteJob. Otherwise repeatedBy counts.
  const again = file.books.begunAnew(job, () => false)
  const begunAnew = again?.isStopped && again.pieces > 0 ? again : null
  const repeated = begunAnew?.pieces ?? repeatedBy(file)
  // The preview is tried only where no question is due, since this branch does not answer one.
  if (repeated === 0 && random.below(3) === 0) {
    note('  in the preview')
    await pressCtrl(desk.now.page, 'p')
    return printSheet(shop, job, { preview: await desk.now.program.previewPage() })
  }
  const question = await desk.start('start-print')
  // Three cases: 0 must raise no question, a number must raise one that names it, and null leaves
  // both open. A null without a question goes straight on to printing.
  if (repeated === 0) expect(question).toBeNull()
  else if (question || repeated !== null) {
    expect(question).toContain(repeated === null ? '已经打出' : ` ${repeated} 张`)
    // Confirming prints the sheet as it stands, cancelling leaves the books untouched, and the
    // third button opens the reprint dialog, where reprintRest takes over.
    const answers = ['confirm', 'cancel', 'confirmation-action'] as const
    const answer = repeated === null ? 'confirm' : random.pick(answers)
    note(`  ${repeated} are out: ${answer}`)
    await clickRole(desk.now.page, `print-${answer}`)
    if (answer === 'cancel') return
    if (answer === 'confirmation-action') return reprintRest(shop)
  }
  await printSheet(shop, job, { begunAnew: begunAnew?.articles })
}

/** Whether its price has changed since a job of which more would be printed than is left. */
function mayRepeatPrices(file: File, index: number): boolean {
  const { articles, missing, older } = file.books
  const isOlder = TEMPLATES.some((template) => older(index, template) > 0)
  const isRest = TEMPLATES.every((template) => missing(index, template) === quantityOf(file, index))
  // True for an article that is no new order, has labels out at an older price, and whose cell
  // differs from what is missing on some template.
  return !articles[index]!.isNewOrder && !isRest && isOlder
}

/** Labels that a start would print once more. Null where it may take them for the next order. */
function repeatedBy(file: File): number | null {
  const { articles, missing } = file.books
  const listed = ARTICLES.filter((index) => quantityOf(file, index) > 0)
  const earlier = listed.filter((index) => !articles[index]!.isNewOrder)
  // Also true when there is no earlier article at all, because every on an empty list is true.
  const isDone = TEMPLATES.every((one) => earlier.every((index) => missing(index, one) === 0))
  if (!clearsQuantities && earlier.length < listed.length) return earlier.length > 0 ? null : 0
  // Whoever repeats a whole order wants just that.
  if (!clearsQuantities && isDone) return 0
  // Counts what the cell asks beyond what is missing. If 9 are planned, the first template is done
  // and the second lacks all 9, the cell says 9, so (9 − 0) + (9 − 9) = 9 would repeat.
  return earlier
    .flatMap((index) => TEMPLATES.map((one) => quantityOf(file, index) - missing(index, one)))
    .reduce((sum, pieces) => sum + pieces, 0)
}

/** In the main window its first label is on its way. */
async function printSheet(
  shop: Shop,
  job: LabelBooks['jobs'][number],
  { preview, begunAnew }: { preview?: Page; begunAnew?: readonly number[] } = {},
): Promise<void> {
  const { books } = shop.file
  const labels = books.inOrder(job, (index) => job.ordered[index] ?? 0)
  // The power may go only while the prices are saved. finish keeps the model's prices across a
  // reopening, so with an unsaved price the model could differ from the file.
  const course = courseOf(labels.length, shop, { mayLosePower: isSaved(shop) })
  const printed = await (preview
    ? printInPreview(shop, preview, labels, course)
    : shop.desk.letPrint(course))
  await finish(shop, course, labels, printed, (out) => books.noteJob(job, out.length, begunAnew))
}

async function printInPreview(
  { desk }: Shop,
  preview: Page,
  labels: Labels,
  course: JobCourse,
): Promise<string[]> {
  await refreshPreview(preview, labels.length)
  const printed = await desk.printInPreview(preview, course)
  // After a power cut there is no main window to turn to until finish opens the program again.
  if (!isPowerCut(course)) await turnTo(desk.now.page)
  return printed
}

/**
 * Shared end of prints and reprints. It checks the labels, lets the caller book those that are
 * certainly out, and keeps the uncertain ones as doubt. With 25 labels and a power cut in batch 2
 * of 3, 10 are booked and 10 are in doubt.
 */
async function finish(
  shop: Shop,
  course: JobCourse,
  labels: Labels,
  printed: readonly string[],
  book: (out: Labels) => void,
): Promise<void> {
  const { desk, file, readLabels, note, random } = shop
  const { out, doubtful: inDoubt } = outcomeOf(course, labels.length)
  // Compares as many labels as were really printed, which after a power cut can differ from the
  // number booked.
  readLabels(labels.map(file.books.textOf), printed)
  book(labels.slice(0, out))
  file.doubt = inDoubt
  if (!isPowerCut(course)) {
    // Asked after the booking, as the rest depends on it. Waiting for the strip here lets
    // restFromStrip take its absence as a reason to do nothing.
    const isCut = course.end !== 'completed' && restOf(file).length > 0
    if (isCut) await desk.now.page.waitForSelector(STRIP_REST)
    return
  }
  const answer = random.pick(['恢复', '放弃'] as const)
  note(`  open again: ${answer}`)
  await desk.reopen(answer)
  await readDoubt(shop)
}

/**
 * Acknowledging does not clear the doubt in the model. Only save and saveAs do, so a file that is
 * left unsaved is expected to show the same number when it opens again.
 */
async function readDoubt({ desk, file }: Shop): Promise<void> {
  if (file.doubt === 0) return
  await shownText(desk.now.page, 'doubtful-pieces', doubtful(file.doubt))
  await clickRole(desk.now.page, 'doubtful-labels-read')
}

const STRIP_REST = '[data-role="direct-print-rest"]'

/** What the last job has left. Each lists every row. */
function restOf({ books }: File): Labels {
  if (books.jobs.length === 0) return []
  // Where cells are cleared, articles ordered anew since that job no longer count towards its
  // rest.
  return books.restOf(books.jobs.length - 1, (one) => !clearsQuantities || !one.isNewOrder)
}

async function restFromStrip(shop: Shop): Promise<void> {
  const { desk, file, note } = shop
  const { page } = desk.now
  if (!(await page.$(STRIP_REST))) return
  note(`the rest by the strip, ${restOf(file).length}`)
  const { templates, mode } = file.books.jobs.at(-1)!
  // The strip either leads to the reprint dialog or prints directly. Printing directly is right
  // only if the quantities now in the sheet make exactly as many labels as the rest, which is
  // checked before the job is booked.
  const question = await desk.start('direct-print-rest')
  if (question?.includes(scene.reprint.title)) return reprintRest(shop)
  expect(question).toBeNull()
  const ordered = ARTICLES.map((index) => quantityOf(file, index))
  expect(file.books.inOrder({ templates, mode, ordered }, (index) => ordered[index]!)).toHaveLength(
    restOf(file).length,
  )
  await printSheet(shop, { templates, mode, ordered })
}

async function restFromRecord(shop: Shop): Promise<void> {
  if (restOf(shop.file).length === 0) return
  shop.note('the rest by the record')
  await openLastJob(shop)
  await clickRole(shop.desk.now.page, 'reprint-select-unsubmitted')
  await reprintRest(shop)
}

/** Damaged labels, or such with an old price. Those are taken off first. */
async function replace(shop: Shop): Promise<void> {
  const { desk, file, note, random } = shop
  const { books } = file
  const [index, count] = [random.pick([0, 1, 2] as const), 1 + random.below(9)]
  // Without a job this is 0 and the count is at least 1, so the step ends before it looks for a
  // record.
  const listed = books.jobs.at(-1)?.ordered[index] ?? 0
  const hung = TEMPLATES.map((template) => books.hung(index, template))
  const isWhole = TEMPLATES.every((template) => books.missing(index, template) === 0)
  if (!isWhole || count > Math.min(listed, ...hung)) return
  note(`replace ${count} of ${index}`)
  await openLastJob(shop)
  const { page } = desk.now
  const row = `[data-role="reprint-row"][data-row-number="${index + 2}"] input`
  await page.locator(`${row}[type="checkbox"]`).click()
  await page.locator(`${row}[type="number"]`).click({ count: 3 })
  await page.keyboard.type(`${count}\t`)
  // The order stays empty because the quantities come from the callback below: the count for the
  // chosen article and 0 for the others.
  const job = { templates: TEMPLATES, mode: 'row', ordered: [] } as const
  const labels = books.inOrder(job, (article) => (article === index ? count : 0))
  // A replacement runs to its end and is never cut, unlike other reprints, which draw their course
  // at random.
  await reprint(shop, labels, books.noteReplaced, wholeJob(labels.length))
}

async function openLastJob({ desk }: Shop): Promise<void> {
  const { page } = desk.now
  const { printLogs } = await projectInPage(page)
  // The rows are taken as newest first, and reprints are passed over. With the logs job, job,
  // reprint this is 3 − 1 − 1 = 1, the second row. Callers make sure that a job exists, or there
  // would be no such row.
  const later = printLogs.length - 1 - printLogs.findLastIndex((log) => log.reprintOf === null)
  await clickMenuEntry(page, 'printLogs')
  await page.waitForSelector('[data-role="print-log-row"]')
  await (await page.$$('[data-role="print-log-row"]'))[later]!.click()
  await clickRole(page, 'print-log-reprint')
}

function reprintRest(shop: Shop): Promise<void> {
  const labels = restOf(shop.file)
  shop.note(`  reprint ${labels.length}`)
  // The books' functions are handed on without their object, here and in finish and replace, so
  // they must work without this.
  return reprint(shop, labels, shop.file.books.noteRest)
}

/** Its dialog is open. */
async function reprint(
  shop: Shop,
  labels: Labels,
  book: (out: Labels) => void,
  course = courseOf(labels.length, shop, { mayLosePower: isSaved(shop) }),
): Promise<void> {
  const { page, program } = shop.desk.now
  await clickRole(page, 'reprint-confirm')
  await page.waitForSelector('[data-role="reprint-dialog"]', { hidden: true })
  const printed = await printInPreview(shop, await program.previewPage(), labels, course)
  await finish(shop, course, labels, printed, book)
}

async function tickTemplates(page: Page, mode: 'row' | 'template'): Promise<void> {
  await clickRole(page, 'multi-template-trigger')
  const panel = '[data-role="multi-template-panel"]'
  await page.waitForSelector(panel)
  // Boxes that are already ticked are left out, since a click would untick them.
  for (const box of await page.$$(`${panel} input:not(:checked)`)) await box.click()
  await clickRole(page, `order-${mode}`)
  await page.keyboard.press('Escape')
  await page.waitForSelector(panel, { hidden: true })
}

/**
 * Leaves the price unsaved on purpose of the model: until a save, isSaved is false, and leave or
 * openOther takes the price back.
 */
async function typePrice({ random, note, desk, file }: Shop): Promise<void> {
  const [index, price] = [random.pick([0, 1, 2] as const), random.pick(PRICES)]
  const article = file.books.articles[index]!
  if (article.price === price) return
  note(`type ${price} for ${index}`)
  await typeInCell(desk.now.page, 'C', index + 2, cellOf(index, price))
  article.price = price
}

async function save({ desk, file }: Shop): Promise<void> {
  await desk.save()
  Object.assign(file, { saved: pricesIn(file.books), doubt: 0 })
}

function pricesIn({ articles }: LabelBooks): string[] {
  return articles.map(({ price }) => price)
}

function isSaved({ file }: Shop): boolean {
  return file.saved.join() === pricesIn(file.books).join()
}

/** The file that was open stays as it was saved, with the jobs until now. */
async function saveAs({ desk, file, others, note }: Shop): Promise<void> {
  note(`save as ${others.size + 1}`)
  const { books, ordered } = file
  // Copied before the new file goes on, because both would otherwise share books and quantities.
  // The saved prices and the doubt are carried over as they were, before the open file resets its
  // own.
  const old = { ...file, books: books.copy(), ordered: [...ordered] }
  reread(old)
  others.set(desk.now.path, old)
  // The size already includes the file just stored, so the name matches the number in the note.
  // openOther swaps one for one, so the size never falls and no name comes twice.
  await desk.saveAs(`订单${others.size}`)
  Object.assign(file, { saved: pricesIn(books), doubt: 0 })
}

async function openOther(shop: Shop): Promise<void> {
  const { desk, others, random, note } = shop
  const path = random.pick([...others.keys()])
  // Before the first saveAs there is nothing to pick from.
  if (path === undefined) return
  note(`open ${path.replace(/.*\//, '')}`)
  // Unsaved prices do not survive the change of file, but the jobs booked so far stay in its
  // books.
  reread(shop.file)
  others.set(desk.now.path, shop.file)
  shop.file = others.get(path)!
  others.delete(path)
  await desk.open(path)
  await readDoubt(shop)
}

async function leave(shop: Shop): Promise<void> {
  shop.note('leave without saving')
  await shop.desk.leaveUnsaved()
  await shop.desk.reopen('放弃')
  await readDoubt(shop)
  reread(shop.file)
}

function reread({ books, saved }: File): void {
  for (const [index, price] of saved.entries()) books.articles[index]!.price = price
}

async function compare({ desk, file }: Shop): Promise<void> {
  const { page } = desk.now
  // Read anew at each poll, since sheet and strip may settle a moment after the step. The first
  // column, the article's name, is left out.
  const shown = async () => {
    const { sheet } = await projectInPage(page)
    const strip = await page.$(STRIP_REST)
    const offer = await strip?.evaluate(({ textContent }) => textContent?.trim())
    return { cells: sheet.rows.map(({ cells }) => cells.slice(1)), offer: offer ?? null }
  }
  const cells = file.books.articles.map(({ price }, index) => [
    String(quantityOf(file, index)),
    cellOf(index, price),
  ])
  // The strip may be missing, but if it is there it must name exactly the rest in the model.
  const offers = [null, printRest(restOf(file).length)]
  await expect
    .poll(shown)
    .toEqual({ cells, offer: expect.toSatisfy((offer) => offers.includes(offer)) })
}
