/*
 * Builds the record for the diagnostics report from the project, sheet and template stores. It
 * reads them once per call, so the result is a snapshot and does not follow later changes.
 */
import { toSafeText } from '@bridge/checks/diagnosticsSummary'
import type { DiagnosticsSummary } from '@bridge/records'
import { useProjectStore } from '@/stores/project/projectStore'
import { useSheetStore } from '@/stores/sheet/sheetStore'
import { useTemplateStore } from '@/stores/template/templateStore'

/** The report goes to strangers: counts and names of the open project, never a cell. */
export function createDiagnosticsSummary(): DiagnosticsSummary {
  const { filePath, label, printConfig, templates } = useProjectStore()
  const { columns, totalRows } = useSheetStore()
  const { activeTemplate } = useTemplateStore()

  // Null both when no column is chosen and when the chosen key is no longer among the columns.
  // Names pass through toSafeText here as well, so they match those in columnNames.
  function columnOf(wanted: string | null) {
    const column = columns.find(({ key }) => key === wanted)
    return column ? { key: column.key, name: toSafeText(column.name) } : null
  }

  return {
    filePath,
    rowCount: totalRows,
    columnNames: columns.map(({ name }) => toSafeText(name)),
    templateCount: templates.length,
    currentTemplate: activeTemplate && {
      name: toSafeText(activeTemplate.name),
      elementCount: activeTemplate.elements.length,
    },
    paperWidthMm: label.width,
    paperHeightMm: label.height,
    quantityColumn: columnOf(printConfig.qtyColumnKey),
    barcodeColumn: columnOf(printConfig.barcodeColumnKey),
  }
}
