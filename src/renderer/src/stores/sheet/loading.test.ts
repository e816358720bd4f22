/*
 * Loads sheets that are damaged, extended or invalid and checks what the store makes of them:
 * repaired where that is possible, otherwise refused as a whole. It also tells a load from an edit
 * by the generation number and the history.
 */
import { describe, expect, it } from 'vitest'
import { openSheet, sheetOf } from './testing/openSheet'

describe('a loaded sheet', () => {
  it('is repaired to one text for each column, lettered keys and possible widths', () => {
    const { store } = openSheet([])
    const sheet = sheetOf(['a', 'b', 'c'], [['1'], ['1', '2', '3', '4']])
    const [a, b, c] = sheet.columns
    if (!a || !b || !c) throw new Error('three columns')
    store.setSheet({
      ...sheet,
      columns: [{ ...a, key: 'C', width: 1000 }, { ...b, key: 'F', width: 10 }, c],
      frozenColumnCount: 3.7,
    })
    // Keys follow the place and not the file: 'C' and 'F' become A and B. The widths 1000 and 10
    // are brought to the limits 600 and 30, and 3.7 frozen columns become 3.
    expect(store.columns.map(({ key, width }) => [key, width])).toEqual([
      ['A', 600],
      ['B', 30],
      ['C', 65],
    ])
    expect(store.rows.map(({ cells }) => cells)).toEqual([
      ['1', '', ''],
      ['1', '2', '3'],
    ])
    expect(store.frozenColumnCount).toBe(3)
  })

  it('goes back into the file with what later versions know, and not with notes of older ones', () => {
    const { store } = openSheet([])
    const sheet = sheetOf(['a'], [['1']])
    const extended = {
      ...sheet,
      tint: 'red',
      columns: sheet.columns.map((column) => ({ ...column, key: 'A', note: 'n' })),
      rows: sheet.rows.map((row) => ({ ...row, mark: 1 })),
    }
    // These fields and each row's `table` are dropped on loading, while `tint`, `note` and `mark`
    // must survive.
    const ofImports = { importedTables: [['a']], rowsKnownAgain: [0], cutRows: [0] }
    const rows = extended.rows.map((row) => ({ ...row, table: 0 }))
    store.setSheet({ ...extended, ...ofImports, rows })
    expect(store.getSheet()).toEqual(extended)
  })

  it('stays as it was when a cell of the next one is no text', () => {
    const { store, cells } = openSheet(['a'], ['1'])
    // The way through JSON puts the number 2 where the types allow only a text.
    const broken = JSON.parse(JSON.stringify(sheetOf(['a'], [['2']])).replace('"2"', '2'))
    expect(() => store.setSheet(broken)).toThrow('单元格内容必须是字符串')
    expect([cells(), store.sheetGeneration]).toEqual([['1'], 1])
  })

  it('alone begins a new generation, with an empty history', () => {
    const { store } = openSheet(['a'], ['1'])
    store.setCell(0, 0, '2')
    store.importRows('overwrite', ['b'], [['1']])
    store.undo()
    // The edit and the import left the generation at 1. After one undo the edit can still be
    // undone and the import redone.
    expect([store.sheetGeneration, store.canUndo, store.canRedo]).toEqual([1, true, true])
    store.setSheet(store.getSheet())
    expect([store.sheetGeneration, store.canUndo, store.canRedo]).toEqual([2, false, false])
  })
})
