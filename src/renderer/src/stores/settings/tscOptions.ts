/*
 * Keeps advanced TSC settings for each printer in a map that is stored as a plain object. Setting
 * and clearing change a copy of the map, which replaces the shown one only once it is written.
 */
import { PREFERENCE_KEYS } from '@/core/preferenceKeys'
import {
  parseTscAdvancedSettings,
  parseTscAdvancedSettingsMap,
  type TscAdvancedSettings,
} from '@/core/printing/tscAdvancedSettings'
import { createPreference } from './preference'

/** Entries stand under the trimmed printer name, which is how a print job looks them up. */
export function tscOptions(chosenPrinter: () => string | null) {
  const byPrinter = createPreference<ReadonlyMap<string, TscAdvancedSettings>>(
    PREFERENCE_KEYS.tscAdvancedByPrinter,
    parseTscAdvancedSettingsMap,
    (entries) => Object.fromEntries(entries),
  )

  /** Null for a printer that keeps its driver's settings. */
  function tscAdvancedForPrinter(name = chosenPrinter()): TscAdvancedSettings | null {
    const entry = name === null ? undefined : byPrinter.value.value.get(name.trim())
    // The caller gets a copy, so assigning to its fields does not alter the kept entry.
    return entry ? { ...entry } : null
  }

  async function setTscAdvancedForPrinter(name: string, value: unknown): Promise<boolean> {
    const entry = parseTscAdvancedSettings(value)
    if (name.trim() === '' || !entry) return false
    // Setting the entry in the current map would change it before the write, and assigning that
    // same map again would not trigger the shallowRef.
    return byPrinter.setOnceWritten(new Map(byPrinter.value.value).set(name.trim(), entry))
  }

  async function clearTscAdvancedForPrinter(name: string): Promise<boolean> {
    const next = new Map(byPrinter.value.value)
    // delete answers false for a name without an entry; there is nothing to write then, and the
    // call counts as done.
    return !next.delete(name.trim()) || byPrinter.setOnceWritten(next)
  }

  return {
    stored: [byPrinter],
    offered: {
      tscAdvancedByPrinter: byPrinter.value,
      tscAdvancedForPrinter,
      setTscAdvancedForPrinter,
      clearTscAdvancedForPrinter,
    },
  }
}
