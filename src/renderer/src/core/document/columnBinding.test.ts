/*
 * Looks up columns in one small sheet under two brands and checks both the position found and the
 * status given for it. Each brand has its own table of references, and every row runs against a
 * module loaded for that brand. The last test covers an element whose source mode is unknown.
 */
import { afterEach, describe, expect, it, vi } from 'vitest'
import { positionsRead } from './columnBinding'
import type { LabelElement, SheetColumn } from './records'

const column = (key: string, name: string): SheetColumn => ({
  key,
  name,
  width: 65,
  isBlank: false,
})
/**
 * The headers cover the awkward cases: a leading space, an empty name, and one name that stands at
 * both B and D.
 */
const COLUMNS = [column('A', ' SKU'), column('B', '颜色'), column('C', ''), column('D', '颜色')]

/** The brand is built in, so each brand loads the rule anew. */
async function loadFor(brand: string) {
  // Without the reset, the import would return the cached module, still bound to the brand loaded
  // before.
  vi.resetModules()
  vi.stubEnv('VELMORA_BRAND', brand)
  return import('./columnBinding')
}
afterEach(() => vi.unstubAllEnvs())

// In the first brand the header wins over the letter: A with 颜色 gives 1, the first column of that
// name. In the second, B with SKU stays at 1 and only the status shows the mismatch.
describe.each([
  {
    brand: 'brenvik',
    cases: [
      { columnKey: 'B', columnName: 'SKU\u3000', index: 0, status: 'byName' },
      { columnKey: 'D', columnName: '颜色', index: 3, status: 'byName' },
      { columnKey: 'A', columnName: '颜色', index: 1, status: 'byName' },
      { columnKey: 'B', columnName: '尺码', index: 1, status: 'byKey' },
      { columnKey: 'A', columnName: 'sku', index: 0, status: 'byKey' },
      { columnKey: 'C', columnName: ' ', index: 2, status: 'byName' },
      { columnKey: 'B', columnName: '', index: 1, status: 'byKey' },
      { columnKey: 'X', columnName: '尺码', index: -1, status: 'lost' },
    ],
  },
  {
    brand: 'norlune',
    cases: [
      { columnKey: 'B', columnName: ' 颜色', index: 1, status: 'byColumn' },
      { columnKey: 'B', columnName: 'SKU', index: 1, status: 'byKey' },
      { columnKey: 'B', columnName: '', index: 1, status: 'byColumn' },
      { columnKey: 'C', columnName: 'SKU', index: 2, status: 'byColumn' },
      { columnKey: 'X', columnName: 'SKU', index: -1, status: 'lost' },
    ],
  },
])('in the brand $brand', ({ brand, cases }) => {
  it.each(cases)('$columnKey with header "$columnName" is $status', async (example) => {
    const { findColumnBinding } = await loadFor(brand)
    const { index, status } = example
    expect(findColumnBinding(COLUMNS, example)).toEqual({ index, status })
  })
})

it('knows of no columns that an element of a newer version reads', () => {
  const foreign = JSON.parse('{ "type": "hologram", "source": { "mode": "formula" } }')
  expect(positionsRead([foreign as LabelElement], COLUMNS)).toEqual([])
})
