import { mkdirSync, readFileSync, readlinkSync, rmSync, writeFileSync } from 'node:fs'
import { hostname } from 'node:os'
import { join } from 'node:path'
import { isRecord, parseJson, type JsonRecord } from '@/core/document/jsonRecord'
import type { Rectangle } from '../desktopShell'

const OUR_PREFERENCES = {
  // No flag stops the browser from offering to translate our pages, or to store a password.
  translate: { enabled: false },
  credentials_enable_service: false,
  // Holds the zoom, should one ever have got past the page.
  partition: {},
}

/** Where the window that begins with this address appears. */
export interface Placement {
  address: string
  bounds: Rectangle
  maximized: boolean
}

/**
 * Only before the browser starts. It has flags for a window's place, but they would hold for every
 * later window too.
 */
export function prepareBrowserProfile(folder: string, placements: readonly Placement[]) {
  const path = join(folder, 'Default', 'Preferences')
  const known = read(path)
  const browser = {
    ...(isRecord(known.browser) ? known.browser : {}),
    app_window_placement: Object.fromEntries(placements.map(placementEntry)),
  }
  const preferences = { ...known, ...OUR_PREFERENCES, browser }
  mkdirSync(join(folder, 'Default'), { recursive: true })
  writeFileSync(path, JSON.stringify(preferences))
  removeForeignLock(join(folder, 'SingletonLock'))
}

/**
 * On Linux the browser marks its profile with a link to "computer-process", which outlives a crash.
 * It refuses a profile that another computer has marked, but here that is only this one's old name,
 * or the folder was copied: the program has locked the whole data folder for itself.
 */
function removeForeignLock(path: string) {
  try {
    const computer = readlinkSync(path).replace(/-\d+$/, '')
    if (computer !== hostname()) rmSync(path)
  } catch {
    // There is none.
  }
}

function read(path: string): JsonRecord {
  try {
    const preferences = parseJson(readFileSync(path, 'utf8'))
    return isRecord(preferences) ? preferences : {}
  } catch {
    return {}
  }
}

/** What the browser calls the window that begins with this address. */
export function windowNameOf(address: string): string {
  const { host, pathname } = new URL(address)
  return `${host}_${pathname}`
}

function placementEntry({ address, bounds, maximized }: Placement) {
  const { x: left, y: top, width, height } = bounds
  return [
    windowNameOf(address),
    { left, top, right: left + width, bottom: top + height, maximized },
  ]
}
