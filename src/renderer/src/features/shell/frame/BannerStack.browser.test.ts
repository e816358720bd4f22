import { expect, it } from 'vitest'
import { userEvent } from 'vitest/browser'
import { h } from 'vue'
import { mountComponent } from '@/testing/mountComponent'
import BannerStack from './BannerStack.vue'

/** A stack of banners named by their texts; `priorities` can be changed. */
function openStack(priorities: Record<string, number>) {
  const Stack = ({ priorities: shown }: { priorities: Record<string, number> }) =>
    h(BannerStack, () => [
      ...Object.entries(shown).map(([text, priority]) =>
        h('p', { key: text, 'data-banner-priority': priority, style: { display: 'flex' } }, text),
      ),
      h('dialog', { key: 'dialog' }),
    ])
  Stack.props = ['priorities']
  return mountComponent(Stack, { priorities })
}

const visible = () =>
  [...document.querySelectorAll<HTMLElement>('#app-banner-items p')]
    .filter((banner) => banner.checkVisibility())
    .toSorted((a, b) => a.getBoundingClientRect().top - b.getBoundingClientRect().top)
    .map((banner) => banner.textContent)
const toggle = () => document.querySelector<HTMLElement>('[aria-controls="app-banner-items"]')

it('shows the two most urgent banners, and all of them on request', async () => {
  openStack({ disk: 1, binding: 2, product: 1 })
  await expect.poll(visible).toEqual(['binding', 'disk'])
  expect(toggle()?.textContent?.trim()).toBe('还有 1 条提示')

  await userEvent.click(toggle() ?? document.body)
  expect(visible()).toEqual(['binding', 'disk', 'product'])
  expect(toggle()?.textContent?.trim()).toBe('收起提示')
})

it('follows banners that come, go and become urgent, and starts over collapsed', async () => {
  const { change } = openStack({ disk: 1, binding: 2, local: 1 })
  await expect.poll(toggle).not.toBeNull()
  await userEvent.click(toggle() ?? document.body)

  await change({ priorities: { disk: 1, local: 1 } })
  await expect.poll(toggle).toBeNull()
  expect(visible()).toEqual(['disk', 'local'])

  await change({ priorities: { disk: 1, local: 2, binding: 1 } })
  await expect.poll(visible).toEqual(['local', 'disk'])
})
