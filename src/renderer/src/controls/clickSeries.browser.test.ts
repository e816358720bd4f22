import { expect, it, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { defineComponent, h, ref } from 'vue'
import { byRole, mountComponent } from '@/testing/mountComponent'
import XDialog from './XDialog.vue'

it('keeps the second half of a double click from what the first half uncovered', async () => {
  const press = vi.fn()
  const whole = { position: 'fixed', inset: 0, width: '100%', height: '100%' }
  const Page = defineComponent(() => {
    const isOpen = ref(true)
    const close = () => (isOpen.value = false)
    const row = () => h('button', { 'data-role': 'row', onClick: close })
    return () => [
      h('button', { 'data-role': 'below', style: whole, onClick: press }),
      isOpen.value && h(XDialog, { title: '任务' }, row),
    ]
  })
  mountComponent(Page)
  await userEvent.dblClick(byRole('row'))
  expect(press).not.toHaveBeenCalled()
  byRole('below').click()
  await userEvent.click(byRole('below'))
  expect(press).toHaveBeenCalledTimes(2)
})
