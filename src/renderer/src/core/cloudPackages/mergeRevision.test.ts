/*
 * Lays an office's next revision over a factory's half-printed copy with `mergeRevision` and
 * checks what survives of both. The projects are altered clones of one three-row order, so a case
 * holds little more than its difference from MASTER. A table of cases compares rows and counts
 * through `outcome`; the tests after it look closer at print records, the row range, serial
 * numbers and edited cells. The last two follow records through a second merge and into the label
 * balance.
 */
import { expect, it } from 'vitest'
import { orderProject } from '@/testing/orderProject'
import type { Project } from '../document/records'
import { labelBalance } from '../printLogs/labelBalance'
import { olderLabels } from '../printLogs/olderLabels'
import { labelTextsOf } from '../printLogs/labelTexts'
import { loggedJob } from '../printLogs/testing/loggedJob'
import { mergeRevision, readRevisionMerge } from './mergeRevision'

/**
 * With `clearsQuantities` a cell of the copy says what is left, so a changed quantity is merged as
 * a difference: 14 left of 20, now 25, gives 14 + 25 - 20 = 19.
 */
const OPTIONS = { at: '2026-10-12T08:00:00.000Z', clearsQuantities: true, keepsCells: false }
const MASTER = orderProject([
  ['羽绒服', '1001', '10'],
  ['衬衫', '1002', '20'],
  ['长裤', '1003', '30'],
])

function changed(project: Project, change: (copy: Project) => void): Project {
  // The deep clone keeps MASTER and the other shared projects as they are for later cases. What
  // `change` returns is dropped, so a bare assignment will do as its body.
  const copy = structuredClone(project)
  change(copy)
  return copy
}

/**
 * Goes by place, not by id: the first text lands in the third cell of the first row. Rows beyond
 * the given texts keep theirs.
 */
const withQuantities = (project: Project, ...quantities: string[]) =>
  changed(project, ({ sheet }) =>
    quantities.forEach((text, row) => (sheet.rows[row]!.cells[2] = text)),
  )

/** Tick, name and quantity of each row, and how many are told to have kept theirs or to be new. */
function outcome(project: Project) {
  const { columns, rows } = project.sheet
  // Looked up by header, since one case moves both columns to other places.
  const [name, qty] = ['品名', '数量'].map((header) =>
    columns.findIndex((column) => column.name === header),
  ) as [number, number]
  const { keptRows, renewedRows } = readRevisionMerge(project.cloud)!
  return [
    rows
      .map(({ checked, cells }) => `${checked ? '' : '-'}${cells[name]} ${cells[qty]}`)
      .join(', '),
    keptRows,
    renewedRows,
  ]
}

/** With another article on top, and ids that nobody knows. */
const anew = (project: Project, cells: string[]) =>
  changed(project, ({ sheet }) => {
    // The blank id lasts only until the next line, which numbers all rows: the added article
    // becomes new_0, the project's first one new_1.
    sheet.rows.unshift({ id: '', checked: true, cells })
    sheet.rows.forEach((row, index) => (row.id = `new_${index}`))
  })

/**
 * The third row has 31 left of 30 and no tick, so a case shows whether both came from the copy.
 * Where the office raises 30 to 40, the row gets 31 + 40 - 30 = 41 and the office's tick.
 */
const HALF_DONE = changed(withQuantities(MASTER, '0', '14', '31'), ({ sheet }) => {
  sheet.rows[2]!.checked = false
})
/** As the office has it that printed some of the order, and corrected it in a table below. */
const correctedBelow = (...quantities: string[]) =>
  changed(withQuantities(MASTER, ...quantities), ({ sheet }) => {
    // Replaced rows get ids of their own and quantity 0; the corrected ones keep theirs and move
    // down to indexes 3 to 5. `with` copies the cells, so the two tables share no array.
    const replaced = sheet.rows.map(({ cells }, index) => {
      return { id: `replaced_${index}`, checked: true, cells: cells.with(2, '0') }
    })
    sheet.rows.unshift(...replaced)
  })
const rename = ({ sheet }: Project) => (sheet.rows[0]!.cells[0] = '羽绒马甲')
/**
 * A quantity blank in both revisions counts as unchanged, so what the factory typed stays.
 */
const BLANK = withQuantities(MASTER, '', '', '')

function withSizes({ sheet, templates }: Project): void {
  sheet.columns.push({ ...sheet.columns[0]!, key: 'D', name: '尺码' })
  for (const row of sheet.rows) row.cells.push('M')
  // Binds the first element to the new column, so that the label depends on it.
  Object.assign(templates[0]!.elements[0]!.source, { columnKey: 'D', columnName: '尺码' })
}

// `expected` is what `outcome` returns: the rows as text, then the kept and the renewed ones. Both
// counts are 0 where the factory has not begun, even if the office changed a name.
it.each<{ name: string; next: Project; copy?: Project; sent?: Project | null; expected: unknown }>([
  {
    name: 'a name',
    next: changed(MASTER, rename),
    expected: ['羽绒马甲 0, 衬衫 14, -长裤 31', 2, 1],
  },
  {
    name: 'a quantity',
    next: withQuantities(MASTER, '10', '20', '40'),
    expected: ['羽绒服 0, 衬衫 14, 长裤 41', 2, 1],
  },
  {
    name: 'rows that come and go, in another order',
    next: changed(MASTER, ({ sheet }) => {
      sheet.rows = [
        { id: 'new', checked: true, cells: ['帽子', '9', '5'] },
        sheet.rows[1]!,
        sheet.rows[0]!,
      ]
    }),
    expected: ['帽子 5, 衬衫 14, 羽绒服 0', 2, 1],
  },
  {
    name: 'its workbook and brings it in anew, with an article on top',
    next: anew(MASTER, ['帽子', '9', '5']),
    expected: ['帽子 5, 羽绒服 0, 衬衫 14, -长裤 31', 3, 1],
  },
  {
    name: 'the same, where each id stays in its place',
    next: changed(anew(MASTER, ['帽子', '9', '5']), ({ sheet }) =>
      sheet.rows.forEach((row, index) => (row.id = `row_${index}`)),
    ),
    expected: ['帽子 5, 羽绒服 0, 衬衫 14, -长裤 31', 3, 1],
  },
  {
    name: 'a name and a quantity, in a table below that has taken over the ids',
    next: changed(correctedBelow('10', '25', '30'), ({ sheet }) => {
      sheet.rows[3]!.cells[0] = '羽绒马甲'
    }),
    expected: ['羽绒服 0, 衬衫 0, 长裤 0, 羽绒马甲 0, 衬衫 19, -长裤 31', 1, 5],
  },
  {
    name: 'a quantity, and takes the replaced table away',
    sent: correctedBelow('10', '20', '30'),
    copy: changed(correctedBelow('0', '14', '31'), ({ sheet }) => {
      sheet.rows[5]!.checked = false
    }),
    next: withQuantities(MASTER, '10', '25', '30'),
    expected: ['羽绒服 0, 衬衫 19, -长裤 31', 2, 1],
  },
  {
    name: 'the places and names of columns',
    next: changed(MASTER, ({ sheet, printConfig, templates }) => {
      sheet.columns = ['尺码', '货品', '条码', '数量'].map((header, index) => ({
        ...sheet.columns[0]!,
        key: 'ABCD'.charAt(index),
        name: header === '货品' ? '品名' : header,
      }))
      // The new column comes first, so each cell moves one place on. The quantity key and the
      // bindings of the elements must follow, or they would read the neighbouring column.
      for (const row of sheet.rows) row.cells.unshift('M')
      printConfig.qtyColumnKey = 'D'
      for (const { source } of templates[0]!.elements)
        if ('columnKey' in source) source.columnKey = source.columnKey === 'A' ? 'B' : 'C'
    }),
    expected: ['羽绒服 0, 衬衫 14, -长裤 31', 3, 0],
  },
  {
    name: 'the template',
    next: changed(MASTER, ({ templates }) => (templates[0]!.elements[0]!.x += 1)),
    expected: ['羽绒服 0, 衬衫 14, -长裤 31', 3, 0],
  },
  {
    name: 'nothing but that a column of the label is gone',
    sent: changed(MASTER, withSizes),
    copy: changed(HALF_DONE, withSizes),
    next: changed(MASTER, (next) => {
      // Rows are compared over the columns of the next revision, so one that is gone is not looked
      // at and all three rows count as kept.
      withSizes(next)
      next.sheet.columns.pop()
      for (const row of next.sheet.rows) row.cells.pop()
    }),
    expected: ['羽绒服 0, 衬衫 14, -长裤 31', 3, 0],
  },
  {
    name: "the template's name and time alone",
    next: changed(MASTER, ({ templates }) =>
      Object.assign(templates[0]!, { name: '新吊牌', updatedAt: OPTIONS.at }),
    ),
    expected: ['羽绒服 0, 衬衫 14, -长裤 31', 3, 0],
  },
  {
    name: 'a name, where the factory fills the quantities in',
    sent: BLANK,
    next: changed(BLANK, ({ sheet }) => sheet.rows.forEach((row) => (row.cells[0] += '!'))),
    expected: ['羽绒服! 0, 衬衫! 14, -长裤! 31', 0, 3],
  },
  {
    name: 'a name, and nothing is left to print',
    copy: withQuantities(MASTER, '0', '0', '0'),
    next: changed(MASTER, rename),
    expected: ['羽绒马甲 0, 衬衫 0, 长裤 0', 2, 1],
  },
  {
    name: 'a name, and nothing was begun',
    copy: MASTER,
    next: changed(MASTER, rename),
    expected: ['羽绒马甲 10, 衬衫 20, 长裤 30', 0, 0],
  },
  {
    name: 'a name, and nobody knows any more what was sent before',
    sent: null,
    next: changed(MASTER, rename),
    expected: ['羽绒马甲 0, 衬衫 14, -长裤 31', 2, 1],
  },
])('an office changes $name', ({ sent = MASTER, next, copy = HALF_DONE, expected }) => {
  // The defaults step in only for a case without the field. `sent: null` gets through as null, and
  // the merge then assumes what was sent: the copy, with the quantities of the next revision.
  expect(outcome(mergeRevision({ sent, next, copy }, OPTIONS))).toEqual(expected)
})

it('takes a changed quantity as a whole where printed ones stay in their cells', () => {
  const next = withQuantities(MASTER, '10', '25', '30')
  // The record alone makes this copy one that was begun; without it both counts would be 0, as
  // nothing else differs from MASTER.
  const copy = { ...MASTER, printLogs: [loggedJob({})] }
  const options = { ...OPTIONS, clearsQuantities: false }
  expect(outcome(mergeRevision({ sent: MASTER, next, copy }, options))).toEqual([
    '羽绒服 10, 衬衫 25, 长裤 30',
    2,
    1,
  ])
})

it('finds the rows of records whose table was brought in anew', () => {
  const rowIds = ['row_0', 'row_2']
  const order = { rowId: 'row_2', templateId: 'a', pieceCount: 2 }
  const copy = { ...HALF_DONE, printLogs: [loggedJob({ rowIds, submissionOrder: [order] })] }
  const next = anew(MASTER, ['帽子', '9', '5'])
  // Takes away the article that was row_2 when the job was printed. Its old id then goes to the
  // added one, to tempt the merge into a wrong match.
  next.sheet.rows.pop()
  // Another article must not take the place of one that is gone.
  next.sheet.rows[0]!.id = 'row_2'
  const [log] = mergeRevision({ sent: MASTER, next, copy }, OPTIONS).printLogs
  // The first article is found again as new_1. The one that is gone gets an id that no row of the
  // next revision has, and the submission order must name that same id.
  expect(log!.rowIds).toEqual(['new_1', expect.not.stringMatching(/^(row_|new_)/)])
  expect(log!.submissionOrder).toEqual([{ ...order, rowId: log!.rowIds[1] }])
})

it('takes records, the row range and the next serial numbers along', () => {
  const numbers = (nextPieceIndex: number) => ({ enabled: true, nextPieceIndex, nextRowIndex: 1 })
  // Both revisions carry the same setting, so the office has changed nothing about it and the
  // factory's count of 17 must win over 0.
  const office = changed(MASTER, ({ printConfig }) => (printConfig.serialContinuation = numbers(0)))
  const copy = changed(office, ({ printConfig, printLogs }) => {
    // Rows 3 and 4 are the second and third article. The one added on top pushes them to 4 and 5.
    Object.assign(printConfig, { rangeMode: 'rows', rangeStart: 3, rangeEnd: 4 })
    printConfig.serialContinuation = numbers(17)
    printLogs.push(loggedJob({ qtyColumnKey: 'C', barcodeColumnKey: 'B' }))
  })
  const next = changed(office, ({ sheet, printConfig }) => {
    sheet.columns = sheet.columns.toReversed()
    sheet.columns.forEach((column, index) => (column.key = 'ABC'.charAt(index)))
    sheet.rows.unshift({ id: 'new', checked: true, cells: ['帽子', '9', '5'] })
    // The added row was written in the old column order, so it has to be in the sheet before the
    // cells are turned round. Quantities then stand in A, barcodes stay in B.
    for (const row of sheet.rows) row.cells = row.cells.toReversed()
    printConfig.qtyColumnKey = 'A'
  })
  expect(mergeRevision({ sent: office, next, copy }, OPTIONS)).toMatchObject({
    printConfig: { rangeMode: 'rows', rangeStart: 4, rangeEnd: 5, serialContinuation: numbers(17) },
    printLogs: [{ qtyColumnKey: 'A', barcodeColumnKey: 'B' }],
  })
})

it('keeps cells that the factory has edited where it may', () => {
  // The office leaves this row alone, so the factory's name stays. In the first row the office's
  // new name wins.
  const copy = changed(HALF_DONE, ({ sheet }) => (sheet.rows[1]!.cells[0] = '短袖衬衫'))
  const next = changed(MASTER, rename)
  const merged = mergeRevision({ sent: MASTER, next, copy }, { ...OPTIONS, keepsCells: true })
  expect(outcome(merged)[0]).toBe('羽绒马甲 0, 短袖衬衫 14, -长裤 31')
})

it('notes on each record whose labels would come out otherwise now', () => {
  const ids = ['row_0', 'row_1', 'row_2']
  const copy = { ...HALF_DONE, printLogs: [loggedJob({ rowIds: ids, templateId: 'template_0' })] }
  const second = changed(MASTER, (next) => {
    rename(next)
    // A quantity alone makes no printed label outdated, so row_1 must be missing from
    // `changedRowIds` below.
    next.sheet.rows[1]!.cells[2] = '99'
  })
  const third = changed(second, ({ sheet, templates }) => {
    sheet.rows[2]!.cells[1] = '2003'
    templates[0]!.elements[0]!.x += 1
  })
  const merged = mergeRevision({ sent: MASTER, next: second, copy }, OPTIONS)
  expect(merged.printLogs).toEqual([{ ...copy.printLogs[0], changedRowIds: ['row_0'] }])
  // The merged copy goes in again, with the second revision as the one sent before. row_0 has not
  // changed since, yet its mark must stay beside that of row_2.
  const again = mergeRevision({ sent: second, next: third, copy: merged }, OPTIONS)
  expect(again.printLogs).toMatchObject([
    { changedRowIds: ['row_0', 'row_2'], changedTemplateIds: ['template_0'] },
  ])
})

it('finds nothing old on labels whose columns have other names and places', () => {
  const { sheet, templates, printConfig } = MASTER
  // Taken before any column moves, as the texts that the job printed.
  const labelTexts = labelTextsOf(templates, { ...sheet, ...printConfig })
  const job = loggedJob({
    rowIds: ['row_0', 'row_1', 'row_2'],
    templateId: 'template_0',
    labelTexts,
  })
  const next = changed(MASTER, (project) => {
    const [name, ...columns] = project.sheet.columns
    project.sheet.columns = [...columns, { ...name!, name: '货品名' }]
    project.sheet.columns.forEach((column, index) => (column.key = 'ABC'.charAt(index)))
    // Moves the first cell to the end, as was done with the columns: barcode, quantity, name.
    for (const row of project.sheet.rows) row.cells.push(row.cells.shift()!)
    Object.assign(project.printConfig, { qtyColumnKey: 'B', barcodeColumnKey: 'A' })
    const [text, code] = project.templates[0]!.elements
    Object.assign(text!.source, { columnKey: 'C', columnName: '货品名' })
    Object.assign(code!.source, { columnKey: 'A' })
  })
  const merged = mergeRevision(
    { sent: MASTER, next, copy: { ...MASTER, printLogs: [job] } },
    OPTIONS,
  )
  const balance = labelBalance(merged.printLogs)
  const today = { ...merged.sheet, ...merged.printConfig }
  const older = olderLabels(balance, today, merged.templates)
  // Labels must be out at all, or the empty list of older ones would prove nothing.
  expect([balance.out('row_0', 'template_0') > 0, older]).toEqual([true, []])
})
