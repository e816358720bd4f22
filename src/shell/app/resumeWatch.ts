const CHECK_MS = 10_000
/** Busy moments delay a check too; only sleep delays it this much. */
const SLEEP_MS = 30_000

/** No event tells a plain process that the computer has slept, but its clock has jumped. */
export function watchForResume(onResume: () => void, now: () => number = Date.now) {
  let last = now()
  const timer = setInterval(() => {
    const passedMs = now() - last
    last = now()
    if (passedMs > CHECK_MS + SLEEP_MS) onResume()
  }, CHECK_MS)
  timer.unref()
}
