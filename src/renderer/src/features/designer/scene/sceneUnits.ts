import { designer } from '@/config/designTokens'
import type { ShapeStyle } from '@/core/document/records'
import { mmToCssPx } from '@/core/units'

/** Objects are built at this zoom; the scene as a whole is scaled. */
export const MODEL_ZOOM = 1

export function toScenePx(mm: number): number {
  return mmToCssPx(mm, MODEL_ZOOM)
}

export function dashArray(strokeStyle: ShapeStyle['strokeStyle']): number[] | null {
  if (strokeStyle === 'solid') return null
  const { dashMm, dotMm, gapMm } = designer.shape
  return [strokeStyle === 'dashed' ? dashMm : dotMm, gapMm].map(toScenePx)
}
