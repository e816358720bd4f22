/*
 * Extends the first template of an `orderProject` in place with a serial text, a date text and a
 * field for the quantity column.
 */
import type { Project, VariableSource } from '@/core/document/records'
import { newElement } from '@/core/templates/newElement'
import { orderProject } from '@/testing/orderProject'

const UNBOUND = {
  columnKey: '',
  columnName: '',
  prefix: '',
  suffix: '',
  emptyBehavior: 'hide',
} as const

/** An order whose labels also say a running number, the day and how many there are. */
export function numberedProject(rows: readonly string[][] = []): Project {
  const project = orderProject(rows)
  const elements = project.templates[0]!.elements
  const sources: VariableSource[] = [
    { ...UNBOUND, mode: 'serial', start: 1, step: 1, padLength: 4, increment: 'piece' },
    { ...UNBOUND, mode: 'date', format: 'YYYY-MM-DD', offsetDays: 0 },
  ]
  // Narrowed because the added texts begin at x 16.
  Object.assign(elements[0]!, { width: 12 })
  sources.forEach((source, index) => {
    // The serial spans x 16 to 25 and the date 26 to 41, which leaves 42 free for the quantity
    // field.
    const place = { x: 16 + index * 10, y: 2 }
    const text = newElement('text', place, { width: 9 + index * 6, height: 6 }, elements)
    // Pushed within the loop, so `newElement` gets the serial text among the elements when it
    // makes the date.
    elements.push({ ...text, source })
  })
  const columnBinding = { columnKey: 'C', columnName: '数量' }
  const size = { width: 6, height: 6 }
  elements.push(newElement('field', { x: 42, y: 2 }, { ...size, columnBinding }, elements))
  return project
}
