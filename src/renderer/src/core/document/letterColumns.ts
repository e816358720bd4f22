import { perProductColumn } from '../productData/productColumns'
import { parseProductLink, PRODUCT_LINK_KEY } from '../productData/productLink'
import { remapElement } from '../templates/columnKeyRemap'
import { indexToColumnKey, LOST_COLUMN_KEY } from './columnKeys'
import type { Project } from './records'

/**
 * The program knows columns by the letters of their positions. A file may call them otherwise; here
 * it gets these letters wherever it names a column.
 */
export function letterColumns(project: Project): Project {
  const { sheet, templates, printConfig, printLogs } = project
  const columns = sheet.columns.map((column, index) => ({
    ...column,
    key: indexToColumnKey(index),
  }))
  const letters = new Map<string, string>()
  columns.forEach(({ key: letter }, index) => {
    const key = sheet.columns[index]?.key
    // A column without a key of its own goes by its letter already.
    letters.set(key && !letters.has(key) ? key : letter, letter)
  })
  if (columns.every(({ key }) => letters.get(key) === key)) return project

  // What named no column must not find one now.
  const taken = new Set(columns.map(({ key }) => key))
  const letterOf = (key: string) => letters.get(key) ?? (taken.has(key) ? '' : key)
  const link = parseProductLink(project[PRODUCT_LINK_KEY])
  const columnKeys =
    link && perProductColumn(({ key }) => letterOf(link.columnKeys[key]) || LOST_COLUMN_KEY)
  return {
    ...project,
    sheet: { ...sheet, columns },
    templates: templates.map((template) => ({
      ...template,
      elements: template.elements.map((element) =>
        remapElement(element, ({ columnKey, columnName }) => ({
          columnKey: letterOf(columnKey),
          columnName,
        })),
      ),
    })),
    printConfig: {
      ...printConfig,
      qtyColumnKey: printConfig.qtyColumnKey && letterOf(printConfig.qtyColumnKey),
      barcodeColumnKey: printConfig.barcodeColumnKey && letterOf(printConfig.barcodeColumnKey),
    },
    printLogs: printLogs.map((log) => ({
      ...log,
      qtyColumnKey: letterOf(log.qtyColumnKey),
      barcodeColumnKey: letterOf(log.barcodeColumnKey),
    })),
    ...(link && { [PRODUCT_LINK_KEY]: { ...link, columnKeys } }),
  }
}
