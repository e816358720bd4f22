/*
 * Runs imports through the whole store and looks at what a user would see: cells, names, chosen
 * columns, piece counts and history. Appending has to find the columns that are there already,
 * overwriting has to carry the choices over to other headers, and undo has to bring back the
 * former state except for serial numbers already used. The binding tests add the template store,
 * because fields follow the columns too.
 */
import { describe, expect, it } from 'vitest'
import { effectScope } from 'vue'
import { useTemplateStore } from '@/stores/template/templateStore'
import { useBindingCheck } from '@/stores/template/useBindingCheck'
import { openSheet } from './testing/openSheet'

describe('an appending import', () => {
  it('puts cells under the columns of their names and adds the others', () => {
    const { store, cells, names } = openSheet(['货号', '颜色'], ['A1', '红'])
    // Spaces around a name do not count in matching, so ' 货号' goes to column A. The second '货号 '
    // finds that column taken and becomes a new one, with its space kept in the name. The new
    // columns are C and D, and the quantities are found in C.
    store.importRows('append', [' 货号', '数量', '货号 '], [['A2', '1,200', 'again']])
    expect(names()).toEqual(['货号', '颜色', '数量', '货号 '])
    expect(cells()).toEqual(['A1 红  ', 'A2  1,200 again'])
    expect(store.printConfig.qtyColumnKey).toBe('C')
    expect(store.lastImportResult).toEqual({
      columnMatch: {
        mapping: [
          { incomingIndex: 0, existingIndex: 0 },
          { incomingIndex: 1, existingIndex: null },
          { incomingIndex: 2, existingIndex: null },
        ],
        newColumns: ['数量', '货号 '],
      },
      corrected: false,
      lostQtyColumn: false,
    })
  })

  it.each([
    {
      name: 'under another header',
      sheet: ['货号', '打印数量'],
      file: ['货号', '数量'],
      pieces: 5,
    },
    {
      name: 'under that of the chosen column',
      sheet: ['货号', '件数'],
      file: ['库存数量', '件数'],
      pieces: 5,
    },
    {
      name: 'of two others as none',
      sheet: ['货号', '打印数量'],
      file: ['库存数量', '数量'],
      pieces: 1,
    },
    {
      name: 'of a column beside it as none',
      sheet: ['库存数量', '打印数量'],
      file: ['货号', '库存数量'],
      pieces: 1,
    },
  ])('counts quantities $name', ({ sheet, file, pieces }) => {
    // The sheet's own row counts 1 piece through column B. The imported row adds 4 where its
    // quantities are recognised, 1 + 4 = 5, and nothing where they are not, which leaves 1.
    const { store } = openSheet(sheet, ['9', '1'])
    store.setQtyColumn('B')
    store.importRows('append', file, [['9', '4']])
    expect(store.totalPieces).toBe(pieces)
  })

  it('is a step even without rows', () => {
    const { store } = openSheet(['a'])
    expect([store.importRows('append', ['a'], []), store.canUndo]).toEqual([true, true])
  })
})

describe('an overwriting import', () => {
  it('keeps the chosen columns by name, or finds new ones', () => {
    const { store } = openSheet(['SKU', '件数'], ['x', '2'])
    store.setPrintConfig({ ...store.printConfig, qtyColumnKey: 'B', barcodeColumnKey: 'A' })
    // '件数' now stands first, so the quantity choice moves from B to A. No 'SKU' is left, and '条码'
    // is found for the barcodes instead. In the next import it is the other way round: '条码' is
    // followed from B to A, and '打印数量' is found in B for the lost '件数'.
    store.importRows('overwrite', ['件数', '条码'], [['7', 'y']])
    expect([store.printConfig.qtyColumnKey, store.totalPieces]).toEqual(['A', 7])
    store.importRows('overwrite', ['条码', '打印数量'], [['y', '8']])
    expect(store.printConfig).toMatchObject({ qtyColumnKey: 'B', barcodeColumnKey: 'A' })
  })

  it.each([
    {
      name: 'the second column of a name',
      chosen: 'C',
      header: ['数量', '货号', '数量'],
      kept: 'C',
    },
    { name: 'a column whose name is left once', chosen: 'C', header: ['货号', '数量'], kept: 'B' },
  ])('keeps the choice of $name', ({ chosen, header, kept }) => {
    // Both '数量' columns have the same name, so the name alone cannot tell B from C. Where two are
    // left, the second stays the second, at C; where one is left, it takes the choice, at B.
    const { store } = openSheet(['货号', '数量', '数量'], ['x', '40', '1'])
    store.setQtyColumn(chosen)
    store.importRows('overwrite', header, [])
    expect(store.printConfig.qtyColumnKey).toBe(kept)
  })

  it('looks for the quantity column again where none was chosen', () => {
    const { store } = openSheet(['货号', '数量'], ['x', '40'])
    store.setQtyColumn(null)
    store.importRows('overwrite', ['打印数量', '货号'], [['7', 'y']])
    expect(store.printConfig.qtyColumnKey).toBe('A')
  })

  it('repairs cells that are no texts and says so', () => {
    const { store, cells } = openSheet([])
    // The number 1 becomes '1', null and the missing third cell become empty texts, and 'past' is
    // dropped because there is no fourth column.
    store.importRows(
      'overwrite',
      ['a', 'b', 'c'],
      [
        [1, null],
        ['x', 'y', 'z', 'past'],
      ],
    )
    expect([cells(), store.lastImportResult?.corrected]).toEqual([['1  ', 'x y z'], true])
  })

  it('marks the rows that share a barcode', () => {
    const { store } = openSheet([])
    // Rows 0 and 2 share '1'. The two empty barcodes at the end do not count as duplicates of each
    // other.
    store.importRows('overwrite', ['条码'], [['1'], ['2'], ['1'], [''], ['']])
    expect([...store.duplicateRowIndexes]).toEqual([0, 2])
  })
})

describe('undoing an import', () => {
  it('gives the whole sheet back, with its frozen columns', () => {
    const { store } = openSheet(['a', '数量'], ['x', '2'])
    store.setQtyColumn('B')
    store.setFrozenColumnCount(2)
    const states = () => JSON.stringify([store.getSheet(), store.printConfig, store.totalPieces])
    const before = states()
    store.importRows('overwrite', ['b'], [['1'], ['2']])
    const after = states()
    // One column is left after the import, so the two frozen ones shrink to one. The text in
    // `before` still holds 2, which the undo has to restore.
    expect(store.frozenColumnCount).toBe(1)
    // The second round shows that undo and redo leave their own stored states unchanged.
    for (const _ of ['once', 'again']) {
      store.undo()
      expect(states()).toBe(before)
      store.redo()
      expect(states()).toBe(after)
    }
  })

  it('never turns back the serial numbers that labels carry already', () => {
    const { store } = openSheet(['a'], ['x'])
    const continueAt = (nextPieceIndex: number) =>
      store.setPrintConfig({ ...store.printConfig, serialContinuation: { nextPieceIndex } })
    // The step is recorded at 10, but labels go on to 25 and then 40. Undo and redo must keep the
    // number of the moment and not the one from their own state, or serial numbers would be
    // printed twice.
    continueAt(10)
    store.importRows('append', ['a'], [['y']])
    continueAt(25)
    store.undo()
    expect(store.printConfig.serialContinuation).toEqual({ nextPieceIndex: 25 })
    continueAt(40)
    store.redo()
    expect(store.printConfig.serialContinuation).toEqual({ nextPieceIndex: 40 })
  })

  it.each([
    { name: 'another column', columnKey: 'B' },
    { name: 'no column', columnKey: '' },
  ])('binds a field again to $name, also when it was moved since', ({ columnKey }) => {
    const { store } = openSheet(['a', '旧'])
    const templates = useTemplateStore()
    templates.setTemplates([], '')
    // The field has the name '颜色', which the sheet lacks at first, and a key that does not fit it.
    // The import brings that name in as column A, so the binding check moves the key there.
    templates.addElement('field', 1, 1, { columnBinding: { columnKey, columnName: '颜色' } })
    const elements = () => templates.activeTemplate?.elements ?? []
    const key = () => JSON.stringify(elements()).match(/"columnKey":"(.*?)"/)?.[1]
    // The check runs outside a component here, so it needs a scope of its own, which is stopped at
    // the end.
    const scope = effectScope()
    scope.run(() => useBindingCheck({ elements, columns: () => store.columns }))

    store.importRows('overwrite', ['颜色', 'b'], [])
    expect(key()).toBe('A')
    store.undo()
    expect(key()).toBe(columnKey)
    store.redo()
    expect(key()).toBe('A')
    // The field is no longer as the redo left it. Undo must still give it its old key back.
    templates.moveElements(
      elements().map(({ id }) => id),
      5,
      5,
    )
    store.undo()
    expect(key()).toBe(columnKey)
    scope.stop()
  })
})
