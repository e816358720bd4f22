/*
 * Pins what saved projects depend on: the cell hash, how a stored link or binding is read back,
 * and how typed style numbers and times are understood.
 */
import { expect, it } from 'vitest'
import { garments, rowOf } from '@tests/productData/catalogue'
import { productAutoBindings } from './autoBindings'
import { hashCell } from './baseline'
import { formatTime } from './formatTime'
import { parseStyleList } from './importScopes'
import { importedColumnKeys } from './loadPlan'
import { createProductLink, parseProductLink } from './productLink'

const link = createProductLink(
  garments(1).map(rowOf),
  ['1'],
  '7',
  importedColumnKeys(undefined, 0),
  'now',
)

it('hashes code units as stored files expect', () => {
  expect(['', 'abc', '款号'].map(hashCell)).toEqual(['811c9dc5', '1a47e90b', 'a7420ae2'])
})

it.each([
  { version: 2 },
  { loadedAt: undefined },
  { columnKeys: { ...link.columnKeys, size: '' } },
])('is no link with %o', (damage) => expect(parseProductLink({ ...link, ...damage })).toBeNull())

// The strict comparison also demands that `importScopes` is absent, not undefined: its first entry
// has no `styleNos` and its second is no record.
it('drops the damaged parts of a link one by one', () => {
  const stored = {
    ...link,
    baseline: { ...link.baseline, short: { u: '', h: '0'.repeat(103) } },
    scopeStyleNos: ['1', 2],
    importScopes: [{ suppliers: [] }, null],
    reprintSkus: 'a',
    other: true,
  }
  expect(parseProductLink(stored)).toStrictEqual(link)
})

// Of the two entries for a.NRLP the later one supplies the supplier; an empty supplier is kept, a
// missing or numeric one is not.
it('keeps of stored bindings the sound ones, each path once', () => {
  const stored = [
    { path: 'a.NRLP', supplier: null },
    { path: 'b.nrlp' },
    { path: 'c.bvkp', supplier: null },
    { path: 'd.nrlp', supplier: 1 },
    { path: 'a.NRLP', supplier: '' },
    null,
  ]
  expect(productAutoBindings(stored)).toEqual([{ path: 'a.NRLP', supplier: '' }])
})

// A time without an offset is read as local, so the expected hour holds in every time zone.
it('reads style numbers and times as people write them', () => {
  expect(parseStyleList(' 01，02、01;\n03　04；')).toEqual(['01', '02', '03', '04'])
  expect(['2026-03-07T09:05', 'never', null].map(formatTime)).toEqual(['3月7日 09:05', null, null])
})
