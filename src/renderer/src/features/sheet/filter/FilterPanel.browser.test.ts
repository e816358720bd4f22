import { expect, it } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { scene } from '@/config/scene'
import { mountComponent } from '@/testing/mountComponent'
import FilterPanel from './FilterPanel.vue'

const VALUES = ['', 'L/170', 'M/165', 'XL/175'].map((value) => ({ value, count: 1 }))

async function openPanel(props: Record<string, unknown> = {}) {
  await page.viewport(800, 500)
  const applied: string[][] = []
  const { host } = mountComponent(FilterPanel, {
    anchor: { left: 40, top: 60 },
    values: VALUES,
    appliedSelected: null,
    onApply: (selected: ReadonlySet<string>) => applied.push([...selected].toSorted()),
    ...props,
  })
  // The layer that the grid gives it.
  host.style.cssText = 'position: absolute; inset: 20px 0 0'
  window.dispatchEvent(new Event('resize'))
  const search = page.getByPlaceholder(scene.filterSearch)
  const apply = () => page.getByRole('button', { name: scene.filterConfirm }).click()
  const toggle = (value: string) => page.getByText(value, { exact: true }).click()
  return { host, applied, search, apply, toggle }
}

it('applies what is ticked: the column as it was, then what was searched for', async () => {
  const { applied, search, apply, toggle } = await openPanel({
    // No cell holds the second one any more.
    appliedSelected: new Set(['L/170', 'S/160']),
  })
  await expect.element(search).toHaveFocus()
  await toggle(scene.filterBlank)
  await apply()
  await search.fill('l/')
  await apply()
  await search.fill('')
  await apply()
  await search.fill('绿')
  await expect.element(page.getByText(scene.filterNoMatch)).toBeVisible()
  await userEvent.keyboard('{Enter}')
  expect(applied).toEqual([['', 'L/170'], ['L/170', 'XL/175'], ['L/170', 'XL/175'], []])
})

it.each([
  { at: 'the lower right corner', anchor: { left: 760, top: 400 }, top: 20 },
  { at: 'the top', anchor: { left: 40, top: 0 }, top: 20 },
  { at: 'the top of a low grid', anchor: { left: 40, top: 40 }, top: 380 },
])(
  'keeps its list and its buttons in reach when it opens at $at',
  async ({ anchor, top: gridTop }) => {
    const values = Array.from({ length: 1500 }, (_, i) => ({ value: `款号 ${i}`, count: 1 }))
    const { host, apply, applied } = await openPanel({ anchor, values })
    host.style.top = `${gridTop}px`
    window.dispatchEvent(new Event('resize'))
    const edges = () => {
      const { top, right, bottom } =
        host.firstElementChild?.getBoundingClientRect() ?? new DOMRect()
      const list = host.querySelector('.values')?.clientHeight ?? 0
      return { top: top >= 16, right: right <= 784, bottom: bottom <= 484, list: list >= 94 }
    }
    await expect.poll(edges).toEqual({ top: true, right: true, bottom: true, list: true })
    await expect.element(page.getByText(scene.filterMoreValues(500))).toBeInTheDocument()
    await apply()
    expect(applied[0]).toHaveLength(1500)
  },
)
