import type { DistributionTemplateRef, TemplateVersionSummary } from '@contract/index'

/** Content that the team's library holds already. */
export interface VersionChoice {
  extraTemplates: DistributionTemplateRef[]
  /** Some extra row has no version, and is missing above. */
  incompleteExtras: boolean
  templateVersionId: string
  templateName: string
  templateVersionNo: number
  label: TemplateVersionSummary['label']
  datasetVersionId: string
  datasetName: string
  datasetVersionNo: number
  rowCount: number
  columns: { key: string; name: string }[]
  qtyColumnKey: string | null
  barcodeColumnKey: string | null
}

export interface VersionPickerSettings {
  /** Where the picker starts; read once. */
  initial?: { templateId: string; datasetId: string; extraTemplateIds: readonly string[] } | null
  /** Column keys, best first. */
  preferredQty?: readonly (string | null)[]
  preferredBarcode?: readonly (string | null)[]
  allowExtraTemplates?: boolean
}
