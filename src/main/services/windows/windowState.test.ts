/*
 * Checks both halves of the window state: what is restored from a saved value on a given screen,
 * and when a tracked window writes its bounds. Restoring uses made-up displays and settings that
 * return the case's value. Saving uses a scripted window and fake timers, so that the delay can be
 * hit to the millisecond.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import type { Displays } from '@shell/desktopShell'
import { ScriptedWindow } from '../testing/scriptedWindow'
import { mainWindowRule, resolveMinimumSize } from './windowRules'
import { restoreWindowState, trackWindowState } from './windowState'

/** The first display is the primary one. */
function screenOf(...areas: [x: number, y: number, width: number, height: number][]): Displays {
  const displays = areas.map(([x, y, width, height]) => {
    const workArea = { x, y, width, height }
    return { bounds: workArea, workArea, scaleFactor: 1 }
  })
  return { primary: () => displays[0]!, displays: () => displays }
}

/**
 * Counts the warnings too, so that a case can tell a silent fallback from a logged one.
 */
function restore(saved: unknown, screen: Displays) {
  const warnings: string[] = []
  const state = restoreWindowState('main', mainWindowRule(screen), {
    screen,
    settings: { get: () => saved, set() {} },
    log: { warn: (message) => warnings.push(message) },
  })
  return { ...state, warnings: warnings.length }
}

describe('the main window opens', () => {
  // The second display starts at x 1920, where the first one ends, and covers x up to 3199.
  const large = screenOf([0, 0, 1920, 1040], [1920, 0, 1280, 1024])
  const at = (x: number, y: number) => ({ x, y, width: 1100, height: 800 })

  // On the tiny screen the default comes out as 1024 × 700 and is then cut to the work area. A
  // saved width of 3000 is cut to the primary display's 1920. The position 1919.6 rounds to 1920,
  // the second display's first column, while 3200 is just past its last one.
  it.each([
    { name: 'with its usual size', saved: undefined, bounds: { width: 1440, height: 900 } },
    {
      name: 'smaller on a smaller screen',
      saved: [],
      screen: screenOf([0, 0, 1366, 728]),
      bounds: { width: 1229, height: 700 },
    },
    {
      name: 'below its minimum on a tiny screen',
      saved: null,
      screen: screenOf([0, 0, 1000, 650]),
      bounds: { width: 1000, height: 650 },
    },
    {
      name: 'no larger than the screen, no smaller than its minimum',
      saved: { width: 3000, height: 500 },
      bounds: { width: 1920, height: 700 },
    },
    { name: 'on the second display', saved: at(1919.6, 0), bounds: at(1920, 0) },
    {
      name: 'centred when its corner lies on an edge that is outside',
      saved: at(3200, 0),
      bounds: { width: 1100, height: 800 },
      warnings: 1,
    },
  ])('$name', ({ saved, screen = large, bounds, warnings = 0 }) => {
    expect(restore(saved, screen)).toEqual({ bounds, isMaximized: false, warnings })
  })

  it('maximised only when that was saved', () => {
    // Only the boolean counts: the text 'true' opens the window unmaximised.
    expect(restore({ isMaximized: true }, large).isMaximized).toBe(true)
    expect(restore({ isMaximized: 'true' }, large).isMaximized).toBe(false)
  })
})

describe('the bounds are saved', () => {
  beforeEach(() => void vi.useFakeTimers())
  afterEach(() => void vi.useRealTimers())

  function track() {
    const screen = screenOf([0, 0, 1920, 1080])
    const window = new ScriptedWindow({
      title: '',
      bounds: { width: 1100, height: 800 },
      minimum: resolveMinimumSize(screen, mainWindowRule(screen)),
      page: { address: 'about:blank' },
      bridgeScript: '',
      titleFromPage: false,
      developerTools: false,
      isNavigationAllowed: () => false,
    })
    const saved: unknown[] = []
    trackWindowState('main', window, {
      settings: { get() {}, set: (key, value) => saved.push([key, value]) },
      log: { warn() {} },
    })
    return { window, saved }
  }
  const record = ['windowState.main', { x: 0, y: 0, width: 1100, height: 800, isMaximized: false }]

  it('once, when a drag has ended', () => {
    const { window, saved } = track()
    // Each move restarts the 300 ms, so five moves 299 ms apart pass 1495 ms without a save. One
    // more millisecond completes the last delay.
    for (let step = 0; step < 5; step++) {
      window.emit('moved')
      vi.advanceTimersByTime(299)
    }
    expect(saved).toEqual([])
    vi.advanceTimersByTime(1)
    expect(saved).toEqual([record])
  })

  it('at every attempt to close, refused ones too, and not once more afterwards', () => {
    const { window, saved } = track()
    // Refuses the first attempt only, so the second `close()` below goes through.
    window.once('closing', (attempt) => attempt.refuse())
    // Leaves a save waiting, which the save at closing has to replace; otherwise there would be
    // two records.
    window.emit('resized')
    window.close()
    expect(saved).toEqual([record])
    // Starts another delay just before the close, and the second that follows shows that it adds
    // no third record.
    window.emit('moved')
    window.close()
    vi.advanceTimersByTime(1000)
    expect(saved).toEqual([record, record])
  })
})
