import { expect, it } from 'vitest'
import type { ElementSource } from '../document/records'
import { newElement } from '../templates/newElement'
import { buildExportPage } from './exportPage'
import { sourceOf } from './testing/sourceOf'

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

function sourceWith(...quantities: string[]) {
  const rows = quantities.map((quantity) => ['', '', quantity])
  const source = sourceOf(rows, { serial: { pieceOffset: 10 } })
  const elements = [{ ...newElement('text', { x: 0, y: 0 }, { width: 40 }, []), source: serial }]
  return { ...source, elements, label: { ...source.label, width: 45.5, cols: 2 } }
}
const exported = (source: ReturnType<typeof sourceWith>) => buildExportPage(source, '', new Date())

it('gives every piece a page and goes on with the numbers of the last job', async () => {
  const { html, pieces, pageSizeMicrons } = await exported(sourceWith('2', '', '1'))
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

it('has no document without labels', async () => {
  expect(await exported(sourceWith('0', ''))).toMatchObject({ html: '', pieces: 0 })
})

it('leaves the template alone whose column has moved', async () => {
  const binding = { columnBinding: { columnKey: 'A', columnName: '数量' } }
  const source = {
    ...sourceWith('2'),
    elements: [newElement('field', { x: 0, y: 0 }, binding, [])],
  }
  const before = structuredClone(source.elements)
  expect((await exported(source)).html).toContain('>2<')
  expect(source.elements).toEqual(before)
})
