import type { PlannedStart } from '@bridge/records'
import { printRules } from '@/config/printRules'
import type { LabelPlan } from '@/core/printJobs/planLabels'
import { sampleCodes } from '@/core/templates/sampleCodes'
import {
  emptyTemplateReceived,
  printPrecheckMessage,
  sampleCodeReceived,
  type PrecheckIssue,
} from '@/utils/errorMessages'
import { usePrinterPolicyStore } from '../printerPolicy/printerPolicyStore'
import type { IsNew } from './acceptedFacts'
import type { StartConcern } from './startConcerns'

/** What a design says of itself, whatever the rows hold. */

/** Asked about each time: there is no design that anybody could have meant. */
export function emptyTemplate(_: PlannedStart, { layout }: LabelPlan) {
  const { templates } = layout
  if (templates.every(({ elements }) => elements.length > 0)) return null
  return concern({ kind: 'template-empty' }, emptyTemplateReceived)
}

export function sampleCode(_: PlannedStart, { layout }: LabelPlan, isNew: IsNew) {
  const { templates } = layout
  const [sample] = sampleCodes(templates.flatMap(({ elements }) => elements))
  if (!sample || !isNew('sample-code')) return null
  const elementName = sample.name
  return concern({ kind: 'sample-code', elementName }, sampleCodeReceived(elementName))
}

export function labelTooWide(_: PlannedStart, { layout }: LabelPlan, isNew: IsNew) {
  const { labels } = layout
  const labelWidth = Math.max(...labels.map(({ width }) => width))
  const printerMaxWidth = printRules.maxLabelWidthMm
  if (labelWidth <= printerMaxWidth || !isNew('label-width-exceeds-printer')) return null
  return concern({ kind: 'label-width-exceeds-printer', labelWidth, printerMaxWidth })
}

/** `received`: for whoever prints what the office has designed, and can only ask it. */
function concern(params: PrecheckIssue['params'], received?: string): StartConcern {
  const { isPrinterMode } = usePrinterPolicyStore()
  const text = printPrecheckMessage({ code: params.kind, params })
  return { id: params.kind, text: (isPrinterMode && received) || text }
}
