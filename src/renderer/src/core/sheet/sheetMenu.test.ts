/*
 * Checks three steps of the sheet's context menu one after the other: grid ranges become row and
 * column targets, the targets and the state of the sheet become a list of entries, and arrow keys
 * move a highlight through that list. The menu cases share one base input and override single
 * fields of it. Each list is flattened to plain strings first, so that order, wording and disabled
 * state are compared together.
 */
import { describe, expect, it } from 'vitest'
import { stepHighlight } from './menuHighlight'
import { resolveColumnTargets, resolveRowTargets } from './menuTargets'
import { buildSheetMenu, type SheetMenuInput } from './sheetMenu'

const rowsRange = (startRow: number, endRow: number) => ({
  startRow,
  endRow,
  startCol: 0,
  endCol: 0,
})

describe('resolveRowTargets', () => {
  // The grid shows the store rows 0, 2, 4 and so on.
  const shown = Array.from({ length: 10 }, (_, i) => i * 2)

  // Grid row 0 holds the names, so grid row r stands for `shown[r - 1]`: row 4 gives `shown[3]`,
  // store row 6. Overlapping ranges are deleted once, in ascending order.
  it.each([
    { name: 'the names row alone', ranges: [rowsRange(0, 0)], at: 0, count: 1, deleted: [] },
    { name: 'names and data', ranges: [rowsRange(0, 2)], at: 0, count: 2, deleted: [0, 2] },
    {
      name: 'several ranges: the last one decides where',
      ranges: [rowsRange(3, 5), rowsRange(8, 8), rowsRange(4, 4)],
      at: 6,
      count: 1,
      deleted: [4, 6, 8, 14],
    },
    {
      name: 'a range that reaches past the rows a filter left',
      ranges: [rowsRange(10, 12)],
      at: 18,
      count: 3,
      deleted: [18],
    },
    {
      name: 'a range wholly behind them',
      ranges: [rowsRange(12, 12)],
      at: 19,
      count: 1,
      deleted: [],
    },
  ])('$name', ({ ranges, at, count, deleted }) => {
    expect(resolveRowTargets(ranges, shown)).toEqual({
      insertAt: at,
      insertCount: count,
      deleteIndexes: deleted,
    })
  })
})

describe('buildSheetMenu', () => {
  // The second range lies within the first. Deletion counts the union, 3 rows and 2 columns, while
  // insertion follows the last range and adds one of each.
  const ranges = [
    { startRow: 1, endRow: 3, startCol: 1, endCol: 2 },
    { startRow: 2, endRow: 2, startCol: 2, endCol: 2 },
  ]
  const input: SheetMenuInput = {
    rows: resolveRowTargets(ranges, [0, 1, 2, 3]),
    columns: resolveColumnTargets(ranges),
    currentCol: 2,
    columnCount: 3,
    frozenColumnCount: 0,
    frozenHeader: true,
    readOnly: false,
    busy: false,
  }

  /** One line for each entry; a disabled one stands in brackets. */
  const lines = (change: Partial<SheetMenuInput> = {}) =>
    buildSheetMenu({ ...input, ...change }).map((entry) => {
      if (entry.type === 'separator') return '-'
      return entry.disabled ? `(${entry.label})` : entry.label
    })

  it('names what the selection covers', () => {
    expect(lines()).toEqual([
      '复制',
      '剪切',
      '粘贴',
      '升序排列',
      '降序排列',
      '-',
      '在上方插入行',
      '删除 3 行',
      '在左侧插入列',
      '删除 2 列',
      '清除内容',
      '-',
      '冻结到 C 列',
      '取消冻结首行',
    ])
  })

  it.each<{ name: string; change: Partial<SheetMenuInput>; enabled: string[] }>([
    {
      name: 'no selection',
      change: { rows: null, columns: null, currentCol: null, frozenHeader: false },
      enabled: ['冻结首行'],
    },
    {
      name: 'a read-only sheet',
      change: { readOnly: true },
      enabled: ['复制', '剪切', '粘贴', '清除内容', '冻结到 C 列', '取消冻结首行'],
    },
    {
      name: 'work under way, with the current column frozen last',
      change: { busy: true, frozenColumnCount: 3 },
      enabled: ['复制', '取消冻结列', '取消冻结首行'],
    },
  ])('$name', ({ change, enabled }) => {
    // Drops separators and bracketed labels, which leaves the enabled entries in menu order.
    expect(lines(change).filter((line) => !/^[(-]/.test(line))).toEqual(enabled)
  })

  it('never deletes the last columns nor the names row', () => {
    const all = resolveColumnTargets([{ startRow: 0, endRow: 0, startCol: 0, endCol: 2 }])
    const names = resolveRowTargets([rowsRange(0, 0)], [0, 1])
    const shown = lines({ rows: names, columns: all })
    // Positions 6 to 9 are the row and column commands, behind five commands and a separator.
    expect(shown.slice(6, 10)).toEqual([
      '在上方插入行',
      '(删除行)',
      '在左侧插入 3 列',
      '(删除 3 列)',
    ])
  })

  it('steps with the arrow keys from one enabled entry to the next', () => {
    const entries = buildSheetMenu({ ...input, readOnly: true })
    const walk = (step: 1 | -1, count: number) => {
      // The leading -1 means that nothing is highlighted yet; it is cut off again before
      // comparing.
      const visited = [-1]
      while (visited.length <= count) {
        visited.push(stepHighlight(entries, visited.at(-1) ?? -1, step))
      }
      return visited.slice(1)
    }
    // Read-only disables 3, 4 and 6 to 9, and 5 and 11 are separators. After 13 the walk wraps
    // round to 0.
    expect(walk(1, 7)).toEqual([0, 1, 2, 10, 12, 13, 0])
    // From no entry, the first step up passes the last one.
    expect(walk(-1, 3)).toEqual([12, 10, 2])
    // With no enabled entry the step must end at -1 instead of searching on.
    expect(stepHighlight([{ type: 'separator' }], -1, 1)).toBe(-1)
  })
})
