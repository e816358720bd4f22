import { nativeLibrary } from '../native/nativeLibrary'
import type { WindowHandle } from '../native/windowSystem'

/** What the taskbar of Windows groups a window by, and what it pins. */
export interface TaskbarIdentity {
  id: string
  name: string
  command: string
  iconFile: string
}

const PROPERTY_STORE = guid('886d8eeb-8cf2-4446-8d02-cdba1dbdcf99')
const APP_USER_MODEL = guid('9f4c2855-9f79-4b39-a8d0-e1d42de1d5f3')
const KEYS = { relaunchCommand: 2, relaunchIcon: 3, relaunchName: 4, id: 5 }
const VT_LPWSTR = 31
/** Places in the store's table of methods. */
const RELEASE = 2
const SET_VALUE = 6

/** The windows are the browser's: unmarked, pinning one would pin the browser. Answers success. */
export function markForTaskbar(window: WindowHandle, identity: TaskbarIdentity): boolean {
  const { koffi, library } = nativeLibrary('shell32.dll')
  const openStore = library.func(
    'int __stdcall SHGetPropertyStoreForWindow(intptr_t window, void *kind, _Out_ void **store)',
  )
  const opened = [null]
  if (openStore(window, PROPERTY_STORE, opened) < 0) return false
  const [store] = opened
  const methods = koffi.decode(koffi.decode(store, 'void *'), 'void *', SET_VALUE + 1)
  const textValue = koffi.struct({ type: 'uint64_t', text: 'str16', unused: 'uint64_t' })
  const setValue = koffi.proto('int', ['void *', 'void *', koffi.pointer(textValue)])

  function set(key: number, text: string): boolean {
    const name = Buffer.concat([APP_USER_MODEL, Buffer.of(key, 0, 0, 0)])
    const value = { type: VT_LPWSTR, text, unused: 0 }
    return koffi.call(methods[SET_VALUE], setValue, store, name, value) >= 0
  }

  const results = [
    set(KEYS.relaunchCommand, identity.command),
    set(KEYS.relaunchIcon, `${identity.iconFile},0`),
    set(KEYS.relaunchName, identity.name),
    // Last: the taskbar reads the others when this one changes.
    set(KEYS.id, identity.id),
  ]
  koffi.call(methods[RELEASE], koffi.proto('uint32_t', ['void *']), store)
  return results.every(Boolean)
}

/** The first three groups are numbers, with their lowest byte first. */
function guid(text: string): Buffer {
  const groups = text.split('-').map((group) => Buffer.from(group, 'hex'))
  return Buffer.concat(groups.map((bytes, place) => (place < 3 ? bytes.toReversed() : bytes)))
}
