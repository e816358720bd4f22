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
  await expect.poll(() => document.activeElement?.tagName).toBe('OPTION')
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
    choose: (label: string) => userEvent.keyboard(`{Enter}{Home}${label[0]}{Enter}`),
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
    const shown = () => byRole('sizes').querySelector('button')?.textContent
    byRole('sizes').focus()
    await userEvent.keyboard('6')
    expect([told, shown()]).toEqual([[], '33'])
    for (const label of ['60 mm', '60 mm', '70 mm']) await choose(label)
    expect([told, shown()]).toEqual([[60, 60, 70], '60 mm'])
  },
)
