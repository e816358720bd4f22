import { scene } from '@/config/scene'
import type { LabelElement, SheetColumn } from '@/core/document/records'
import { isKnownElement } from '@/core/elements/isKnownElement'

/** Codes that read a column show the one that the bar names. Jobs and exports know nothing of this. */
export function elementsForCurrentCodeColumn(
  elements: readonly LabelElement[],
  columnKey: string | null,
  columns: readonly SheetColumn[],
): LabelElement[] {
  const column = columns.find(({ key }) => key === columnKey)
  return elements.map((element) => {
    const { type, source } = element
    const isCode = type === 'barcode' || type === 'qrcode'
    if (!column || !isCode || source.mode !== 'column') return element
    return { ...element, source: { ...source, columnKey: column.key, columnName: column.name } }
  })
}

/** The layout of a label for which the sheet has no data yet. */
export function elementsForPlaceholder(elements: readonly LabelElement[]): LabelElement[] {
  return elements.map((element) => {
    if (!isKnownElement(element) || element.source.mode !== 'column') return element
    const { columnName, prefix, suffix, emptyBehavior } = element.source
    const value =
      element.type === 'field'
        ? scene.designer.fieldPlaceholder(columnName)
        : scene.controlBar.previewCodePlaceholder
    return { ...element, source: { mode: 'static', value, prefix, suffix, emptyBehavior } }
  })
}
