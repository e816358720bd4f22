import { expect, it, vi } from 'vitest'
import type { PrintLog } from '@/core/document/records'
import { labelTextsOf } from '@/core/printLogs/labelTexts'
import { quantityAt } from '@/core/serial/logSerial'
import { ORDER_COLUMNS, orderProject } from '@/testing/orderProject'
import { seededRandom } from '@/testing/seededRandom'
import { bookJob } from './bookJob'
import { useDirectPrint } from './directPrint'
import { importedRowsNotice } from './lastImport'
import { openPrintingPage } from './testing/openPrintingPage'
import { cellsOf, labelsOf, pasteBelow, type OrderLine } from './testing/orderLines'

interface Line extends OrderLine {
  /** By a later version of its table, which stands further down. */
  isReplaced?: boolean
}

const STEPS = 12
// Hundreds by hand: VITE_SEEDS=300 VELMORA_BRAND=norlune npm test -- ordersOfADay
const SEEDS = Array.from({ length: Number(import.meta.env.VITE_SEEDS ?? 12) }, (_, seed) => seed)

const leftOf = ({ quantity, done, isReplaced }: Line) => (isReplaced ? 0 : quantity - done)
const missingOf = (lines: readonly Line[]) =>
  lines.flatMap((line) => Array<string>(leftOf(line)).fill(line.text))

/** Whoever reads what he is asked and takes what is offered, gets each garment's label once. */
it.each(SEEDS)('orders that follow each other print what was ordered (seed %i)', async (seed) => {
  const random = seededRandom(seed)
  let articles = 0
  const newLine = (): Line => {
    articles += 1
    return { text: `款${articles}`, code: `A${articles}`, quantity: 1 + random.below(9), done: 0 }
  }
  const newOrder = () => [newLine(), ...random.some(3, newLine)]
  let lines = newOrder()
  let lastOrder = lines
  let ticked: readonly Line[] = lines
  const { project, sheet, batches, batch, open } = await openPrintingPage(
    orderProject(lines.map(cellsOf)),
    { autoClearQtyAfterPrint: random.below(3) === 0 },
  )
  const direct = useDirectPrint()
  const trail: string[] = []

  function addBelow(write: (added: Line[]) => void): void {
    const added = newOrder()
    lines = [...lines, ...added]
    lastOrder = added
    write(added)
  }

  const correct = (line: Line): Line =>
    random.below(2) === 0
      ? { ...line, text: `${line.text}改`, done: 0 }
      : { ...line, quantity: line.quantity + 1 + random.below(4) }

  function correctBelow(write: (corrected: Line[]) => void): void {
    const changes = random.below(lastOrder.length + 1)
    const corrected = lastOrder.map((line, index) =>
      index < changes ? correct(line) : { ...line },
    )
    for (const line of lastOrder) line.isReplaced = true
    lines = [...lines, ...corrected]
    lastOrder = corrected
    write(corrected)
  }

  const steps = {
    'import below': () =>
      addBelow((added) => sheet.importRows('append', ORDER_COLUMNS, added.map(cellsOf))),
    'paste below': () => addBelow((added) => pasteBelow(added)),
    type: () =>
      addBelow((added) => {
        for (const line of added) {
          sheet.typeRow(0, line.text)
          pasteBelow([line], sheet.totalRows - 1)
        }
      }),
    'import the next instead'() {
      lines = newOrder()
      lastOrder = lines
      sheet.importRows('overwrite', ORDER_COLUMNS, lines.map(cellsOf))
    },
    'correct and import again'() {
      lines = lines
        .filter(({ isReplaced }) => !isReplaced)
        .map((line) => (random.below(3) > 0 ? line : correct(line)))
      lastOrder = lines
      sheet.importRows('overwrite', ORDER_COLUMNS, lines.map(cellsOf))
      // The report of the import offers it. Whoever passes over that is asked by the next start.
      if (random.below(2) === 0) return
      const notice = importedRowsNotice()
      trail.push(`  report: ${notice?.text}`)
      notice?.run()
    },
    'import the correction below': () =>
      correctBelow((rows) => sheet.importRows('append', ORDER_COLUMNS, rows.map(cellsOf))),
    'paste the correction below': () => correctBelow((rows) => pasteBelow(rows)),
    restart: () => open(project.snapshot()),
    async 'undo and redo'() {
      if (await sheet.undo()) await sheet.redo()
    },
    sort() {
      // Of typed rows nobody would know then which table they came before.
      if (sheet.rows.some(({ table }) => table === undefined)) return
      const idsBefore = sheet.rows.map(({ id }) => id)
      sheet.sortRows(random.below(3), random.pick(['asc', 'desc']))
      lines = sheet.rows.map(({ id }) => lines[idsBefore.indexOf(id)]!)
    },
    /** Of a job that was stopped it would be one of the rest. */
    'replace a damaged label'() {
      const line = lines.find(({ done, isReplaced }) => done > 0 && !isReplaced)
      const rowId = sheet.rows[lines.indexOf(line!)]?.id ?? ''
      const job = project.printLogs.findLast(
        (log) => log.reprintOf === null && quantityAt(log, log.rowIds.indexOf(rowId)) > 0,
      )
      if (job?.status !== 'completed') return
      trail.push(`  ${line?.text}`)
      reprint(job, (id) => (id === rowId ? 1 : 0), { newPieces: [[0]] })
    },
    'tick all': () => void sheet.setAllChecked(true, [...sheet.rows.keys()]),
  }

  for (let step = 0; step < STEPS; step++) {
    const name = random.pick(Object.keys(steps) as [keyof typeof steps])
    trail.push(name)
    await steps[name]()
    if (random.below(2) > 0) continue
    tick(
      random.below(4) === 0
        ? lines.filter((line) => !line.isReplaced && random.below(2) === 0)
        : lines,
    )
    if (missingOf(ticked).length > 0) await print(random.below(3) === 0)
  }

  function tick(meant: readonly Line[]): void {
    if (meant.length < lines.length) {
      trail.push(`  only ${meant.map(({ text }) => text).join(' ')}`)
      sheet.checkOnly(meant.map((line) => lines.indexOf(line)))
      sheet.setPrintRange('checked')
    } else if (ticked.length < lines.length) {
      sheet.setAllChecked(true, [...sheet.rows.keys()])
    }
    ticked = meant
  }

  async function start(answered?: Parameters<typeof direct.start>[0]): Promise<void> {
    void direct.start(answered)
    await vi.waitUntil(() => !direct.starting, { timeout: 10_000, interval: 5 })
  }

  async function print(isStopped: boolean, answers = 0): Promise<void> {
    expect(answers, trail.join('\n')).toBeLessThan(5)
    const first = batches.length
    await start()
    const [concern] = direct.concerns
    trail.push(`  start: ${direct.concerns.map(({ text }) => text).join(' + ') || 'unasked'}`)
    if (concern && isStoppedJob(concern.actions[0])) {
      expect(concern.actions).toEqual([`只打剩下的 ${missingOf(ticked).length} 张`])
      direct.closeQuestion()
      return printRest()
    }
    if (concern?.actions.length === 0) {
      // Labels that say something else than before come in the place of those.
      await start(direct.closeQuestion())
    } else if (concern) {
      direct.chooseAction({ concernId: concern.id, action: 0 })
      if (random.below(2) === 0) {
        trail.push('  restart')
        await open(project.snapshot())
      }
      return print(isStopped, answers + 1)
    }
    const sent: string[] = []
    for (let index = first; direct.busy; index++) {
      const next = await batch(index)
      sent.push(...labelsOf(next))
      if (isStopped) direct.stop()
      await next.answer()
    }
    const missing = missingOf(ticked)
    const expected = isStopped ? missing.slice(0, sent.length) : missing
    expect(sent, trail.join('\n')).toEqual(expected)
    for (const line of lines) line.done += sent.filter((text) => text === line.text).length
  }

  /** From the dialog that the question opens. */
  function printRest(): void {
    reprint(project.printLogs.at(-1)!, (_, line) => (ticked.includes(line) ? leftOf(line) : 0))
    for (const line of ticked) line.done = line.quantity
  }

  /** In the preview. */
  function reprint(
    record: PrintLog,
    piecesOf: (rowId: string, line: Line) => number,
    more: { newPieces?: number[][] } = {},
  ): void {
    const { doubtfulPieces: _doubtful, newPieces: _new, ...job } = record
    const pieces = sheet.rows.map(({ id }, index) => piecesOf(id, lines[index]!))
    const printed = sheet.rows.filter((_, index) => pieces[index]! > 0)
    const labelTexts = labelTextsOf(project.templates, {
      ...sheet,
      rows: printed,
      qtyColumnKey: 'C',
    })
    const rows = printed.map((row) => ({
      rowId: row.id,
      qtyCellAtStart: row.cells[2]!,
      plannedPieces: pieces[sheet.rows.indexOf(row)]!,
    }))
    const submittedPieces = pieces.reduce((sum, each) => sum + each, 0)
    const jobId = `reprint ${project.printLogs.length}`
    const report = { jobId, purpose: 'reprint', reprintOf: job.reprintOf ?? job.id } as const
    const counts = { multiplier: 1, plannedPieces: submittedPieces, submittedPieces }
    bookJob(
      { ...job, ...report, ...counts, ...more, status: 'completed', rows, labelTexts },
      'preview',
    )
  }
})

const isStoppedJob = (action = '') => action.endsWith('张')
