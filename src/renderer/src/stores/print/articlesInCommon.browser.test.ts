import { expect, it, onTestFinished, vi } from 'vitest'
import { ORDER_COLUMNS, orderProject } from '@/testing/orderProject'
import { seededRandom } from '@/testing/seededRandom'
import { useDirectPrint } from './directPrint'
import { openPrintingPage } from './testing/openPrintingPage'
import { cellsOf, labelsOf, pasteBelow, type OrderLine } from './testing/orderLines'

const STEPS = 8
const DAY_MS = 24 * 3600_000
// Hundreds by hand: VITE_SEEDS=600 VELMORA_BRAND=norlune npm test -- articlesInCommon
const SEEDS = Array.from({ length: Number(import.meta.env.VITE_SEEDS ?? 12) }, (_, seed) => seed)

const missingOf = (lines: readonly OrderLine[]) =>
  lines.flatMap(({ text, quantity, done }) =>
    Array<string>(Math.max(0, quantity - done)).fill(text),
  )

/** Whoever reads what he is asked never gets labels that neither he nor the question has named. */
it.each(SEEDS)('orders with articles in common print nothing unasked (seed %i)', async (seed) => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 2, 2, 9) })
  onTestFinished(() => void vi.useRealTimers())
  const random = seededRandom(seed)
  const { project, sheet, batches, batch, open } = await openPrintingPage(orderProject([]), {
    autoClearQtyAfterPrint: random.below(3) === 0,
  })
  const direct = useDirectPrint()
  const trail: string[] = []
  const articles: Pick<OrderLine, 'code' | 'text'>[] = []
  let lines: OrderLine[] = []
  let lastOrder: OrderLine[] = []

  function newLine(order: readonly OrderLine[]): OrderLine {
    const others = articles.filter(({ code }) => order.every((line) => line.code !== code))
    const isKnown = others.length > 0 && random.below(2) === 0
    const number = articles.length + 1
    const article = (isKnown && random.pick(others)) || { code: `A${number}`, text: `款${number}` }
    if (!isKnown) articles.push(article)
    return { ...article, quantity: 1 + random.below(9), done: 0 }
  }

  /** An order takes the place of others only when they are done. */
  function bring(order: OrderLine[], others: readonly OrderLine[]): void {
    const isInstead = missingOf(others).length === 0 && random.below(2) === 0
    const way = isInstead ? 'overwrite' : random.pick(['append', 'paste'])
    trail.push(`  ${way} ${order.map((line) => cellsOf(line).join('/')).join(' ')}`)
    if (way === 'paste') pasteBelow(order)
    else sheet.importRows(isInstead ? 'overwrite' : 'append', ORDER_COLUMNS, order.map(cellsOf))
    lines = [...others, ...order]
    lastOrder = order
  }

  const steps = {
    'next order'() {
      const order: OrderLine[] = []
      for (let count = 2 + random.below(4); count > 0; count--) order.push(newLine(order))
      bring(order, lines)
    },
    'the same tomorrow'() {
      vi.setSystemTime(Date.now() + DAY_MS)
      if (missingOf(lines).length > 0) return
      bring(
        lastOrder.map((line) => ({ ...line, done: 0 })),
        lines,
      )
    },
    correct() {
      const order = lastOrder.map((line) => ({ ...line }))
      const line = random.pick(order)!
      const corrections = {
        more: () => (line.quantity += 1 + random.below(4)),
        fewer: () => (line.quantity = Math.max(1, line.quantity - 1 - random.below(4))),
        'one line more': () => order.splice(random.below(order.length), 0, newLine(order)),
        'one line less': () => order.length > 2 && order.splice(order.indexOf(line), 1),
        sorted: () => order.push(...order.splice(0, 1)),
      }
      const name = random.pick(Object.keys(corrections) as [keyof typeof corrections])
      trail.push(`  ${name}`)
      corrections[name]()
      const others = lines.filter((each) => !lastOrder.includes(each))
      bring(order, others)
    },
    restart: () => open(project.snapshot()),
  }

  /** What the sheet would print as it stands. */
  const due = () =>
    sheet.rows
      .filter(({ checked }) => checked || sheet.printConfig.rangeMode === 'all')
      .flatMap(({ cells: [text = '', , quantity] }) => Array<string>(Number(quantity)).fill(text))
  const isMeant = (labels: readonly string[]) =>
    labels.toSorted().join() === missingOf(lines).toSorted().join()

  async function start(answered?: Parameters<typeof direct.start>[0]): Promise<void> {
    void direct.start(answered)
    await vi.waitUntil(() => !direct.starting, { timeout: 10_000, interval: 5 })
  }

  /** Takes the offer that leaves what he has ordered. False: he has to choose his rows by hand. */
  async function answer(): Promise<boolean> {
    trail.push(...direct.concerns.map(({ text }) => `  asked: ${text}`))
    const asked = project.snapshot()
    const offers = direct.concerns.flatMap(({ id, actions }) =>
      actions.map((_, action) => ({ concernId: id, action })),
    )
    for (const offer of offers) {
      if (isMeant(due())) break
      await open(asked)
      await start()
      direct.chooseAction(offer)
      direct.closeQuestion()
    }
    if (!isMeant(due())) return false
    await start()
    if (direct.concerns.length > 0) await start(direct.closeQuestion())
    return true
  }

  for (let step = 0; step < STEPS; step++) {
    const names = Object.keys(steps) as [keyof typeof steps]
    const name = step === 0 ? 'next order' : random.pick(names)
    trail.push(name)
    await steps[name]()
    if (missingOf(lines).length === 0 || random.below(3) === 0) continue

    trail.push('print')
    const first = batches.length
    await start()
    if (direct.concerns.length > 0 && !(await answer())) return
    const sent: string[] = []
    for (let index = first; direct.busy; index++) {
      const next = await batch(index)
      sent.push(...labelsOf(next))
      await next.answer()
    }
    expect(sent.toSorted(), trail.join('\n')).toEqual(missingOf(lines).toSorted())
    for (const line of lines) line.done = Math.max(line.done, line.quantity)
  }
})

it.each([true, false])(
  'counts what was printing when the corrected table came (cleared quantities: %s)',
  async (autoClearQtyAfterPrint) => {
    const order = orderProject([
      ['a', '1', '4'],
      ['b', '2', '4'],
    ])
    const { batch, sheet } = await openPrintingPage(order, { autoClearQtyAfterPrint })
    const direct = useDirectPrint()
    void direct.start()
    const first = await batch(0)
    const corrected = [
      ['a', '1', '6'],
      ['b', '2', '4'],
    ]
    sheet.importRows('overwrite', ORDER_COLUMNS, corrected)
    await first.answer()
    await direct.start()
    // It may as well be the next order.
    expect(sheet.rows.map(({ cells }) => cells[2])).toEqual(['6', '4'])
    direct.chooseAction({ concernId: 'labels-out-already', action: 0 })
    void direct.start()
    expect(await batch(1)).toMatchObject({ pages: ['a'], copies: [2] })
  },
)
