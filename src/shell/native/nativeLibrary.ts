import { createRequire } from 'node:module'
import type Koffi from 'koffi'

/** Printer drivers run on it; they expect the megabyte that threads of Windows have. */
const CALL_STACK_BYTES = 1024 * 1024

let native: typeof Koffi | null = null

/** Loaded at the first call: native code would cost every start its time. */
export function nativeLibrary(name: string) {
  native ??= loadNativeCalls()
  return { koffi: native, library: native.load(name) }
}

function loadNativeCalls(): typeof Koffi {
  const koffi: typeof Koffi = createRequire(import.meta.url)('koffi')
  // Possible only before the first library is loaded.
  koffi.config({ async_stack_size: CALL_STACK_BYTES })
  return koffi
}
