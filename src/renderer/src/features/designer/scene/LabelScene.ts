import { config, StaticCanvas, type FabricObject } from 'fabric/es'
import type { ElementType, LabelElement } from '@/core/document/records'
import type { PxSize } from '@/core/geometry/canvasView'
import { BarcodeObject } from './BarcodeObject'
import { looksAlike } from './looksAlike'
import { PlaceholderBox } from './PlaceholderBox'
import { areaOf, redrawAreas, type SceneArea } from './redrawArea'
import { toScenePx } from './sceneUnits'
import { LineShape, RectShape } from './shapeObjects'
import { TextBox } from './TextBox'

interface SceneObject extends FabricObject {
  /** Takes on the size and the looks of an element; the scene gives it its place. */
  show(element: LabelElement): void
}

const OBJECT_CLASSES: Readonly<Record<ElementType, new () => SceneObject>> = {
  text: TextBox,
  field: PlaceholderBox,
  barcode: BarcodeObject,
  qrcode: BarcodeObject,
  image: BarcodeObject,
  rect: RectShape,
  line: LineShape,
}

/** A cached object would be drawn from a resampled picture of itself. */
const BASE_OPTIONS = { originX: 'left', originY: 'top', objectCaching: false } as const

/** Draws a label's elements and nothing else: pointer, selection and handles are not its matter. */
export class LabelScene {
  readonly canvas: StaticCanvas
  private readonly objects = new Map<string, { object: SceneObject; element: LabelElement }>()

  constructor(surface: HTMLCanvasElement) {
    // A code may reach onto the paper from a box that lies beside it.
    this.canvas = new StaticCanvas(surface, { renderOnAddRemove: false, skipOffscreen: false })
  }

  /** Whole pixels: the browser would smooth a surface of another size. */
  applyViewport(paper: PxSize, zoom: number, pixelRatio: number): void {
    config.configure({ devicePixelRatio: pixelRatio })
    this.canvas.setDimensions({ width: Math.ceil(paper.width), height: Math.ceil(paper.height) })
    this.canvas.setZoom(zoom)
    this.canvas.requestRenderAll()
  }

  /** `elements` from the lowest up, of known kinds, in the form in which they are to be seen. */
  syncElements(elements: readonly LabelElement[], hiddenId: string | null): void {
    const moved = this.movedOnly(elements, hiddenId)
    if (moved.length > 0) return this.move(moved)
    const ids = new Set(elements.map(({ id }) => id))
    for (const id of this.objects.keys()) if (!ids.has(id)) this.remove(id)
    elements.forEach((element, index) => {
      const object = this.syncObject(element)
      object.visible = isShown(element, hiddenId)
      this.canvas.moveObjectTo(object, index)
    })
    this.canvas.requestRenderAll()
  }

  dispose(): void {
    this.canvas.cancelRequestedRender()
    void this.canvas.dispose()
    this.objects.clear()
  }

  /** None when anything but places has changed. */
  private movedOnly(elements: readonly LabelElement[], hiddenId: string | null): LabelElement[] {
    const drawn = this.canvas.getObjects()
    const moved: LabelElement[] = []
    if (drawn.length !== elements.length) return []
    for (const [index, element] of elements.entries()) {
      const known = this.objects.get(element.id)
      if (!known || known.object !== drawn[index] || !looksAlike(known.element, element)) return []
      if (known.object.visible !== isShown(element, hiddenId)) return []
      if (known.element.x !== element.x || known.element.y !== element.y) moved.push(element)
    }
    return moved
  }

  private move(elements: readonly LabelElement[]): void {
    const areas: SceneArea[] = []
    for (const element of elements) {
      const known = this.objects.get(element.id)
      if (known) areas.push(areaOf(known.object), areaOf(this.syncObject(element)))
    }
    redrawAreas(this.canvas, areas)
  }

  private syncObject(element: LabelElement): SceneObject {
    const known = this.objects.get(element.id)
    if (known?.element === element) return known.object
    const isReusable = known?.object.constructor === OBJECT_CLASSES[element.type]
    const object = known && isReusable ? known.object : this.createObject(element)
    if (!known || !looksAlike(known.element, element)) object.show(element)
    object.set({ left: toScenePx(element.x), top: toScenePx(element.y) })
    this.objects.set(element.id, { object, element })
    return object
  }

  private createObject({ id, type }: LabelElement): SceneObject {
    this.remove(id)
    const object = new OBJECT_CLASSES[type]().set(BASE_OPTIONS)
    this.canvas.add(object)
    return object
  }

  private remove(id: string): void {
    const known = this.objects.get(id)
    if (known) this.canvas.remove(known.object)
    this.objects.delete(id)
  }
}

function isShown({ id, visible }: LabelElement, hiddenId: string | null): boolean {
  return visible && id !== hiddenId
}
