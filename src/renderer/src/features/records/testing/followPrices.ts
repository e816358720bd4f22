/*
 * Plays orders whose prices change between partial prints, over several files, and compares paper,
 * rests, reminder and balance with books of its own. The books say which labels are due; print,
 * reprint and the steps built on them check the paper through enter before they book it. `books`,
 * `saved` and `doubt` belong to the open file and are exchanged together when another is opened.
 * `saved` has the state at the last save, and reread goes back to it whenever a file is opened or
 * the program restarts. Jobs are matched with records by their place among the originals.
 */
import { expect } from 'vitest'
import { indexToColumnKey } from '@/core/document/columnKeys'
import type { PrintLog } from '@/core/document/records'
import { hasSubmittedPieceMismatch } from '@/core/printLogs/printLog'
import type { RepeatedRecord } from '@/core/printLogs/recordToRepeat'
import { sourceFor } from '@/core/elements/elementStyles'
import { useDirectPrint } from '@/stores/print/directPrint'
import { usePrintStore } from '@/stores/print/printStore'
import { useDueReprints } from '@/stores/printLog/dueReprints'
import { useJobRest } from '@/stores/printLog/jobRest'
import { usePrintLogStore } from '@/stores/printLog/printLogStore'
import { useReprintStore } from '@/stores/printLog/reprintStore'
import type { Random } from '@/testing/seededRandom'
import { garment, LABELS, PRICE, QUANTITY, SKU } from '@tests/productData/catalogue'
import type { ReprintRequest } from '../reprintSnapshot'
import { openLabelBooks, type LabelBooks } from './labelBooks'
import { openShop, type PrintedJob } from './openShop'

type Labels = ReturnType<LabelBooks['inOrder']>

const ARTICLES = [0, 1, 2]
/**
 * The first is the price at which the books begin.
 */
const PRICES = ['199', '259', '159'] as const
const EVER = { from: '2000-01-01', to: '2099-12-31' }

/** Orders that are printed in parts while their prices change, in several files. */
export async function followPrices(random: Random, note: (step: string) => void) {
  const { below, pick } = random
  const templates = pick([['A', 'B'], ['A', 'B'], ['A']])
  const clearsQuantities = below(4) > 0
  // Each label says its template, article number and price, so the paper alone shows whether the
  // right one came out with the right price.
  const says = [SKU, PRICE].map((column) =>
    sourceFor('field', {
      columnBinding: { columnKey: indexToColumnKey(column), columnName: LABELS[column] ?? '' },
    }),
  )
  const shop = await openShop({
    templates: Object.fromEntries(
      templates.map((name) => [name, [sourceFor('text', { value: name }), ...says]]),
    ),
    articleCount: ARTICLES.length,
    clearsQuantities,
    random,
    note,
  })
  let books = openLabelBooks(
    ARTICLES.map((index) => garment(index).sku),
    PRICES[0],
  )
  // Taken before any step, so that leave has something to go back to even if nothing is ever
  // saved.
  let saved = facts()
  /** Labels that may be out, of which nobody has read yet. */
  let doubt = 0
  /** Of the files that are not open. */
  const others = new Map<string, { books: LabelBooks; saved: typeof saved; doubt: number }>()

  const sheet = () => shop.now.sheet
  const column = (position: number) => sheet().rows.map(({ cells }) => cells[position] ?? '')
  const rowId = (index: number) => sheet().rows[index]!.id
  // Position n here is job n of the books. Counting reprints in would shift that.
  const jobLogs = () => usePrintLogStore().logs.filter(({ reprintOf }) => reprintOf === null)
  const articleAt = (index: number) => books.articles[index]!
  /** Quantities that are cleared are the order: who types others wants no rest. */
  const restOf = (job: number) =>
    books.restOf(
      job,
      ({ isNewOrder, isOlderOrder }) => !clearsQuantities || !isNewOrder || isOlderOrder,
    )

  /** What a file keeps of an article. */
  function facts() {
    // Copies the values out of the articles, so that later changes to them don't reach it. The
    // number of jobs lets reread tell which orders came after the save.
    return {
      jobs: books.jobs.length,
      articles: books.articles.map(({ price, isAnnounced, isNewOrder, isOlderOrder }) => {
        return { price, isAnnounced, isNewOrder, isOlderOrder }
      }),
    }
  }

  async function order(): Promise<void> {
    const [index, quantity] = [pick([0, 1, 2]), below(20)]
    const { planned, missing } = articleAt(index)
    // Who types one of these may mean what is left of an order, or as many again.
    if ([Number(column(QUANTITY)[index]), planned, ...missing.values()].includes(quantity)) return
    note(`order ${quantity} of ${index}`)
    // The file is not saved here; if it is left or the program restarts first, the order is lost
    // and reread takes it back from the books as well.
    sheet().setCell(index, QUANTITY, String(quantity))
    Object.assign(articleAt(index), { isNewOrder: true, isOlderOrder: false })
  }

  async function print(): Promise<void> {
    const mode = pick(['row', 'template'] as const)
    usePrintStore().setSelectedTemplateIds(templates)
    usePrintStore().setMultiTemplateMode(mode)
    const ticked = ARTICLES.filter(() => below(4) > 0)
    sheet().checkOnly(ticked)
    // Null marks a row that is not ticked, while 0 is a ticked row without an order.
    const ordered = column(QUANTITY).map((text, index) =>
      ticked.includes(index) ? Number(text) : null,
    )
    if (!ordered.some(Boolean)) return
    note(`print ${ordered.join('+')} by ${mode}`)
    const job = { templates, mode, ordered }
    // Worked out before the shop prints, since noteJob changes the books.
    const labels = books.inOrder(job, (index) => ordered[index] ?? 0)
    const repeated = repeatedBy(ordered)
    const again = books.begunAnew(job, (index) => sheet().cutRows.has(rowId(index)))
    // The whole of a finished job would go out again after a change. This can happen just where
    // quantities stay in the sheet.
    const repeatsAll = again?.isStopped === false && again.isChanged && !clearsQuantities
    const isReminded = useDueReprints().rows.some(({ rowIndex }) => ordered[rowIndex])
    // The question about older labels comes first, but needs the reminder to name one of the
    // ordered rows. Otherwise labels that would repeat, or a stopped job begun anew, lead to the
    // other question.
    const question =
      repeatsAll && isReminded
        ? 'older-labels-out'
        : repeated > 0 || (again?.isStopped && again.pieces > 0)
          ? 'labels-out-already'
          : null
    const goesOn = question === null || below(2) > 0
    // Where quantities stay, whoever repeats some rows of an order beside others is asked, too.
    const mayAsk = clearsQuantities ? [question] : [question, 'labels-out-already']
    const { named, feedback, concerns, asked, ...printed } = await shop.print(
      labels.length,
      goesOn ? mayAsk : [],
    )
    // Doubtful labels have a question of their own, which is checked through `named` further down.
    const about = asked.find((id) => id !== 'doubtful-labels') ?? null
    if (about) note(`  asked about ${about}, ${goesOn ? 'goes on' : 'chooses otherwise'}`)
    // If a question was due, one has to have come; null is not in the list then.
    if (question) expect(mayAsk).toContain(about)
    if (!goesOn) {
      // Reads the number before "张" in the text, so "12 张" gives 12. Where quantities are cleared,
      // it has to be one of the two counts from the books.
      const { text } = concerns.find(({ id }) => id === about)!
      const counted = Number(/(\d+) 张/.exec(text)?.[1])
      if (clearsQuantities) expect([repeated, again?.pieces]).toContain(counted)
      else expect(counted).toBeGreaterThan(0)
      return chooseInstead(about!)
    }
    // The shop has to name as many doubtful labels as the job before left behind.
    expect({ named, feedback, concerns }).toEqual({ named: doubt, feedback: null, concerns: [] })
    // Going on after this question starts those articles afresh, so the books are told which they
    // are.
    const begunAnew = asked.includes('labels-out-already') ? again?.articles : []
    await enter(printed, labels, () => books.noteJob(job, printed.paper.length, begunAnew))
  }

  async function chooseInstead(concernId: string): Promise<void> {
    // Emptied first, so that a subject found afterwards can come only from the chosen action.
    // Without one there is nothing to reprint.
    useReprintStore().subject = null
    useDirectPrint().chooseAction({ concernId, action: 0 })
    if (!useReprintStore().subject) return
    await (concernId === 'older-labels-out' ? reprintOlder() : reprintRest())
  }

  /** Labels that a start would print once more, for jobs that are not done. */
  function repeatedBy(ordered: readonly (number | null)[]): number {
    // Done means that no new order was typed and no template lacks a label.
    const isDone = (index: number) =>
      !articleAt(index).isNewOrder &&
      templates.every((template) => books.missing(index, template) === 0)
    // Whoever wants nothing but what is out wants it once more. Where quantities stay, another one
    // may begin the next order.
    const isRepeated = ordered.every((quantity, index) => !quantity || isDone(index))
    const mayBeNext = ordered.some((quantity, index) => quantity && articleAt(index).isNewOrder)
    if (isRepeated || (!clearsQuantities && mayBeNext)) return 0
    return ordered.reduce<number>((sum, quantity, index) => {
      const { job, isNewOrder } = articleAt(index)
      if (!quantity || isNewOrder || restOf(job).length === 0) return sum
      // Those with an older price are due once more.
      return templates.reduce((all, template) => {
        // Only labels with the current price count as repeated. For 10 ordered with 4 missing, 6
        // out and 2 of those older, it is min(10 - 4, 6 - 2) = 4. If less is ordered than is
        // missing, the result is 0.
        const same = books.hung(index, template) - books.older(index, template)
        return all + Math.max(0, Math.min(quantity - books.missing(index, template), same))
      }, sum)
    }, 0)
  }

  async function enter(printed: PrintedJob & { isCut: boolean }, labels: Labels, book: () => void) {
    // The texts are compared before the books take the labels in.
    expect(printed.paper).toEqual(labels.slice(0, printed.paper.length).map(books.textOf))
    book()
    // Replaces the old count, so a job without doubtful labels sets it to 0.
    doubt = printed.doubtful.length
    if (!printed.isCut) return
    // The job is booked by now and stays so; reread takes back just what had not been saved about
    // the articles.
    await shop.restart()
    reread()
  }

  async function reprint(
    request: ReprintRequest | null,
    labels: Labels,
    book: (sent: Labels) => void,
  ): Promise<void> {
    // The books get the labels that came out, not those that were asked for.
    const printed = await shop.reprint(request!, labels.length)
    await enter(printed, labels, () => book(labels.slice(0, printed.paper.length)))
  }

  async function printRest(): Promise<void> {
    const job = jobLogs().at(-1)
    const rest = job && useJobRest(() => job).value
    // A rest that stands in the sheet as quantities is left to the ordinary print step.
    if (!rest || rest.isInSheet) return
    rest.reprint()
    await reprintRest()
  }

  /** All of it, or the next few of an article first. */
  async function reprintRest(): Promise<void> {
    const { log } = useReprintStore().subject!
    // Found by identity, so the subject has to hold the very record of the store.
    const job = jobLogs().indexOf(log)
    const rest = restOf(job)
    const draft = shop.draftOf()
    note(`print the rest, ${rest.length}`)
    if (below(3) > 0) return reprint(draft.request.value, rest, books.noteRest)
    const { article } = pick(rest)!
    // The templates may lack different numbers of labels; the one that lacks the most sets the
    // limit.
    const most = Math.max(...templates.map((template) => books.missing(article, template)))
    const count = 1 + below(most)
    note(`  only ${count} of ${article}`)
    // The draft begins with the whole rest, so the other articles have to be unticked.
    for (const index of ARTICLES) draft.tick(rowId(index), index === article)
    draft.setQuantity(rowId(article), String(count))
    // A template that is ahead gets fewer. If A lacks 5 and B lacks 3, a count of 4 gives A 4 - 5
    // + 5 = 4 and B 4 - 5 + 3 = 2. With a count of 1, B would get -1, hence 0.
    const few = books.inOrder(books.jobs[job]!, (index, template) =>
      index === article ? Math.max(0, count - most + books.missing(index, template)) : 0,
    )
    await reprint(draft.request.value, few, books.noteRest)
  }

  function typePrice(): void {
    const [index, price] = [pick([0, 1, 2]), pick(PRICES)]
    if (articleAt(index).price === price) return
    note(`type ${price} for ${index}`)
    sheet().setCell(index, PRICE, price)
    // Not announced: compareReminder then accepts the article in the reminder but doesn't demand
    // it.
    Object.assign(articleAt(index), { price, isAnnounced: false })
  }

  /** Prices that the user has typed stay his. */
  async function updatePrices(): Promise<void> {
    const { catalogue } = shop.now
    const [price, changed] = [pick(PRICES), ARTICLES.filter(() => below(2) > 0)]
    // The office changes the price at the server; the sheet gets it when the difference is
    // applied.
    shop.server.put(...changed.map((index) => ({ ...garment(index), retail_price: price })))
    await catalogue.syncNow()
    await catalogue.refreshDiff()
    expect(await catalogue.apply(new Map())).toMatchObject({ ok: true })
    // Reads from the sheet which prices really changed, as a typed one may have stayed although
    // the office sent another.
    for (const [index, now] of column(PRICE).entries()) {
      if (now === articleAt(index).price) continue
      note(`${now} for ${index} from the office`)
      Object.assign(articleAt(index), { price: now, isAnnounced: true })
      books.settle()
    }
  }

  /** By the reminder of changed prices. */
  async function replaceOlder(): Promise<void> {
    if (useDueReprints().rows.length === 0) return
    note('replace what the reminder names')
    // Sets the subject that reprintOlder reads.
    shop.now.catalogue.selectReprintRows()
    await reprintOlder()
  }

  async function reprintOlder(): Promise<void> {
    const { log, due } = useReprintStore().subject as RepeatedRecord
    const draft = shop.draftOf()
    // What another record has printed stays in the reminder.
    const isDue = (index: number, template: string) =>
      due.some((one) => one.rowId === rowId(index) && one.templateId === template)
    // Pairs of article and template that are not due count 0, even if the books know older labels
    // of them.
    const labels = books.inOrder(books.jobs[jobLogs().indexOf(log)]!, (index, template) =>
      isDue(index, template) ? books.older(index, template) : 0,
    )
    await reprint(draft.request.value, labels, (sent) => books.noteReplaced(sent, log.id))
  }

  /** Days later, by any record that lists them. */
  async function replaceDamaged(): Promise<void> {
    const count = 1 + below(3)
    const canBeMeant = (log: PrintLog, index: number) => {
      // An article that the record doesn't list has no quantity and counts as 0, which rules it
      // out.
      const listed = log.rowQuantities?.[log.rowIds.indexOf(rowId(index))] ?? 0
      // A stopped one has labels of its own left, which come first.
      if (log.reprintOf && hasSubmittedPieceMismatch(log)) return false
      const isWhole = templates.every((template) => books.missing(index, template) === 0)
      // The template with the fewest labels out decides, because the same count is reprinted for
      // each.
      const hung = Math.min(...templates.map((template) => books.hung(index, template)))
      // Of a record with old and new ones nobody could tell which is damaged.
      const areOlder = new Set(templates.map((template) => books.isOlder(index, template, log.id)))
      // The templates have to agree on old or new: a set of true and false, or one with null, is
      // refused. A count of 3 also fails if 5 are listed but just 2 are out.
      return (
        isWhole && count <= Math.min(listed, hung) && areOlder.size === 1 && !areOlder.has(null)
      )
    }
    const meant = pick(
      usePrintLogStore().logs.flatMap((log) =>
        ARTICLES.flatMap((index) => (canBeMeant(log, index) ? { log, index } : [])),
      ),
    )
    if (!meant) return
    const { log, index } = meant
    const isOlder = books.isOlder(index, templates[0]!, log.id)
    note(`${count} of ${index} are damaged, ${isOlder ? 'with an old price' : 'new ones'}`)
    const draft = shop.draftOf({ log })
    draft.tick(rowId(index), true)
    draft.setQuantity(rowId(index), String(count))
    const job = { templates, mode: 'row', ordered: [] } as const
    const labels = books.inOrder(job, (article) => (article === index ? count : 0))
    // Damaged labels with an old price are replaced by ones with the current price, which settles
    // part of what is due. New ones are merely printed again.
    await reprint(draft.request.value, labels, (sent) =>
      isOlder ? books.noteReplaced(sent, log.id) : books.noteRepeated(sent),
    )
  }

  async function save(): Promise<void> {
    expect(await shop.now.project.save()).toBe(true)
    // Taken after the save has succeeded, so that it matches what the file holds.
    saved = facts()
  }

  async function leave(): Promise<void> {
    note('leave without saving')
    // Opening without saving drops typed orders and prices, and reread does the same in the books.
    await shop.open()
    reread()
  }

  /** The file that was open stays as it was saved, with the jobs until now. */
  async function saveAs(): Promise<void> {
    const { page, project } = shop.now
    // Has to come before saveAs, which changes filePath. The books are copied because both files
    // go on separately, and `saved` goes along because the old file still has that state.
    others.set(project.filePath!, { books: books.copy(), saved, doubt })
    note(`save as ${others.size}`)
    // The entry made above counts already, so the first name ends in 1. openOther swaps one entry
    // for another, so the number doesn't come up twice.
    page.choose(page.path(`order${others.size}.nrlp`))
    expect(await project.saveAs()).toBe(true)
    saved = facts()
  }

  async function openOther(): Promise<void> {
    const path = pick([...others.keys()])
    if (path === undefined) return
    note(`open ${path.replace(/.*order/, '')}`)
    // Unsaved changes may still be in these books; reread removes them when this file is opened
    // again.
    others.set(shop.now.project.filePath!, { books, saved, doubt })
    await shop.open(path)
    ;({ books, saved, doubt } = others.get(path)!)
    others.delete(path)
    reread()
  }

  function reread(): void {
    for (const [index, fact] of saved.articles.entries()) {
      const article = articleAt(index)
      Object.assign(article, fact)
      // The order was known when the file was saved, so the saved marks hold for it.
      if (article.job < saved.jobs) continue
      // The file had never heard of its order.
      const quantity = Number(column(QUANTITY)[index])
      const left = [...article.missing.values()]
      const isDone = left.every((missing) => missing === 0)
      // With 10 planned and 4 missing, a quantity of 10 or 4 belongs to the job and 7 does not. An
      // empty or zero quantity belongs to it just if nothing is missing.
      const isOfJob = quantity > 0 ? [article.planned, ...left].includes(quantity) : isDone
      // Both marks together tell restOf that the job still has a rest although the sheet shows
      // another order.
      Object.assign(article, { isNewOrder: !isOfJob, isOlderOrder: !isOfJob })
    }
    books.settle()
  }

  async function compare(): Promise<void> {
    await shop.settled()
    for (const [index, article] of books.articles.entries()) {
      // Once a part of its rest is printed, the order stands in the sheet again.
      const isBack = article.isOlderOrder && Number(column(QUANTITY)[index]) === article.planned
      // Done before the comparisons, because the rests are worked out from these marks.
      if (isBack) Object.assign(article, { isNewOrder: false, isOlderOrder: false })
    }
    expect(column(PRICE)).toEqual(books.articles.map(({ price }) => price))
    compareRests()
    compareReminder()
    const { balance, logs, stats } = usePrintLogStore()
    const last = logs.at(-1)
    // Gives the books the id of the newest record, by which a later step can ask whether its
    // labels are older.
    if (last) books.noteRecord(last.id, last.reprintOf)
    const { ordered, replaced } = books.totals
    // Replacements count as pieces in the statistics, so both sums belong in the total.
    expect(stats(EVER).totalPieces).toBe(ordered + replaced)
    for (const template of templates) {
      // The balance has to agree for each template on its own; a sum could hide a label booked on
      // the wrong one.
      const out = ARTICLES.map((index) => balance.out(rowId(index), template))
      expect(out).toEqual(ARTICLES.map((index) => books.hung(index, template)))
    }
  }

  function compareRests(): void {
    const logs = jobLogs()
    const rests = logs.map((log) => useJobRest(() => log).value)
    expect(rests.map((rest) => rest?.pieces ?? 0)).toEqual(
      books.jobs.map((_, job) => restOf(job).length),
    )
    const last = rests.at(-1)
    // The sheet counts an article once, the rest counts each template: 6 pieces in the sheet with
    // two templates are 12 labels.
    if (last?.isInSheet) expect(sheet().totalPieces * templates.length).toBe(last.pieces)
  }

  /** It names all that the office has changed, and nothing that is right. */
  function compareReminder(): void {
    const { rows, labels } = useDueReprints()
    const named = rows.map(({ rowIndex }) => rowIndex)
    for (const index of ARTICLES) {
      const older = templates.map((template) => books.older(index, template))
      // Prices from the office have to be named. Others may be missing, but once named they are
      // held to the same counts.
      if (articleAt(index).isAnnounced) expect(named).toContain(index)
      if (!named.includes(index)) continue
      const piecesOf = (template: string) =>
        labels.find((one) => one.rowId === rowId(index) && one.templateId === template)?.pieces ?? 0
      expect(templates.map(piecesOf)).toEqual(older)
      // An article without any older label must not be named.
      expect(Math.max(...older)).toBeGreaterThan(0)
    }
  }

  const files = [save, leave, saveAs, openOther]
  const prices = [typePrice, updatePrices, replaceOlder, replaceDamaged]
  const steps = [order, order, print, print, print, printRest, ...prices, ...files] as const
  // Looks up the books at the time of the call, since openOther puts others in their place.
  return { steps, compare, booked: () => books.pieces() }
}
