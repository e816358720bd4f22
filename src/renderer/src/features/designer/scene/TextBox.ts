import { FabricObject } from 'fabric/es'
import { printRules } from '@/config/printRules'
import { TEXT_DEFAULTS, type LabelElement } from '@/core/document/records'
import { placeholderText } from '@/core/rendering/elementContent'
import { fitTextToBox } from '@/core/rendering/textElement'
import { applyFont, layOutText, type TextLayout } from '@/core/rendering/textLayout'
import { toScenePx } from './sceneUnits'

/** The library's own texts have another line pitch and baseline than the printed page. */
export class TextBox extends FabricObject {
  private layout: TextLayout | null = null

  show(element: LabelElement): void {
    const style = element.text ?? TEXT_DEFAULTS
    const { text, fontSize } = fitTextToBox(staticText(element), element, style)
    const box = { width: toScenePx(element.width), height: toScenePx(element.height) }
    this.layout = layOutText(text, { ...style, fontSize }, box)
    this.set({ ...box, fill: printRules.printColor, strokeWidth: 0 })
  }

  override _render(context: CanvasRenderingContext2D): void {
    const { layout, width, height } = this
    if (!layout) return
    context.translate(-width / 2, -height / 2)
    context.beginPath()
    context.rect(0, 0, width, height)
    context.clip()
    applyFont(context, layout)
    for (const { text, x, y, stretch } of layout.runs) {
      context.scale(stretch, 1)
      context.fillText(text, x / stretch, y)
      context.scale(1 / stretch, 1)
    }
  }
}

/** As on paper, an empty text shows neither prefix nor suffix. */
function staticText(element: LabelElement): string {
  const { source } = element
  if (source.mode !== 'static') return ''
  if (source.value !== '') return source.prefix + source.value + source.suffix
  return source.emptyBehavior === 'placeholder' ? placeholderText(element) : ''
}
