/*
 * Checks that columns with other keys get the letters of their positions, and that elements, print
 * settings and print logs follow.
 */
import { expect, it } from 'vitest'
import { loggedJob } from '../printLogs/testing/loggedJob'
import { fillDefaults } from './fillDefaults'
import { letterColumns } from './letterColumns'

const bound = (columnKey: string) => ({
  type: 'field',
  id: columnKey,
  source: { mode: 'column', columnKey, columnName: '' },
})
/**
 * The elements name both columns, two keys that no column has, and none at all.
 */
const fileWith = (...keys: string[]) =>
  fillDefaults({
    sheet: { columns: keys.map((key) => ({ key })) },
    templates: [{ id: 't', elements: ['c1', 'c2', 'B', 'Z', ''].map(bound) }],
    printConfig: { qtyColumnKey: 'c2', barcodeColumnKey: null },
    printLogs: [{ ...loggedJob(), qtyColumnKey: '', barcodeColumnKey: 'c2' }],
  })

it('tells everything that names a column its letter', () => {
  const { sheet, templates, printConfig, printLogs } = letterColumns(fileWith('c2', 'c1'))
  // The order decides, not the old name: c2 stands first and becomes A, c1 becomes B.
  expect(sheet.columns.map(({ key }) => key)).toEqual(['A', 'B'])
  // B was no column, and must not become one.
  expect(
    templates[0]?.elements.map(({ source }) => 'columnKey' in source && source.columnKey),
  ).toEqual(['B', 'A', '', 'Z', ''])
  expect(printConfig).toMatchObject({ qtyColumnKey: 'A', barcodeColumnKey: null })
  expect(printLogs[0]).toMatchObject({ qtyColumnKey: '', barcodeColumnKey: 'A' })
})

it('leaves a file alone that has the letters', () => {
  const project = fileWith('A', 'B')
  // The very same object comes back, not an equal copy.
  expect(letterColumns(project)).toBe(project)
})
