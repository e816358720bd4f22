/*
 * Pins how export names are cleaned, cut and numbered.
 */
import { expect, it } from 'vitest'
import { exportStamp, pngFileName, sanitizeBaseName } from './exportNames'

// The last case has 81 UTF-16 units, as its final character takes two; cutting at 80 would split
// that pair, so the whole character goes.
it.each([
  ['report.PDF', 'report'],
  ['a/b:c\u0007.png', 'a_b_c_'],
  ['...hidden', 'hidden'],
  ['  .  ', '标签'],
  [undefined, '标签'],
  ['长'.repeat(100), '长'.repeat(80)],
  [`${'长'.repeat(79)}𠮷`, '长'.repeat(79)],
])('%j is offered as %j', (raw, name) => {
  expect(sanitizeBaseName(raw)).toBe(name)
})

it('files of one export sort by their labels', () => {
  const stamp = exportStamp(new Date(2026, 11, 1, 5, 3, 9))
  const names = [pngFileName('发货', 0, 3), pngFileName('发货', 9, 12_345)]
  expect([stamp, ...names]).toEqual(['20261201-050309', '发货-0001.png', '发货-00010.png'])
})
