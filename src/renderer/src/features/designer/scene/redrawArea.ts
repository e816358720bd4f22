import type { FabricObject, StaticCanvas } from 'fabric/es'
import { boundingBox, rectsIntersect, type MmRect } from '@/core/geometry/mmRect'
import { BarcodeObject } from './BarcodeObject'
import { toScenePx } from './sceneUnits'

/** Like a box in millimetres, but in the scene's pixels. */
export type SceneArea = MmRect

/** Room for the soft edge of what is drawn. */
const FRINGE_DOTS = 2

/** All that an object may draw on. */
export function areaOf(object: FabricObject): SceneArea {
  const { left, top, width, height, strokeWidth } = object
  const bitmap = object instanceof BarcodeObject ? object.bitmap : null
  return {
    x: left,
    y: top,
    width: Math.max(width + strokeWidth, toScenePx(bitmap?.widthMm ?? 0)),
    height: Math.max(height + strokeWidth, toScenePx(bitmap?.heightMm ?? 0)),
  }
}

/** Draws only what lies around these areas: a drag on a full label leaves most of it as it is. */
export function redrawAreas(canvas: StaticCanvas, areas: readonly SceneArea[]): void {
  const around = boundingBox(areas)
  if (!around) return
  const scale = canvas.getZoom() * canvas.getRetinaScaling()
  const dots = dotsOf(around, scale)
  const context = canvas.getContext()
  context.save()
  context.resetTransform()
  context.beginPath()
  context.rect(dots.x, dots.y, dots.width, dots.height)
  context.clip()
  context.clearRect(dots.x, dots.y, dots.width, dots.height)
  context.scale(scale, scale)
  for (const object of canvas.getObjects()) {
    if (rectsIntersect(dotsOf(areaOf(object), scale), dots)) object.render(context)
  }
  context.restore()
}

/** Whole ones: a border that cuts through a dot would show as a seam. */
function dotsOf({ x, y, width, height }: SceneArea, scale: number): SceneArea {
  return {
    x: Math.floor(x * scale) - FRINGE_DOTS,
    y: Math.floor(y * scale) - FRINGE_DOTS,
    width: Math.ceil(width * scale) + 2 * FRINGE_DOTS + 1,
    height: Math.ceil(height * scale) + 2 * FRINGE_DOTS + 1,
  }
}
