import { createRequire } from 'node:module'
import type Koffi from 'koffi'

/** Loaded at the first call: native code would cost every start its time. */
export function windowsLibrary(name: string) {
  const koffi: typeof Koffi = createRequire(import.meta.url)('koffi')
  return { koffi, library: koffi.load(name) }
}
