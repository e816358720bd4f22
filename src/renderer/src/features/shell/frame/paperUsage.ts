import type { LabelLayout } from '@/core/document/records'
import { computePageGeometry } from '@/core/rendering/pageGeometry'

const MM_PER_METRE = 1000

/** Metres of label paper that a batch takes, with one decimal. */
export function formatPaperUsage(totalPieces: number, label: LabelLayout): string {
  const { perPage, heightMm } = computePageGeometry(label)
  const pages = totalPieces > 0 ? Math.ceil(totalPieces / perPage) : 0
  return ((pages * heightMm) / MM_PER_METRE).toFixed(1)
}
