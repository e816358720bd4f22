import type { PlannedStart } from '@bridge/records'
import { printRules } from '@/config/printRules'
import { jobLayout } from '@/core/printJobs/jobLayout'
import { sampleCodes } from '@/core/templates/sampleCodes'
import {
  emptyTemplateReceived,
  printPrecheckMessage,
  sampleCodeReceived,
  type PrecheckIssue,
} from '@/utils/errorMessages'
import { usePrinterPolicyStore } from '../printerPolicy/printerPolicyStore'
import type { StartConcern } from './startConcerns'

/** What a design says of itself, whatever the rows hold. */

export function emptyTemplate({ source }: PlannedStart): StartConcern | null {
  const { templates } = jobLayout({ ...source, rows: [] })
  if (templates.every(({ elements }) => elements.length > 0)) return null
  return concern({ kind: 'template-empty' }, emptyTemplateReceived)
}

export function sampleCode({ source }: PlannedStart): StartConcern | null {
  const { templates } = jobLayout({ ...source, rows: [] })
  const [sample] = sampleCodes(templates.flatMap(({ elements }) => elements))
  if (!sample) return null
  const elementName = sample.name
  return concern({ kind: 'sample-code', elementName }, sampleCodeReceived(elementName))
}

export function labelTooWide({ source }: PlannedStart): StartConcern | null {
  const { labels } = jobLayout({ ...source, rows: [] })
  const labelWidth = Math.max(...labels.map(({ width }) => width))
  const printerMaxWidth = printRules.maxLabelWidthMm
  if (labelWidth <= printerMaxWidth) return null
  return concern({ kind: 'label-width-exceeds-printer', labelWidth, printerMaxWidth })
}

/** `received`: for whoever prints what the office has designed, and can only ask it. */
function concern(params: PrecheckIssue['params'], received?: string): StartConcern {
  const { isPrinterMode } = usePrinterPolicyStore()
  const text = printPrecheckMessage({ code: params.kind, params })
  return { id: params.kind, text: (isPrinterMode && received) || text }
}
