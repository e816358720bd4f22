/*
 * Checks that a preset saved late does not close or overwrite the draft begun in the meantime.
 */
import { expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { ok } from '@bridge/cloud/cloudResult'
import { useRequests } from '../useRequests'
import { usePresetEditor } from './usePresetEditor'

it('keeps the draft that was begun while another preset was being saved', async () => {
  const saved = { id: 'preset', name: '仓库' }
  // Stands in for the service and, before it answers, does what a user might: opens a new draft
  // and names it.
  async function createPreset() {
    editor.open({ mode: 'create' })
    editor.edit({ name: '外发工厂' })
    return ok(saved)
  }
  vi.stubGlobal('api', { cloud: { permissions: { createPreset } } })
  const keepSaved = vi.fn()
  const open = () => usePresetEditor({ ...useRequests('NETWORK_OFFLINE'), keepSaved })
  const editor = effectScope().run(open)!
  editor.open({ mode: 'create' })
  editor.edit({ name: '仓库' })
  await editor.submit()
  expect(keepSaved).toHaveBeenCalledWith(saved)
  // This purpose equals the one sent but is another object, which is how the editor tells them
  // apart.
  expect(editor.purpose.value).toEqual({ mode: 'create' })
  expect(editor.fields.value.name).toBe('外发工厂')
})
