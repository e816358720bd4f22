import type { DistributionTemplateRef, TemplateVersionSummary } from '@contract/index'
import type { PrintedSheet } from './proposedColumn'

/** Content that the team's library holds already. */
export interface VersionChoice {
  extraTemplates: DistributionTemplateRef[]
  /** Some extra row has no version, and is missing above. */
  incompleteExtras: boolean
  templateVersionId: string
  templateName: string
  templateVersionNo: number
  label: TemplateVersionSummary['label']
  elementCount: number
  datasetVersionId: string
  datasetName: string
  datasetVersionNo: number
  rowCount: number
  columns: { key: string; name: string }[]
  qtyColumnKey: string | null
  barcodeColumnKey: string | null
}

interface PublishedContent {
  readonly templateId: string
  readonly extraTemplates?: readonly { readonly templateId: string }[]
  readonly datasetId: string
  readonly datasetVersionId: string
  readonly printConfig: PrintedSheet['printConfig']
}

export interface VersionPickerSettings {
  /** Where the picker starts: the revision before. Read once. */
  initial?: PublishedContent | null
  /** Gives the columns that no earlier choice gives. */
  openSheet?: PrintedSheet
  allowExtraTemplates?: boolean
}
