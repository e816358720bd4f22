import { expect, it, vi } from 'vitest'
import { scene } from '@/config/scene'
import { fileWith, openProjectPage } from '../project/testing/openProjectPage'
import { revokedAccount } from './revokedAccount'

const { revoked, revokedKept } = scene.cloud.identity

it.each([
  { answer: '不保存', said: revoked },
  { answer: '取消', said: revokedKept },
])('says what became of an unsaved project: $answer', async ({ answer, said }) => {
  const { page, project, sheet } = await openProjectPage()
  await page.put('a.bvkp', fileWith('1'))
  await project.openProject(page.path('a.bvkp'))
  sheet.setCell(0, 0, '2')
  page.press(answer)
  const showNotice = vi.fn()
  await revokedAccount({ showNotice }).handleRevokedIdentity()
  expect(showNotice.mock.calls).toEqual([[expect.any(String), [said]]])
})
