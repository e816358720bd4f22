import { printRules } from '@/config/printRules'
import { scene } from '@/config/scene'
import { checkLayoutWidth, computePageGeometry } from '@/core/rendering/pageGeometry'
import type { PlacedLayout } from '@/core/rendering/pageGeometry'

const texts = scene.paperDialog
const { maxLabelWidthMm } = printRules

/** Why the printer could not print this layout; null when it fits. */
export function widthBlockOf(layout: PlacedLayout): string | null {
  if (layout.width > maxLabelWidthMm) return texts.widthTooLarge(maxLabelWidthMm)
  if (checkLayoutWidth(layout).ok) return null
  const { cols, widthMm } = computePageGeometry(layout)
  return texts.rowTooWide(cols, widthMm, maxLabelWidthMm)
}
