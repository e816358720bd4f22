import { afterEach, expect, it, vi } from 'vitest'
import { planLabels } from '@/core/printJobs/planLabels'
import { piecePosition } from '@/core/serial/rowOrigin'
import { openSheet } from '../sheet/testing/openSheet'
import { useUiStore } from '../ui/uiStore'
import { useLiveRow } from './liveRow'
import { sheetLabels } from './sheetLabels'
import { createEmptyProject } from '@/core/document/fillDefaults'

afterEach(() => void vi.useRealTimers())

it('gives each row the number that the next job gives its first label', () => {
  const { store: sheet } = openSheet(['数量'], ['2'], [''], ['5'], ['x'], ['3'], ['1'])
  const [live, ui] = [useLiveRow(), useUiStore()]
  const serialContinuation = { enabled: true, nextPieceIndex: 40, nextRowIndex: 7 }
  sheet.setPrintConfig({ ...sheet.printConfig, qtyColumnKey: 'A', serialContinuation })
  sheet.setRowChecked(2, false)

  const { label } = createEmptyProject()
  const { source, origins } = planLabels(sheetLabels({ elements: [], label }), new Date(), {
    pageLayout: () => label,
  })
  const printed = source.rows.map(({ id }, index) => [id, piecePosition(origins[index]!, 0)])
  const shown = source.rowNumbers.map((rowNumber) => {
    ui.sheetCurrentRow = rowNumber - 2
    const { row, pieceIndex, rowIndex } = live.content
    return [row.id, { pieceIndex, rowIndex }]
  })
  expect(shown).toEqual(printed)
  expect(shown.at(-1)).toMatchObject([{}, { pieceIndex: 45, rowIndex: 11 }])

  sheet.setCell(1, 0, '10')
  expect(live.content.pieceIndex).toBe(55)
})

it('has the date of today, also on a screen that was open yesterday', () => {
  vi.useFakeTimers({ now: new Date(2026, 11, 31, 23, 59) })
  openSheet(['数量'], ['2'])
  const live = useLiveRow()
  expect(live.content.today).toBe('2026-12-31')
  vi.advanceTimersByTime(120_000)
  expect(live.content.today).toBe('2027-01-01')
})
