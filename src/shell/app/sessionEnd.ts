import { join } from 'node:path'
import { Worker } from 'node:worker_threads'

/** A log-out and a shutdown, a terminal that is closed, and the keys that end a program there. */
const SIGNALS = ['SIGTERM', 'SIGHUP', 'SIGINT'] as const
/** Until then nobody has any work, and the start has no time to spare. */
const THREAD_DELAY_MS = 5000

/** Told once: the system then waits some seconds for the program to end. */
export function watchForSessionEnd(programFolder: string, onEnd: () => void): void {
  let isEnding = false
  function end() {
    if (!isEnding) onEnd()
    isEnding = true
  }
  for (const signal of SIGNALS) process.on(signal, end)
  if (process.platform !== 'win32') return
  // There a program without a console gets no signals.
  setTimeout(() => {
    const thread = new Worker(join(programFolder, 'sessionThread.js'))
    thread.once('message', end)
    // Without it there is still the backup of each window that has lost the keyboard.
    thread.once('error', () => {})
    thread.unref()
  }, THREAD_DELAY_MS).unref()
}
