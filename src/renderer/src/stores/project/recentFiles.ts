import { ref, shallowRef } from 'vue'
import { appConfig } from '@/config/appConfig'

/** The files that the user worked with last. They outlive the run in the settings. */
export function createRecentFiles() {
  const recentFiles = shallowRef<readonly string[]>([])
  const preferenceError = ref(false)

  async function load(): Promise<void> {
    // Another program may hold the settings: the start goes on without the list.
    const stored = await api.store.get('recentFiles').catch(() => null)
    if (!Array.isArray(stored)) return
    const paths = stored.filter((path) => typeof path === 'string')
    recentFiles.value = [...new Set(paths)].slice(0, appConfig.recentFileLimit)
  }

  async function addRecentFile(path: string): Promise<void> {
    const others = recentFiles.value.filter((recent) => recent !== path)
    await replace([path, ...others].slice(0, appConfig.recentFileLimit))
  }

  async function replace(paths: readonly string[]): Promise<void> {
    recentFiles.value = paths
    await store('recentFiles', paths)
  }

  /** The next start opens this file; null: none. */
  const setLastOpened = (path: string | null) => store('lastOpenedFile', path)

  async function store(key: string, value: unknown): Promise<void> {
    try {
      await api.store.set(key, value)
    } catch {
      preferenceError.value = true
    }
  }

  return {
    recentFiles,
    preferenceError,
    load,
    addRecentFile,
    clearRecentFiles: () => replace([]),
    setLastOpened,
    async remember(path: string): Promise<void> {
      await setLastOpened(path)
      await addRecentFile(path)
    },
  }
}
