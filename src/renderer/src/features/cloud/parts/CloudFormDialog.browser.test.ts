import { expect, it } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { scene } from '@/config/scene'
import { mountComponent } from '@/testing/mountComponent'
import CloudFormDialog from './CloudFormDialog.vue'

const { stay, leave } = scene.cloud.unsaved

function openForm(isChanged: boolean) {
  const closed: string[] = []
  mountComponent(CloudFormDialog, {
    title: '发布任务',
    isChanged,
    onClose: () => closed.push('closed'),
  })
  return closed
}

it('keeps an edited form until the user gives it up', async () => {
  const closed = openForm(true)
  await userEvent.keyboard('{Escape}')
  await page.getByRole('button', { name: stay }).click()
  await userEvent.keyboard('{Escape}{Escape}')
  expect(closed).toEqual([])
  await userEvent.keyboard('{Escape}')
  await page.getByRole('button', { name: leave }).click()
  expect(closed).toEqual(['closed'])
})

it('closes an untouched form at once', async () => {
  const closed = openForm(false)
  await userEvent.keyboard('{Escape}')
  expect(closed).toEqual(['closed'])
})
