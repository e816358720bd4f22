/*
 * Checks that `resolvePreviewSource` turns the source of an element into a fixed text for one
 * label. The cases share one label context and differ in source and cells; a source that is fixed
 * already must come back as the same object.
 */
import { expect, it } from 'vitest'
import type { ElementSource } from '../document/records'
import { resolvePreviewSource } from './previewSource'

const affixes = { prefix: '#', suffix: '!', emptyBehavior: 'placeholder' } as const
const unbound = { columnKey: '', columnName: '' }
const columns = [
  { key: 'A', name: '款号', width: 65, isBlank: false },
  { key: 'B', name: '颜色', width: 65, isBlank: false },
]
/**
 * `pieceIndex` 3 gives the serial 1 + 3 × 1 = 4, padded to `0004`. One day after this `today` is
 * the 29th, as 2024 is a leap year.
 */
const label = { columns, pieceIndex: 3, rowIndex: 0, today: '2024-02-28' }

/**
 * Key and name point to different columns. The case expects `红` from the second cell, so here the
 * name decides.
 */
const color: ElementSource = { ...affixes, mode: 'column', columnKey: 'A', columnName: '颜色' }
const serial: ElementSource = {
  ...affixes,
  ...unbound,
  mode: 'serial',
  start: 1,
  step: 1,
  padLength: 4,
  increment: 'piece',
}
const date: ElementSource = {
  ...affixes,
  ...unbound,
  mode: 'date',
  format: 'YYYY-MM-DD',
  offsetDays: 1,
}

it.each<{ name: string; source: ElementSource; cells?: string[]; shows: string }>([
  { name: 'the cell of its column', source: color, shows: '# 红 !' },
  { name: 'nothing for a missing cell', source: color, cells: ['A3'], shows: '#  !' },
  { name: 'the serial number of the label', source: serial, shows: ' #0004! ' },
  { name: 'tomorrow', source: date, shows: ' #2024-02-29! ' },
  {
    name: 'why there is no such day',
    source: { ...date, offsetDays: 1e9 },
    shows: ' 日期偏移 1000000000 天超出了日历的范围 ',
  },
])('previews $name', ({ source, cells = ['A1', '红'], shows }) => {
  // Spaces around the value show where the affixes are: `# 红 !` has them in their own fields, `
  // #0004! ` inside the value. The copy proves that the source was not changed.
  const before = structuredClone(source)
  const preview = resolvePreviewSource({ source }, { ...label, row: { cells } })
  const { prefix, suffix, emptyBehavior } = preview
  expect(preview.mode === 'static' && `${prefix} ${preview.value} ${suffix}`).toBe(shows)
  expect([emptyBehavior, source]).toEqual(['placeholder', before])
})

it('leaves a fixed text as it is', () => {
  const source: ElementSource = { ...affixes, mode: 'static', value: 'a' }
  expect(resolvePreviewSource({ source }, { ...label, row: { cells: [] } })).toBe(source)
})
