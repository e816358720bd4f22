import { expect, it } from 'vitest'
import { scene } from '@/config/scene'
import { orderProject } from '@/testing/orderProject'
import { findEmptyRows } from './emptyRows'

const ORDER = ['羽绒服', 'SKU-1', '3']

it.each([
  { total: ['', '合计', '3'], asked: '第 3 行像是合计行，却要打 3 张，请先核对。' },
  { total: ['合 计', 'Total:', '3'], asked: '第 3 行像是合计行，却要打 3 张，请先核对。' },
  { total: ['合计', '', '3'], asked: '第 3 行的「条码」是空的，却要打 3 张，请先核对。' },
  { total: ['', '合计机', '3'], asked: null },
  { total: ['', '合计', ''], asked: null },
])('asks of the row $total "$asked"', ({ total, asked }) => {
  const empty = findEmptyRows(...printed([ORDER, total]))
  expect(empty && scene.controlBar.emptyRows(empty)).toBe(asked)
})

it('calls an article without a code no total, and lets a text say the word', () => {
  const [source, templates] = printed([ORDER, ['衬衫', '', '1'], ['合计', '小计', '4']])
  const empty = findEmptyRows(source, templates)
  expect(empty && scene.controlBar.emptyRows(empty)).toBe(
    '有 2 行的「条码」是空的，或像是合计行，却要打 5 张，请先核对，第一处在第 3 行。',
  )
  const texts = templates.map(({ elements }) => ({ elements: elements.slice(0, 1) }))
  expect(findEmptyRows(source, texts)).toBe(null)
})

function printed(rows: readonly string[][]) {
  const { sheet, templates } = orderProject(rows)
  return [{ ...sheet, qtyColumnIndex: 2, multiplier: 1 }, templates] as const
}
