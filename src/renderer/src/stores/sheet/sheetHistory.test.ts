/*
 * Drives the sheet store and the template store with seeded random edits, then checks that undo
 * and redo lead back to identical JSON. Each round notes a snapshot, makes a fixed number of
 * counted edits, undoes them all and redoes them all. A live binding check runs beside the edits,
 * so column changes also rewrite the fields bound to them. Rows appended outside the history are
 * told apart by the row count noted when the round starts.
 */
import { expect, it } from 'vitest'
import { effectScope } from 'vue'
import { useTemplateStore } from '@/stores/template/templateStore'
import { useBindingCheck } from '@/stores/template/useBindingCheck'
import { seededRandom } from '@/testing/seededRandom'
import { openSheet } from './testing/openSheet'

const STEPS = 10_000
/**
 * 10,000 steps in portions of 50 make 200 rounds. The history has to keep at least this many
 * steps, or an undo further down would answer false.
 */
const STEPS_PER_ROUND = 50
const MAX_ROWS = 40
/** Many steps on a busy computer. */
const TIMEOUT_MS = 60_000
const MAX_COLUMNS = 8
const NAMES = ['货号', '颜色', '尺码', '数量', '条码', '']

it(
  'gives both documents again, byte for byte, after any edits',
  () => {
    const { store } = openSheet(NAMES.slice(0, 4), ['A1', '红', 'M', '3'])
    store.setQtyColumn('D')
    const templates = useTemplateStore()
    templates.setTemplates([], '')
    // Six fields get the keys A to F while the sheet opens with four columns, so the last two
    // start without a column at their key.
    NAMES.forEach((columnName, i) => {
      const columnKey = 'ABCDEF'.charAt(i)
      templates.addElement('field', 1, 1, { columnBinding: { columnKey, columnName } })
    })
    const elements = () => templates.activeTemplate?.elements ?? []
    const scope = effectScope()
    scope.run(() => useBindingCheck({ elements, columns: () => store.columns }))

    const { below, some } = seededRandom(20240607)
    const name = () => NAMES[below(NAMES.length)] ?? ''
    // Read at each call because the edits change the row count; the bound is one higher than that
    // count.
    const row = () => below(store.totalRows + 1)
    const column = () => below(store.columns.length + 1)
    const text = () => ['', '3', ' 12', 'x', `${below(99)}`][below(5)] ?? ''
    const cell = () => ({ rowIndex: row(), colIndex: column(), value: text() })
    const header = () => ({ colIndex: column(), value: name() })
    const texts = () => some(6, text)
    const isLong = () => store.totalRows > MAX_ROWS
    const isWide = () => store.columns.length > MAX_COLUMNS
    const edits: (() => unknown)[] = [
      () => store.setCell(row(), column(), text()),
      () => store.setCells(some(9, cell)),
      () => store.pasteRegion(some(9, cell), isLong() ? 0 : below(4), some(2, header)),
      () =>
        store.clearCells(
          [{ startRowIndex: row(), endRowIndex: row(), startColIndex: column(), endColIndex: 1 }],
          some(1, header),
        ),
      () => store.applyAutoClear(some(5, cell)),
      () => store.setColumnName(column(), name()),
      () => store.setColumnWidth(column(), below(700)),
      () => store.setAllChecked(below(2) === 0, some(9, row)),
      () =>
        store.importRows(
          isLong() || isWide() ? 'overwrite' : 'append',
          some(5, name),
          some(5, texts),
        ),
      () => !isLong() && store.insertRows(row(), 1 + below(3)),
      () => store.deleteRows(some(5, row)),
      () => !isWide() && store.insertColumns(column(), 1 + below(2)),
      () => store.deleteColumns(some(2, column)),
      () => store.sortRows(column(), below(2) === 0 ? 'asc' : 'desc'),
    ]

    /** Without the rows behind the first ones: those were appended past the history. */
    function documents(rowCount = Infinity): string {
      const sheet = store.getSheet()
      const { totalPieces, skippedRows, abnormalRows, checkedRows } = store
      // These totals cover the whole sheet, so they are left out when rows are cut off: appended
      // rows would count in them without being in the slice, and the comparison after the undo
      // would fail.
      const counts = rowCount === Infinity && [totalPieces, skippedRows, abnormalRows, checkedRows]
      const rows = sheet.rows.slice(0, rowCount)
      return JSON.stringify([{ ...sheet, rows }, store.printConfig, templates.templates, counts])
    }

    for (let done = 0; done < STEPS; done += STEPS_PER_ROUND) {
      const rowCount = store.totalRows
      const before = documents(rowCount)
      let appended = 0
      // Has no increment of its own: an edit with a falsy answer does not count, and another one
      // is drawn until the round is full.
      for (let steps = 0; steps < STEPS_PER_ROUND;) {
        if (below(20) === 0 && !isLong()) {
          store.appendRows([{ id: `${done + steps}`, checked: true, cells: texts() }])
          appended++
        }
        if (edits[below(edits.length)]?.()) steps++
      }
      const after = documents()

      // Takes exactly as many undos as edits were counted. An edit that recorded a step but
      // answered false, or the reverse, would miss the snapshot.
      for (let step = 0; step < STEPS_PER_ROUND; step++) expect(store.undo()).toBe(true)
      expect(documents(rowCount)).toBe(before)
      // Undo leaves appended rows in place: a round that starts with 1 row and appends 3 ends its
      // undo with 4.
      expect(store.totalRows).toBe(rowCount + appended)
      for (let step = 0; step < STEPS_PER_ROUND; step++) expect(store.redo()).toBe(true)
      expect(documents()).toBe(after)
    }
    scope.stop()
  },
  TIMEOUT_MS,
)
