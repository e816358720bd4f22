import { nativeLibrary } from '../native/nativeLibrary'

const GENERIC_READ = 0x80000000
const FILE_SHARE_READ = 1
const OPEN_EXISTING = 3
const INVALID_HANDLE = -1
const LONGEST_PATH = 32_768
const PIECE_BYTES = 1024 * 1024

/** Opens a file of Windows so that nobody can change, replace or move it until it is let go. */
export function holdFile(path: string) {
  const { library } = nativeLibrary('kernel32.dll')
  const open = library.func(
    'intptr_t __stdcall CreateFileW(str16 path, uint32_t access, uint32_t shared, void *security, uint32_t how, uint32_t flags, void *template)',
  )
  const read = library.func(
    'int __stdcall ReadFile(intptr_t file, void *bytes, uint32_t most, void *read, void *overlapped)',
  )
  const getPath = library.func(
    'uint32_t __stdcall GetFinalPathNameByHandleW(intptr_t file, void *path, uint32_t most, uint32_t flags)',
  )
  const close = library.func('int __stdcall CloseHandle(intptr_t file)')

  const file = open(path, GENERIC_READ, FILE_SHARE_READ, null, OPEN_EXISTING, 0, null)
  if (Number(file) === INVALID_HANDLE) throw new Error(`${path} 正被别的程序占用`)
  const text = Buffer.alloc(2 * LONGEST_PATH)
  const finalPath = text.toString('utf16le', 0, 2 * getPath(file, text, LONGEST_PATH, 0))

  return {
    /** Without the links and drive letters on the way to it, which others could still turn. */
    path: finalPath.replace(/^\\\\\?\\(UNC\\)?/, (_, share) => (share ? '\\\\' : '')) || path,
    *pieces() {
      const piece = Buffer.alloc(PIECE_BYTES)
      const length = Buffer.alloc(4)
      while (read(file, piece, piece.length, length, null) && length.readUInt32LE() > 0) {
        yield piece.subarray(0, length.readUInt32LE())
      }
    },
    letGo: () => void close(file),
  }
}
