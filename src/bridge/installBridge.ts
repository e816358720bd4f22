import type { PageTransport } from '@shell/pageTransport'
import { createApi } from './api'

/** Runs on every load of a page, before its own scripts. */
export default function installBridge(transport: PageTransport): void {
  // Neither writable nor configurable: no script of the page can put another in its place.
  Object.defineProperty(window, 'api', { value: createApi(transport), enumerable: true })
}
