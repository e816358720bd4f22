import { printableTexts } from '@/config/printableTexts'
import { scene } from '@/config/scene'
import type { LabelElement } from '../document/records'
import { hasRefusedImage } from './labelImage'
import type { LabelIssue } from './types'

/** Smaller letters have no dot that a printer could set. */
const MIN_INK_PT = 1

/** Why an element would be missing on every label. No panel makes it so, but a file may hold it. */
export function undrawable(element: LabelElement): Pick<LabelIssue, 'kind' | 'detail'> | null {
  const { name } = element
  if (hasRefusedImage(element)) {
    return { kind: 'image-refused', detail: printableTexts.imageRefused(name) }
  }
  const setting = vanishingSetting(element)
  return setting === null
    ? null
    : { kind: 'element-vanishes', detail: printableTexts.elementVanishes(name, setting) }
}

/** By its name in the property panel. */
function vanishingSetting({ type, width, height, text, barcode }: LabelElement): string | null {
  const { positionGroup, textGroup, barcodeGroup } = scene.designer
  // A line lies along one side of its box and needs no other.
  const isLine = type === 'line' && Math.max(width, height) > 0
  if (width <= 0 && !isLine) return positionGroup.width
  if (height <= 0 && !isLine) return positionGroup.height
  if (text && (type === 'text' || type === 'field')) {
    if (text.fontSize < MIN_INK_PT) return textGroup.fontSize
    if (text.lineHeight <= 0) return textGroup.lineHeight
  }
  const isDigitsGone = type === 'barcode' && barcode?.showText && barcode.textSize < MIN_INK_PT
  return isDigitsGone ? barcodeGroup.textSize : null
}
