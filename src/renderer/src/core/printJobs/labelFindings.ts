import { scene } from '@/config/scene'
import type { JobLabel } from './batchLabels'
import type { CutText } from './cutContent'

/** How exported labels differ from their design, told by the first of them. For the user. */
export function findingsText(
  labels: readonly JobLabel[],
  /** `cutContentText` tells of these. */
  cutTexts: readonly CutText[],
): string | null {
  const cutElements = new Set(cutTexts.map(({ elementId }) => elementId))
  const flawed = labels.flatMap(({ issues, rowNumber }) => {
    const issue = issues.find(({ kind, elementId }) => {
      // The design itself says that a long text ends in "…".
      if (kind === 'text-truncated') return false
      return kind !== 'beyond-edge' || !cutElements.has(elementId)
    })
    return issue ? { ...issue, rowNumber } : []
  })
  const [first] = flawed
  if (!first) return null
  const { rowNumber, elementName, kind, detail } = first
  // A content that its barcode cannot hold is of this kind too: only the detail tells them apart.
  const problem = kind === 'barcode-empty' ? detail : scene.preview.issueKindText[kind]
  return scene.preview.printProgress.findings(flawed.length, rowNumber, elementName, problem)
}
