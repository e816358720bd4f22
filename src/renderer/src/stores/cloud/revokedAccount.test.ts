import { expect, it, vi } from 'vitest'
import { shallowReactive } from 'vue'
import { scene } from '@/config/scene'
import { useActivityStore } from '../ui/activityStore'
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

it('asks about the project when the cell being typed is whole', async () => {
  const { page, project, sheet } = await openProjectPage()
  await page.put('a.bvkp', fileWith('1'))
  await project.openProject(page.path('a.bvkp'))
  const cell = shallowReactive({ isOpen: true })
  const { editors } = useActivityStore()
  editors.add({ isOpen: () => cell.isOpen, finish: () => sheet.setCell(0, 0, '1') })
  page.press('保存')
  const leaving = revokedAccount({ showNotice: vi.fn() }).handleRevokedIdentity()
  sheet.setCell(0, 0, '120')
  cell.isOpen = false
  await leaving
  expect(await page.text('a.bvkp')).toContain('"120"')
})
