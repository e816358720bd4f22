/*
 * Builds export pages from tiny sheets with a single quantity column, and checks pages, serial
 * numbers, page size and that the template stays as it was.
 */
import { expect, it } from 'vitest'
import type { ElementSource } from '../document/records'
import { newElement } from '../templates/newElement'
import { buildExportPage, type ExportSource } from './exportPage'

const serial: ElementSource = {
  mode: 'serial',
  start: 1,
  step: 1,
  padLength: 3,
  increment: 'piece',
  columnKey: '',
  columnName: '',
  prefix: 'No.',
  suffix: '',
  emptyBehavior: 'blank',
}

/**
 * Each argument becomes a row whose one cell is its quantity.
 */
function sourceWith(...quantities: string[]): ExportSource {
  return {
    rows: quantities.map((cell, index) => ({ id: `r${index}`, cells: [cell] })),
    columns: [{ key: 'A', name: '数量', width: 65, isBlank: false }],
    elements: [{ ...newElement('text', { x: 0, y: 0 }, { width: 40 }, []), source: serial }],
    label: { width: 45.5, height: 30 },
    qtyColumnIndex: 0,
    multiplier: 1,
    serial: { pieceOffset: 10 },
    title: '打印预览',
  }
}

it('gives every piece a page and goes on with the numbers of the last job', () => {
  // The quantities give 2 + 0 + 1 pieces. The offset of 10 moves the first number from 1 to 11,
  // and padding to three digits makes it 011.
  const { html, pieces, pageSizeMicrons } = buildExportPage(sourceWith('2', '', '1'), new Date())
  expect(html.match(/<div class="page">|No\.\d+/g)).toEqual([
    '<div class="page">',
    'No.011',
    '<div class="page">',
    'No.012',
    '<div class="page">',
    'No.013',
  ])
  expect([pieces, pageSizeMicrons]).toEqual([3, { width: 45500, height: 30000 }])
})

it('has no document without labels', () => {
  // Zero and an empty cell both count as no label.
  expect(buildExportPage(sourceWith('0', ''), new Date())).toMatchObject({ html: '', pieces: 0 })
})

it('leaves the template alone whose column has moved', () => {
  // The sheet has 数量 under key A, the binding says C. The name finds the column, but the element
  // must keep its old key.
  const binding = { columnBinding: { columnKey: 'C', columnName: '数量' } }
  const source = {
    ...sourceWith('2'),
    elements: [newElement('field', { x: 0, y: 0 }, binding, [])],
  }
  const before = structuredClone(source.elements)
  expect(buildExportPage(source, new Date()).html).toContain('>2<')
  expect(source.elements).toEqual(before)
})
