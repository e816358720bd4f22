/*
 * Builds a whole project in memory for tests, laying a sheet of three columns and its label
 * templates over what createEmptyProject fills in. The column keys hold it together: sheet
 * columns, element bindings and print settings all refer to the same ones.
 */
import { createEmptyProject } from '@/core/document/fillDefaults'
import { indexToColumnKey } from '@/core/document/columnKeys'
import type { Project, Template } from '@/core/document/records'
import { newElement } from '@/core/templates/newElement'

/**
 * The order counts: the first feeds the text field, the second the barcode, and the third holds
 * the quantity.
 */
export const ORDER_COLUMNS = ['品名', '条码', '数量']

/** Rows of name, barcode and quantity, with templates of 50 × 30 mm that print the first two. */
export function orderProject(rows: readonly string[][], templateNames = ['吊牌']): Project {
  const project = createEmptyProject()
  const label = { ...project.label, width: 50, height: 30 }
  const bound = (index: number) => ({
    columnBinding: { columnKey: indexToColumnKey(index), columnName: ORDER_COLUMNS[index] ?? '' },
  })
  const templates = templateNames.map((name, index): Template => {
    // Both elements fit the label of 50 × 30 mm: they reach from 3 to 47 mm across, the text from
    // 2 to 8 mm down and the barcode from 9 to 27 mm.
    const text = newElement('field', { x: 3, y: 2 }, { ...bound(0), width: 44, height: 6 }, [])
    const code = newElement('barcode', { x: 3, y: 9 }, { ...bound(1), width: 44, height: 18 }, [
      text,
    ])
    const { createdAt, updatedAt } = project.meta
    return { id: `template_${index}`, name, createdAt, updatedAt, label, elements: [text, code] }
  })
  const columns = ORDER_COLUMNS.map((name, index) => ({
    key: indexToColumnKey(index),
    name,
    width: 140,
    isBlank: false,
  }))
  // The active template is the one with index 0, so templateNames needs at least one name.
  return {
    ...project,
    label,
    templates,
    activeTemplateId: 'template_0',
    sheet: {
      ...project.sheet,
      columns,
      rows: rows.map((cells, index) => ({ id: `row_${index}`, checked: true, cells })),
    },
    printConfig: { ...project.printConfig, qtyColumnKey: 'C', barcodeColumnKey: 'B' },
  }
}
