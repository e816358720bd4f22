/*
 * Tests useSearch without a dialog or grid, against a small sheet held in refs that the tests can
 * change. The fake grid writes down each jump and each clearing of a revealed row, so the tests
 * can compare both the target cells and the number of calls. Fake timers stand in for the pause in
 * typing and let the tests stop just before it ends.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { effectScope, shallowReactive, shallowRef } from 'vue'
import { appConfig } from '@/config/appConfig'
import { useSearch } from './useSearch'

/**
 * Shallow reactive, so that replacing a single row can be noticed as an edit without a new array.
 */
const rowsOf = (...rows: string[][]) => shallowReactive(rows.map((cells) => ({ cells })))

/** A sheet whose grid notes what the search asks of it. */
function searchedSheet(hiddenRow?: number) {
  // For "blue", ignoring case, the header (row -1) and rows 1 and 2 match; for "红" rows 0 and 2
  // do.
  const rows = shallowRef(rowsOf(['红色', '1'], ['blue', '2'], ['红', 'Blue'], ['', '3']))
  const headerTexts = shallowRef(['颜色 blue', '数量'])
  const qtyColumnIndex = shallowRef<number | null>(1)
  const calls: unknown[] = []
  const scope = effectScope()
  const search = scope.run(() =>
    useSearch({
      rows: () => rows.value,
      headerTexts: () => headerTexts.value,
      qtyColumnIndex: () => qtyColumnIndex.value,
    }),
  )
  if (!search) throw new Error('the scope has ended')
  const unbind = search.bind({
    jump: (...cell) => {
      calls.push(cell)
      // True tells the search that the row had been hidden. Without a hiddenRow no index equals
      // undefined, so the answer is false.
      return cell[0] === hiddenRow
    },
    clearReveal: () => void calls.push('clearReveal'),
  })
  return { search, rows, headerTexts, qtyColumnIndex, calls, scope, unbind }
}

describe('useSearch', () => {
  beforeEach(() => void vi.useFakeTimers())
  afterEach(() => void vi.useRealTimers())

  it('steps round the matching rows and lands on their quantity', () => {
    const { search, calls } = searchedSheet()
    search.setKeyword('BLUE')
    search.next()
    expect(search.counterText.value).toBe('第 1 个 / 共 3 个')
    // From the header the steps go to rows 1 and 2, wrap round to -1, and one step back wraps to 2
    // again.
    for (const step of [search.next, search.next, search.next, search.previous]) step()
    expect(calls).toEqual([-1, 1, 2, -1, 2].map((row) => [row, 1]))
    // The jump lands in the quantity column, but a hit is a cell that contains the keyword itself:
    // "Blue" in row 2, not "红" beside it.
    expect([search.isHit(2, 1), search.isHit(2, 0), search.isHit(-1, 0)]).toEqual([
      true,
      false,
      true,
    ])
  })

  it('searches when the typing pauses, and at once on a step', () => {
    const { search, calls } = searchedSheet()
    search.setKeyword('红')
    vi.advanceTimersByTime(appConfig.searchDebounceMs - 1)
    // Typing again restarts the pause, so the first keyword is never searched although nearly two
    // pauses go by in total.
    search.setKeyword('红色')
    vi.advanceTimersByTime(appConfig.searchDebounceMs - 1)
    expect([search.counterText.value, search.active.value]).toEqual(['', true])
    vi.advanceTimersByTime(1)
    expect(search.counterText.value).toBe('共 1 个')
    search.setKeyword('红')
    // The step does not wait for the pause. With no current match, going back starts at the last
    // one, row 2.
    search.previous()
    expect([search.counterText.value, calls]).toEqual(['第 2 个 / 共 2 个', [[2, 1]]])
    // The trailing space counts as part of the keyword, so nothing matches and no further jump is
    // made.
    search.setKeyword('红 ')
    search.next()
    expect([search.counterText.value, calls.length]).toEqual(['没找到', 1])
  })

  it('says when a row was hidden and when there is no quantity column', () => {
    const { search, qtyColumnIndex, calls } = searchedSheet(0)
    // Without a quantity column the jump goes to column 0.
    qtyColumnIndex.value = null
    search.setKeyword('红色')
    search.next()
    expect([calls, search.hints.value]).toEqual([
      [[0, 0]],
      ['未指定打印数量列', '该行当前被筛选隐藏，已为你临时显示'],
    ])
    search.setKeyword('')
    expect([search.hints.value, search.counterText.value, calls.at(-1)]).toEqual([
      [],
      '',
      'clearReveal',
    ])
  })

  it('keeps its matches while cells are edited and renews them with the rows or names', () => {
    const { search, rows, headerTexts } = searchedSheet()
    search.setKeyword('blue')
    search.previous()
    rows.value[1] = { cells: ['green', '2'] }
    // A new array with the same names does not count as a change, so the edited row 1 stays a hit.
    headerTexts.value = [...headerTexts.value]
    expect([search.counterText.value, search.isHit(1, 0)]).toEqual(['第 3 个 / 共 3 个', true])
    // Now the search runs afresh: the header and the edited row drop out, only row 2 is left, and
    // the position is lost.
    headerTexts.value = ['颜色', '数量']
    expect([search.counterText.value, search.isHit(1, 0)]).toEqual(['共 1 个', false])
    search.previous()
    expect(search.counterText.value).toBe('第 1 个 / 共 1 个')
    rows.value = rowsOf(['blue', 'blue'], ['blue'])
    // Rows are counted, not cells: the first row contains the keyword twice but counts once.
    expect(search.matchedRowCount.value).toBe(2)
  })

  it('clears everything when it closes', () => {
    const { search, calls, unbind } = searchedSheet()
    const stopListening = search.onClose(() => calls.push('closed'))
    search.setKeyword('红')
    search.close()
    // The pause was still running at the close; its end must not bring the search back.
    vi.runAllTimers()
    expect([search.keyword.value, search.active.value, search.isHit(0, 0)]).toEqual([
      '',
      false,
      false,
    ])
    expect(calls).toEqual(['clearReveal', 'closed'])
    stopListening()
    unbind()
    search.close()
    // After unbinding and stopping, a further close reaches neither the grid nor the listener.
    expect(calls).toHaveLength(2)
  })

  it('leaves no timer behind', () => {
    const { search, scope } = searchedSheet()
    search.setKeyword('红')
    // Ending the scope has to cancel the search that is still waiting for the pause.
    scope.stop()
    expect(vi.getTimerCount()).toBe(0)
  })
})
