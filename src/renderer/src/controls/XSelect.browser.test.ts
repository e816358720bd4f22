import { expect, it } from 'vitest'
import { userEvent } from 'vitest/browser'
import { h } from 'vue'
import { byRole, mountComponent } from '@/testing/mountComponent'
import { isTypingTarget } from '@/core/typingTarget'
import XDialog from './XDialog.vue'
import XSelect from './XSelect.vue'

it('has the keys while its list is open; the second Escape is the dialog’s', async () => {
  let escapes = 0
  const list = () => h(XSelect, { 'data-role': 'sizes', options: [{ label: '45 mm', value: 45 }] })
  mountComponent(() => h(XDialog, { title: '尺寸', onEscape: () => escapes++ }, list))
  await userEvent.click(byRole('sizes'))
  await expect.element(document.querySelector<HTMLElement>('.n-base-select-menu')).toBeVisible()
  expect(isTypingTarget(document.activeElement)).toBe(true)
  await userEvent.keyboard('{Escape}')
  expect([escapes, isTypingTarget(document.activeElement)]).toEqual([0, false])
  await userEvent.keyboard('{Escape}')
  expect(escapes).toBe(1)
})
