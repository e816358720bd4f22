import { printRules } from '@/config/printRules'

const CSS_PX_PER_MM = 96 / 25.4
const CSS_PX_PER_PT = 96 / 72

/** To 2 decimals: 1.005, stored a little below, still gives 1.01. */
export function roundMm(value: number): number {
  return roundDecimals(value, 2)
}

/** Halves away from zero, with a tolerance for the error of binary fractions. */
export function roundDecimals(value: number, decimals: number): number {
  assertFinite('value', value)
  const scale = 10 ** decimals
  const scaled = Math.abs(value * scale)
  const tolerance = Number.EPSILON * Math.max(1, scaled)
  return withoutNegativeZero((Math.sign(value) * Math.round(scaled + tolerance)) / scale)
}

/** Whole printer dots; a negative length has none. */
export function mmToDot(mm: number): number {
  assertFinite('mm', mm)
  return mm < 0 ? 0 : Math.round(mm * printRules.dotPerMm)
}

export function dotToMm(dot: number): number {
  assertFinite('dot', dot)
  return withoutNegativeZero(Number((dot / printRules.dotPerMm).toFixed(4)))
}

export function mmToCssPx(mm: number, zoom: number): number {
  assertFinite('mm', mm)
  assertValidZoom(zoom)
  return mm * CSS_PX_PER_MM * zoom
}

export function ptToCssPx(pt: number, zoom: number): number {
  assertFinite('pt', pt)
  assertValidZoom(zoom)
  return pt * CSS_PX_PER_PT * zoom
}

export function cssPxToMm(px: number, zoom: number): number {
  assertFinite('px', px)
  assertValidZoom(zoom)
  return roundMm(px / CSS_PX_PER_MM / zoom)
}

function assertFinite(name: string, value: number): void {
  if (!Number.isFinite(value)) throw new RangeError(`${name} 必须是有限数字`)
}

function assertValidZoom(zoom: number): void {
  assertFinite('zoom', zoom)
  if (zoom <= 0) throw new RangeError('zoom 必须大于 0')
}

function withoutNegativeZero(value: number): number {
  return value + 0
}
