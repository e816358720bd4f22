import { scene } from '@/config/scene'
import type { JobLabel } from './batchLabels'

/** How exported labels differ from their design, told by the first of them. For the user. */
export function findingsText(labels: readonly JobLabel[]): string | null {
  const flawed = labels.flatMap(({ issues, rowNumber }) => {
    // The design itself says that a long text ends in "…".
    const issue = issues.find(({ kind }) => kind !== 'text-truncated')
    return issue ? { ...issue, rowNumber } : []
  })
  const [first] = flawed
  if (!first) return null
  const { rowNumber, elementName, kind, detail } = first
  // A content that its barcode cannot hold is of this kind too: only the detail tells them apart.
  const problem = kind === 'barcode-empty' ? detail : scene.preview.issueKindText[kind]
  return scene.preview.printProgress.findings(flawed.length, rowNumber, elementName, problem)
}
