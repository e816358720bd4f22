/*
 * Ties a drawing on a canvas element to the reactive state around it. The scene is created once
 * the canvas is mounted, then follows the view and the elements, and is disposed with the scope.
 */
import { onMounted, onScopeDispose, shallowRef, watch, watchEffect, type Ref } from 'vue'
import type { LabelElement } from '@/core/document/records'
import type { PxSize } from '@/core/geometry/canvasView'
import { createLabelScene, type LabelScene } from '../scene/createLabelScene'
import { usePixelRatio } from './usePixelRatio'

interface SceneInput {
  readonly surface: Readonly<Ref<HTMLCanvasElement | null>>
  /** In their display form, from the lowest up. */
  readonly elements: Readonly<Ref<readonly LabelElement[]>>
  /** The inline editor shows this one instead. */
  readonly editingId: Readonly<Ref<string | null>>
  readonly paperPx: Readonly<Ref<PxSize>>
  readonly zoom: Readonly<Ref<number>>
}

/** Keeps the drawing in step with the elements. */
export function useScene({ surface, elements, editingId, paperPx, zoom }: SceneInput): void {
  const scene = shallowRef<LabelScene | null>(null)
  const pixelRatio = usePixelRatio()

  onMounted(() => {
    if (surface.value) scene.value = createLabelScene(surface.value)
  })
  onScopeDispose(() => scene.value?.dispose())

  // The scene is watched too, so its arrival applies the first viewport.
  watch([scene, paperPx, zoom, pixelRatio], () =>
    scene.value?.applyViewport(paperPx.value, zoom.value, pixelRatio.value),
  )
  // Without a scene the arguments are not even read; its arrival runs this again, and from then on
  // the elements are followed.
  watchEffect(() => scene.value?.syncElements(elements.value, editingId.value))
}
