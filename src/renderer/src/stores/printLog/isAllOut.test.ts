/*
 * Table-driven test of isAllOut. Each case opens a two-row sheet with its quantities in column B,
 * puts records into the project store, sets whether quantities are cleared after printing, and
 * compares the answer. The records build on one another: a full job, the same job stopped early,
 * and a reprint that completes it.
 */
import { expect, it, vi } from 'vitest'
import { loggedJob } from '@/core/printLogs/testing/loggedJob'
import { useProjectStore } from '../project/projectStore'
import { useSettingsStore } from '../settings/settingsStore'
import { openSheet } from '../sheet/testing/openSheet'
import { isAllOut } from './isAllOut'

vi.stubGlobal('api', { store: { set: async () => {} } })

const printed = loggedJob({ rowIds: ['row0', 'row1'] })
/**
 * Four of the 2 + 3 pieces went out, so one of row1 is missing. The record below supplies exactly
 * that one.
 */
const stopped = loggedJob({ ...printed, status: 'stopped', submittedPieces: 4 })
const rest = loggedJob({ id: 'rest', reprintOf: 'log', rowIds: ['row1'], rowQuantities: [1] })

it.each([
  { name: 'what was never printed', logs: [], quantities: ['2', '3'], isOut: false },
  { name: 'a job', logs: [printed], quantities: ['2', '3'], isOut: true },
  { name: 'another quantity', logs: [printed], quantities: ['2', '4'], isOut: false },
  { name: 'a stopped job', logs: [stopped], quantities: ['2', '3'], isOut: false },
  { name: 'its rest', logs: [stopped, rest], quantities: ['2', '3'], isOut: true },
  // The sheet itself says what is due: today's order may be the same as yesterday's.
  { name: 'cleared quantities', logs: [], clears: true, quantities: ['0', '0'], isOut: true },
  { name: 'the next order', logs: [printed], clears: true, quantities: ['2', '3'], isOut: false },
])('knows whether all is out: $name', ({ logs, clears = false, quantities, isOut }) => {
  const rows = quantities.map((quantity, index) => [`K${index}`, quantity])
  // The quantity column has to be chosen here: isAllOut counts by it, and the cleared cases need
  // it to be set.
  openSheet(['条码', '数量'], ...rows).store.setQtyColumn('B')
  useProjectStore().printLogs = logs
  useSettingsStore().setAutoClearQtyAfterPrint(clears)
  expect(isAllOut()).toBe(isOut)
})
