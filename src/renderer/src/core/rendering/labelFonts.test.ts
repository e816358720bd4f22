/*
 * Checks that a failed font is loaded again while the others are not.
 */
import { expect, it, vi } from 'vitest'
import { embeddedFonts } from '@/config/embeddedFonts'
import { loadLabelFonts } from './labelFonts'

it('asks once more for a font that could not be read, and for no other', async () => {
  const asked: string[] = []
  vi.stubGlobal('document', { fonts: new Set() })
  vi.stubGlobal(
    'FontFace',
    class {
      constructor(readonly family: string) {}
      async load() {
        asked.push(this.family)
        // Fonts are asked for in list order, so the first family is the one that fails.
        if (asked.length === 1) throw new Error('The file is in use')
        return this
      }
    },
  )
  await loadLabelFonts()
  await loadLabelFonts()
  // Nothing is missing any more, so this call must ask for nothing.
  await loadLabelFonts()
  const families = embeddedFonts.map(({ family }) => family)
  expect(asked).toEqual([...families, families[0]])
})
