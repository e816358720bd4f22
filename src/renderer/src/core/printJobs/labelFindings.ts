import { scene } from '@/config/scene'
import type { LabelIssue } from '../rendering/types'
import type { JobLabel } from './batchLabels'

/** How labels that are out differ from their design, told by the first of them. */
export interface LabelFindings extends Pick<LabelIssue, 'elementName' | 'kind' | 'detail'> {
  readonly labelCount: number
  /** As the user counts. */
  readonly rowNumber: number
}

export function findingsIn(labels: readonly JobLabel[]): LabelFindings | null {
  const flawed = labels.filter(({ issues }) => issues.length > 0)
  const [first] = flawed
  const [issue] = first?.issues ?? []
  if (!first || !issue) return null
  const { elementName, kind, detail } = issue
  return { labelCount: flawed.length, rowNumber: first.rowNumber, elementName, kind, detail }
}

export function joinFindings(
  before: LabelFindings | null,
  later: LabelFindings | null,
): LabelFindings | null {
  if (!before || !later) return before ?? later
  return { ...before, labelCount: before.labelCount + later.labelCount }
}

/** One sentence for the user. */
export function findingsText(findings: LabelFindings): string {
  const { labelCount, rowNumber, elementName, kind, detail } = findings
  // A content that its barcode cannot hold is of this kind too: only the detail tells them apart.
  const problem = kind === 'barcode-empty' ? detail : scene.preview.issueKindText[kind]
  return scene.preview.printProgress.findings(labelCount, rowNumber, elementName, problem)
}
