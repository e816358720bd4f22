/*
 * Checks, with a mocked window system and fake timers, that a grey icon is hidden even when it
 * returns, while a coloured one stays.
 */
import { expect, it, vi } from 'vitest'
import type { TitleBars } from '../native/windowSystem'
import { dressOnSight } from './firstLook'

type Icon = ReturnType<TitleBars['iconOf']>
const shown = vi.hoisted(() => ({ icon: null as Icon }))

vi.mock(import('../native/nativeWindows'), () => {
  const titleBars: TitleBars = {
    watchNewWindows: () => () => [{ handle: 1n, title: '_/main.html' }],
    setTitle: () => {},
    iconOf: () => shown.icon,
    hideIcon: () => void (shown.icon = null),
  }
  return { nativeWindows: () => ({ titleBars }) as never }
})

it.each<{ icons: Icon[]; left: Icon }>([
  { icons: ['grey', 'grey'], left: null },
  { icons: ['grey', 'coloured'], left: 'coloured' },
  // The program was held up while the grey one was there.
  { icons: ['coloured'], left: 'coloured' },
])('of the icons $icons it leaves $left', ({ icons, left }) => {
  vi.useFakeTimers()
  // Calling the returned function at once looks for the window without waiting, which starts the
  // watch over its icon.
  dressOnSight('file:///main.html', { title: '标签' })()
  for (const icon of icons) {
    shown.icon = icon
    // At one look every 5 ms, each icon is looked at about twenty times.
    vi.advanceTimersByTime(100)
  }
  expect(shown.icon).toBe(left)
  vi.useRealTimers()
})
