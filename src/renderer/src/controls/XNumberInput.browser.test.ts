import { expect, it } from 'vitest'
import { userEvent } from 'vitest/browser'
import { mountComponent } from '@/testing/mountComponent'
import XNumberInput from './XNumberInput.vue'

/** A field whose owner holds every value that it sends. */
function openField(props: Record<string, unknown>) {
  const sent: number[] = []
  const { host, change } = mountComponent(XNumberInput, {
    label: '宽',
    'onUpdate:modelValue': (value: number) => {
      sent.push(value)
      void change({ modelValue: value })
    },
    ...props,
  })
  const input = host.querySelector('input')
  if (!input) throw new Error('The field has no input.')
  return { input, sent, change, hasError: () => input.ariaInvalid === 'true' }
}

it.each([
  { name: 'clamps at once', rules: { min: 0 }, typed: '-5', sent: 0, left: '0.0' },
  { name: 'keeps two decimals, shows one', rules: {}, typed: '12.345', sent: 12.35, left: '12.4' },
  { name: 'shows no negative zero', rules: {}, typed: '-0.04', sent: -0.04, left: '0.0' },
  { name: 'lets the maximum win', rules: { min: 8, max: 5 }, typed: '9', sent: 5, left: '5.0' },
  { name: 'reads an input method', rules: {}, typed: '１2。５', sent: 12.5, left: '12.5' },
  { name: 'keeps given decimals', rules: { decimals: 0 }, typed: '2.5', sent: 3, left: '3' },
])('$name, and leaves the typed text alone', async ({ rules, typed, sent: last, left }) => {
  const { input, sent } = openField({ modelValue: 1, ...rules })
  await userEvent.fill(input, typed)
  expect(sent.at(-1)).toBeCloseTo(last, 10)
  expect(input.value).toBe(typed)
  input.blur()
  await expect.poll(() => input.value).toBe(left)
})

it('marks what is no number, sends nothing and falls back to the last value', async () => {
  const { input, sent, hasError } = openField({ modelValue: 12 })
  const marked: Record<string, boolean> = {}
  for (const text of ['-', '.', '', '12a']) {
    await userEvent.fill(input, text)
    marked[text] = hasError()
  }
  expect(marked).toEqual({ '-': false, '.': false, '': false, '12a': true })
  input.blur()
  await expect.poll(() => [input.value, hasError()]).toEqual(['12.0', false])
  expect(sent).toEqual([])
})

it('steps with the arrow keys and, while it has the focus, the wheel within its bounds', async () => {
  const { input, sent } = openField({ modelValue: 10, decimals: 0, min: 1, max: 10, step: 1 })
  const turnWheel = () =>
    !input.dispatchEvent(new WheelEvent('wheel', { deltaY: 100, cancelable: true }))
  expect([turnWheel(), sent]).toEqual([false, []])
  await userEvent.click(input)
  await userEvent.keyboard('{ArrowUp}{ArrowDown}')
  expect([turnWheel(), sent]).toEqual([true, [10, 9, 8]])
  await expect.poll(() => input.value).toBe('8')
})

it('follows its owner again after losing its value while focused', async () => {
  const { input, change } = openField({ modelValue: 10, placeholder: '多个值' })
  await userEvent.fill(input, '1')
  await change({ modelValue: null })
  expect([input.value, input.disabled]).toEqual(['', true])
  await change({ modelValue: 7 })
  expect(input.value).toBe('7.0')
})
