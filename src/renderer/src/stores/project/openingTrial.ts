const KEY = 'openingFile'
/** Whatever a file sets off in the page has begun by then. */
const PROVEN_AFTER_MS = 3000

/**
 * A file may hang the page, or end it, and the next start would open it again. Its path stays in
 * the settings until the page has answered for some seconds.
 */
export function createOpeningTrial(store: (key: string, value: unknown) => Promise<void>) {
  let timer: ReturnType<typeof setTimeout> | undefined
  let shown: string | null = null
  let tried: string | null = null

  async function begin(path: string): Promise<void> {
    tried = path
    await store(KEY, path)
  }

  async function end(): Promise<void> {
    clearTimeout(timer)
    tried = null
    await store(KEY, null)
  }

  /** The file is not to blame for what happens while its user has yet to answer. */
  async function pauseFor<T>(question: () => Promise<T>): Promise<T> {
    const path = tried
    if (path === null) return question()
    await store(KEY, null)
    const answer = await question()
    // Unless it was proven meanwhile.
    if (tried === path) await begin(path)
    return answer
  }

  /** As soon as the page has the project. Each save names its file anew. */
  async function watch(path: string | null): Promise<void> {
    if (path === shown) return
    shown = path
    if (path === null) return end()
    clearTimeout(timer)
    timer = setTimeout(end, PROVEN_AFTER_MS)
    await begin(path)
  }

  return {
    begin,
    watch,
    pauseFor,
    end,
    stop: () => clearTimeout(timer),
    /** Whether the page ended before the file was proven. */
    hasFailed: async (path: string) => (await api.store.get(KEY)) === path,
  }
}
