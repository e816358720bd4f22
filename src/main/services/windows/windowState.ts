/*
 * Keeps a window's bounds and maximised state in the settings, under a key made from its name, and
 * restores them for the next opening. The saved value is taken as unknown: numbers are checked one
 * by one, sizes are clamped to the primary display, and a position must lie on one of the
 * displays. Saving is driven by the window's events and one timer per tracked window. Errors of
 * the settings end as warnings in the log.
 */
import { clamp } from '@/core/clamp'
import { isRecord, type JsonRecord } from '@/core/document/jsonRecord'
import type { WindowName } from '@bridge/records'
import type { Displays, ShellWindow, Size } from '@shell/desktopShell'
import type { LogService } from '../log/logService'
import type { SettingsStore } from '../settings/settingsStore'
import { resolveMinimumSize, type WindowRule } from './windowRules'

/** A drag moves the window in many small steps; only where it ends matters. */
const SAVE_DEBOUNCE_MS = 300

interface StateServices {
  screen: Displays
  settings: SettingsStore
  log: Pick<LogService, 'warn'>
}

export interface WindowState {
  bounds: Size & { x?: number; y?: number }
  isMaximized: boolean
}

/** Whatever was saved, the result fits this screen; without a position the window is centred. */
export function restoreWindowState(
  name: WindowName,
  rule: WindowRule,
  services: StateServices,
): WindowState {
  const { screen } = services
  const saved = readSaved(name, services) ?? {}
  const minimum = resolveMinimumSize(screen, rule)
  const { workArea } = screen.primary()
  // A side without a usable number takes the rule's default. On a work area of 1920 × 1040 a saved
  // 3000 × 500 becomes 1920 × 700. The minimum has already been cut to the work area, so the lower
  // limit cannot exceed the upper one.
  const restoreSide = (side: 'width' | 'height') => {
    const value = finite(saved[side]) ?? rule.defaultSize[side]
    return clamp(value, minimum[side], workArea[side])
  }
  return {
    bounds: {
      width: restoreSide('width'),
      height: restoreSide('height'),
      ...restorePosition(name, saved, services),
    },
    isMaximized: saved.isMaximized === true,
  }
}

/**
 * Returns an empty object for no position, so that the spread adds neither x nor y. Half a
 * position counts as none and is not logged.
 */
function restorePosition(name: WindowName, saved: JsonRecord, { screen, log }: StateServices) {
  const x = finite(saved.x)
  const y = finite(saved.y)
  if (x === null || y === null) return {}
  if (isOriginVisible({ x, y }, screen)) return { x, y }
  const detail = { name, saved: { x: saved.x, y: saved.y } }
  log.warn('窗口历史位置已不在任何显示器内，重置为居中', detail)
  return {}
}

/**
 * Null rather than 0 for an unusable value, because 0 is a valid coordinate.
 */
function finite(value: unknown): number | null {
  return typeof value === 'number' && Number.isFinite(value) ? Math.round(value) : null
}

/**
 * Only the top left corner is tested. Left and top edges belong to an area, right and bottom edges
 * do not, so displays side by side never both claim a point.
 */
function isOriginVisible({ x, y }: { x: number; y: number }, screen: Displays): boolean {
  return screen
    .displays()
    .some(
      ({ workArea: area }) =>
        x >= area.x && x < area.x + area.width && y >= area.y && y < area.y + area.height,
    )
}

function readSaved(name: WindowName, { settings, log }: StateServices): JsonRecord | null {
  try {
    const saved = settings.get(`windowState.${name}`)
    return isRecord(saved) ? saved : null
  } catch (error) {
    log.warn('读取窗口状态失败，改用默认值', { name, error })
    return null
  }
}

/** Saves the bounds whenever they have changed, and at every attempt to close. */
export function trackWindowState(
  name: WindowName,
  window: ShellWindow,
  { settings, log }: Pick<StateServices, 'settings' | 'log'>,
) {
  let timer: NodeJS.Timeout | undefined

  function save() {
    // A save at closing thereby replaces one that is still waiting.
    clearTimeout(timer)
    if (window.isDestroyed()) return
    try {
      const state = { ...window.normalBounds(), isMaximized: window.isMaximized() }
      settings.set(`windowState.${name}`, state)
    } catch (error) {
      log.warn('保存窗口状态失败', { name, error })
    }
  }
  function saveSoon() {
    clearTimeout(timer)
    timer = setTimeout(save, SAVE_DEBOUNCE_MS)
  }

  window.on('moved', saveSoon)
  window.on('resized', saveSoon)
  // Saves without the delay, since `save` does nothing once the window is destroyed.
  window.on('closing', save)
  window.on('closed', () => clearTimeout(timer))
}
