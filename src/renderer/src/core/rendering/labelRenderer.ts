/*
 * Turns the elements of one label into an HTML string and hands back the issues met on the way.
 * `renderLabel` builds one drawing from the input, keeps the visible elements of known kinds,
 * orders them and joins the markup that the renderer of their kind returns. The same `issues`
 * array sits in the drawing and in the result, so whatever a renderer adds to it while drawing
 * reaches the caller without being passed back. An element with nothing to draw gives an empty
 * string.
 */
import type { ElementImage, LabelElement } from '../document/records'
import { isKnownElement } from '../elements/isKnownElement'
import { escapeHtml } from '../escapeHtml'
import { renderBarcodeElement } from './barcodes/barcodeElement'
import { renderQrcodeElement } from './barcodes/qrcodeElement'
import { labelImageUrl } from './labelImage'
import { labelLength, positionStyle, styleAttr } from './markup'
import { renderLineElement, renderRectElement } from './shapeElements'
import { renderTextElement } from './textElement'
import type { LabelDrawing, LabelIssue, LabelRenderInput, LabelRenderResult } from './types'

const LABEL_CLASS = 'label'

/**
 * One label as markup, byte for byte the same for the same input: jobs merge equal neighbours into
 * copies. It changes nothing of what it draws.
 */
export function renderLabel(input: LabelRenderInput): LabelRenderResult {
  const issues: LabelIssue[] = []
  const drawing = drawingOf(input, issues)
  // The sort is stable: of two elements with the same `zIndex`, the later in the list stays later
  // in the markup.
  const content = input.elements
    // Kinds unknown here may have no `zIndex`, and one such would upset the whole order.
    .filter((element) => element.visible && isKnownElement(element))
    .toSorted((a, b) => a.zIndex - b.zIndex)
    .map((element) => renderElement(element, drawing))
    .join('')
  // Offsets of absolutely placed elements count from this box because it is `relative`, and
  // whatever reaches over the label's edge is cut off.
  const style = styleAttr([
    'position:relative',
    'box-sizing:border-box',
    `width:${labelLength(input.label.width)}`,
    `height:${labelLength(input.label.height)}`,
    'overflow:hidden',
    '-webkit-print-color-adjust:exact',
    'print-color-adjust:exact',
  ])
  return { html: `<div class="${LABEL_CLASS}" style="${style}">${content}</div>`, issues }
}

/**
 * Without indexes the label counts as the first piece of the first row. Without `today` the clock
 * is read, so whoever compares markup across days has to pass the day.
 */
function drawingOf(input: LabelRenderInput, issues: LabelIssue[]): LabelDrawing {
  const { row, columns, label, pieceIndex = 0, rowIndex = 0, today = new Date(), batchText } = input
  return {
    context: {
      row,
      columns,
      pieceIndex,
      rowIndex,
      today,
      ...(batchText !== undefined && { batchText }),
    },
    label,
    ...(input.barcodeCache && { barcodeCache: input.barcodeCache }),
    issues,
  }
}

/** Elements without the style of their kind are not drawn. */
function renderElement(element: LabelElement, drawing: LabelDrawing): string {
  const { text, barcode, qrcode, shape, image } = element
  switch (element.type) {
    case 'text':
    case 'field':
      return text ? renderTextElement(element, text, drawing) : ''
    case 'barcode':
      return barcode ? renderBarcodeElement(element, barcode, drawing) : ''
    case 'qrcode':
      return qrcode ? renderQrcodeElement(element, qrcode, drawing) : ''
    case 'rect':
      return shape ? renderRectElement(element, shape, drawing) : ''
    case 'line':
      return shape ? renderLineElement(element, shape, drawing) : ''
    case 'image':
      return renderImageElement(element, image)
  }
}

function renderImageElement(element: LabelElement, image: ElementImage | undefined): string {
  const url = labelImageUrl(image?.dataUrl)
  if (url === null) return ''
  const style = styleAttr([
    ...positionStyle(element.x, element.y, element.width, element.height),
    'object-fit:contain',
    'object-position:top left',
  ])
  // A name is free text: a quote in it, left as it is, would end the attribute.
  return `<img src="${url}" alt="${escapeHtml(element.name)}" style="${style}">`
}
