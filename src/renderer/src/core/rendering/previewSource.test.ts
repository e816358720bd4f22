import { expect, it } from 'vitest'
import type { ElementSource } from '../document/records'
import { resolvePreviewSource } from './previewSource'

const affixes = { prefix: '#', suffix: '!', emptyBehavior: 'placeholder' } as const
const unbound = { columnKey: '', columnName: '' }
const columns = [
  { key: 'A', name: '款号', width: 65, isBlank: false },
  { key: 'B', name: '颜色', width: 65, isBlank: false },
]
const rows = [['A1', '红'], ['A2', '蓝'], ['A3'], ['A4', '黑']].map((cells) => ({ cells }))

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

it.each<{ name: string; source: ElementSource; row: number | null; sheet?: []; shows: string }>([
  { name: 'the cell of the current row', source: color, row: 1, shows: '# 蓝 !' },
  { name: 'the first row without a current one', source: color, row: null, shows: '# 红 !' },
  { name: 'the first row for one that is gone', source: color, row: 4, shows: '# 红 !' },
  { name: 'nothing for a missing cell', source: color, row: 2, shows: '#  !' },
  { name: 'nothing without rows', source: color, row: null, sheet: [], shows: '#  !' },
  { name: 'the serial number of the row', source: serial, row: 3, shows: ' #0004! ' },
  {
    name: 'the first number without rows',
    source: serial,
    row: null,
    sheet: [],
    shows: ' #0001! ',
  },
  { name: 'tomorrow', source: date, row: 0, shows: ' #2024-02-29! ' },
  {
    name: 'why there is no such day',
    source: { ...date, offsetDays: 1e9 },
    row: 0,
    shows: ' 日期偏移 1000000000 天超出了日历的范围 ',
  },
])('previews $name', ({ source, row, sheet = rows, shows }) => {
  const before = structuredClone(source)
  const preview = resolvePreviewSource({ source }, sheet, columns, row, '2024-02-28')
  const { prefix, suffix, emptyBehavior } = preview
  expect(preview.mode === 'static' && `${prefix} ${preview.value} ${suffix}`).toBe(shows)
  expect([emptyBehavior, source]).toEqual(['placeholder', before])
})

it('leaves a fixed text as it is', () => {
  const source: ElementSource = { ...affixes, mode: 'static', value: 'a' }
  expect(resolvePreviewSource({ source }, rows, columns, 0)).toBe(source)
})
