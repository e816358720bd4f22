/*
 * Compares the widths that createMeasurer gets from a canvas with those the browser lays out in
 * real elements, either in a print page inside a frame or in the test page itself.
 */
import { beforeAll, expect, it } from 'vitest'
import { embeddedFonts } from '@/config/embeddedFonts'
import { cssPxToMm } from '../units'
import { LABEL_LANGUAGE } from './labelCanvas'
import { loadLabelTools } from './labelTools'
import { buildPrintPage } from './printPageBuilder'
import { createMeasurer } from './textMeasuring'

beforeAll(loadLabelTools)

/** The width of a text in a document that goes to the printer. */
function printedWidthMm(text: string, fontFamily: string): number {
  const frame = document.createElement('iframe')
  // The frame has a document to write to only while it is attached, so the width is read before it
  // is removed.
  document.body.append(frame)
  const span = `<span style="font:10pt '${fontFamily}';white-space:pre">${text}</span>`
  frame.contentDocument?.write(buildPrintPage([span], { widthMm: 100, heightMm: 30 }))
  const width = frame.contentDocument?.querySelector('span')?.getBoundingClientRect().width
  frame.remove()
  // NaN fails every comparison below, so a span that was not found cannot pass as a width of 0.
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
  // Only a lower bound holds here: the measurer counts a tab as eight blanks, and a printed one
  // may end sooner.
  expect(measure(text, 10)).toBeGreaterThanOrEqual(printedWidthMm(text, fontFamily))
})

it.each(embeddedFonts)('leaves room for Chinese dashes in $label', ({ family }) => {
  const line = document.body.appendChild(document.createElement('span'))
  line.lang = LABEL_LANGUAGE
  line.style.font = `10pt '${family}'`
  line.textContent = '手洗——阴干'
  const shownMm = cssPxToMm(line.getBoundingClientRect().width, 1)
  line.remove()
  const measureFont = createMeasurer({ fontFamily: family, fontWeight: 'normal' })
  expect(measureFont('手洗——阴干', 10)).toBeCloseTo(shownMm, 1)
})
