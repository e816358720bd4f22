/*
 * Checks that dialogs wait while someone types and appear once the typing has ended. A small
 * component holds an input and, on demand, two dialogs, one of which goes over others. Fake timers
 * let the tests step through the pauses.
 */
import { createPinia, setActivePinia } from 'pinia'
import { expect, it, onTestFinished, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { defineComponent, h, nextTick } from 'vue'
import DialogInTurn from '@/controls/DialogInTurn.vue'
import { mountComponent } from '@/testing/mountComponent'
import { holdDialogsWhileTyping } from './holdDialogsWhileTyping'

const Window = defineComponent<{ conflict: boolean }>(
  (props) => {
    holdDialogsWhileTyping()
    // Both kinds must be held back, so the tests count either none or two.
    const dialog = (isOverOthers: boolean) =>
      h(DialogInTurn, { isOverOthers }, { default: () => h('dialog') })
    return () => [h('input'), props.conflict && [dialog(false), dialog(true)]]
  },
  { props: ['conflict'] },
)
const dialogs = () => document.querySelectorAll('dialog').length

it.each([
  { name: 'a pause', end: () => vi.advanceTimersByTime(5000) },
  { name: 'a press of the mouse', end: () => window.dispatchEvent(new MouseEvent('mousedown')) },
  { name: 'a command', end: () => userEvent.keyboard('{Control>}s{/Control}') },
])('dialogs come with $name after the last number', async ({ end }) => {
  setActivePinia(createPinia())
  const { host, change } = mountComponent(Window, { conflict: false })
  host.querySelector('input')?.focus()
  // Only the timeouts are faked; other timing stays real.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  await userEvent.keyboard('12')
  await change({ conflict: true })
  vi.advanceTimersByTime(4000)
  await userEvent.keyboard('3')
  // By now 8000 ms have passed since the first digits but only 4000 since the last, so a key must
  // restart the wait.
  vi.advanceTimersByTime(4000)
  await nextTick()
  expect(dialogs()).toBe(0)
  await end()
  await nextTick()
  expect(dialogs()).toBe(2)
})

it('a tick holds no dialog back', async () => {
  setActivePinia(createPinia())
  const { host, change } = mountComponent(Window, { conflict: false })
  // Turns the text field into a checkbox, where a space ticks instead of typing.
  Object.assign(host.querySelector('input')!, { type: 'checkbox' }).focus()
  await userEvent.keyboard(' ')
  await change({ conflict: true })
  await nextTick()
  expect(dialogs()).toBe(2)
})
