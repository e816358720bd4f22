import { expect, it } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { h, ref } from 'vue'
import { byRole, mountComponent } from '@/testing/mountComponent'
import { isTypingTarget } from '@/core/typingTarget'
import XDialog from './XDialog.vue'
import XSelect from './XSelect.vue'

it('has the keys while its list is open; the second Escape is the dialog’s', async () => {
  let escapes = 0
  const list = () => h(XSelect, { 'data-role': 'sizes', options: [{ label: '45 mm', value: 45 }] })
  mountComponent(() => h(XDialog, { title: '尺寸', onEscape: () => escapes++ }, list))
  await userEvent.click(byRole('sizes'))
  await expect.poll(() => document.querySelector('[role="listbox"]')).not.toBeNull()
  expect(isTypingTarget(document.activeElement)).toBe(true)
  await userEvent.keyboard('{Escape}')
  expect([escapes, isTypingTarget(document.activeElement)]).toEqual([0, false])
  await userEvent.keyboard('{Escape}')
  expect(escapes).toBe(1)
})

const SIZES = [45, 60, 70].map((value) => ({ label: `${value} mm`, value }))

it.each([
  {
    way: 'mouse',
    choose: async (label: string) => {
      await userEvent.click(byRole('sizes'))
      await page.getByRole('option', { name: label }).click()
    },
  },
  {
    way: 'keys',
    choose: async (label: string) => {
      await userEvent.keyboard('{Enter}')
      const marked = () => document.querySelector('.is-marked')?.textContent.trim()
      while (marked() !== label) await userEvent.keyboard('{ArrowDown}')
      await userEvent.keyboard('{Enter}')
    },
  },
])(
  'tells once of each choice by $way, and shows what its owner makes of it',
  async ({ choose }) => {
    const told: (string | number)[] = []
    const size = ref<string | number>(33)
    function onChoice(value: string | number) {
      told.push(value)
      if (value !== 70) size.value = value
    }
    mountComponent(() =>
      h(XSelect, {
        'data-role': 'sizes',
        value: size.value,
        options: SIZES,
        'onUpdate:value': onChoice,
      }),
    )
    const box = byRole('sizes').querySelector('button')
    const shown = () => box?.textContent
    box?.focus()
    await userEvent.keyboard('6')
    expect([told, shown()]).toEqual([[], '33'])
    for (const label of ['60 mm', '60 mm', '70 mm']) await choose(label)
    expect([told, shown()]).toEqual([[60, 60, 70], '60 mm'])
  },
)

it.each([
  { name: 'what a scanner types', keys: '70{Enter}', told: [60], typed: '' },
  {
    name: 'Tab, which goes on to the next field',
    keys: '{ArrowDown}{Tab}70',
    told: [],
    typed: '70',
  },
])('changes nothing by $name', async ({ keys, told, typed }) => {
  const choices: unknown[] = []
  const onChoice = (value: unknown) => choices.push(value)
  mountComponent(() => [
    h(XSelect, { value: 60, options: SIZES, 'onUpdate:value': onChoice }),
    h('input'),
  ])
  await userEvent.click(page.getByRole('combobox'))
  await userEvent.hover(page.getByRole('option', { name: '45' }))
  await userEvent.keyboard(keys)
  expect(choices).toEqual(told)
  await expect.element(page.getByRole('textbox')).toHaveValue(typed)
  expect(document.querySelector('[role="listbox"]')).toBeNull()
})

it('marks what its owner has chosen meanwhile', async () => {
  const told: unknown[] = []
  const onChoice = (value: unknown) => told.push(value)
  const props = { value: 45, options: SIZES, 'onUpdate:value': onChoice }
  const { change } = mountComponent(XSelect, props)
  await userEvent.click(page.getByRole('combobox'))
  await change({ value: 70 })
  await userEvent.keyboard('{Enter}')
  expect(told).toEqual([70])
})

it('is closed after a choice, also within a label', async () => {
  mountComponent(() => h('label', ['尺寸', h(XSelect, { options: SIZES })]))
  await userEvent.click(page.getByRole('combobox'))
  await userEvent.click(page.getByRole('option', { name: '60' }))
  await expect.element(page.getByRole('listbox')).not.toBeInTheDocument()
})

it('closes its list when it is locked meanwhile', async () => {
  const { change } = mountComponent(XSelect, { options: SIZES })
  await userEvent.click(page.getByRole('combobox'))
  await expect.element(page.getByRole('listbox')).toBeVisible()
  await change({ disabled: true })
  await expect.element(page.getByRole('listbox')).not.toBeInTheDocument()
})

it.each([
  { windowPx: 700, topPx: 100, heightPx: 264 },
  { windowPx: 700, topPx: 600, heightPx: 264 },
  { windowPx: 300, topPx: 100, heightPx: 160 },
  { windowPx: 300, topPx: 180, heightPx: 172 },
])(
  'lies beside its box, $topPx px down a window of $windowPx px, and shows what is marked',
  async ({ windowPx, topPx, heightPx }) => {
    await page.viewport(400, windowPx)
    const options = Array.from({ length: 60 }, (_, value) => ({
      value,
      label: value < 59 ? `第 ${value} 列` : '第 59 列，比其他的都长',
    }))
    const style = `position: fixed; top: ${topPx}px; width: 90px`
    mountComponent(() => h(XSelect, { style, value: 30, options }))
    const box = page.getByRole('combobox')
    await userEvent.click(box)
    const list = document.querySelector('[role="listbox"]')?.getBoundingClientRect()
    const { top, bottom } = box.element().getBoundingClientRect()
    const freePx = Math.max((list?.top ?? 0) - bottom, top - (list?.bottom ?? 0))
    expect([freePx, list?.height]).toEqual([4, heightPx])
    await expect.element(page.getByRole('option', { name: '30' })).toBeInViewport({ ratio: 1 })
    await userEvent.keyboard('{ArrowUp>31/}')
    await expect.element(page.getByRole('option', { name: '59' })).toBeInViewport({ ratio: 1 })
    expect(page.getByRole('listbox').element().getBoundingClientRect().width).toBe(list?.width)
  },
)
