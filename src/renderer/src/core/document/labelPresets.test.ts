/*
 * Checks which stored label sizes survive parsing, and under what names.
 */
import { expect, it } from 'vitest'
import { parseLabelPresets } from './labelPresets'

it('keeps the sizes that can be printed and names the nameless by their place', () => {
  const stored = [
    { name: '太宽', width: 105, height: 30 },
    { name: '　 ', width: 40, height: 30 },
    { name: '文字', width: '40', height: 30 },
    null,
    { name: ' 长标签 ', width: 104, height: 500 },
    { name: '太小', width: 0.5, height: 30 },
  ]
  // The nameless entry is called 2 after its place in the stored list, although the first one was
  // skipped.
  expect(parseLabelPresets(stored)).toEqual([
    { name: '预设 2', width: 40, height: 30 },
    { name: '长标签', width: 104, height: 500 },
  ])
  expect(parseLabelPresets({ 0: stored[1] })).toEqual([])
})
