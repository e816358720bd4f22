import { nativeLibrary } from '../native/nativeLibrary'

/** Has a meaning on Windows alone. */
export function setTaskbarId(id: string) {
  if (process.platform !== 'win32') return
  const { library } = nativeLibrary('shell32.dll')
  library.func('int __stdcall SetCurrentProcessExplicitAppUserModelID(str16 id)')(id)
}
