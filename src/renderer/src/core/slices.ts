/** Half a frame: what the user does meanwhile is answered at once. */
const SLICE_MS = 8

/**
 * Long work on a page pauses after each step, and lets the page have its turn whenever a slice of
 * time is used up: by the clock, since a turn after so many steps costs more than they do. The
 * first slice runs within the call.
 */
export async function runInSlices<Result>(steps: Iterator<void, Result>): Promise<Result> {
  let sliceEnd = performance.now() + SLICE_MS
  for (;;) {
    const step = steps.next()
    if (step.done) return step.value
    if (performance.now() < sliceEnd) continue
    await nextTurn()
    sliceEnd = performance.now() + SLICE_MS
  }
}

/** The same work where its result is needed at once. */
export function runAtOnce<Result>(steps: Iterator<void, Result>): Result {
  for (;;) {
    const step = steps.next()
    if (step.done) return step.value
  }
}

/** Lets the page repaint and hear its user. Unlike a timer, a message has no minimum delay. */
export function nextTurn(): Promise<void> {
  const { port1, port2 } = new MessageChannel()
  return new Promise((resolve) => {
    port1.addEventListener('message', () => resolve(port1.close()))
    port1.start()
    port2.postMessage(null)
  })
}
