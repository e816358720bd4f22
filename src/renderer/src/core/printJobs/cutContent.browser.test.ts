import { expect, it } from 'vitest'
import { newElement } from '../templates/newElement'
import { loadLabelTools } from '../rendering/labelTools'
import { runAtOnce } from '../slices'
import { findCutTexts } from './cutContent'
import { planLabels } from './planLabels'
import { sourceOf } from './testing/sourceOf'

await loadLabelTools()

const long = '女式加厚连帽羽绒服中长款冬季新款修身保暖外套大码'

it('names each text that the edge of the label cuts once, and nothing that is cut by design', () => {
  const name = { columnBinding: { columnKey: 'A', columnName: '品名' } }
  const code = { columnBinding: { columnKey: 'B', columnName: '条码' } }
  const elements = [
    newElement('field', { x: 40, y: 2 }, { ...name, width: 30 }, []),
    newElement('field', { x: 2, y: 8 }, { ...name, width: 20 }, []),
    newElement('rect', { x: 45, y: 2 }, { width: 20 }, []),
    newElement('line', { x: -5, y: 2 }, { width: 20 }, []),
    newElement('barcode', { x: 2, y: 12 }, { ...code, width: 30, height: 16 }, []),
  ]
  Object.assign(elements[4]?.barcode ?? {}, { symbology: 'datamatrix', moduleWidth: 3 })
  const rows = [
    ['衬衫', 'SKU-1', '1'],
    [long, 'SKU-2026-WINTER-COAT-2', '1'],
    [long, 'SKU-3', '1'],
    ['羊绒大衣外套', 'SKU-4', '0'],
    ['羊绒大衣外套', 'SKU-5', '1'],
  ]
  const source = { ...sourceOf(rows), elements }
  const plan = planLabels(source, new Date(), { pageLayout: () => ({ cols: 1, rows: 1 }) })
  expect(runAtOnce(findCutTexts(plan)).map(({ rowNumber, text }) => [rowNumber, text])).toEqual([
    [3, long],
    [6, '羊绒大衣外套'],
  ])
})

it.each([
  { text: '30度以下手洗\n不可漂白', heightMm: 4, lost: '「不可漂白」这行字放不下，打不出来' },
  { text: '手洗\r\n不可漂白\r\n晾干', heightMm: 4, lost: '「不可漂白」等 2 行字放不下，打不出来' },
  { text: `${long}\n大码`, heightMm: 12, lost: '「大码」这行字放不下，打不出来' },
  { text: `大码\n${long}`, heightMm: 12, lost: null },
  { text: '30度以下手洗\n\n', heightMm: 4, lost: null },
])('names the lines of a cell or a template that have no room: $text', (row) => {
  const { text, heightMm: height, lost } = row
  const binding = { columnBinding: { columnKey: 'A', columnName: '品名' } }
  const cell = newElement('field', { x: 2, y: 2 }, { ...binding, width: 30, height }, [])
  const own = newElement('text', { x: 2, y: 16 }, { width: 30, height }, [])
  Object.assign(own.source, { value: text })
  const source = { ...sourceOf([[text, '', '1']]), elements: [cell, own] }
  const plan = planLabels(source, new Date(), { pageLayout: () => ({ cols: 1, rows: 1 }) })
  const details = runAtOnce(findCutTexts(plan)).map(({ detail }) => detail)
  expect(details).toEqual(lost === null ? [] : [lost, lost])
})
