import type { LabelIssue } from '../rendering/types'
import type { JobLabel } from './batchLabels'

/** How labels that were printed differ from their design, told by the first of them. */
export interface LabelFindings extends Pick<LabelIssue, 'elementName' | 'kind'> {
  readonly labelCount: number
  /** As the user counts. */
  readonly rowNumber: number
}

export function findingsIn(labels: readonly JobLabel[]): LabelFindings | null {
  const flawed = labels.filter(({ issues }) => issues.length > 0)
  const [first] = flawed
  const [issue] = first?.issues ?? []
  if (!first || !issue) return null
  const { elementName, kind } = issue
  return { labelCount: flawed.length, rowNumber: first.rowNumber, elementName, kind }
}

export function joinFindings(
  before: LabelFindings | null,
  later: LabelFindings | null,
): LabelFindings | null {
  if (!before || !later) return before ?? later
  return { ...before, labelCount: before.labelCount + later.labelCount }
}
