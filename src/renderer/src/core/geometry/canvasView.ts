import { designer } from '@/config/designTokens'
import { mmToCssPx } from '../units'
import type { MmRect, MmSize } from './mmRect'
import { clampZoom } from './zoom'

export interface PxPoint {
  readonly x: number
  readonly y: number
}

export interface PxSize {
  readonly width: number
  readonly height: number
}

/** A place and a size as a style takes them. */
export interface PxBox extends PxSize {
  readonly left: number
  readonly top: number
}

/** What part of the paper a canvas shows. A paper pixel is a screen pixel at zoom 1. */
export interface CanvasView {
  readonly zoom: number
  /** Where the paper's corner lies in the canvas. */
  readonly pan: PxPoint
}

export function toPaperPx({ zoom, pan }: CanvasView, point: PxPoint): PxPoint {
  return { x: (point.x - pan.x) / zoom, y: (point.y - pan.y) / zoom }
}

export function toViewportPx({ zoom, pan }: CanvasView, point: PxPoint): PxPoint {
  return { x: point.x * zoom + pan.x, y: point.y * zoom + pan.y }
}

/** Where a box of the label lies in the canvas. */
export function toViewportBox(view: CanvasView, { x, y, width, height }: MmRect): PxBox {
  return {
    left: mmToCssPx(x, view.zoom) + view.pan.x,
    top: mmToCssPx(y, view.zoom) + view.pan.y,
    width: mmToCssPx(width, view.zoom),
    height: mmToCssPx(height, view.zoom),
  }
}

/** The paper stays where it is under the anchor. */
export function zoomAbout(view: CanvasView, zoom: number, anchor: PxPoint): CanvasView {
  const paperPoint = toPaperPx(view, anchor)
  const pan = { x: anchor.x - paperPoint.x * zoom, y: anchor.y - paperPoint.y * zoom }
  return { zoom, pan }
}

export function centeredView(zoom: number, paper: MmSize, viewport: PxSize): CanvasView {
  const pan = {
    x: (viewport.width - mmToCssPx(paper.width, zoom)) / 2,
    y: (viewport.height - mmToCssPx(paper.height, zoom)) / 2,
  }
  return { zoom, pan }
}

/** The whole paper with a margin around it. */
export function fittingView(paper: MmSize, viewport: PxSize): CanvasView {
  const zoom = Math.min(
    withoutPadding(viewport.width) / mmToCssPx(paper.width, 1),
    withoutPadding(viewport.height) / mmToCssPx(paper.height, 1),
  )
  return centeredView(clampZoom(zoom), paper, viewport)
}

function withoutPadding(sizePx: number): number {
  return Math.max(1, sizePx - 2 * designer.fitPaddingPx)
}
