import { appConfig } from '@/config/appConfig'
import { clamp } from '../clamp'

export const ZOOM_MIN = appConfig.designerZoomMin
export const ZOOM_MAX = appConfig.designerZoomMax
/** Rising. */
export const ZOOM_TIERS: readonly number[] = appConfig.designerZoomTiers
/** Two zooms nearer than this are the same. */
export const ZOOM_EPSILON = 1e-9

/** What the page reports for one notch of the wheel. */
const WHEEL_NOTCH_DELTA = 100

export function clampZoom(zoom: number): number {
  return Number.isFinite(zoom) ? clamp(zoom, ZOOM_MIN, ZOOM_MAX) : 1
}

export function nextZoomTier(zoom: number): number {
  return ZOOM_TIERS.find((tier) => tier > zoom + ZOOM_EPSILON) ?? zoom
}

export function previousZoomTier(zoom: number): number {
  return ZOOM_TIERS.findLast((tier) => tier < zoom - ZOOM_EPSILON) ?? zoom
}

export function isZoomTier(zoom: number): boolean {
  return ZOOM_TIERS.some((tier) => Math.abs(tier - zoom) <= ZOOM_EPSILON)
}

/** Away from the user zooms in, without stopping at tiers. */
export function wheelZoom(zoom: number, deltaY: number): number {
  if (!Number.isFinite(deltaY)) return zoom
  return zoom * appConfig.designerWheelZoomFactor ** (-deltaY / WHEEL_NOTCH_DELTA)
}

/** The distance between two ticks of the rulers, and between two that carry a number. */
interface RulerScale {
  readonly minorMm: number
  readonly majorMm: number
}

export function rulerScaleFor(zoom: number): RulerScale {
  const { coarse, fine, normal } = appConfig.designerRulerScales
  if (zoom < coarse.belowZoom) return { minorMm: coarse.minorMm, majorMm: coarse.majorMm }
  return zoom > fine.aboveZoom ? { minorMm: fine.minorMm, majorMm: fine.majorMm } : normal
}
