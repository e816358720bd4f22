import { expect, it } from 'vitest'
import { userEvent } from 'vitest/browser'
import { mountComponent } from '@/testing/mountComponent'
import type { ContextMenuEntry } from './contextMenu'
import XContextMenu from './XContextMenu.vue'

const command = (action: string, disabled = false): ContextMenuEntry => ({
  type: 'command',
  label: action,
  action,
  disabled,
  shortcut: '',
})
const entries = [
  command('cut', true),
  command('copy'),
  { type: 'separator' },
  command('selectAll'),
] as const

async function openMenu(props: Record<string, unknown> = {}) {
  const events: string[] = []
  const { host } = mountComponent(XContextMenu, {
    x: 10,
    y: 10,
    entries,
    label: '单元格',
    onSelect: (action: string) => events.push(action),
    onClose: () => events.push('close'),
    ...props,
  })
  const menu = host.querySelector<HTMLElement>('[role="menu"]')
  if (!menu) throw new Error('There is no menu.')
  await expect.poll(() => document.activeElement).toBe(menu)
  return { menu, events }
}

it.each([
  { keys: '{ArrowDown}{Enter}', chosen: ['copy'] },
  { keys: '{ArrowUp}{Enter}', chosen: ['selectAll'] },
  { keys: '{ArrowDown}{ArrowUp}{Enter}', chosen: ['selectAll'] },
  { keys: '{ArrowDown}{ArrowDown}{ArrowDown}{Enter}', chosen: ['copy'] },
  { keys: '{Enter}', chosen: [] },
  { keys: '{Escape}', chosen: ['close'] },
])('answers $keys with $chosen', async ({ keys, chosen }) => {
  const { events } = await openMenu()
  await userEvent.keyboard(keys)
  expect(events).toEqual(chosen)
})

it('offers nothing when every command is disabled, and keeps its keys from the page', async () => {
  const heard: string[] = []
  const listening = new AbortController()
  window.addEventListener('keydown', ({ key }) => heard.push(key), { signal: listening.signal })
  const { events } = await openMenu({ entries: [command('cut', true)] })
  await userEvent.keyboard('{ArrowDown}{Enter}a')
  listening.abort()
  expect({ events, heard }).toEqual({ events: [], heard: [] })
})

it('goes away for a press outside, not for one on its own lines', async () => {
  const { menu, events } = await openMenu()
  menu.querySelector('button')?.dispatchEvent(new MouseEvent('mousedown', { bubbles: true }))
  expect(events).toEqual([])
  document.body.dispatchEvent(new MouseEvent('mousedown', { bubbles: true }))
  window.dispatchEvent(new Event('resize'))
  expect(events).toEqual(['close', 'close'])
})

it('opens on the other side of the pointer at the edges, and never outside the window', async () => {
  const { innerWidth, innerHeight } = window
  const corner = (await openMenu({ x: innerWidth - 5, y: innerHeight - 5 })).menu
  const { right, bottom } = corner.getBoundingClientRect()
  expect([right, bottom]).toEqual([innerWidth - 5, innerHeight - 5])

  const long = Array.from({ length: 60 }, (_, index) => command(`line ${index}`))
  const tall = (await openMenu({ y: 40, entries: long })).menu
  expect(tall.getBoundingClientRect().top).toBe(0)
})
