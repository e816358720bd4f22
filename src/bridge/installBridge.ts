import type { PageTransport } from '../shell/pageTransport'
import { createApi } from './api'
import { stopBrowserKeys } from './browserKeys'

declare const __PACKAGED__: boolean

/** Runs on every load of a page, before its own scripts. */
export default function installBridge(transport: PageTransport): void {
  stopBrowserKeys(window, {
    isMac: navigator.platform.startsWith('Mac'),
    developerTools: !__PACKAGED__,
  })
  // Neither writable nor configurable: no script of the page can put another in its place.
  Object.defineProperty(window, 'api', { value: createApi(transport), enumerable: true })
}
