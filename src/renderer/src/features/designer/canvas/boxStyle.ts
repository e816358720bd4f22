import type { PxBox } from '@/core/geometry/canvasView'

export function boxStyle({ left, top, width, height }: PxBox) {
  return { left: `${left}px`, top: `${top}px`, width: `${width}px`, height: `${height}px` }
}
