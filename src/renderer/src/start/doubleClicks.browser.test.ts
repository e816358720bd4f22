import { expect, it } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { defineComponent, h, nextTick, ref } from 'vue'
import XDialog from '@/controls/XDialog.vue'
import XSelect from '@/controls/XSelect.vue'
import { elementOf } from '@/features/designer/testing/elements'
import { beside, centreOf, mouse, openDesigner } from '@/features/designer/testing/openDesigner'
import { openGrid } from '@/features/sheet/grid/testing/openGrid'
import { byRole, mountComponent } from '@/testing/mountComponent'
import { keepDoubleClicksOnTheirControl } from './doubleClicks'

keepDoubleClicksOnTheirControl()

it('counts each click on a control, and none on what the first has opened, uncovered or turned', async () => {
  const pressed: string[] = []
  const wholePage = { position: 'fixed', inset: 0, zIndex: 9999, width: '100%', height: '100%' }
  const Page = defineComponent(() => {
    const isAsked = ref(false)
    const step = ref('下一步')
    const goOn = () => {
      pressed.push(step.value)
      step.value = '发布'
    }
    const turn = (name: string, to: boolean) => () => {
      pressed.push(name)
      isAsked.value = to
    }
    const button = (role: string, onClick: () => void, style = {}) =>
      h('button', { key: role, 'data-role': role, onClick, style })
    const tick = () => pressed.push('tick')
    return () => [
      button('step', () => pressed.push('step')),
      h('button', { 'data-role': 'next', onClick: goOn }, step.value),
      h('input', { 'data-role': 'field', value: '12' }),
      h('label', { 'data-role': 'label' }, [
        '必填',
        h('input', { type: 'checkbox', onChange: tick }),
      ]),
      button('ask', turn('ask', true)),
      isAsked.value &&
        h(XDialog, { title: '打印' }, () => button('answer', turn('answer', false), wholePage)),
    ]
  })
  mountComponent(Page)

  await userEvent.dblClick(byRole('next'))
  expect(pressed.splice(0)).toEqual(['下一步'])
  await userEvent.tripleClick(byRole('step'))
  await userEvent.dblClick(byRole('field'))
  expect(getSelection()?.toString()).toBe('12')
  await userEvent.dblClick(byRole('label'))
  await userEvent.dblClick(byRole('ask'))
  expect(pressed.splice(0)).toEqual(['step', 'step', 'step', 'tick', 'tick', 'ask'])
  await userEvent.dblClick(byRole('answer'))
  byRole('ask').click()
  expect(pressed).toEqual(['answer', 'ask'])
})

it('takes a press beside the last click for its second half, unless its control was there already', async () => {
  const pressed: string[] = []
  const isOpen = ref(false)
  const over = { position: 'absolute', inset: 0 }
  function open() {
    pressed.push('open')
    isOpen.value = true
  }
  mountComponent(() =>
    h('div', { 'data-role': 'ground', style: { position: 'relative', padding: '9px' } }, [
      h('button', { 'data-role': 'open', onClick: open }, '覆盖'),
      isOpen.value &&
        h('button', { 'data-role': 'sure', style: over, onClick: () => pressed.push('sure') }),
    ]),
  )
  /** Sent by the page itself: a busy computer needs longer between two real clicks than a hand. */
  function press(role: string, x: number, y: number) {
    const element = byRole(role)
    const { left, top } = element.getBoundingClientRect()
    const at = { clientX: left + x, clientY: top + y, detail: 1, bubbles: true, cancelable: true }
    for (const type of ['pointerdown', 'mousedown', 'mouseup', 'click'])
      element.dispatchEvent(new MouseEvent(type, at))
    return nextTick()
  }
  await press('ground', 7, 15)
  await press('open', 1, 6)
  await press('sure', 13, 15)
  expect(pressed).toEqual(['open'])
})

it('leaves open what the first click has opened, and opens again what it has closed', async () => {
  const isOpen = ref(false)
  const toggle = () => void (isOpen.value = !isOpen.value)
  mountComponent(() => [
    h('button', { 'data-role': 'menu', 'aria-expanded': isOpen.value, onClick: toggle }, '打印'),
    h(XSelect, { options: [{ label: '60', value: 60 }] }),
  ])
  for (const _times of ['opened', 'closed']) {
    await userEvent.dblClick(byRole('menu'))
    expect(isOpen.value).toBe(true)
  }
  await userEvent.dblClick(page.getByRole('combobox'))
  await expect.element(page.getByRole('listbox')).toBeVisible()
})

it.each([
  {
    name: 'a cell',
    open: () => openGrid(['条码'], [['6901234567890']]),
    place: '.region:not(.is-frozen-row) .cell',
  },
  {
    name: 'a label',
    open: () => openDesigner([elementOf('6901234567890', 'text', [42, 36, 30, 8])]),
    place: '[data-role="canvas-paper"]',
  },
])('hears a press beside the double click that has opened the text of $name', async (text) => {
  await text.open()
  const opened = centreOf(text.place)
  await mouse.doubleClick(opened)
  await mouse.click(beside(opened, 4))
  await userEvent.keyboard('X')
  const field = document.activeElement as HTMLInputElement
  expect(field.value).toMatch(/\dX\d/)
})
