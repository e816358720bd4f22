/*
 * Takes one sheet through a random series of imports, pastes, edits, sorts, reopenings and undos,
 * and prints after about half of them. The expected labels are read from the rows alone and
 * compared in order with those of the batches, so a label that is missing, surplus or out of place
 * fails the test, as does a question. `trail` lists the steps taken for the failure message.
 */
import { expect, it, vi } from 'vitest'
import { ORDER_COLUMNS, orderProject } from '@/testing/orderProject'
import { seededRandom } from '@/testing/seededRandom'
import { useDirectPrint } from './directPrint'
import { openPrintingPage } from './testing/openPrintingPage'
import { labelsOf, pasteAt } from './testing/orderLines'

const STEPS = 14
// Hundreds by hand: VITE_SEEDS=300 VELMORA_BRAND=norlune npm test -- ordersOfADay
const SEEDS = Array.from({ length: Number(import.meta.env.VITE_SEEDS ?? 12) }, (_, seed) => seed)

/** Tables of the same few articles, as shops order them day after day. */
it.each(SEEDS)('each start prints what the sheet says, unasked (seed %i)', async (seed) => {
  const random = seededRandom(seed)
  const quantity = () => String(random.below(9))
  // Articles are numbered from 0 in each order, so an order of two rows and one of five have 款0
  // and 款1 in common.
  const order = () =>
    Array.from({ length: 2 + random.below(4) }, (_, index) => [
      `款${index}`,
      `A${index}`,
      quantity(),
    ])
  const { project, sheet, batches, batch, open } = await openPrintingPage(orderProject(order()), {
    autoClearQtyAfterPrint: random.below(2) === 0,
  })
  const direct = useDirectPrint()
  const trail: string[] = []
  const rowIndex = () => random.below(sheet.totalRows)

  const steps = {
    'import below': () => sheet.importRows('append', ORDER_COLUMNS, order()),
    'import over it': () => sheet.importRows('overwrite', ORDER_COLUMNS, order()),
    'the same again below': () =>
      sheet.importRows(
        'append',
        ORDER_COLUMNS,
        sheet.rows.map(({ cells }) => cells),
      ),
    'paste below': () => pasteAt(sheet.totalRows, order()),
    'paste over it': () => pasteAt(0, order()),
    'type a quantity': () => sheet.setCell(rowIndex(), 2, quantity()),
    'type another article': () => sheet.setCell(rowIndex(), 0, `款${random.below(9)}`),
    'change a tick': () => sheet.setRowChecked(rowIndex(), random.below(2) === 0),
    sort: () => sheet.sortRows(random.below(3), random.pick(['asc', 'desc'])),
    restart: () => open(project.snapshot()),
    async 'undo and redo'() {
      // Redo runs only after an undo that found something to take back.
      if (await sheet.undo()) await sheet.redo()
    },
  }

  for (let step = 0; step < STEPS; step++) {
    const name = random.pick(Object.keys(steps) as [keyof typeof steps])
    trail.push(name)
    await steps[name]()
    // One entry per label: a ticked row of 款1 with quantity 3 gives 款1 three times, an unticked
    // one nothing. An emptied quantity counts as none, since `Number('')` is 0.
    const wanted = sheet.rows.flatMap(({ checked, cells: [text = '', , pieces] }) =>
      Array<string>(checked ? Number(pieces) : 0).fill(text),
    )
    // Checks the expectation against the sheet's own total before labels are compared with it.
    expect(wanted, trail.join('\n')).toHaveLength(sheet.totalPieces)
    if (wanted.length === 0 || random.below(2) === 0) continue

    trail.push(`print ${wanted.length}`)
    const first = batches.length
    void direct.start()
    await vi.waitUntil(() => !direct.starting, { timeout: 10_000, interval: 5 })
    expect(direct.concerns, trail.join('\n')).toEqual([])
    const sent: string[] = []
    // One start may send several batches. Each is answered before the loop looks at `busy` again,
    // and the labels are joined in the order of sending.
    for (let index = first; direct.busy; index++) {
      const next = await batch(index)
      sent.push(...labelsOf(next))
      await next.answer()
    }
    expect(sent, trail.join('\n')).toEqual(wanted)
  }
})
