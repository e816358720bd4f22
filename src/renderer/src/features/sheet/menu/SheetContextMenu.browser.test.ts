/*
 * Checks the keyboard handling of the context menu with entries from the real menu builder. Chosen
 * actions, the closing and any key that reaches the window are written to the same list. A key
 * that leaks out of the menu therefore shows up as an extra item and fails the comparison.
 */
import { expect, it } from 'vitest'
import { userEvent } from 'vitest/browser'
import { resolveColumnTargets, resolveRowTargets } from '@/core/sheet/menuTargets'
import { buildSheetMenu } from '@/core/sheet/sheetMenu'
import { mountComponent } from '@/testing/mountComponent'
import SheetContextMenu from './SheetContextMenu.vue'

const range = { startRow: 1, startCol: 0, endRow: 1, endCol: 0 }
const entries = buildSheetMenu({
  rows: resolveRowTargets([range], [0, 1]),
  columns: resolveColumnTargets([range]),
  currentCol: 0,
  columnCount: 2,
  frozenColumnCount: 0,
  frozenHeader: true,
  readOnly: false,
  busy: false,
})

// Enter with no entry highlighted chooses nothing, yet it too must stay inside the menu.
it.each([
  { keys: '{ArrowDown}{Enter}', told: ['copy'] },
  // From no entry the first step up lands before the last one.
  { keys: '{ArrowUp}{Enter}', told: ['freezeColumns'] },
  { keys: '{Enter}', told: [] },
  { keys: '{Escape}', told: ['close'] },
])('answers $keys with $told, and keeps the keys from the page', async ({ keys, told }) => {
  // A pointer that rests on the menu would highlight an entry.
  await userEvent.hover(document.body, { position: { x: 1, y: 1 } })
  const events: string[] = []
  const listening = new AbortController()
  // The signal lets the listener be removed again, so it does not record the keys of the next
  // case.
  window.addEventListener('keydown', ({ key }) => events.push(key), { signal: listening.signal })
  const { host } = mountComponent(SheetContextMenu, {
    x: 10,
    y: 10,
    entries,
    onSelect: (action: string) => events.push(action),
    onClose: () => events.push('close'),
  })
  // Keys go to the focused element, so typing has to wait until the menu has taken the focus.
  await expect.poll(() => document.activeElement).toBe(host.firstElementChild)
  await userEvent.keyboard(keys)
  listening.abort()
  expect(events).toEqual(told)
})
