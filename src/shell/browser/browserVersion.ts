/*
 * Splits the browser's product text at the slash, refuses a major version below the oldest one
 * supported and otherwise returns the whole version.
 */
import { BrowserStartError } from '../browserStartError'
import { OLDEST_VERSION } from '../findBrowser.mjs'

const NAMES: Record<string, string> = { Edg: 'Microsoft Edge' }

/** Takes what the browser calls itself, as in "Chrome/143.0.7499.40". */
export function readBrowserVersion(product: string): string {
  const [name = '', version = ''] = product.split('/')
  // Parsing stops at the first dot, so "99.0.1150.36" gives 99.
  const major = Number.parseInt(version, 10)
  if (major < OLDEST_VERSION) {
    throw new BrowserStartError(
      `浏览器 ${NAMES[name] ?? name} ${major} 太旧，请更新到 ${OLDEST_VERSION} 或更高的版本后再打开软件。`,
    )
  }
  return version
}
