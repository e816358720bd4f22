import { expect, it } from 'vitest'
import { button, openPanel } from '../panel/testing/openPanel'
import AlignToolbar from './AlignToolbar.vue'
import TextAlignToolbar from './TextAlignToolbar.vue'

it('aligns one element to the label, and makes no step of a click that moves nothing', async () => {
  const { first, undoSteps } = openPanel([{ type: 'rect' }], AlignToolbar)
  await expect.element(button('水平等间距')).toBeDisabled()
  await button('元素右对齐').click({ clickCount: 2 })
  expect(first()).toMatchObject({ x: 35, y: 0 })
  expect(undoSteps()).toBe(1)
})

it('spaces three elements evenly', async () => {
  const sketches = [0, 3, 20].map((y) => ({ type: 'rect', y }) as const)
  const { elements } = openPanel(sketches, AlignToolbar)
  await button('垂直等间距').click()
  expect(elements().map(({ y }) => y)).toEqual([0, 10, 20])
})

it('aligns the text of texts and fields only, and leaves the focus where it is', async () => {
  const { store, elements } = openPanel(
    [{ type: 'text', text: { align: 'center' } }, { type: 'field' }, { type: 'rect' }],
    TextAlignToolbar,
  )
  const right = button('文字右对齐（Ctrl+Shift+R）')
  await expect.element(right).toBeDisabled()
  store.setSelection(['e0', 'e1'])
  await right.click()
  expect(elements().map(({ text }) => text?.align)).toEqual(['right', 'right', undefined])
  await expect.element(right).toHaveAttribute('aria-pressed', 'true')
  await expect.element(right).not.toHaveFocus()
})
