import { expect, it } from 'vitest'
import { userEvent } from 'vitest/browser'
import { nextTick } from 'vue'
import { byRole, mountComponent } from '@/testing/mountComponent'
import ToastHost from './ToastHost.vue'
import { toast } from './toasts'

it('lets a click through to the button that it covers', async () => {
  const { host } = mountComponent(ToastHost)
  toast.error('保存失败')
  await nextTick()
  const { left, top, width, height } = byRole('toast').getBoundingClientRect()
  const button = host.appendChild(document.createElement('button'))
  button.style.cssText = `position: fixed; left: ${left + width / 2}px; top: ${top + height / 2}px`
  await userEvent.click(button, { timeout: 2000 })
  expect(document.activeElement).toBe(button)
})
