import { computed, shallowRef } from 'vue'

/**
 * One setting of this computer. `read` makes a value of whatever is stored, and the default of
 * nothing; `toStored` gives the form that others read from the settings file.
 */
export function createPreference<T>(
  key: string,
  read: (stored: unknown) => T,
  toStored: (value: T) => unknown = (value) => value,
) {
  const value = shallowRef(read(undefined))

  return {
    value: computed(() => value.value),
    /** Answers what takes the stored value over, so that several load all or not at all. */
    async fetch(): Promise<() => void> {
      const stored = await api.store.get(key)
      return () => void (value.value = read(stored))
    },
    /** False: it was not written and holds only for this run. */
    async set(next: T): Promise<boolean> {
      value.value = next
      try {
        await api.store.set(key, toStored(next))
        return true
      } catch {
        return false
      }
    },
  }
}
