import { expect, it } from 'vitest'
import { LABEL_DEFAULTS } from '@/core/document/records'
import { newTemplateLayout } from './newTemplateLayout'
import { widthBlockOf } from './widthBlock'

it('goes on with two labels across on the same roll, and begins another with one', () => {
  const open = { ...LABEL_DEFAULTS, width: 50, height: 30, cols: 2, gap: 2, rowGap: 2 }
  expect(newTemplateLayout(open, { width: 50, height: 30 })).toBe(open)
  const wide = newTemplateLayout(open, { width: 100, height: 30 })
  expect(wide).toMatchObject({ width: 100, height: 30, cols: 1, rows: 1 })
  expect(widthBlockOf(wide)).toBeNull()
})
