/*
 * Draws a text element as two nested divs, the outer one for box and font, the inner one for the
 * lines. The content is resolved first, then fitted to the box, and both the size and the text of
 * the result go into the markup. What is lost on the way is reported to the drawing as an issue,
 * and the element is drawn all the same. The fitting is exported on its own, so that other callers
 * get the same result.
 */
import { printableTexts } from '@/config/printableTexts'
import { printRules } from '@/config/printRules'
import type { LabelElement, TextStyle } from '../document/records'
import { escapeHtml } from '../escapeHtml'
import type { MmSize } from '../geometry/mmRect'
import { textBeyondEdge } from './beyondEdge'
import { cssFontFamily } from './cssFontFamily'
import { emptyOutcome, placeholderText, resolveContent } from './elementContent'
import { reportIssue } from './labelIssue'
import { labelLength, pointSize, positionStyle, styleAttr } from './markup'
import { forceBlack } from './printableInk'
import { fitText, type FitTextResult } from './textFitting'
import { createMeasurer } from './textMeasuring'
import type { LabelDrawing } from './types'

const JUSTIFY_CONTENT = { top: 'flex-start', middle: 'center', bottom: 'flex-end' } as const

/** As many characters as one can type into a cell. */
const MAX_TOLD_LENGTH = 500

export function renderTextElement(
  element: LabelElement,
  style: TextStyle,
  drawing: LabelDrawing,
): string {
  const { text, empty, marked } = resolveContent(element, drawing)
  const color = forceBlack(style.color, 'color', element, drawing)
  const outcome = empty ? emptyOutcome(element) : null
  // Null means that the empty element is drawn after all, with its placeholder; any other outcome
  // is the finished result.
  if (outcome !== null) return outcome

  const shown = empty ? placeholderText(element) : text
  const fitted = fitTextToBox(shown, element, style)
  // Only the messages use this shortened text; the label gets fitted.text.
  const told = shown.length > MAX_TOLD_LENGTH ? `${shown.slice(0, MAX_TOLD_LENGTH)}…` : shown
  if (fitted.truncated) {
    const box = `${labelLength(element.width)} × ${labelLength(element.height)}`
    const detail = `「${told}」在 ${box} 的框内放不下，已截断为「${fitted.text}」`
    reportIssue(drawing, element, 'text-truncated', detail)
  }
  // This looks at the fitted text and does not depend on the truncation above, so one element can
  // report both issues.
  const left = textBeyondEdge(fitted, element, style, drawing.label)
  if (left !== null) {
    reportIssue(drawing, element, 'beyond-edge', printableTexts.textBeyondEdge(told, left))
  }
  const box = styleAttr([
    ...positionStyle(element.x, element.y, element.width, element.height),
    'display:flex',
    'flex-direction:column',
    `justify-content:${JUSTIFY_CONTENT[style.verticalAlign]}`,
    `font-family:${cssFontFamily(style.fontFamily)}`,
    `font-size:${pointSize(fitted.fontSize)}`,
    `font-weight:${style.fontWeight}`,
    `line-height:${style.lineHeight}`,
    `color:${color}`,
    'overflow:hidden',
    style.letterSpacing === 0 ? '' : `letter-spacing:${pointSize(style.letterSpacing)}`,
  ])
  // The lines must not wrap here, because fitText measures each of them as one unbroken line.
  const line = styleAttr([`text-align:${style.align}`, 'white-space:pre'])
  const mark = marked ? 'data-variable-marked="true" ' : ''
  // Escaping comes after fitting; otherwise the escape sequences would be measured and could be
  // cut in the middle.
  return `<div ${mark}style="${box}"><div style="${line}">${escapeHtml(fitted.text)}</div></div>`
}

/** The designer shows what this gives, too. */
export function fitTextToBox(text: string, box: MmSize, style: TextStyle): FitTextResult {
  const { fontSize, lineHeight, letterSpacing, overflow } = style
  // The larger minimum wins, so a style cannot ask for letters smaller than printRules allows.
  return fitText({
    text,
    boxWidth: box.width,
    boxHeight: box.height,
    fontSize,
    minFontSize: Math.max(style.minFontSize, printRules.minFontSizePt),
    lineHeight,
    letterSpacing,
    overflow,
    measureWidth: createMeasurer(style),
  })
}
