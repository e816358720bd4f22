/*
 * Leads a shop with three articles at random through orders, prints, reprints, new days and
 * restarts, and checks the outcome against books that are kept beside it. The returned steps
 * change the shop and the books together; compare hands the chosen template and the ticked rows to
 * both and then checks that they agree. It therefore has to run between steps: what choose, tick
 * and nextDay alter reaches the books there, and print plans its labels from them. A job is known
 * to the books by its place among the original records, and the labels of a record are found
 * through its id.
 */
import { expect, vi } from 'vitest'
import { scene } from '@/config/scene'
import { indexToColumnKey } from '@/core/document/columnKeys'
import type { ConcatPart, ElementSource, SerialSource } from '@/core/document/records'
import { formatSourceDate } from '@/core/rendering/sourceDate'
import { repeatedNumbersText } from '@/stores/print/repeatedNumbers'
import { useJobRest } from '@/stores/printLog/jobRest'
import { usePrintLogStore } from '@/stores/printLog/printLogStore'
import { useTemplateStore } from '@/stores/template/templateStore'
import type { Random } from '@/testing/seededRandom'
import { openBooks, textOf, type BookedLabel } from '@tests/jobSeries/books'
import { LABELS, QUANTITY } from '@tests/productData/catalogue'
import { openShop } from './openShop'

/**
 * Wide enough that the statistics still count each record after nextDay has moved the clock.
 */
const EVER = { from: '2000-01-01', to: '2099-12-31' }
const DAY_MS = 24 * 60 * 60_000
const PLAIN = 'plain'

const plain = { prefix: '', suffix: '', emptyBehavior: 'blank' } as const
const variable = { ...plain, columnKey: '', columnName: '' }
const NUMBER: SerialSource = {
  ...variable,
  mode: 'serial',
  start: 1,
  step: 1,
  padLength: 1,
  increment: 'piece',
}
/**
 * Puts a dash and the running number behind the given parts, so that the text up to the number is
 * the lot. It has to agree with the prefixes in `lots`: style A with number 3 reads "A-3" in both.
 */
const lotOf = (...parts: readonly ConcatPart[]): ElementSource => ({
  ...variable,
  mode: 'concat',
  parts: [...parts, { kind: 'text', value: '-' }, { kind: 'variable', source: NUMBER }],
})
const DAY: ConcatPart = {
  kind: 'variable',
  source: { ...variable, mode: 'date', format: 'YYYYMMDD', offsetDays: 0 },
}
const STYLE = LABELS.indexOf('款号')
/** By row: two articles are sizes of one style. */
const STYLES = ['A', 'B', 'A']

/** Labels without a number, with one, and with one behind the day or the style number, in turn. */
export async function followLots(random: Random, note: (step: string) => void) {
  const { below, pick } = random
  // Only Date is faked, so the real timers that asynchronous work may wait for keep running while
  // nextDay moves the clock. It comes before the shop opens, so that the shop starts on the same
  // clock.
  vi.useFakeTimers({ toFake: ['Date'] })
  const shop = await openShop({
    templates: {
      plain: [{ ...plain, mode: 'static', value: PLAIN }],
      number: [NUMBER],
      day: [lotOf(DAY)],
      style: [lotOf({ kind: 'column', columnKey: indexToColumnKey(STYLE), columnName: '款号' })],
    },
    articleCount: STYLES.length,
    clearsQuantities: true,
    random,
    note,
  })
  const books = openBooks(STYLES.map(() => 0))
  /** What came out, by the id of its record. */
  const sent = new Map<string, readonly BookedLabel[]>()
  // Replacements for damaged labels are counted here and not in the books; compare adds the two.
  let replaced = 0
  /** Row and quantity of each order that was not printed at once. */
  const stopped = new Set<string>()
  /** By template and row: what stands before the numbers. */
  const lots = () => {
    // Worked out anew at each call, because the day may have changed. Null stands for labels
    // without any number, the empty text for a number with nothing before it.
    const day = formatSourceDate(new Date(), 0, 'YYYYMMDD')
    return {
      plain: STYLES.map(() => null),
      number: STYLES.map(() => ''),
      day: STYLES.map(() => `${day}-`),
      style: STYLES.map((style) => `${style}-`),
    }
  }
  let chosen: keyof ReturnType<typeof lots> = 'plain'
  let ticked: readonly number[] = [...STYLES.keys()]
  const paperOf = (labels: readonly BookedLabel[]) => labels.map((one) => textOf(one) || PLAIN)
  const sheet = () => shop.now.sheet
  // The styles are in the sheet before the first job, since the style template reads its lot from
  // that column.
  STYLES.forEach((style, row) => sheet().setCell(row, STYLE, style))
  await shop.now.project.save()

  async function order(row = below(3)): Promise<void> {
    const quantity = below(20)
    // Who types the quantity of a stopped job may mean what is left of it, or as many again.
    if (books.left[row] === quantity || stopped.has(`${row} ${quantity}`)) return
    note(`order ${quantity} of ${row}`)
    sheet().setCell(row, QUANTITY, String(quantity))
    books.order(row, quantity)
    await shop.now.project.save()
  }

  async function print(): Promise<void> {
    const labels = books.planned()
    if (labels.length === 0) return
    note(`print ${books.left.join('+')} on ${chosen} from ${labels[0]?.number}`)
    const { paper, doubtful, isCut, feedback, concerns } = await shop.print(labels.length)
    expect({ feedback, concerns }).toEqual({ feedback: null, concerns: [] })
    // A job may stop early, so what came out is compared with as many of the first planned labels:
    // 5 sheets of 12 planned have to be the first 5, in order.
    expect(paper).toEqual(paperOf(labels.slice(0, paper.length)))
    if (paper.length < labels.length) {
      // Has to run before noteJob, while the books still hold the quantities that this job began
      // with. order() leaves these pairs of row and quantity out.
      for (const [row, quantity] of books.left.entries()) stopped.add(`${row} ${quantity}`)
    }
    books.noteJob(paper.length, doubtful.length)
    await keep(labels.slice(0, paper.length), isCut)
    tick()
  }

  // Links the newest record to its labels for replaceDamaged. After a cut the shop is started
  // again first, and the records are read once it has settled. A job of which nothing came out
  // gets no entry.
  async function keep(labels: readonly BookedLabel[], isCut: boolean): Promise<void> {
    if (isCut) await shop.restart()
    await shop.settled()
    const log = usePrintLogStore().logs.at(-1)
    if (log && labels.length > 0) sent.set(log.id, labels)
  }

  async function printRest(): Promise<void> {
    // Reprints are left out, so that the index of a job here is its index in the books.
    const jobs = usePrintLogStore().logs.filter(({ reprintOf }) => reprintOf === null)
    const rests = jobs.map((job) => useJobRest(() => job).value)
    // Compares the rests of all the jobs, not just of the one that is printed next.
    expect(rests.map((rest) => rest?.pieces ?? 0)).toEqual(
      jobs.map((_, job) => books.missing(job).length),
    )
    const job = pick([...jobs.keys()].filter((index) => rests[index]))
    if (job === undefined) return
    const labels = books.missing(job)
    note(`print the rest of job ${job}, ${labels.length} from ${labels[0]?.number}`)
    rests[job]!.reprint()
    const request = shop.draftOf().request.value!
    const { paper, doubtful, isCut } = await shop.reprint(request, labels.length)
    const texts = [...paper, ...doubtful]
    // Upper bound for the numbers that a rest may get. With 12 as its last planned number, 15 as
    // the next free one and 4 labels it is max(12, 14) + 4 = 18.
    const mostNeeded = Math.max(labels.at(-1)!.number, books.next() - 1) + labels.length
    // With continuing numbers a rest may come out with other numbers than planned, so they are
    // read from the paper. Otherwise the planned ones have to appear unchanged.
    const read = books.isContinuing()
      ? texts.map((text, index) => readLabel(text, labels[index]!, mostNeeded))
      : labels
    expect(texts).toEqual(paperOf(read.slice(0, texts.length)))
    if (books.isContinuing()) expect(books.twice(job, read)).toEqual([])
    // Doubtful labels are booked apart from the printed ones, but with the numbers that they
    // carry.
    books.noteReprint(job, read.slice(0, paper.length), read.slice(paper.length, texts.length))
    await keep(read.slice(0, paper.length), isCut)
  }

  /** They take the numbers that a stopped job had planned. */
  async function printOthersFirst(): Promise<void> {
    // Needs rows with nothing left beside rows that still wait; if there is just one kind, there
    // is no stopped order to overtake.
    const others = [...STYLES.keys()].filter((row) => books.left[row] === 0)
    if (others.length === 0 || others.length === STYLES.length) return
    ticked = others
    note(`tick ${others.join(' and ')}`)
    // Carries the new ticks to the sheet and the books before the order is printed.
    await compare()
    await order(pick(others))
    await print()
    await compare()
    await printRest()
  }

  /** Others may have taken the numbers that were planned for it. */
  function readLabel(text: string, planned: BookedLabel, mostNeeded: number): BookedLabel {
    // Text "A-17" with the lot "A-" gives 17. Labels without a number have null as their lot and
    // stay as planned.
    if (planned.lot === null) return planned
    const number = Number(text.slice(planned.lot.length))
    expect(number).toBeLessThanOrEqual(mostNeeded)
    return { ...planned, number }
  }

  /** The first ones of a row that a record has sent whole. */
  async function replaceDamaged(): Promise<void> {
    const log = pick(usePrintLogStore().logs)
    const row = below(STYLES.length)
    const labels = sent.get(log?.id ?? '')?.filter((label) => label.row === row) ?? []
    const position = log?.rowIds.indexOf(sheet().rows[row]!.id) ?? -1
    // Equal counts mean that the record sent the row whole. A row that the record doesn't list has
    // position -1, hence no quantity, and ends here too.
    if (!log || labels.length === 0 || log.rowQuantities?.[position] !== labels.length) return
    const damaged = labels.slice(0, 1 + below(labels.length))
    note(`${damaged.length} of ${row} are damaged`)
    const draft = shop.draftOf({ log })
    draft.tick(sheet().rows[row]!.id, true)
    draft.setQuantity(sheet().rows[row]!.id, String(damaged.length))
    const { paper, isCut } = await shop.reprint(draft.request.value!, damaged.length)
    // Replacements carry the very numbers of the damaged labels, even if later jobs have moved on.
    expect(paper).toEqual(paperOf(damaged.slice(0, paper.length)))
    replaced += paper.length
    if (isCut) await shop.restart()
  }

  function tick(): void {
    // May leave no row ticked.
    ticked = [...STYLES.keys()].filter(() => below(3) > 0)
    note(`tick ${ticked.join(' and ')}`)
  }

  function choose(): void {
    // Changes just the variable; compare makes the template the active one.
    chosen = pick(['plain', 'number', 'day', 'style'])
    note(`choose ${chosen}`)
  }

  function nextDay(): void {
    note('the next day')
    // Adds to the faked time, so that repeated steps move on day by day.
    vi.setSystemTime(Date.now() + DAY_MS)
  }

  async function continueNumbers(): Promise<void> {
    const isWanted = !books.isContinuing()
    note(isWanted ? 'let the numbers go on' : 'begin anew each time')
    usePrintLogStore().setSerialContinuation(isWanted)
    // The books get the lots of all four templates, not just those of the chosen one.
    books.continueNumbers(isWanted, Object.values(lots()).flat())
    await shop.now.project.save()
  }

  async function leave(): Promise<void> {
    note('open it again')
    // Saves first, so that the books stay valid without being turned back.
    await shop.now.project.save()
    await shop.open()
  }

  // Sets before it checks: template and ticks go to the shop and to the books, and what follows
  // relies on both having the same.
  async function compare(): Promise<void> {
    await shop.settled()
    useTemplateStore().setActiveTemplate(chosen)
    sheet().checkOnly(ticked)
    books.printOn(chosen, lots()[chosen])
    books.tick(ticked)
    expect(sheet().rows.map(({ cells }) => Number(cells[QUANTITY]))).toEqual(books.left)
    expect(usePrintLogStore().stats(EVER).totalPieces).toBe(books.total() + replaced)
    if (books.isContinuing()) expect(books.repeated()).toBeNull()
    // The shop's text may be any of the possible ones, or null if no number would repeat.
    expect(repeatingJobs()).toContain(
      repeatedNumbersText(useTemplateStore().activeTemplate!.elements),
    )
  }

  /** What may be said of the next one: where rows have lots of their own, of any of them. */
  function repeatingJobs(): (string | null)[] {
    // Rows are looked at one by one for the style template, though the first and the third share
    // the lot "A-". The numbers 3 and 7 there give "A-3 – A-7"; if both ends are 5, the set leaves
    // a single "A-5".
    const labels = books.planned()
    const groups =
      chosen === 'style'
        ? STYLES.map((_, row) => labels.filter((one) => one.row === row))
        : [labels]
    const texts = groups.flatMap((group) => {
      const ends = [...new Set(books.repeated(group))]
      const lot = group[0]?.lot ?? ''
      return ends.length > 0
        ? scene.variable.repeatedNumbers(ends.map((number) => lot + number).join(' – '))
        : []
    })
    return texts.length > 0 ? texts : [null]
  }

  const booked = () => ({ ordered: books.printed(), replaced })

  // Brings the shop and the books to the same template and ticks before the first step.
  await compare()
  // order is wrapped so that an argument from the caller can't become its row.
  const steps = [
    () => order(),
    () => order(),
    print,
    print,
    print,
    printRest,
    printOthersFirst,
    printOthersFirst,
    replaceDamaged,
    choose,
    nextDay,
  ] as const
  return { steps: [...steps, continueNumbers, leave] as const, compare, booked }
}
