import { computed, shallowRef, type ShallowRef } from 'vue'

/**
 * One setting of this computer. `read` makes a value of whatever is stored, and the default of
 * nothing; `toStored` gives the form that others read from the settings file.
 */
export function createPreference<T>(
  key: string,
  read: (stored: unknown) => T,
  toStored: (value: T) => unknown = (value) => value,
) {
  const value: ShallowRef<T> = shallowRef(read(undefined))

  async function writePreference(next: T): Promise<boolean> {
    try {
      await api.store.set(key, toStored(next))
      return true
    } catch {
      return false
    }
  }

  return {
    value: computed(() => value.value),
    /** Answers what takes the stored value over, so that several load all or not at all. */
    async fetch(): Promise<() => void> {
      const stored = await api.store.get(key)
      return () => void (value.value = read(stored))
    },
    /** False: it was not written and holds only for this run. */
    set(next: T): Promise<boolean> {
      value.value = next
      return writePreference(next)
    },
    /** For what the user takes to be kept once it shows. False: nothing has changed. */
    async setOnceWritten(next: T): Promise<boolean> {
      const isWritten = await writePreference(next)
      if (isWritten) value.value = next
      return isWritten
    },
  }
}

export function createSwitch(key: string, fallback: boolean) {
  return createPreference(key, (stored) => (typeof stored === 'boolean' ? stored : fallback))
}

/** What is set passes the same rule as what is read. */
export function createNormalized<T>(key: string, normalize: (value: unknown) => T) {
  const preference = createPreference(key, normalize)
  return { ...preference, set: (value: unknown) => preference.set(normalize(value)) }
}
