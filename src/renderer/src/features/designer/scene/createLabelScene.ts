import type { ElementType, LabelElement } from '@/core/document/records'
import type { PxSize } from '@/core/geometry/canvasView'
import { boundingBox, rectsIntersect, type MmRect } from '@/core/geometry/mmRect'
import { drawCode } from './drawCode'
import { drawImage } from './drawImage'
import type { Drawing } from './drawing'
import { drawPlaceholder } from './drawPlaceholder'
import { drawLine, drawRect } from './drawShapes'
import { drawText } from './drawText'
import { looksAlike } from './looksAlike'
import { toScenePx } from './sceneUnits'

/** `redraw` is for what arrives later; `before` is what stood there for the element until now. */
type Draw = (element: LabelElement, redraw: () => void, before?: Drawing) => Drawing

interface SceneElement {
  readonly element: LabelElement
  readonly drawing: Drawing
  readonly isShown: boolean
}

/** Like a box in millimetres, but in the scene's pixels or in dots of its surface. */
type Area = MmRect

const DRAWINGS: Readonly<Record<ElementType, Draw>> = {
  text: drawText,
  field: drawPlaceholder,
  barcode: drawCode,
  qrcode: drawCode,
  image: drawImage,
  rect: drawRect,
  line: drawLine,
}

/** Room for the soft edge of what is drawn. */
const FRINGE_DOTS = 2

export type LabelScene = ReturnType<typeof createLabelScene>

/** Draws a label's elements and nothing else: pointer, selection and handles are not its matter. */
export function createLabelScene(surface: HTMLCanvasElement) {
  const context = surface.getContext('2d')
  let content: readonly SceneElement[] = []
  let dotsPerPx = 1
  let frame = 0
  // Its picture is lost with the graphics process, and after a paper that was too large for it.
  surface.addEventListener('contextrestored', drawSoon)

  /** Whole dots: the browser would smooth a surface of another size. */
  function applyViewport(paper: PxSize, zoom: number, pixelRatio: number): void {
    surface.width = Math.ceil(paper.width * pixelRatio)
    surface.height = Math.ceil(paper.height * pixelRatio)
    surface.style.width = `${surface.width / pixelRatio}px`
    surface.style.height = `${surface.height / pixelRatio}px`
    dotsPerPx = zoom * pixelRatio
    drawSoon()
  }

  /** `elements` from the lowest up, of known kinds, in the form in which they are to be seen. */
  function syncElements(elements: readonly LabelElement[], hiddenId: string | null): void {
    const before = content
    const known = new Map(before.map((one) => [one.element.id, one]))
    content = elements.map((element) => ({
      element,
      drawing: drawingOf(element, known.get(element.id)),
      isShown: element.visible && element.id !== hiddenId,
    }))
    if (!isSameButForPlaces(before, content)) return drawSoon()
    const moved = content.flatMap((now, index) => {
      const then = before[index] ?? now
      const isMoved = now.element.x !== then.element.x || now.element.y !== then.element.y
      return isMoved ? [areaOf(then), areaOf(now)] : []
    })
    const around = boundingBox(moved)
    // A drag on a full label leaves most of it as it is.
    if (around) draw(dotsOf(around))
  }

  function drawingOf(element: LabelElement, before?: SceneElement): Drawing {
    return before && looksAlike(before.element, element)
      ? before.drawing
      : DRAWINGS[element.type](element, drawSoon, before?.drawing)
  }

  function drawSoon(): void {
    cancelAnimationFrame(frame)
    frame = requestAnimationFrame(() => draw())
  }

  function draw(dots: Area = { x: 0, y: 0, width: surface.width, height: surface.height }): void {
    if (!context) return
    context.save()
    context.beginPath()
    context.rect(dots.x, dots.y, dots.width, dots.height)
    context.clip()
    context.clearRect(dots.x, dots.y, dots.width, dots.height)
    context.scale(dotsPerPx, dotsPerPx)
    for (const one of content) {
      const area = areaOf(one)
      if (!one.isShown || !rectsIntersect(dotsOf(area), dots)) continue
      context.save()
      context.translate(area.x, area.y)
      one.drawing.draw(context)
      context.restore()
    }
    context.restore()
  }

  /** Whole ones: a border that cuts through a dot would show as a seam. */
  function dotsOf({ x, y, width, height }: Area): Area {
    return {
      x: Math.floor(x * dotsPerPx) - FRINGE_DOTS,
      y: Math.floor(y * dotsPerPx) - FRINGE_DOTS,
      width: Math.ceil(width * dotsPerPx) + 2 * FRINGE_DOTS + 1,
      height: Math.ceil(height * dotsPerPx) + 2 * FRINGE_DOTS + 1,
    }
  }

  function dispose(): void {
    cancelAnimationFrame(frame)
  }

  return { applyViewport, syncElements, dispose }
}

function isSameButForPlaces(a: readonly SceneElement[], b: readonly SceneElement[]): boolean {
  return (
    a.length === b.length &&
    a.every((one, index) => one.drawing === b[index]?.drawing && one.isShown === b[index].isShown)
  )
}

function areaOf({ element: { x, y }, drawing: { width, height } }: SceneElement): Area {
  return { x: toScenePx(x), y: toScenePx(y), width, height }
}
