import { expect, it } from 'vitest'
import { userEvent } from 'vitest/browser'
import { h } from 'vue'
import { byRole, mountComponent } from '@/testing/mountComponent'
import CloudConfirmDialog from './CloudConfirmDialog.vue'

function ask(props: Record<string, unknown> = {}) {
  const events: string[] = []
  const { change } = mountComponent(CloudConfirmDialog, {
    title: '导入失败',
    paragraphs: ['文件打不开。'],
    confirmText: '关闭',
    dataRole: 'question',
    onConfirm: () => events.push('confirm'),
    onCancel: () => events.push('cancel'),
    onSecondary: () => events.push('secondary'),
    ...props,
  })
  return { events, change }
}

it('takes Escape for a cancel, also without a cancel button', async () => {
  const { events } = ask()
  expect(document.querySelector('[data-role="question-cancel"]')).toBeNull()
  await userEvent.keyboard('{Escape}')
  expect(events).toEqual(['cancel'])
})

it('can only be cancelled while busy, and hears Escape after the pressed button was locked', async () => {
  const { events, change } = ask({ cancelText: '取消', secondaryText: '先存一份' })
  await userEvent.click(byRole('question-confirm'))
  await change({ busy: true })
  await userEvent.click(byRole('question-confirm'), { force: true })
  await userEvent.click(byRole('question-secondary'), { force: true })
  await userEvent.click(byRole('question-cancel'))
  await userEvent.keyboard('{Escape}')
  expect(events).toEqual(['confirm', 'cancel', 'cancel'])
})

it('hears Escape when the focus has strayed, and only as the topmost dialog', async () => {
  const [beneath, above] = [ask(), ask({ dataRole: 'above' })]
  byRole('above').blur()
  await userEvent.keyboard('{Escape}')
  expect([beneath.events, above.events]).toEqual([[], ['cancel']])
})

it('keeps the tab key within the dialog', async () => {
  const behind = document.body.appendChild(document.createElement('button'))
  ask({ cancelText: '取消' })
  const visited: (string | undefined)[] = []
  for (const keys of ['{Tab}', '{Tab}', '{Tab}', '{Shift>}{Tab}{/Shift}']) {
    await userEvent.keyboard(keys)
    const focused = document.activeElement
    visited.push(focused instanceof HTMLElement ? focused.dataset.role : undefined)
  }
  behind.remove()
  expect(visited).toEqual([
    'question-cancel',
    'question-confirm',
    'question-cancel',
    'question-confirm',
  ])
})

it('gives the focus back when it goes', async () => {
  const behind = document.body.appendChild(document.createElement('button'))
  behind.focus()
  const texts = { title: '', paragraphs: [], confirmText: '', dataRole: 'question' }
  const question = ({ isOpen }: { isOpen: boolean }) => isOpen && h(CloudConfirmDialog, texts)
  const { change } = mountComponent(question, { isOpen: true })
  expect(document.activeElement).toBe(byRole('question'))
  await change({ isOpen: false })
  expect(document.activeElement).toBe(behind)
  behind.remove()
})

it('leaves Escape to an input method that is composing', () => {
  const { events } = ask()
  byRole('question').dispatchEvent(
    new KeyboardEvent('keydown', { key: 'Escape', isComposing: true, bubbles: true }),
  )
  expect(events).toEqual([])
})
