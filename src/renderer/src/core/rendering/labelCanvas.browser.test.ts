/*
 * A text can be fitted once `loadLabelTools` has finished; before that, measuring throws an error
 * that names this function.
 */
import { expect, it } from 'vitest'
import { TEXT_DEFAULTS } from '../document/records'
import { loadLabelTools } from './labelTools'
import { fitTextToBox } from './textElement'

it('lets no text be fitted before the fonts of labels are there', async () => {
  const fit = () => fitTextToBox('羊毛 90%', { width: 40, height: 6 }, TEXT_DEFAULTS).text
  expect(fit).toThrow('loadLabelTools')
  await loadLabelTools()
  expect(fit()).toBe('羊毛 90%')
})
