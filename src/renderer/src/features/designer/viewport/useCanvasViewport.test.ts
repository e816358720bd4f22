/*
 * Exercises the viewport without a component: zoom limits, the fixed point under the pointer, tier
 * steps, fitting, panning and the pan mode. A last table pins the ruler marks for single zooms.
 */
import { describe, expect, it } from 'vitest'
import { rulerScaleFor } from '@/core/geometry/zoom'
import { useCanvasViewport } from './useCanvasViewport'

/**
 * CSS counts 96 px to an inch of 25.4 mm, about 3.78 px per mm.
 */
const PX_PER_MM = 96 / 25.4

function viewportOf(width: number, height: number) {
  const viewport = useCanvasViewport()
  viewport.setViewportSize({ width, height })
  return viewport
}

describe('useCanvasViewport', () => {
  it.each([
    [10, 4],
    [0.1, 0.25],
    [NaN, 1],
    [Infinity, 1],
  ])('a zoom of %d becomes %d', (wanted, zoom) => {
    const viewport = viewportOf(400, 300)
    // Starting from 2 shows that NaN and Infinity really reset the zoom to 1 and do not just leave
    // it alone.
    viewport.setZoom(2)
    viewport.setZoom(wanted)
    expect(viewport.zoom.value).toBe(zoom)
  })

  it('keeps the paper in place under the pointer', () => {
    const viewport = viewportOf(400, 300)
    viewport.panBy(40, -10)
    const pointer = { x: 130, y: 70 }
    const before = viewport.toPaperPx(pointer)
    viewport.zoomByWheel(-100, pointer)
    expect(viewport.zoom.value).toBeCloseTo(1.1)
    expect(viewport.isOnTier.value).toBe(false)
    const after = viewport.toPaperPx(pointer)
    expect([after.x, after.y]).toEqual([expect.closeTo(before.x), expect.closeTo(before.y)])
    const shown = viewport.toViewportPx(before)
    expect([shown.x, shown.y]).toEqual([expect.closeTo(130), expect.closeTo(70)])
    viewport.zoomByWheel(100, pointer)
    // One wheel step in and one out about the same pointer have to cancel out, in the pan as well.
    expect(viewport.pan.value.x).toBeCloseTo(40)
  })

  it('steps from tier to tier', () => {
    const viewport = viewportOf(400, 300)
    // One viewport serves all four steps: 1.2 goes in to 1.5, 1.2 out to 1, 4 stays at the upper
    // limit, and 0.3 goes out to 0.25.
    const zooms = [1.2, 1.2, 4, 0.3].map((zoom, index) => {
      viewport.setZoom(zoom)
      if (index === 1 || index === 3) viewport.zoomOut()
      else viewport.zoomIn()
      return viewport.zoom.value
    })
    expect(zooms).toEqual([1.5, 1, 4, 0.25])
    expect([viewport.canZoomIn.value, viewport.canZoomOut.value]).toEqual([true, false])
  })

  it('shows the whole paper in the middle', () => {
    const paper = { width: 45, height: 100 }
    const viewport = viewportOf(0, 0)
    viewport.fitToWindow(paper)
    // Without a size there is nothing to fit into, so the zoom stays as it was.
    expect(viewport.zoom.value).toBe(1)
    viewport.setViewportSize({ width: 400, height: 300 })
    viewport.fitToWindow(paper)
    // The height decides: 300 px less 20 px above and below leaves 260 px for 100 mm, a zoom of
    // about 0.69.
    expect(viewport.zoom.value).toBeCloseTo(260 / (100 * PX_PER_MM))
    expect(viewport.pan.value.y).toBeCloseTo(20)
    viewport.actualSize(paper)
    expect(viewport.pan.value.y).toBeCloseTo((300 - 100 * PX_PER_MM) / 2)
  })

  it.each([
    [0, 0],
    [NaN, 5],
    [5, Infinity],
  ])('has nothing to draw anew after a pan by %d, %d', (dx, dy) => {
    const viewport = viewportOf(400, 300)
    const before = viewport.pan.value
    viewport.panBy(dx, dy)
    // Compares identity, not values: a new pan object would trigger whatever watches it.
    expect(viewport.pan.value).toBe(before)
  })

  it('pans with the hand or while the space key is held', () => {
    const viewport = viewportOf(400, 300)
    const modes = [viewport.panMode.value]
    viewport.setSpaceHeld(true)
    modes.push(viewport.panMode.value)
    viewport.setSpaceHeld(false)
    viewport.setTool('hand')
    modes.push(viewport.panMode.value)
    expect(modes).toEqual([false, true, true])
  })
})

it.each([
  [0.25, 10, 50],
  [0.5, 5, 10],
  [2, 5, 10],
  [3, 1, 5],
])('rulers at zoom %d', (zoom, minorMm, majorMm) => {
  expect(rulerScaleFor(zoom)).toEqual({ minorMm, majorMm })
})
