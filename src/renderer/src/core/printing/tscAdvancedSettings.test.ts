/*
 * Checks that stored settings are taken whole or not at all for one printer, while the map drops
 * only the bad entries.
 */
import { expect, it } from 'vitest'
import {
  DEFAULT_TSC_ADVANCED_SETTINGS as defaults,
  parseTscAdvancedSettings,
  parseTscAdvancedSettingsMap,
} from './tscAdvancedSettings'

it('takes the seven fields at their limits and leaves what else was stored', () => {
  const atLimits = { ...defaults, density: 15, speed: 4.5, shiftXDot: -600, referenceYDot: 999 }
  expect(parseTscAdvancedSettings({ ...atLimits, gap: 3 })).toEqual(atLimits)
})

// Each entry spoils one field of good defaults: out of range, off its step, of the wrong type or
// not in the list.
it.each([
  { density: 16 },
  { density: 7.5 },
  { speed: 4.25 },
  { speed: 0.5 },
  { speed: '4' },
  { shiftYDot: 601 },
  { referenceXDot: -1 },
  { referenceYDot: Number.NaN },
  { mediaHandling: 'peel' },
])('refuses the whole record for %o', (bad) => {
  expect(parseTscAdvancedSettings({ ...defaults, ...bad })).toBeNull()
})

it('keeps the good printers beside a bad one', () => {
  const stored = { 'TSC A': defaults, 'TSC B': { ...defaults, speed: 4.3 }, ' ': defaults }
  expect([...parseTscAdvancedSettingsMap(stored)]).toEqual([['TSC A', defaults]])
  // An array is no map of printers; otherwise its index "0" would pass as a printer name.
  expect(parseTscAdvancedSettingsMap([defaults]).size).toBe(0)
})
