/*
 * Plays one whole search through the dialog, by keys and by button, on top of the real useSearch.
 * The row of each jump and each closing land in one list, which proves their order. A second
 * dialog then checks Escape right after opening.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { effectScope } from 'vue'
import { scene } from '@/config/scene'
import { mountComponent } from '@/testing/mountComponent'
import SearchDialog from './SearchDialog.vue'
import { useSearch } from './useSearch'

it('steps through the matches with its keys, and ends the search with Escape', async () => {
  // useSearch runs outside a component here, so a scope has to own it and end it.
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  const source = {
    rows: () => [{ cells: ['红'] }, { cells: ['蓝'] }, { cells: ['红'] }],
    headerTexts: () => ['颜色'],
    qtyColumnIndex: () => 0,
  }
  const search = scope.run(() => useSearch(source))
  const jumps: (number | string)[] = []
  search?.bind({
    // The new length is never below zero, so the answer is always false: no row was hidden.
    jump: (rowIndex) => jumps.push(rowIndex) < 0,
    clearReveal: () => {},
  })
  const open = () => mountComponent(SearchDialog, { search, onClose: () => jumps.push('closed') })
  open()

  await expect.element(page.getByRole('button', { name: scene.search.next })).toBeDisabled()
  await page.getByLabelText(scene.search.label).fill('红')
  await userEvent.keyboard('{Enter}{Enter}{Shift>}{Enter}{/Shift}')
  await page.getByRole('button', { name: scene.search.previous }).click()
  await expect.element(page.getByText(scene.search.counter(2, 2))).toBeVisible()
  await userEvent.keyboard('{Escape}')
  // Rows 0 and 2 match. Two steps forward reach 0 and 2, one back returns to 0, and the next one
  // back wraps round to 2.
  expect(jumps).toEqual([0, 2, 0, 2, 'closed'])
  expect(search?.active.value).toBe(false)

  // The key may come in the millisecond in which it opens.
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  open()
  await userEvent.keyboard('{Escape}')
  // The first five entries belong to the dialog before.
  expect(jumps.slice(5)).toEqual(['closed'])
})
