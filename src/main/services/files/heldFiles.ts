import { setTimeout as delay } from 'node:timers/promises'
import { systemCodeOf } from './fileErrors'

/** Windows replaces no file that somebody reads, and virus scanners read every new one. */
const HELD_CODES = process.platform === 'win32' ? ['EPERM', 'EBUSY', 'EACCES'] : ['EBUSY']
const PATIENCE_MS = 3000
const RETRY_MS = 50

/** Tries again for a few seconds while another program holds the file. */
export async function outwaitHolder<Result>(attempt: () => Promise<Result>): Promise<Result> {
  const deadline = performance.now() + PATIENCE_MS
  for (;;) {
    try {
      return await attempt()
    } catch (error) {
      if (!mayPass(error, deadline)) throw error
    }
    await delay(RETRY_MS)
  }
}

export function outwaitHolderSync(attempt: () => void): void {
  const deadline = performance.now() + PATIENCE_MS
  for (;;) {
    try {
      return attempt()
    } catch (error) {
      if (!mayPass(error, deadline)) throw error
    }
    Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, RETRY_MS)
  }
}

function mayPass(error: unknown, deadline: number): boolean {
  return HELD_CODES.includes(systemCodeOf(error) ?? '') && performance.now() < deadline
}
