import { roundMm } from '../units'

const CHARACTER_REFERENCES: Readonly<Record<string, string>> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
}

export function escapeHtml(text: string): string {
  return text.replace(/[&<>"']/g, (character) => CHARACTER_REFERENCES[character] ?? character)
}

/** Empty declarations are dropped. */
export function styleAttr(declarations: readonly string[]): string {
  return declarations.filter((declaration) => declaration !== '').join(';')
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
