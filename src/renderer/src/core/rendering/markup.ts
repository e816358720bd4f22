import { roundMm } from '../units'

/**
 * Empty declarations are dropped. A font's name may hold an ampersand, which would begin a character
 * reference.
 */
export function styleAttr(declarations: readonly string[]): string {
  return declarations
    .filter((declaration) => declaration !== '')
    .join(';')
    .replaceAll('&', '&amp;')
}

/** The declarations that place a box on its label, in millimetres. */
export function positionStyle(x: number, y: number, width: number, height: number): string[] {
  return [
    'position:absolute',
    'box-sizing:border-box',
    `left:${labelLength(x)}`,
    `top:${labelLength(y)}`,
    `width:${labelLength(width)}`,
    `height:${labelLength(height)}`,
  ]
}

export function labelLength(mm: number): string {
  return `${roundMm(mm)}mm`
}

/** Finer than a label length: a bitmap must keep its whole dots of an eighth of a millimetre. */
export function bitmapLength(mm: number): string {
  return `${Number(mm.toFixed(4))}mm`
}

export function pointSize(pt: number): string {
  return `${Math.round(pt * 100) / 100}pt`
}
