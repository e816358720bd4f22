/*
 * Prints a random table, corrects it twice by raising the quantity of one line, and expects each
 * later start to print just the difference. Lines may share an article and change places, so
 * neither the name nor the position tells which line was raised. `table()` reads `lines` anew on
 * every call, and `trail` gathers the history that a failed expectation shows.
 */
import { expect, it, vi } from 'vitest'
import { ORDER_COLUMNS, orderProject } from '@/testing/orderProject'
import { seededRandom } from '@/testing/seededRandom'
import { useDirectPrint } from './directPrint'
import { openPrintingPage } from './testing/openPrintingPage'

// Hundreds by hand: VITE_SEEDS=300 npm test -- linesOfOneArticle
const SEEDS = Array.from({ length: Number(import.meta.env.VITE_SEEDS ?? 12) }, (_, seed) => seed)

/** Cartons of one article differ in their quantities alone, and a workbook may be sorted by these. */
it.each(SEEDS)(
  'prints what a corrected table asks for beyond the printed one (seed %i)',
  async (seed) => {
    const random = seededRandom(seed)
    const newLine = () => ({ article: random.below(3), quantity: 1 + random.below(9) })
    let lines = [newLine(), newLine(), ...random.some(2, newLine)]
    const table = () =>
      lines.map(({ article, quantity }) => [`款${article}`, `A${article}`, String(quantity)])
    const { batch, batches, sheet } = await openPrintingPage(orderProject(table()), {
      autoClearQtyAfterPrint: random.below(3) > 0,
      printBatchSize: 99,
    })
    const direct = useDirectPrint()
    const trail = [table().join(' ')]

    async function printNext(): Promise<unknown> {
      const next = batches.length
      // A start may end in a question instead of a batch. The first action of the first concern is
      // then chosen and the start repeated, up to four times, until a new batch has arrived.
      for (let answers = 0; batches.length === next && answers < 4; answers++) {
        void direct.start()
        await vi.waitUntil(() => !direct.starting)
        const [concern] = direct.concerns
        trail.push(concern?.text ?? 'unasked')
        if (concern) direct.chooseAction({ concernId: concern.id, action: 0 })
      }
      const { pages, copies, answer } = await batch(next)
      await answer()
      await vi.waitUntil(() => !direct.busy)
      return { pages, copies }
    }

    await printNext()
    for (const _correction of ['first', 'second']) {
      const raised = random.pick(lines)!
      const more = 1 + random.below(4)
      lines = lines.map((line) =>
        line === raised ? { ...line, quantity: line.quantity + more } : line,
      )
      // With quantities 3 and 5, raising the first by 4 gives 7 and 5, and sorting moves it to the
      // second place. The next start must still print 4 of it.
      if (random.below(2) > 0) lines = lines.toSorted((one, other) => one.quantity - other.quantity)
      const mode = random.pick(['append', 'overwrite'] as const)
      trail.push(`${mode} ${table().join(' ')}`)
      sheet.importRows(mode, ORDER_COLUMNS, table())
      expect(await printNext(), trail.join('\n')).toEqual({
        pages: [`款${raised.article}`],
        copies: [more],
      })
    }
  },
)
