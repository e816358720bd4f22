import { expect, it } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { h } from 'vue'
import { mountComponent } from '@/testing/mountComponent'
import { keepKeyboardInPanes, turnToLabel } from './keyboard'
import XDialog from './XDialog.vue'

it.each([
  { name: 'after a click on a button', clicked: '保存', typed: '12' },
  { name: 'after one beside all buttons', clicked: '空白', typed: '12' },
  { name: 'after a tick', clicked: '补齐', typed: '12' },
  { name: 'but not from a field', clicked: '搜索', typed: '' },
  { name: 'but not from a window that stays open', clicked: '查找', typed: '' },
])('gives the keyboard back to the cells $name', async ({ clicked, typed }) => {
  keepKeyboardInPanes()
  document.body.innerHTML = `
    <div role="img" aria-label="空白">&nbsp;</div>
    <button aria-label="保存">&nbsp;</button>
    <input type="checkbox" aria-label="补齐" />
    <input aria-label="搜索" />
    <div role="dialog" tabindex="-1" aria-label="查找">&nbsp;</div>
    <div data-keyboard-pane="cells">
      <input aria-label="单元格" data-awaits-typing />
    </div>`
  await page.getByLabelText('单元格').click()
  await page.getByLabelText(clicked).click()
  await userEvent.keyboard('12')
  await expect.element(page.getByLabelText('单元格')).toHaveValue(typed)
})

it('gives the keyboard to the label once the dialog is gone that was open over the cells', async () => {
  keepKeyboardInPanes()
  document.body.innerHTML = `
    <div data-keyboard-pane="label" tabindex="-1">标签</div>
    <div data-keyboard-pane="cells"><input data-awaits-typing /></div>`
  document.querySelector('input')?.focus()
  const { change } = mountComponent(({ isOpen }) => isOpen && h(XDialog, { title: '记录' }), {
    isOpen: true,
  })
  await turnToLabel()
  expect(document.activeElement?.textContent).toBe('记录')
  await change({ isOpen: false })
  expect(document.activeElement?.textContent).toBe('标签')
})
