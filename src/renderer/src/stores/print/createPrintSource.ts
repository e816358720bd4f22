import { toRaw } from 'vue'
import { printRules } from '@/config/printRules'
import { scene } from '@/config/scene'
import type { LabelLayout, Template } from '@/core/document/records'
import { clone } from '@/core/identifiers'
import { rendererIsWindows, resolvePrintOutput } from '@/core/printing/printMethod'
import type { TemplateSelection } from '@/core/printJobs/jobTemplates'
import type { PrintSource } from '@/core/printJobs/printSource'
import { rowNumberOf } from '@/core/quantity/printRange'
import { useSettingsStore } from '../settings/settingsStore'
import { useSheetStore } from '../sheet/sheetStore'
import { usePrintStore } from './printStore'

export interface JobDesign {
  readonly template: Template
  readonly label: LabelLayout
  /** Null for a job with one template. */
  readonly selection: TemplateSelection | null
  /** Labels with rendering problems, where they were rendered beforehand. */
  readonly issueCount?: number
}

/** A job for the rows of the print store's last statistics, made of copies. */
export function createPrintSource(design: JobDesign, deviceName: string): PrintSource {
  const [print, sheet, settings] = [usePrintStore(), useSheetStore(), useSettingsStore()]
  const { template, label, selection, issueCount = 0 } = design
  const { qtyColumnKey, multiplier } = sheet.printConfig
  const qtyColumnIndex = qtyColumnKey === null ? null : (sheet.qtyColumnIndex ?? -1)
  const rows = toRaw(sheet.rows)
  return {
    rows: print.rangeRowIndexes.flatMap((index) => {
      const row = rows[index]
      return row ? { id: row.id, cells: [...row.cells] } : []
    }),
    rowNumbers: print.rangeRowIndexes.map(rowNumberOf),
    columns: clone(sheet.columns),
    elements: clone(template.elements),
    label: clone(label),
    qtyColumnIndex,
    multiplier,
    deviceName,
    batchSize: settings.printBatchSize,
    method: resolvePrintOutput(settings.printMethod, deviceName, rendererIsWindows()),
    pageTitle: scene.previewTitle,
    serial: print.jobSerialInput(),
    ...(selection && copyOf(selection)),
    precheckInput: {
      hasTemplate: true,
      templateElementCount: template.elements.length,
      availablePrinters: settings.printers.map(({ name }) => name),
      selectedPrinterName: deviceName,
      qtyColumnValid: qtyColumnIndex !== -1,
      qtyColumnName: qtyColumnKey ?? '',
      issueCount,
      labelWidth: label.width,
      printerMaxWidth: printRules.maxLabelWidthMm,
      barcodeValidation: { autoCompleteCheckDigit: template.autoCompleteBarcodeCheckDigit ?? true },
    },
  }
}

function copyOf({ templates, multiTemplateMode }: TemplateSelection): TemplateSelection {
  const printed = templates.map(({ id, name, elements, label }) => ({ id, name, elements, label }))
  return { templates: clone(printed), multiTemplateMode }
}
