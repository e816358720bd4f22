/*
 * Checks how sheet rows are handed to the products that replace them, and which SKUs end up due
 * for a reprint.
 */
import { expect, it } from 'vitest'
import { garment, rowOf, tagProject } from '@tests/productData/catalogue'
import { autoProductColumns } from './linkedColumns'
import { keptRows } from './loadPlan'
import { createProductLink } from './productLink'

const product = (sku: string, more: object = {}) => ({ ...garment(0), sku, ...more })

/**
 * Each letter of `skus` becomes one sheet row, with ids counting from row_0. "gone" is due
 * beforehand but is no product here, so it has to drop out.
 */
function replace(skus: string, next: ReturnType<typeof product>[], printed: string[] = []) {
  const project = tagProject([...skus].map((sku) => product(sku)))
  const link = createProductLink([], null, null, autoProductColumns(project)!, '')
  const reprintSkus = ['d', 'gone']
  return keptRows(next.map(rowOf), project.sheet, { ...link, reprintSkus }, new Set(printed))
}

// For "aab" and "ba", b takes row_2 and a takes row_0; row_1 is left over.
it.each([
  { name: 'twice in the sheet', sheet: 'aab', data: 'ba', rowIds: ['row_2', 'row_0'] },
  { name: 'twice in the data', sheet: 'ab', data: 'aba', rowIds: ['row_0', 'row_1', undefined] },
])('gives each row to one product, also where one is $name', ({ sheet, data, rowIds }) => {
  const next = [...data].map((sku) => product(sku))
  expect(replace(sheet, next).rowIds).toEqual(rowIds)
})

// Only a is added: b differs just in its quantity, which is not compared, and c was not printed.
it('calls due what was printed with other texts, and what was due before and is still there', () => {
  const dear = { retail_price: '259' }
  const next = [
    product('a', dear),
    product('b', { print_qty: '9' }),
    product('c', dear),
    product('d'),
  ]
  expect(replace('abcd', next, ['row_0', 'row_1', 'row_3']).reprintSkus).toEqual(['d', 'a'])
})
