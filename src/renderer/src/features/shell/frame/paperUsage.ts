import type { LabelLayout } from '@/core/document/records'
import { rowSpans } from '@/core/printJobs/paginateByPaper'
import { computePageGeometry } from '@/core/rendering/pageGeometry'

const MM_PER_METRE = 1000

/** Metres of label paper that a batch takes, with one decimal, when each template prints `pieces`. */
export function formatPaperUsage(pieces: number, labels: readonly LabelLayout[]): string {
  const slots = labels.map((_, templateIndex) => ({ sourceIndex: 0, templateIndex }))
  // Templates that follow one another on the same paper fill its pages together.
  const lengthsMm = rowSpans({ rows: [], slots, labels }).map(({ label, templateIndexes }) => {
    const { perPage, heightMm } = computePageGeometry(label)
    return Math.ceil((pieces * templateIndexes.length) / perPage) * heightMm
  })
  return (lengthsMm.reduce((sum, mm) => sum + mm, 0) / MM_PER_METRE).toFixed(1)
}
