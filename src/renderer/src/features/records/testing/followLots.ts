import { expect, vi } from 'vitest'
import { scene } from '@/config/scene'
import type { ElementSource, SerialSource } from '@/core/document/records'
import { formatSourceDate } from '@/core/rendering/sourceDate'
import { repeatedNumbersText } from '@/stores/print/repeatedNumbers'
import { useJobRest } from '@/stores/printLog/jobRest'
import { usePrintLogStore } from '@/stores/printLog/printLogStore'
import { useTemplateStore } from '@/stores/template/templateStore'
import type { Random } from '@/testing/seededRandom'
import { openBooks, textOf, type BookedLabel } from '@tests/jobSeries/books'
import { QUANTITY } from '@tests/productData/catalogue'
import { openShop, WHOLE_JOB } from './openShop'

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
const LOT: ElementSource = {
  ...variable,
  mode: 'concat',
  parts: [
    {
      kind: 'variable',
      source: { ...variable, mode: 'date', format: 'YYYYMMDD', offsetDays: 0 },
    },
    { kind: 'text', value: '-' },
    { kind: 'variable', source: NUMBER },
  ],
}

/** Labels without a number, with one, and with one behind the day, in turn. */
export async function followLots(random: Random, note: (step: string) => void) {
  const { below, pick } = random
  vi.useFakeTimers({ toFake: ['Date'] })
  const shop = await openShop({
    templates: {
      plain: [{ ...plain, mode: 'static', value: PLAIN }],
      number: [NUMBER],
      lot: [LOT],
    },
    articleCount: 3,
    clearsQuantities: true,
    random,
    note,
  })
  const books = openBooks([0, 0, 0])
  /** Row and quantity of each order that was not printed at once. */
  const stopped = new Set<string>()
  /** What stands before the numbers of each template. */
  const lots = () => ({
    plain: null,
    number: '',
    lot: `${formatSourceDate(new Date(), 0, 'YYYYMMDD')}-`,
  })
  let chosen: keyof ReturnType<typeof lots> = 'plain'
  const paperOf = (labels: readonly BookedLabel[]) => labels.map((one) => textOf(one) || PLAIN)
  const sheet = () => shop.now.sheet

  async function order(): Promise<void> {
    const [row, quantity] = [below(3), below(20)]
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
    const { paper, doubt, isCut, feedback, concerns } = await shop.print(labels.length)
    expect({ feedback, concerns }).toEqual({ feedback: null, concerns: [] })
    expect(paper).toEqual(paperOf(labels.slice(0, paper.length)))
    if (paper.length < labels.length) {
      for (const [row, quantity] of books.left.entries()) stopped.add(`${row} ${quantity}`)
    }
    books.noteJob(paper.length, doubt)
    if (isCut) await shop.restart()
  }

  async function printRest(): Promise<void> {
    const job = usePrintLogStore().logs.findLast(({ reprintOf }) => reprintOf === null)
    const rest = job && useJobRest(() => job).value
    const labels = books.missing()
    expect(rest?.pieces ?? 0).toBe(labels.length)
    if (!rest) return
    note(`print the rest, ${labels.length} from ${labels[0]?.number}`)
    rest.reprint()
    const request = shop.draftOf().request.value!
    const { paper } = await shop.reprint(request, labels.length, WHOLE_JOB)
    expect(paper).toEqual(paperOf(labels))
    books.noteReprint()
  }

  function choose(): void {
    chosen = pick(['plain', 'number', 'lot'])
    note(`choose ${chosen}`)
  }

  function nextDay(): void {
    note('the next day')
    vi.setSystemTime(Date.now() + DAY_MS)
  }

  async function continueNumbers(): Promise<void> {
    const isWanted = !books.isContinuing()
    note(isWanted ? 'let the numbers go on' : 'begin anew each time')
    usePrintLogStore().setSerialContinuation(isWanted)
    books.continueNumbers(isWanted, Object.values(lots()))
    await shop.now.project.save()
  }

  async function leave(): Promise<void> {
    note('leave without saving')
    await shop.open()
  }

  async function compare(): Promise<void> {
    await shop.settled()
    useTemplateStore().setActiveTemplate(chosen)
    books.printOn(lots()[chosen])
    expect(sheet().rows.map(({ cells }) => Number(cells[QUANTITY]))).toEqual(books.left)
    expect(usePrintLogStore().stats(EVER).totalPieces).toBe(books.total())
    const ends = [...new Set(books.repeated())].map((number) => lots()[chosen] + String(number))
    expect(repeatedNumbersText(useTemplateStore().activeTemplate!.elements)).toBe(
      ends.length > 0 ? scene.variable.repeatedNumbers(ends.join(' – ')) : null,
    )
  }

  const booked = () => ({ ordered: books.printed(), replaced: 0 })

  await compare()
  const steps = [order, order, print, print, print, printRest, choose, nextDay] as const
  return { steps: [...steps, continueNumbers, leave] as const, compare, booked }
}
