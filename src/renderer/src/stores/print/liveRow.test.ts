/*
 * Checks that a live row already in use follows its sources: the serial settings of the sheet and
 * the calendar day.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { openSheet } from '../sheet/testing/openSheet'
import { useUiStore } from '../ui/uiStore'
import { useLiveRow } from './liveRow'

// Fake timers would otherwise stay in place for later tests.
afterEach(() => void vi.useRealTimers())

it('gives each row the number that comes next', () => {
  const { store: sheet } = openSheet(['数量'], ['2'], ['5'])
  const [live, ui] = [useLiveRow(), useUiStore()]
  const shown = () => [live.content.pieceIndex, live.content.rowIndex]
  ui.sheetCurrentRow = 1
  // The second row is current, yet both indexes are 0: they come from the serial settings, not
  // from the row's position.
  expect(shown()).toEqual([0, 0])
  const serialContinuation = { enabled: true, nextPieceIndex: 40, nextRowIndex: 7 }
  sheet.setPrintConfig({ ...sheet.printConfig, serialContinuation })
  expect(shown()).toEqual([40, 7])
})

it('has the date of today, also on a screen that was open yesterday', () => {
  vi.useFakeTimers({ now: new Date(2026, 11, 31, 23, 59) })
  openSheet(['数量'], ['2'])
  const live = useLiveRow()
  expect(live.content.today).toBe('2026-12-31')
  // Two minutes after 23:59 it is past midnight, while store and sheet stay as they were.
  vi.advanceTimersByTime(120_000)
  expect(live.content.today).toBe('2027-01-01')
})
