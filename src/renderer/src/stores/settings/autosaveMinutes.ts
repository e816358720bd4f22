/*
 * Lets the user set the autosave interval in whole minutes and stores it in milliseconds, with the
 * same bounds and rounding for what is read and what is set.
 */
import { computed } from 'vue'
import { appConfig } from '@/config/appConfig'
import { clamp } from '@/core/clamp'
import { PREFERENCE_KEYS } from '@/core/preferenceKeys'
import { createPreference } from './preference'

const MS_PER_MINUTE = 60 * 1000
const MIN_MINUTES = appConfig.autosaveMinIntervalMs / MS_PER_MINUTE
const MAX_MINUTES = appConfig.autosaveMaxIntervalMs / MS_PER_MINUTE

/** Users choose whole minutes; the settings hold milliseconds. */
export function autosaveMinutes() {
  const minutes = createPreference(
    PREFERENCE_KEYS.autosaveIntervalMs,
    (stored) => usableMinutes(typeof stored === 'number' ? stored / MS_PER_MINUTE : Number.NaN),
    (value) => value * MS_PER_MINUTE,
  )
  return {
    ...minutes,
    set: (value: number) => minutes.set(usableMinutes(value)),
    range: { min: MIN_MINUTES, max: MAX_MINUTES },
    intervalMs: computed(() => minutes.value.value * MS_PER_MINUTE),
  }
}

function usableMinutes(minutes: number): number {
  // A stored value that is no number arrives as NaN and ends here as the default, while 90,000 ms
  // arrives as 1.5 and rounds to 2.
  if (!Number.isFinite(minutes)) return appConfig.preferenceDefaults.autosaveMinutes
  return Math.round(clamp(minutes, MIN_MINUTES, MAX_MINUTES))
}
