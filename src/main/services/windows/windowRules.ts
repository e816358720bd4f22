/*
 * Holds the default and minimum sizes of the windows and fits them to the primary display's work
 * area. The main window's default size depends on the screen, the preview's is fixed, and either
 * minimum shrinks on a display that is too small for it.
 */
import { clamp } from '@/core/clamp'
import type { Displays, Size } from '@shell/desktopShell'

export interface WindowRule {
  readonly defaultSize: Size
  readonly minimum: Size
}

const MINIMUM: Size = { width: 1024, height: 700 }
const MAIN_WINDOW_RULE: WindowRule = {
  defaultSize: { width: 1440, height: 900 },
  minimum: MINIMUM,
}
export const PREVIEW_WINDOW_RULE: WindowRule = {
  defaultSize: { width: 1280, height: 800 },
  minimum: MINIMUM,
}
/** At first the main window leaves this much of the desktop visible around it. */
const MAX_WORK_AREA_RATIO = 0.9

export function mainWindowRule(screen: Displays): WindowRule {
  return { ...MAIN_WINDOW_RULE, defaultSize: resolveDefaultSize(screen) }
}

/**
 * Each side is fitted on its own: a work area of 1366 × 728 gives 1229 for the width, while the
 * height of 655 is raised to the minimum of 700.
 */
function resolveDefaultSize(screen: Displays): Size {
  const { workArea } = screen.primary()
  const { defaultSize, minimum } = MAIN_WINDOW_RULE
  const fit = (side: 'width' | 'height') =>
    clamp(Math.trunc(MAX_WORK_AREA_RATIO * workArea[side]), minimum[side], defaultSize[side])
  return { width: fit('width'), height: fit('height') }
}

/** A small screen must still hold the window. */
export function resolveMinimumSize(screen: Displays, { minimum }: WindowRule): Size {
  const { workArea } = screen.primary()
  return {
    width: Math.min(minimum.width, workArea.width),
    height: Math.min(minimum.height, workArea.height),
  }
}
