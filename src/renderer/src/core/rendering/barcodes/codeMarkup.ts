/*
 * Builds the absolutely positioned HTML for a code element, either the drawn image or a text box
 * in its place. The image takes only its corner from the element and its size from the bitmap,
 * while the placeholder fills the element's whole box.
 */
import { printRules } from '@/config/printRules'
import type { LabelElement } from '@/core/document/records'
import { escapeHtml } from '@/core/escapeHtml'
import { placeholderText } from '../elementContent'
import { bitmapLength, labelLength, pointSize, positionStyle, styleAttr } from '../markup'
import type { LabelBitmap } from '../types'

/** The bitmap keeps its own size, whatever its element's: one pixel for each printer dot. */
export function bitmapMarkup({ x, y }: LabelElement, bitmap: LabelBitmap, content: string): string {
  // Pixelated rendering keeps module edges hard when the browser scales the image; smoothing would
  // blur them into grey.
  const style = styleAttr([
    'position:absolute',
    'box-sizing:border-box',
    `left:${labelLength(x)}`,
    `top:${labelLength(y)}`,
    `width:${bitmapLength(bitmap.widthMm)}`,
    `height:${bitmapLength(bitmap.heightMm)}`,
    'image-rendering:pixelated',
    'display:block',
  ])
  // The content is escaped because a quote in it would end the alt attribute early.
  return `<img src="${bitmap.dataUrl}" alt="${escapeHtml(content)}" style="${style}">`
}

/** Stands where a symbol would be. */
export function placeholderMarkup(element: LabelElement, fontSizePt: number): string {
  const style = styleAttr([
    ...positionStyle(element.x, element.y, element.width, element.height),
    `font-size:${pointSize(fontSizePt)}`,
    `color:${printRules.printColor}`,
    'text-align:center',
    'white-space:pre',
    'overflow:hidden',
  ])
  return `<div style="${style}">${escapeHtml(placeholderText(element))}</div>`
}
