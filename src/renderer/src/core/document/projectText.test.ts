/*
 * Holds the text that `projectText` joins from pieces against that of `JSON.stringify`, character
 * for character, with awkward keys and cells.
 */
import { expect, it } from 'vitest'
import { createEmptyProject } from './fillDefaults'
import { projectText } from './projectText'

// Parsed from JSON, `__proto__` is an own key that the spreads copy; written in a literal it would
// set the prototype.
it('writes every key in its place, and nothing for an absent one', () => {
  const project = createEmptyProject()
  const foreign = { ...JSON.parse('{ "__proto__": { "a": [1] } }'), gone: undefined }
  const rows = ['甲"', '\ud834'].map((cell) => ({ ...foreign, id: cell, cells: [cell] }))
  for (const sheet of [project.sheet, { ...foreign, ...project.sheet, rows, later: null }]) {
    const whole = { ...foreign, ...project, sheet, later: 1.5 }
    expect(projectText(whole)).toBe(JSON.stringify(whole))
  }
})
