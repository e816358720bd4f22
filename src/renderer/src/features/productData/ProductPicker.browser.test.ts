import { expect, it } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { h, ref } from 'vue'
import XDialog from '@/controls/XDialog.vue'
import { keepDoubleClicksOnTheirControl } from '@/start/doubleClicks'
import { mountComponent } from '@/testing/mountComponent'
import ProductPicker from './ProductPicker.vue'

keepDoubleClicksOnTheirControl()

const options = Array.from({ length: 3000 }, (_, index) => ({
  value: `${index}`,
  label: `${1070000 + index} · ${index % 2 ? '衬衫' : '大衣'}`,
}))

const SUPPLIERS = ['东华丰', '华丰', '华丰制衣', '杭州锦绣'].map((name) => ({
  value: name,
  label: name,
}))

function openPicker(chosen: readonly string[], isSingle = false, offer = options) {
  const taken = ref(chosen)
  mountComponent(() =>
    h(ProductPicker, {
      options: offer,
      isSingle,
      placeholder: '款号',
      disabled: false,
      modelValue: taken.value,
      'onUpdate:modelValue': (next) => (taken.value = next),
    }),
  )
  return taken
}

it.each([
  { name: 'several in a row', keys: '衬衫{Enter}{ArrowDown}{Enter}', chosen: ['1', '2'] },
  { name: 'the next search', keys: '1070001{Enter}1072999{Enter}', chosen: ['1', '2999'] },
  {
    name: 'the first match that is not chosen yet',
    keys: '1070001{Enter}1070005{Enter}衬衫{Enter}',
    chosen: ['1', '5', '3'],
  },
  {
    name: 'the last one away, at which it opens',
    keys: '1070001{Enter}1072999{Enter}{Escape}{ArrowDown}{Enter}',
    chosen: ['1'],
  },
  { name: 'nothing where nothing fits', keys: '裤{Enter}', chosen: [] },
  { name: 'one again, to be rid of it', keys: '衬衫{Enter}大衣{Enter}{Enter}', chosen: ['1'] },
  { name: 'but not the last one', keys: '衬衫{Enter}大衣{Enter}{Backspace}', chosen: ['1'] },
  {
    name: 'the last one only',
    isSingle: true,
    keys: '衬衫{Enter}大衣{Enter}大衣{Enter}',
    chosen: ['0'],
  },
  { name: 'one for good', isSingle: true, keys: '衬衫{Enter}{Backspace}{Enter>2/}', chosen: ['1'] },
])('takes $name', async ({ keys, isSingle, chosen }) => {
  const taken = openPicker([], isSingle)
  await userEvent.click(page.getByRole('textbox'))
  await userEvent.keyboard(keys)
  expect(taken.value).toEqual(chosen)
})

it('opens by a click on what was chosen, takes what the mouse marks, and drops it by its ×', async () => {
  const taken = openPicker(['0'])
  await userEvent.click(page.getByText('1070000 · 大衣'))
  await userEvent.hover(page.getByText('1070003 · 衬衫'))
  await userEvent.keyboard('{Enter}')
  expect(taken.value).toEqual(['0', '3'])
  await userEvent.click(page.getByText('×').first())
  expect(taken.value).toEqual(['3'])
})

it('takes one entry by a double click, though the list changes under it', async () => {
  const taken = openPicker([])
  await userEvent.click(page.getByRole('textbox'))
  await userEvent.keyboard('衬衫')
  await userEvent.dblClick(page.getByText('1070005 · 衬衫'))
  expect(taken.value).toEqual(['5'])
})

it('scrolls along, and leaves the dialog the Escape that its list does not need', async () => {
  let escapes = 0
  const picker = () =>
    h(ProductPicker, { options, placeholder: '款号', disabled: false, modelValue: [] })
  mountComponent(() => h(XDialog, { title: '产品', onEscape: () => escapes++ }, picker))
  await userEvent.click(page.getByRole('textbox'))
  await userEvent.keyboard('{ArrowDown>60/}')
  await expect.element(page.getByText('1070060 · 大衣')).toBeInViewport()
  await userEvent.keyboard('{Escape}')
  expect([escapes, document.querySelector('[role="listbox"]')]).toEqual([0, null])
  await userEvent.keyboard('{Escape}')
  expect(escapes).toBe(1)
})

it.each([
  { name: 'the only match', keys: '锦', loaded: ['杭州锦绣'] },
  { name: 'a whole name within another', keys: '华丰', loaded: ['华丰'] },
  { name: 'a whole name behind another', keys: '华丰{Enter}{Escape}', loaded: ['华丰'] },
  { name: 'what is chosen already', keys: '华丰{Enter}华丰', loaded: ['华丰'] },
  { name: 'none of several', keys: '华', loaded: [] },
  { name: 'none after Escape', keys: '锦{Escape}', loaded: [] },
  {
    name: 'the only match instead of another',
    isSingle: true,
    keys: '华{Enter}锦',
    loaded: ['杭州锦绣'],
  },
])('has chosen $name when a button is clicked next', async ({ keys, isSingle, loaded }) => {
  // So narrow that one more tag moves the button, which is low and stands below the open list.
  await page.viewport(150, 600)
  const taken = openPicker([], isSingle, SUPPLIERS)
  let seen: readonly string[] | undefined
  const button = { style: 'margin-top: 120px; height: 12px', onClick: () => (seen = taken.value) }
  mountComponent(() => h('button', button, '载入'))
  await userEvent.click(page.getByRole('textbox'))
  await userEvent.keyboard(keys)
  await userEvent.click(page.getByRole('button'))
  expect(seen).toEqual(loaded)
})
