import { beforeEach, expect, it, vi } from 'vitest'
import { scene } from '@/config/scene'

/** A fresh page whose main process answers in this way. */
async function openPage(getAppVersion: () => Promise<unknown>) {
  vi.stubGlobal('api', { system: { getAppVersion } })
  const { useWindowState } = await import('./windowState')
  return useWindowState()
}

beforeEach(() => {
  vi.resetModules()
  return () => vi.unstubAllGlobals()
})

it.each([
  { buildDate: '2026-12-10T07:07:14.769Z', shown: '2026-12-10' },
  { buildDate: ' 本机构建 ', shown: '本机构建' },
  { buildDate: '', shown: '未知' },
])('shows the build date "$buildDate" as $shown', async ({ buildDate, shown }) => {
  const { load, buildDateText, titleHint } = await openPage(async () => ({
    version: '1.2.0',
    buildDate,
  }))
  expect(titleHint.value).toBe('')
  await load()
  expect(buildDateText.value).toBe(shown)
  expect(titleHint.value).toBe(`${scene.appTitle} 1.2.0 · 构建日期 ${shown}`)
})

it('asks once, also after a failure', async () => {
  const getAppVersion = vi.fn().mockRejectedValue(new Error('gone'))
  const { load, version } = await openPage(getAppVersion)
  await Promise.all([load(), load()])
  await load()
  expect([version.value, getAppVersion.mock.calls.length]).toEqual(['', 1])
})
