import { expect, it } from 'vitest'
import type { Project } from '@/core/document/records'
import { orderProject } from '@/testing/orderProject'
import { orderedLabels } from './orderedLabels'

const ORDER = orderProject([
  ['羽绒服', 'SKU-1', '2'],
  ['衬衫', 'SKU-2', '1'],
])

/** Of both elements, which read the name and the code. */
function bind(project: Project, ...columns: [columnKey: string, columnName: string][]): void {
  for (const [index, element] of project.templates[0]!.elements.entries()) {
    const [columnKey, columnName] = columns[index]!
    element.source = { ...element.source, mode: 'column', columnKey, columnName }
  }
}

it.each<{ name: string; change: (project: Project) => unknown; isSame: boolean }>([
  {
    name: 'a sorted table',
    change: ({ sheet }) => (sheet.rows = sheet.rows.toReversed()),
    isSame: true,
  },
  {
    name: 'a note beside them',
    change({ sheet }) {
      sheet.columns.push({ key: 'D', name: '备注', width: 90, isBlank: false })
      sheet.rows[0]!.cells.push('已打')
    },
    isSame: true,
  },
  {
    name: 'a column before theirs',
    change(project) {
      const { columns, rows } = project.sheet
      columns.unshift({ key: 'A', name: '款号', width: 90, isBlank: false })
      columns.forEach((column, index) => (column.key = 'ABCD'[index]!))
      for (const { cells } of rows) cells.unshift('1')
      project.printConfig.qtyColumnKey = 'D'
      bind(project, ['B', '品名'], ['C', '条码'])
    },
    isSame: true,
  },
  {
    name: 'another text',
    change: ({ sheet }) => (sheet.rows[0]!.cells[1] = 'SKU-3'),
    isSame: false,
  },
  {
    name: 'another quantity',
    change: ({ sheet }) => (sheet.rows[0]!.cells[2] = '3'),
    isSame: false,
  },
  { name: 'other ticks', change: ({ sheet }) => (sheet.rows[0]!.checked = false), isSame: false },
  {
    name: 'another column',
    change: (project) => bind(project, ['A', '品名'], ['A', '品名']),
    isSame: false,
  },
  {
    name: 'an element elsewhere',
    change: ({ templates }) => (templates[0]!.elements[0]!.x = 9),
    isSame: false,
  },
])('$name leaves the same labels: $isSame', ({ change, isSame }) => {
  const changed = structuredClone(ORDER)
  change(changed)
  const [before, after] = [ORDER, changed].map((project) =>
    orderedLabels({ ...project, template: project.templates[0]! }),
  )
  expect(after === before).toBe(isSame)
})
