import { printRules } from '@/config/printRules'
import { scene } from '@/config/scene'
import type { LabelLayout, Template } from '@/core/document/records'
import type { TemplateSelection } from '@/core/printJobs/jobTemplates'
import type { PrintSource } from '@/core/printJobs/printSource'
import { useSettingsStore } from '../settings/settingsStore'
import { useSheetStore } from '../sheet/sheetStore'
import { sheetLabels } from './sheetLabels'

interface JobDesign {
  readonly template: Template
  readonly label: LabelLayout
  /** Null for a job with one template. */
  readonly selection: TemplateSelection | null
  /** Labels with rendering problems, where they were rendered beforehand. */
  readonly issueCount?: number
}

/** A job for the sheet as it is, with the settings of this moment. */
export function createPrintSource(design: JobDesign, deviceName: string): PrintSource {
  const settings = useSettingsStore()
  const { template, label, selection, issueCount = 0 } = design
  const { elements, autoCompleteBarcodeCheckDigit } = template
  const labels = sheetLabels({ elements, autoCompleteBarcodeCheckDigit, label, ...selection })
  return {
    ...labels,
    deviceName,
    batchSize: settings.printBatchSize,
    settings: settings.printSettingsFor(deviceName),
    pageTitle: scene.previewTitle,
    precheckInput: {
      hasTemplate: true,
      templateElementCount: elements.length,
      availablePrinters: settings.printers.map(({ name }) => name),
      selectedPrinterName: deviceName,
      lostQtyColumnKey: useSheetStore().lostQtyColumnKey,
      issueCount,
      labelWidth: label.width,
      printerMaxWidth: printRules.maxLabelWidthMm,
    },
  }
}
