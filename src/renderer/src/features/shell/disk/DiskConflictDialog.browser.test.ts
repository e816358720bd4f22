import { expect, it } from 'vitest'
import { userEvent } from 'vitest/browser'
import { byRole, mountComponent } from '@/testing/mountComponent'
import DiskConflictDialog from './DiskConflictDialog.vue'

function openConflict(props: Record<string, unknown> = {}) {
  const choices: string[] = []
  const { change } = mountComponent(DiskConflictDialog, {
    kind: 'changed',
    fileName: '吊牌.bvkp',
    dirty: true,
    busy: false,
    saveAsBlocked: null,
    issue: null,
    onChoose: (choice: string) => choices.push(choice),
    ...props,
  })
  return { choices, change }
}

const title = () => document.querySelector('#disk-conflict-title')?.textContent
const buttons = () =>
  [...byRole('disk-conflict-dialog').querySelectorAll('button')].map((button) =>
    button.textContent?.trim(),
  )
const hasFocusOnCancel = () => document.activeElement === byRole('disk-conflict-cancel')

it('loads the new version at once when nothing is lost by it', async () => {
  const { choices } = openConflict({ dirty: false })
  expect(buttons()).toEqual(['取消', '载入新版', '另存为…', '仍然覆盖'])
  await userEvent.click(byRole('disk-conflict-reload'))
  expect(choices).toEqual(['reload'])
})

it('asks before it drops unsaved changes; Escape leads back step by step', async () => {
  const { choices } = openConflict()
  expect(hasFocusOnCancel()).toBe(true)
  await userEvent.click(byRole('disk-conflict-reload'))
  expect([title(), ...buttons()]).toEqual(['放弃未保存的修改？', '取消', '载入新版'])
  await expect.poll(hasFocusOnCancel).toBe(true)

  await userEvent.keyboard('{Escape}')
  expect([title(), ...choices]).toEqual(['这个文件在别处被更新了'])
  await userEvent.keyboard('{Escape}')
  await userEvent.click(byRole('disk-conflict-reload'))
  await userEvent.click(byRole('disk-conflict-confirm-reload'))
  expect(choices).toEqual(['cancel', 'reload'])
})

it('turns to the missing file while it asks about the changed one', async () => {
  const { change } = openConflict()
  await userEvent.click(byRole('disk-conflict-reload'))
  await change({ kind: 'missing' })
  expect([title(), ...buttons()]).toEqual(['文件已被移走或删除', '取消', '另存为…', '放回原位置'])
})

it('takes no second choice while one is carried out, and hears Escape again after it', async () => {
  const { choices, change } = openConflict()
  await userEvent.click(byRole('disk-conflict-save-as'))
  await change({ busy: true })
  await userEvent.click(byRole('disk-conflict-overwrite'), { force: true })
  await userEvent.keyboard('{Escape}')
  expect(choices).toEqual(['saveAs'])
  await change({ busy: false, issue: '没有保存。' })
  await userEvent.keyboard('{Escape}')
  expect(choices).toEqual(['saveAs', 'cancel'])
})
