/*
 * Builds a complete element from a type, a position and optional settings. What the settings leave
 * out falls back to a default, and styleOf adds the style that the type needs. The list of other
 * elements is only read, for the number in the name and the top zIndex.
 */
import { scene } from '@/config/scene'
import type { ElementImage, ElementType, LabelElement } from '../document/records'
import {
  barcodeStyle,
  qrcodeStyle,
  shapeStyle,
  sourceFor,
  textStyle,
  type SourceInit,
} from '../elements/elementStyles'
import { maxZ } from '../elements/maxZ'
import { newId } from '../identifiers'
import { roundMm } from '../units'

export interface ElementInit extends SourceInit {
  name?: string
  width?: number
  height?: number
  image?: ElementImage
}

const DEFAULT_SIDE_MM = 10
const LINE_HEIGHT_MM = 0.2

/** A new element above all others, with its kind's usual looks. */
export function newElement(
  type: ElementType,
  position: { x: number; y: number },
  init: ElementInit,
  others: readonly LabelElement[],
): LabelElement {
  // Only the same type counts: beside two texts and a line, a new text gets number 3.
  const ordinal = others.filter((other) => other.type === type).length + 1
  return {
    id: newId('element'),
    type,
    name: init.name ?? `${scene.designer.elementNames[type]} ${ordinal}`,
    x: roundMm(position.x),
    y: roundMm(position.y),
    width: init.width ?? DEFAULT_SIDE_MM,
    height: init.height ?? (type === 'line' ? LINE_HEIGHT_MM : DEFAULT_SIDE_MM),
    rotation: 0,
    zIndex: maxZ(others) + 1,
    locked: false,
    visible: true,
    source: sourceFor(type, init),
    ...styleOf(type, init),
  }
}

function styleOf(type: ElementType, { image }: ElementInit): Partial<LabelElement> {
  switch (type) {
    case 'text':
    case 'field':
      return { text: textStyle() }
    case 'barcode':
      return { barcode: barcodeStyle() }
    case 'qrcode':
      return { qrcode: qrcodeStyle() }
    // Without an image the key is left out, not set to undefined.
    case 'image':
      return image ? { image } : {}
    case 'rect':
    case 'line':
      return { shape: shapeStyle() }
  }
}
