/*
 * Prints orders for three articles with one or two numbered templates, stops some jobs, prints
 * their rests and replaces damaged labels, while books predict each label. Every print goes
 * through enter, which compares the paper with the prediction and waits until the shop has
 * settled; only then are the books and lists brought up to date. `logIds` and `sent` grow together
 * in print, so one index leads from a job to its record and its labels. compare checks quantities,
 * piece totals and repeated numbers between the steps.
 */
import { expect } from 'vitest'
import { appConfig } from '@/config/appConfig'
import type { ElementSource } from '@/core/document/records'
import { sourceFor } from '@/core/elements/elementStyles'
import { usePrintStore } from '@/stores/print/printStore'
import { usePrintLogStore } from '@/stores/printLog/printLogStore'
import { useTemplateStore } from '@/stores/template/templateStore'
import { openBooks, type BookedLabel } from '@tests/jobSeries/books'
import type { Series } from '@tests/jobSeries/randomSeries'
import { QUANTITY } from '@tests/productData/catalogue'
import { openShop, type PrintedJob } from './openShop'

const ROWS = [0, 1, 2]
const TEMPLATES = ['A', 'B']
const EVER = { from: '2000-01-01', to: '2099-12-31' }
const NUMBER: ElementSource = {
  mode: 'serial',
  start: 1,
  step: 1,
  padLength: 1,
  increment: 'piece',
  prefix: '',
  suffix: '',
  emptyBehavior: 'blank',
  columnKey: '',
  columnName: '',
}

/**
 * Quantities are either taken off the sheet as labels come out or left standing; numbers either
 * run on over the jobs or start again with each. Shop and books are both set up with the same
 * choice.
 */
interface Shopkeeping {
  readonly quantities: 'cleared' | 'kept'
  readonly numbers: 'go on' | 'begin anew'
}

/** Orders that are printed in parts, with their rests from wherever these wait. */
export async function followNumbers(
  { quantities, numbers }: Shopkeeping,
  { random, note }: Series,
) {
  const { below, pick } = random
  const clearsQuantities = quantities === 'cleared'
  const isContinuing = numbers === 'go on'
  const shop = await openShop({
    templates: Object.fromEntries(
      TEMPLATES.map((name) => [name, [sourceFor('text', { value: name }), NUMBER]]),
    ),
    articleCount: ROWS.length,
    clearsQuantities,
    random,
    note,
  })
  const books = openBooks({ quantities: [0, 0, 0], clearsQuantities, isContinuing })
  const sheet = () => shop.now.sheet
  /** By the places of their jobs: their records, and what came out of them. */
  const logIds: string[] = []
  // Holds just what surely came out, without the doubtful labels.
  const sent: (readonly BookedLabel[])[] = []
  /** Of each job and reprint. */
  const printedPieces: number[] = []
  // Counted beside the books, which are not told of replacements.
  let replaced = 0
  if (isContinuing) usePrintLogStore().setSerialContinuation(true)
  await shop.now.project.save()

  // The text that the paper has to show: template A with number 7 is "A 7".
  const textsOf = (labels: readonly BookedLabel[]) =>
    labels.map(({ template, number }) => `${template} ${number}`)

  async function order(): Promise<void> {
    const [row, quantity] = [pick(ROWS) ?? 0, below(20)]
    note(`order ${quantity} of ${row}`)
    sheet().setCell(row, QUANTITY, String(quantity))
    books.order(row, quantity)
    await shop.now.project.save()
  }

  async function print(): Promise<void> {
    const rows = ROWS.filter(() => below(4) > 0)
    const templates = pick([['A'], ['B'], TEMPLATES])!
    const mode = pick(['row', 'template'] as const)
    // Planned from the same rows, templates and mode that the stores are given below, so the order
    // of the labels can be compared as well.
    const labels = books.planned(rows, templates, mode)
    if (labels.length === 0) return
    note(`print ${textsOf(labels).join(' ')}`)
    // Clears all rows first, so that ticks of the job before don't remain.
    sheet().setAllChecked(false, ROWS)
    sheet().setAllChecked(true, rows)
    useTemplateStore().setActiveTemplate(templates[0]!)
    usePrintStore().setSelectedTemplateIds(templates)
    usePrintStore().setMultiTemplateMode(mode)
    // Takes either way to the printer at random; both have to give the same labels.
    const printed = await (below(2) > 0
      ? shop.printInPreview(labels.length)
      : shop.print(labels.length, ['stopped-job']))
    // Comes before the lists are filled: once the shop has settled, the last record is the one of
    // this job.
    await enter(printed, labels)
    books.noteJob(labels, printed.paper.length, printed.doubtful.length)
    logIds.push(usePrintLogStore().logs.at(-1)!.id)
    sent.push(labels.slice(0, printed.paper.length))
  }

  /** Of a job with two templates first that of one. */
  async function printRest(): Promise<void> {
    const [job, template] = [below(logIds.length), pick(TEMPLATES)!]
    const labels = books.rest(job, template)
    const log = usePrintLogStore().logs.find(({ id }) => id === logIds[job])
    // The record of an early job may have left the project by now; its rest is then skipped.
    if (!log || labels.length === 0) return
    note(`print the rest of job ${job}: ${textsOf(labels).join(' ')}`)
    const draft = shop.draftOf({ log })
    // The books were asked for one template, so the draft is narrowed to it before the open labels
    // are selected.
    draft.mode.value = 'one'
    draft.templateId.value = template
    draft.selectUnsubmitted()
    const printed = await shop.reprint(draft.request.value!, labels.length)
    await enter(printed, labels)
    books.noteRest(job, labels, printed.paper.length, printed.doubtful.length)
  }

  /** The first ones of a row, with the numbers that they had. */
  async function replaceDamaged(): Promise<void> {
    // Without a job the index becomes -1, which finds neither a record nor labels and ends the
    // step.
    const [job, row] = [pick([...logIds.keys()]), pick(ROWS)!]
    const log = usePrintLogStore().logs.find(({ id }) => id === logIds[job ?? -1])
    const labels = sent[job ?? -1]?.filter((label) => label.row === row) ?? []
    const quantity = log?.rowQuantities?.[log.rowIds.indexOf(sheet().rows[row]!.id)]
    // Skips records with several templates, and rows that did not come out whole: with 8 recorded
    // and 5 sent nothing is replaced.
    if (!log || log.templates || labels.length === 0 || quantity !== labels.length) return
    const damaged = labels.slice(0, 1 + below(labels.length))
    note(`replace ${textsOf(damaged).join(' ')}`)
    const draft = shop.draftOf({ log })
    draft.tick(sheet().rows[row]!.id, true)
    draft.setQuantity(sheet().rows[row]!.id, String(damaged.length))
    const printed = await shop.reprint(draft.request.value!, damaged.length)
    await enter(printed, damaged)
    replaced += printed.paper.length
  }

  async function enter(
    { paper, doubtful, isCut }: PrintedJob & { isCut: boolean },
    labels: readonly BookedLabel[],
  ): Promise<void> {
    // Doubtful labels follow directly on the printed ones. With 4 printed and 2 doubtful, the
    // first 6 planned texts have to match.
    expect([...paper, ...doubtful]).toEqual(
      textsOf(labels).slice(0, paper.length + doubtful.length),
    )
    // One entry for each print, even if nothing came out, so that the newest entries match the
    // records that the project keeps.
    printedPieces.push(paper.length)
    if (isCut) await shop.restart()
    await shop.settled()
  }

  async function compare(): Promise<void> {
    await shop.settled()
    expect(sheet().rows.map(({ cells }) => Number(cells[QUANTITY]))).toEqual(books.left)
    // A project forgets its older records. The office, which is told of each job, has them all.
    const kept = printedPieces.slice(-appConfig.printLogLimit)
    // With a limit of 3 and pieces of 5, 2, 7 and 4 the statistics have to say 2 + 7 + 4 = 13.
    const pieces = kept.reduce((sum, count) => sum + count, 0)
    expect(usePrintLogStore().stats(EVER).totalPieces).toBe(pieces)
    expect(books.twice()).toEqual([])
  }

  return {
    steps: [order, order, print, print, print, printRest, printRest, replaceDamaged] as const,
    compare,
    // Hands out a copy, which later steps don't change.
    booked: () => ({ ordered: [...books.printed], replaced }),
  }
}
