import { printRules } from '@/config/printRules'
import { TEXT_DEFAULTS, type LabelElement } from '@/core/document/records'
import { joinAffixes } from '@/core/rendering/currencySign'
import { placeholderText } from '@/core/rendering/elementContent'
import { fitTextToBox } from '@/core/rendering/textElement'
import { applyFont, layOutText } from '@/core/rendering/textLayout'
import type { Drawing } from './drawing'
import { sceneSize } from './sceneUnits'

export function drawText(element: LabelElement): Drawing {
  const style = element.text ?? TEXT_DEFAULTS
  const { text, fontSize } = fitTextToBox(staticText(element), element, style)
  const box = sceneSize(element)
  const layout = layOutText(text, { ...style, fontSize }, box)
  return {
    ...box,
    draw(context) {
      context.beginPath()
      context.rect(0, 0, box.width, box.height)
      context.clip()
      applyFont(context, layout)
      context.fillStyle = printRules.printColor
      for (const { text: run, x, y, stretch } of layout.runs) {
        context.scale(stretch, 1)
        context.fillText(run, x / stretch, y)
        context.scale(1 / stretch, 1)
      }
    },
  }
}

/** As on paper, an empty text shows neither prefix nor suffix. */
function staticText(element: LabelElement): string {
  const { source } = element
  if (source.mode !== 'static') return ''
  if (source.value !== '') return joinAffixes(source.prefix, source.value, source.suffix)
  return source.emptyBehavior === 'placeholder' ? placeholderText(element) : ''
}
