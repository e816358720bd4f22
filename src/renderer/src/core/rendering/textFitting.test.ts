/*
 * Checks how fitText shrinks and cuts a text, with a made-up measurer in place of a canvas, so
 * that each expected size can be worked out by hand. The helper fit supplies a text that just
 * fills its box, and each case changes only what it is about. The last tests count measurements,
 * since the search must stay short for huge texts and font sizes.
 */
import { describe, expect, it } from 'vitest'
import { fitText, type FitTextInput } from './textFitting'

const MM_PER_PT = 25.4 / 72

/** Every character is as wide as the font is high. */
function fit(change: Partial<FitTextInput>) {
  return fitText({
    text: '女式羽绒服',
    boxWidth: 50 * MM_PER_PT,
    boxHeight: 10 * MM_PER_PT,
    fontSize: 10,
    minFontSize: 6,
    lineHeight: 1,
    letterSpacing: 0,
    overflow: 'shrink',
    // Five characters at 10 points are 50 points wide, exactly the default box. Array.from counts
    // an emoji as one character, where length would count two.
    measureWidth: (text, size) => Array.from(text).length * size * MM_PER_PT,
    ...change,
  })
}

// Sizes step down by 0.5 from the wanted one: five characters in 44 points allow 8.8, which gives
// 8.5 from 10 but 8.75 from 10.25. The ellipsis takes a place of its own: 30 points at size 8 hold
// three characters, so two remain before it.
describe('a text', () => {
  it.each([
    { name: 'exactly as large as its box stays', change: {}, result: ['女式羽绒服', 10] },
    {
      name: 'shrinks by half points',
      change: { boxWidth: 44 * MM_PER_PT },
      result: ['女式羽绒服', 8.5],
    },
    {
      name: 'shrinks for its height',
      change: { boxHeight: 7 * MM_PER_PT },
      result: ['女式羽绒服', 7],
    },
    {
      name: 'is cut at its own smallest size',
      change: { boxWidth: 30 * MM_PER_PT, minFontSize: 8 },
      result: ['女式…', 8],
    },
    {
      name: 'never shrinks below 6 points',
      change: { boxWidth: 20 * MM_PER_PT, minFontSize: 1 },
      result: ['女式…', 6],
    },
    {
      name: 'smaller than the smallest size does not grow',
      change: { fontSize: 5, boxWidth: 20 * MM_PER_PT },
      result: ['女式羽…', 5],
    },
    {
      name: 'with an ellipsis never shrinks',
      change: { boxWidth: 45 * MM_PER_PT, overflow: 'ellipsis' as const },
      result: ['女式羽…', 10],
    },
    {
      name: 'is never cut inside a character',
      change: { text: '羽绒服👕👖', boxWidth: 49 * MM_PER_PT, overflow: 'ellipsis' as const },
      result: ['羽绒服…', 10],
    },
    {
      name: 'has one letter gap less than characters',
      change: { letterSpacing: 1, boxWidth: 54 * MM_PER_PT },
      result: ['女式羽绒服', 10],
    },
    {
      name: 'keeps the fraction of its size while it shrinks',
      change: { fontSize: 10.25, boxWidth: 44 * MM_PER_PT },
      result: ['女式羽绒服', 8.75],
    },
    {
      name: 'of several lines shrinks until the widest fits',
      change: {
        text: '女式\n羽绒服\r\n藏青色\n',
        boxWidth: 18 * MM_PER_PT,
        boxHeight: 30 * MM_PER_PT,
      },
      result: ['女式\n羽绒服\r\n藏青色\n', 6],
    },
    {
      name: 'of several lines shrinks until all of them fit below each other',
      change: { text: '女式\n羽绒服', boxHeight: 15 * MM_PER_PT },
      result: ['女式\n羽绒服', 7.5],
    },
    {
      name: 'of lines that fit one by one needs no ellipsis',
      change: { text: '女式羽\n绒服', boxHeight: 20 * MM_PER_PT, overflow: 'ellipsis' as const },
      result: ['女式羽\n绒服', 10],
    },
    {
      name: 'of more lines than its box holds is cut behind the last that fits',
      change: { text: '女式羽\n绒服', boxHeight: 19 * MM_PER_PT, overflow: 'ellipsis' as const },
      result: ['女式羽…', 10],
    },
    {
      name: 'with one line too wide is cut there',
      change: { text: '女\n式羽绒服藏青\n色', boxHeight: 15, overflow: 'ellipsis' as const },
      result: ['女\n式羽绒服…', 10],
    },
    {
      name: 'in a flat box is none',
      change: { boxHeight: 0 },
      result: ['', 10],
    },
  ])('$name', ({ change, result }) => {
    // Only text and size are compared here; the test of the lone ellipsis checks the flags too.
    const { text, fontSize } = fit(change)
    expect([text, fontSize]).toEqual(result)
  })
})

// The box is 1 point wide and the ellipsis 6 even at the smallest size. It is returned all the
// same, with fits false.
it('tells when not even the ellipsis fits', () => {
  expect(fit({ text: '衣', boxWidth: MM_PER_PT })).toEqual({
    text: '…',
    fontSize: 6,
    truncated: true,
    shrunk: true,
    fits: false,
  })
})

it('cuts a very long text without measuring each shorter one', () => {
  const measured: string[] = []
  const { text } = fit({
    text: '衣'.repeat(5000),
    measureWidth: (candidate, size) => {
      measured.push(candidate)
      return candidate.length * size * MM_PER_PT
    },
  })
  // At 6 points the box of 50 holds eight characters: seven and the ellipsis.
  expect(text).toBe('衣衣衣衣衣衣衣…')
  expect(measured.length).toBeLessThan(50)
})

// Halving the way down from 1e17 to steps of half a point takes fewer than 60 sizes, well within
// the limit of 100.
it.each([10_000, 1e17])('shrinks from %d points without measuring each size', (fontSize) => {
  let measurements = 0
  const fitted = fit({
    fontSize,
    boxHeight: 1e20,
    measureWidth: (text, size) => {
      // Throwing ends a search that goes step by step at once; from 1e17 points it would
      // practically never finish.
      if (++measurements > 100) throw new Error('too many measurements')
      return text.length * size * MM_PER_PT
    },
  })
  expect(fitted).toMatchObject({ text: '女式羽绒服', fontSize: 10 })
})
