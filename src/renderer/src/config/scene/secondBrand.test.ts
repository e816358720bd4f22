import { expect, it, vi } from 'vitest'

it("shows nothing of the default brand in another brand's texts", async () => {
  vi.stubEnv('VELMORA_BRAND', 'norlune')
  const { scene, supportParty, cloudServerName } = await import('./index')

  expect({
    title: scene.appTitle,
    file: scene.untitledFileName,
    supportParty,
    cloudServerName,
  }).toEqual({
    title: 'NORLUNE 标签打印',
    file: '未命名.nrlp',
    supportParty: '管理员',
    cloudServerName: 'NORLUNE 云端',
  })
  // A builder shows a name typed into its text by its source.
  const texts = JSON.stringify(scene, (_key, entry: unknown) =>
    typeof entry === 'function' ? String(entry) : entry,
  )
  expect(texts).not.toMatch(/Brenvik|bvkp|bvkt|专业版服务器/)
})
