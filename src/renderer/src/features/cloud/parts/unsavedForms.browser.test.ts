import { createPinia, setActivePinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { defineComponent, h } from 'vue'
import { scene } from '@/config/scene'
import { byRole, mountComponent } from '@/testing/mountComponent'
import CloudListDialog from './CloudListDialog.vue'
import { useUnsavedForm } from './unsavedForms'

const { unsaved: texts } = scene.cloud

function openDialog(isChanged: boolean) {
  const onClose = vi.fn()
  const Form = defineComponent(() => {
    useUnsavedForm(() => isChanged)
    return () => h('input')
  })
  const dialog = { title: '权限', closeText: '关闭', closeRole: 'close', onClose }
  setActivePinia(createPinia())
  mountComponent(defineComponent(() => () => h(CloudListDialog, dialog, () => h(Form))))
  return onClose
}

it('asks before an edited form goes with its dialog', async () => {
  const onClose = openDialog(true)
  await userEvent.click(byRole('close'))
  await page.getByRole('button', { name: texts.stay }).click()
  await userEvent.keyboard('{Escape}')
  expect(onClose).not.toHaveBeenCalled()
  await page.getByRole('button', { name: texts.leave }).click()
  expect(onClose).toHaveBeenCalledOnce()
})

it('closes at once when nothing was edited', async () => {
  const onClose = openDialog(false)
  await userEvent.click(byRole('close'))
  expect(onClose).toHaveBeenCalledOnce()
})
