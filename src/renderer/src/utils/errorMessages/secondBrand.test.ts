/*
 * Stubs the brand before the dynamic import, because the brand's names enter constant texts while
 * the modules load.
 */
import { expect, it, vi } from 'vitest'

it('names the cloud and the support of the brand', async () => {
  vi.stubEnv('VELMORA_BRAND', 'norlune')
  const { cloudErrorText, unexpectedError } = await import('./index')

  expect(cloudErrorText('CLIENT_TOO_OLD', 'sync')).toBe(
    '软件版本太旧，NORLUNE 云端已不再支持。请升级到最新版软件后再试。',
  )
  expect(unexpectedError).toMatch(/把生成的文件发给管理员。$/)
})
