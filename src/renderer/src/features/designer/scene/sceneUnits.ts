import { designer } from '@/config/designTokens'
import type { ShapeStyle } from '@/core/document/records'
import type { PxSize } from '@/core/geometry/canvasView'
import type { MmSize } from '@/core/geometry/mmRect'
import { mmToCssPx } from '@/core/units'

/** Elements are drawn at this zoom; the scene as a whole is scaled. */
export const MODEL_ZOOM = 1

export function toScenePx(mm: number): number {
  return mmToCssPx(mm, MODEL_ZOOM)
}

export function sceneSize({ width, height }: MmSize): PxSize {
  return { width: toScenePx(width), height: toScenePx(height) }
}

export function dashesOf(strokeStyle: ShapeStyle['strokeStyle']): number[] {
  if (strokeStyle === 'solid') return []
  const { dashMm, dotMm, gapMm } = designer.shape
  return [strokeStyle === 'dashed' ? dashMm : dotMm, gapMm].map(toScenePx)
}
