import { expect, it } from 'vitest'
import { userEvent } from 'vitest/browser'
import { defineComponent, h, ref } from 'vue'
import { byRole, mountComponent } from '@/testing/mountComponent'
import { judgeClickSeries } from './clickSeries'
import XButton from './XButton.vue'
import XDialog from './XDialog.vue'

judgeClickSeries()

it('gives a double click to what it began on, once where that acts', async () => {
  const pressed: string[] = []
  const press = (name: string) => () => void pressed.push(name)
  const whole = { position: 'fixed', inset: 0, width: '100%', height: '100%' }
  const Page = defineComponent(() => {
    const isOpen = ref(true)
    const isPaused = ref(false)
    const leave = () => (isOpen.value = false)
    const turn = () => {
      pressed.push(isPaused.value ? 'resume' : 'pause')
      isPaused.value = !isPaused.value
    }
    return () => [
      h('button', { 'data-role': 'below', style: whole, onClick: press('below') }),
      isOpen.value &&
        h(XDialog, { title: '任务' }, () => [
          h(XButton, { 'data-role': 'pause', onClick: turn }, () => '暂停'),
          h(XButton, { 'data-role': 'step', 'data-each-click': true, onClick: press('step') }),
          h('input', { 'data-role': 'field', value: '12' }),
          h('p', { 'data-role': 'text', class: 'is-selectable' }, '标签'),
          h('button', { 'data-role': 'leave', onClick: leave }, '离开'),
        ]),
    ]
  })
  mountComponent(Page)
  for (const role of ['pause', 'step', 'field']) await userEvent.dblClick(byRole(role))
  expect(getSelection()?.toString()).toBe('12')
  await userEvent.dblClick(byRole('text'))
  expect(getSelection()?.toString()).toBe('标签')
  await userEvent.dblClick(byRole('leave'))
  expect(pressed).toEqual(['pause', 'step', 'step'])

  byRole('below').click()
  await userEvent.click(byRole('below'))
  expect(pressed.slice(3)).toEqual(['below', 'below'])
})

it('presses once for a key that is held down', async () => {
  let count = 0
  mountComponent(XButton, { 'data-role': 'start', onClick: () => count++ })
  byRole('start').focus()
  await userEvent.keyboard('{Enter>5/}')
  expect(count).toBe(1)
})

it.each([
  { name: 'the second half of a click on the window above', way: [50], pressed: false },
  { name: 'the cell to which its user has gone on', way: [50, 70, 90], pressed: true },
])('a page that hears late of the keyboard takes $name: $pressed', ({ way, pressed }) => {
  let isPressed = false
  const { host } = mountComponent({ render: () => h('div') })
  host.addEventListener('mousedown', () => (isPressed = true))
  const tell = (event: Event) => host.dispatchEvent(event)
  window.dispatchEvent(new FocusEvent('blur'))
  tell(new PointerEvent('pointerout', { bubbles: true }))
  const coalescedEvents = way.map((screenX) => new PointerEvent('pointermove', { screenX }))
  tell(new PointerEvent('pointermove', { bubbles: true, screenX: way.at(-1), coalescedEvents }))
  window.dispatchEvent(new FocusEvent('focus'))
  const press = new MouseEvent('mousedown', { bubbles: true, detail: 1, screenX: way.at(-1) })
  Object.defineProperty(press, 'timeStamp', { value: performance.now() + 100 })
  tell(press)
  expect(isPressed).toBe(pressed)
})
