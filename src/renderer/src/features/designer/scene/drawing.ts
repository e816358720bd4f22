import type { PxSize } from '@/core/geometry/canvasView'
import type { Picture } from './picture'

/** How an element looks, from its corner on, in the scene's pixels. The size is all it may draw on. */
export interface Drawing extends PxSize {
  readonly draw: (context: CanvasRenderingContext2D) => void
  readonly picture?: Picture
}
