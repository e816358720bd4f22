import { expect, it } from 'vitest'
import { userEvent } from 'vitest/browser'
import { h } from 'vue'
import { byRole, mountComponent } from '@/testing/mountComponent'
import XDialog from './XDialog.vue'
import XSelect from './XSelect.vue'

it('closes its open list with the first Escape, and leaves the second to the dialog', async () => {
  let escapes = 0
  const list = () => h(XSelect, { 'data-role': 'sizes', options: [{ label: '45 mm', value: 45 }] })
  mountComponent(() => h(XDialog, { title: '尺寸', onEscape: () => escapes++ }, list))
  await userEvent.click(byRole('sizes'))
  await expect.element(document.querySelector<HTMLElement>('.n-base-select-menu')).toBeVisible()
  await userEvent.keyboard('{Escape}')
  expect(escapes).toBe(0)
  await userEvent.keyboard('{Escape}')
  expect(escapes).toBe(1)
})
