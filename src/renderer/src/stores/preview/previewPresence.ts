/** Both windows load the same page and so share its storage. */
const PRESENCE_KEY = 'velmora.previewWindowAlive'
const HEARTBEAT_MS = 5000
/** Timers of a hidden window run about once a minute. */
const STALE_AFTER_MS = 120_000

type PresenceStorage = Pick<Storage, 'getItem' | 'setItem' | 'removeItem'>

/** Tells the main window that the preview is open, until the answered function is called. */
export function startPreviewPresence(storage = pageStorage(), clock = Date.now): () => void {
  if (!storage) return () => {}
  const beat = () => orNull(() => storage.setItem(PRESENCE_KEY, String(clock())))
  beat()
  const timer = setInterval(beat, HEARTBEAT_MS)
  let isStopped = false
  const stop = () => {
    if (isStopped) return
    isStopped = true
    clearInterval(timer)
    window.removeEventListener('pagehide', stop)
    orNull(() => storage.removeItem(PRESENCE_KEY))
  }
  window.addEventListener('pagehide', stop)
  return stop
}

export function isPreviewWindowOpen(storage = pageStorage(), nowMs = Date.now()): boolean {
  const stamp = orNull(() => storage?.getItem(PRESENCE_KEY))
  if (!stamp) return false
  return Number.isFinite(Number(stamp)) && nowMs - Number(stamp) < STALE_AFTER_MS
}

function pageStorage(): PresenceStorage | null {
  return orNull(() => localStorage)
}

/** Storage that is barred or full makes the preview count as closed. */
function orNull<T>(use: () => T): T | null {
  try {
    return use()
  } catch {
    return null
  }
}
