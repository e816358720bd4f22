import { expect, it } from 'vitest'
import { cssPxToMm } from '../units'
import { buildPrintPage } from './printPageBuilder'
import { createMeasurer } from './textMeasuring'

/** The width of a text in a document that goes to the printer. */
function printedWidthMm(text: string, fontFamily: string): number {
  const frame = document.createElement('iframe')
  document.body.append(frame)
  const span = `<span style="font:10pt '${fontFamily}';white-space:pre">${text}</span>`
  frame.contentDocument?.write(buildPrintPage([span], { widthMm: 100, heightMm: 30 }))
  const width = frame.contentDocument?.querySelector('span')?.getBoundingClientRect().width
  frame.remove()
  return cssPxToMm(width ?? NaN, 1)
}

const fontFamily = 'A font of another computer'
const measure = createMeasurer({ fontFamily, fontWeight: 'normal' })

it('measures with the font that stands in for a missing one on paper', () => {
  const text = 'Wash cold, tumble dry low'
  expect(measure(text, 10)).toBeCloseTo(printedWidthMm(text, fontFamily), 1)
})

it('leaves room for a tab', () => {
  const text = '颜色\t黑色'
  expect(measure(text, 10)).toBeGreaterThanOrEqual(printedWidthMm(text, fontFamily))
})
