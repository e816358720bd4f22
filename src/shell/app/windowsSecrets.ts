import { nativeLibrary } from '../native/nativeLibrary'

/** Forbids the system to show a box of its own. */
const NO_PROMPT = 1

/** Works with the key that Windows keeps for the signed-in user. */
export function callDataProtection(
  name: 'CryptProtectData' | 'CryptUnprotectData',
  data: Buffer,
): Buffer {
  const { koffi, library } = nativeLibrary('crypt32.dll')
  const blob = koffi.struct({ size: 'uint32_t', bytes: 'void *' })
  const call = library.func('__stdcall', name, 'int', [
    koffi.pointer(blob),
    'void *',
    'void *',
    'void *',
    'void *',
    'uint32_t',
    koffi.out(koffi.pointer(blob)),
  ])
  const result = { size: 0, bytes: null }
  const input = { size: data.length, bytes: data }
  if (call(input, null, null, null, null, NO_PROMPT, result) === 0) {
    throw new Error(`${name} failed`)
  }
  const bytes = Buffer.from(koffi.decode(result.bytes, 'uint8_t', result.size))
  const freeMemory = nativeLibrary('kernel32.dll').library.func(
    'void * __stdcall LocalFree(void *memory)',
  )
  freeMemory(result.bytes)
  return bytes
}
