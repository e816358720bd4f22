import { execFile } from 'node:child_process'
import { promisify } from 'node:util'

const CUPS_QUERY_TIMEOUT_MS = 3000

/** The user's own default before the server's; null when there is none or nobody knows. */
export async function queryCupsDefaultPrinterName(): Promise<string | null> {
  try {
    const { stdout } = await promisify(execFile)('lpstat', ['-d'], {
      timeout: CUPS_QUERY_TIMEOUT_MS,
    })
    // Translated answers use the full-width colon.
    const colon = Math.max(stdout.lastIndexOf(':'), stdout.lastIndexOf('：'))
    return colon === -1 ? null : stdout.slice(colon + 1).trim() || null
  } catch {
    return null
  }
}
