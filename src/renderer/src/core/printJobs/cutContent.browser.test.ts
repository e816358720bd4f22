import { expect, it } from 'vitest'
import { orderProject } from '@/testing/orderProject'
import { loadLabelTools } from '../rendering/labelTools'
import { findCutElements } from './cutContent'
import { labelSourceOf } from './labelSource'
import { planLabels } from './planLabels'

await loadLabelTools()

it('names the first row whose label says less than its design, for each element', () => {
  const rows = [
    ['羽绒服', 'SKU-1', '1'],
    ['女式加厚连帽羽绒服中长款冬季新款修身保暖外套大码', 'SKU-2', '1'],
    ['衬衫', 'SKU-2026-WINTER-COAT-3', '1'],
  ]
  const { templates, sheet, printConfig, label } = orderProject(rows)
  const elements = templates[0]?.elements ?? []
  for (const { barcode } of elements) {
    if (barcode) Object.assign(barcode, { symbology: 'datamatrix', moduleWidth: 3 })
  }
  const source = labelSourceOf(sheet, printConfig, { elements, label })
  const plan = planLabels(source, new Date(), { pageLayout: () => ({ cols: 1, rows: 1 }) })
  const search = findCutElements(plan)
  let found = search.next()
  while (!found.done) found = search.next()
  expect(found.value).toMatchObject([
    { rowNumber: 3, detail: expect.stringContaining('会打成「') },
    { rowNumber: 4, detail: expect.stringContaining('「SKU-2026-WINTER-COAT-3」太长') },
  ])
})
