/*
 * Plays whole print starts through the direct print store and checks when a second start asks
 * about labels that are already out, and what the answer leads to. A test prints an order, changes
 * the sheet by import, paste or cell edit, and starts again; the question then stands in
 * direct.concerns, and choosing an action adjusts the sheet or opens a reprint. A start that will
 * send labels is left unawaited, because the test itself has to answer the batches. Questions
 * count rows from 2, so index 0 is named as row 2.
 */
import { expect, it } from 'vitest'
import { perProductColumn } from '@/core/productData/productColumns'
import { createProductLink } from '@/core/productData/productLink'
import { ORDER_COLUMNS, orderProject } from '@/testing/orderProject'
import { useReprintStore } from '../printLog/reprintStore'
import { useSheetStore } from '../sheet/sheetStore'
import { useDirectPrint } from './directPrint'
import { openPrintingPage } from './testing/openPrintingPage'

/**
 * Cells are strings, and the totals in the questions build on the default of four: three plain
 * rows make 12 labels.
 */
const row = (name: string, code: string, quantity = '4') => [name, code, quantity]

it.each([true, false])(
  'a corrected table is not printed from its beginning unasked (cleared quantities: %s)',
  async (autoClearQtyAfterPrint) => {
    const order = orderProject([row('a', '1'), row('b', '2'), row('c', '3', '1')])
    const page = await openPrintingPage(order, { autoClearQtyAfterPrint })
    const { batch, batches } = page
    const [direct, sheet] = [useDirectPrint(), useSheetStore()]
    // Row c stays unprinted, so its single label must still come out after the correction.
    sheet.setRowChecked(2, false)
    void direct.start()
    await (await batch(0)).answer()

    // x is new, a goes from 4 to 8, B has another name and c was never printed. Only a has labels
    // out that still match, and at index 1 it is row 3 in the question.
    const corrected = [row('x', '9', '1'), row('a', '1', '8'), row('B', '2'), row('c', '3', '1')]
    sheet.importRows('overwrite', ORDER_COLUMNS, corrected)
    await direct.start()
    const text = '第 3 行已经打出过 4 张，内容没有变。现在开始会再打一遍。'
    expect(direct.concerns).toMatchObject([{ text, actions: ['只打剩下的'] }])
    direct.chooseAction({ concernId: 'labels-out-already', action: 0 })
    // What is left is as many as there were before, also on the next morning.
    await page.open(page.project.snapshot())
    void direct.start()
    // The copies are 1 of x, 8 − 4 = 4 of a, all 4 of the renamed B and 1 of c; the 2 rules out a
    // further batch.
    expect([await batch(1), batches.length]).toMatchObject([
      { pages: ['x', 'a', 'B', 'c'], copies: [1, 4, 4, 1] },
      2,
    ])
  },
)

it.each([
  { action: '只打剩下的', printed: ['b'], copies: [2] },
  { action: '后来加的全部打', printed: ['a', 'b', 'c'], copies: [4, 6, 4] },
])('a corrected table below the printed one: $action', async ({ action, printed, copies }) => {
  const order = orderProject([row('a', '1'), row('b', '2'), row('c', '3')])
  // The first 12 labels and the 14 at most that follow each fit into one batch of 50, so a single
  // batch shows the whole job.
  const { batch, sheet } = await openPrintingPage(order, {
    autoClearQtyAfterPrint: false,
    printBatchSize: 50,
  })
  const direct = useDirectPrint()
  void direct.start()
  await (await batch(0)).answer()
  sheet.importRows('append', ORDER_COLUMNS, [row('a', '1'), row('b', '2', '6'), row('c', '3')])
  await direct.start()
  // Quantities stay in their cells here, so the former rows would print again, too. The question
  // therefore has two parts: 12 labels of those rows, and 12 that the new table shares with them,
  // where b counts with 4 of its 6.
  const [concern] = direct.concerns
  expect(concern?.text).toContain('第 2、3、4 行已经打出过 12 张')
  expect(concern?.text).toContain('后来加的表格里有 12 张标签和打过的一样')
  const index = concern?.actions.indexOf(action) ?? -1
  direct.chooseAction({ concernId: 'labels-out-already', action: index })
  void direct.start()
  expect(await batch(1)).toMatchObject({ pages: printed, copies })
})

// Each article has been printed twice by the time of the question, but only what the corrected
// order can match is counted: 4 + 4 for the raised line, 4 + 3 for the lowered one, and 4 where a
// single line remains.
it.each([
  {
    name: 'a line raised that was ordered yesterday, too',
    next: [row('a', '1'), row('b', '2', '8')],
    question: '第 2、3 行已经打出过 8 张，内容没有变。现在开始会再打一遍。',
    printed: { pages: ['b'], copies: [4] },
  },
  {
    name: 'a line lowered and a new one',
    next: [row('a', '1'), row('b', '2', '3'), row('c', '3')],
    question: '第 2、3 行已经打出过 7 张，内容没有变。现在开始会再打一遍。',
    printed: { pages: ['c'], copies: [4] },
  },
  {
    name: 'a line less',
    next: [row('b', '2')],
    question: '第 2 行已经打出过 4 张，内容没有变。现在开始会再打一遍。',
    printed: null,
  },
])('the second order of the same articles, corrected: $name', async (corrected) => {
  for (const autoClearQtyAfterPrint of [true, false]) {
    const lines = [row('a', '1'), row('b', '2')]
    const page = await openPrintingPage(orderProject(lines), { autoClearQtyAfterPrint })
    const { batch, batches, sheet } = page
    const direct = useDirectPrint()
    void direct.start()
    await (await batch(0)).answer()
    sheet.importRows('overwrite', ORDER_COLUMNS, lines)
    await direct.start()
    // Going on past the question prints the same order whole, which makes it the second one.
    void direct.start(direct.closeQuestion())
    await (await batch(1)).answer()

    sheet.importRows('overwrite', ORDER_COLUMNS, corrected.next)
    await direct.start()
    expect(direct.concerns).toMatchObject([{ text: corrected.question, actions: ['只打剩下的'] }])
    direct.chooseAction({ concernId: 'labels-out-already', action: 0 })
    void direct.start()
    if (corrected.printed) expect(await batch(2)).toMatchObject(corrected.printed)
    else await expect.poll(() => [direct.starting, batches.length]).toEqual([false, 2])
  }
})

it('asks again after a power cut that left nothing but the record of the failed rest', async () => {
  const order = orderProject([row('a', '1'), row('b', '2'), row('c', '3')])
  const page = await openPrintingPage(order, { printBatchSize: 50 })
  const { batch, open, project, sheet } = page
  const direct = useDirectPrint()
  void direct.start()
  await (await batch(0)).answer()
  sheet.importRows('append', ORDER_COLUMNS, [row('a', '1'), row('b', '2', '6'), row('c', '3')])
  // Taken before the answer cuts the sheet, so the corrected table is kept with its full
  // quantities.
  const saved = project.snapshot()
  await direct.start()
  const { concerns } = direct
  direct.chooseAction({ concernId: 'labels-out-already', action: 0 })
  void direct.start()
  await (await batch(1)).answer('缺纸')
  const { printLogs } = project.snapshot()
  // The sheet goes back to the earlier snapshot while the logs include the failed job. That job
  // must not count as labels out, so the same question has to return.
  await open({ ...saved, printLogs })
  await direct.start()
  expect([printLogs.length, direct.concerns]).toEqual([2, concerns])
})

it('asks about a table of today that comes again with all its labels out', async () => {
  const lines = [row('a', '1'), row('b', '2')]
  const { batch, batches, sheet } = await openPrintingPage(orderProject(lines))
  const direct = useDirectPrint()
  void direct.start()
  await (await batch(0)).answer()
  sheet.importRows('append', ORDER_COLUMNS, lines)
  await direct.start()
  // A table with all its labels out would pass for the next order in formerRows. A last job that
  // began today makes isSameAgain true, and the table is taken for the printed one.
  const text = '后来加的表格里有 8 张标签和打过的一样，照现在打会重复。'
  expect(direct.concerns).toMatchObject([{ text, actions: ['只打剩下的'] }])
  direct.chooseAction({ concernId: 'labels-out-already', action: 0 })
  await direct.start()
  expect([direct.busy, batches.length]).toEqual([false, 1])
})

it('knows the printed table again when the corrected one below it is taken back', async () => {
  const order = orderProject([row('a', '1'), row('b', '2'), row('c', '3')])
  // Without a quantity column the rest cannot be written into cells, so the answer has to work
  // through the ticks and leave only d, which has no label out.
  order.printConfig.qtyColumnKey = null
  const { batch, project, sheet } = await openPrintingPage(order)
  const direct = useDirectPrint()
  void direct.start()
  await (await batch(0)).answer()
  const corrected = ['a', '1', '', 'b', '2', '', 'c', '3', '', 'd', '4', '']
  const patches = corrected.map((value, index) => {
    // Twelve values fill four rows of three cells straight below the printed ones: value 3 lands
    // in row index 4, column 0.
    return { rowIndex: 3 + Math.floor(index / 3), colIndex: index % 3, value }
  })
  sheet.pasteRegion(patches, 4)
  await direct.start()
  direct.chooseAction({ concernId: 'labels-out-already', action: 0 })
  void direct.start()
  const second = await batch(1)
  expect(second.pages).toEqual(['d'])
  await second.answer()
  // The number of undo steps is left open; each one is awaited before the rows are counted again.
  while (sheet.totalRows > 3) await sheet.undo()
  // Labels are looked up by row id, so the rows must come back with the ids that the first log
  // holds.
  expect(sheet.rows.map(({ id }) => id)).toEqual(project.printLogs[0]?.rowIds)
})

it('asks only whoever would print what is out beside what is not', async () => {
  const order = orderProject([row('a', '1', '2'), row('b', '2', '3'), row('c', '3', '1')])
  const page = await openPrintingPage(order, { autoClearQtyAfterPrint: false })
  const { batch, batches, sheet } = page
  const direct = useDirectPrint()
  async function printed() {
    // Read before the start, the number of batches so far is the index of the one that this start
    // will send.
    const next = batches.length
    void direct.start(direct.closeQuestion())
    const sent = await batch(next)
    await sent.answer()
    return sent.pages.join('')
  }
  const asked = async () => {
    await direct.start()
    return direct.concerns.map(({ text }) => text)
  }
  expect(await printed()).toBe('abc')
  expect(await printed()).toBe('abc')

  // One garment more of one article, and not the whole order once more.
  sheet.setCell(0, 2, '1')
  // Only b with 3 and c with 1 are unchanged, which makes the 4 labels in the question; the edited
  // row a is not named.
  const [text] = await asked()
  expect(text).toBe('第 3、4 行已经打出过 4 张，内容没有变。现在开始会再打一遍。')
  expect(await printed()).toBe('abc')

  // Another order of the same articles.
  ;['3', '4', '1'].forEach((quantity, index) => sheet.setCell(index, 2, quantity))
  expect(await printed()).toBe('abc')

  // A workbook that was corrected and imported once more, before any of it was printed.
  sheet.checkOnly([])
  // The older rows are unticked, so just the two new tables count. The first d stands at index 3,
  // thus row 5, and its 5 labels are contained in the 6 of the second.
  for (const quantity of ['5', '6']) {
    sheet.importRows('append', ORDER_COLUMNS, [row('d', '4', quantity)])
  }
  const twice = '第 5 行在后来加的表格里又列了一遍。现在开始会两遍都打，多出 5 张。'
  expect(await asked()).toEqual([twice])
})

it('asks whoever wants a label more of one of two articles', async () => {
  const order = orderProject([row('a', '1'), row('b', '2')])
  const { batch, sheet } = await openPrintingPage(order, { autoClearQtyAfterPrint: false })
  const direct = useDirectPrint()
  void direct.start()
  await (await batch(0)).answer()
  // A 1 where 4 are out is taken as one label more, not as part of those four. The question names
  // only b, and leaving b out prints the single a.
  sheet.setCell(0, 2, '1')
  await direct.start()
  const text = '第 3 行已经打出过 4 张，内容没有变。现在开始会再打一遍。'
  expect(direct.concerns).toMatchObject([{ text, actions: ['只打剩下的'] }])
  direct.chooseAction({ concernId: 'labels-out-already', action: 0 })
  void direct.start()
  expect(await batch(1)).toMatchObject({ pages: ['a'], copies: [1] })
})

it('puts labels in the place of those that a stopped job had sent', async () => {
  const order = orderProject([row('a', '1', '24')])
  const { batch, project, sheet } = await openPrintingPage(order, { autoClearQtyAfterPrint: false })
  const direct = useDirectPrint()
  void direct.start()
  const sent = await batch(0)
  // Stopping before the answer still lets the batch on its way count as out, which gives the 10
  // labels in the question.
  direct.stop()
  await sent.answer()

  sheet.setCell(0, 0, 'A')
  await direct.start()
  const text =
    '上次打到一半停了，已经打出 10 张，之后内容改过。现在开始会从第一张重新打，代替这 10 张。'
  expect(direct.concerns).toMatchObject([{ text, actions: ['只打剩下的 14 张'] }])
  void direct.start(direct.closeQuestion())
  for (const index of [1, 2, 3]) await (await batch(index)).answer()
  // All 24 are sent again, but 10 of them replace those that are out, so only 24 − 10 = 14 are
  // recorded as new.
  expect(project.printLogs.at(-1)).toMatchObject({ submittedPieces: 24, newPieces: [[14]] })
})

it('asks whoever raises the quantity of a stopped job', async () => {
  const order = orderProject([row('a', '1', '24')])
  const { batch, sheet } = await openPrintingPage(order, { autoClearQtyAfterPrint: false })
  const direct = useDirectPrint()
  void direct.start()
  const sent = await batch(0)
  direct.stop()
  await sent.answer()

  // The rest of the stopped job would be 24 − 10 = 14, while the raised quantity leaves 30 − 10 =
  // 20. As the two differ, stoppedJobAgain gives way to the question by rows, whose answer writes
  // the 20 into the cell.
  sheet.setCell(0, 2, '30')
  await direct.start()
  const text = '第 2 行已经打出过 10 张，内容没有变。现在开始会再打一遍。'
  expect(direct.concerns).toMatchObject([{ text, actions: ['只打剩下的'] }])
  direct.chooseAction({ concernId: 'labels-out-already', action: 0 })
  expect(sheet.rows[0]?.cells[2]).toBe('20')
})

it('leads to a reprint who repeats an order while the reminder names its old labels', async () => {
  const order = orderProject([row('a', '1', '3')])
  const { batch, project, sheet } = await openPrintingPage(order, { autoClearQtyAfterPrint: false })
  const direct = useDirectPrint()
  void direct.start()
  await (await batch(0)).answer()

  sheet.setCell(0, 0, 'A')
  const link = createProductLink(
    [],
    null,
    null,
    perProductColumn(() => 'B'),
    '',
  )
  // The listed '1' is the code of the only row, whose three labels still carry the old name.
  project.setProductLink({ ...link, reprintSkus: ['1'] })
  await direct.start()
  const text =
    '第 2 行已经打出过 3 张，之后内容改过。要换掉这些旧标签，请点「换掉旧标签」；继续打印会算作新的一批。'
  // The match demands exactly one concern, and its id is not the one of labelsOutAlready, so that
  // question must stay away here.
  expect(direct.concerns).toMatchObject([{ text, actions: ['换掉旧标签'] }])
  direct.chooseAction({ concernId: 'older-labels-out', action: 0 })
  // The reprint opens on the job that printed the old labels, with all 3 of them due.
  expect(useReprintStore().subject).toMatchObject({
    log: project.printLogs[0],
    due: [{ rowId: 'row_0', pieces: 3 }],
  })
})
