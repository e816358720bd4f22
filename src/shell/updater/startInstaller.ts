import { spawn } from 'node:child_process'
import { createHash } from 'node:crypto'
import { once } from 'node:events'
import { readFileSync } from 'node:fs'
import { setTimeout as pause } from 'node:timers/promises'
import { nativeLibrary } from '../native/nativeLibrary'
import { openWin32Windows } from '../native/win32Windows'
import { holdFile } from './heldFile'

/** The installer asks nothing, shows its progress and starts the program again. */
const UPDATE_FLAG = '/UPDATE'
const SW_SHOWNORMAL = 1
/** Answers the new process, and not before it is there. */
const SEE_MASK_NOCLOSEPROCESS_NOASYNC = 0x140
const WAIT_TIMEOUT = 0x102
const LOOK_EVERY_MS = 50

/** Starts only what has this digest. Settles when the installer runs; it outlives this process. */
export async function startInstaller(path: string, sha512: string): Promise<void> {
  if (process.platform === 'win32') return startAsAdministrator(path, sha512)
  assertDigest([readFileSync(path)], sha512)
  const installer = spawn(path, [UPDATE_FLAG], { detached: true, stdio: 'ignore' })
  await once(installer, 'spawn')
  installer.unref()
}

export function assertDigest(pieces: Iterable<Uint8Array>, sha512: string): void {
  const hash = createHash('sha512')
  for (const piece of pieces) hash.update(piece)
  if (hash.digest('hex') !== sha512) throw new Error('安装包的校验值不符')
}

/**
 * The file is held from its check until the installer has opened it: a program that exchanged it in
 * between would get an administrator's rights.
 */
async function startAsAdministrator(path: string, sha512: string): Promise<void> {
  const file = holdFile(path)
  try {
    assertDigest(file.pieces(), sha512)
    await runAsAdministrator(file.path)
  } finally {
    file.letGo()
  }
}

/** Node cannot start a program that needs more rights: only the desktop asks the user for them. */
async function runAsAdministrator(path: string): Promise<void> {
  const { koffi, library } = nativeLibrary('shell32.dll')
  const execution = koffi.struct({
    size: 'uint32_t',
    mask: 'uint32_t',
    owner: 'void *',
    verb: 'str16',
    file: 'str16',
    parameters: 'str16',
    folder: 'str16',
    show: 'int',
    answer: 'intptr_t',
    idList: 'void *',
    class: 'str16',
    classKey: 'void *',
    hotKey: 'uint32_t',
    icon: 'void *',
    process: 'intptr_t',
  })
  const run = library.func('__stdcall', 'ShellExecuteExW', 'int', [
    koffi.inout(koffi.pointer(execution)),
  ])
  const started = {
    size: koffi.sizeof(execution),
    mask: SEE_MASK_NOCLOSEPROCESS_NOASYNC,
    verb: 'open',
    file: path,
    parameters: UPDATE_FLAG,
    show: SW_SHOWNORMAL,
    answer: 0,
    process: 0,
  }
  if (!run(started)) throw new Error(`ShellExecuteExW 失败：${started.answer}`)
  await hasWindow(started.process)
}

/** By then the installer holds its own file. Settles too when it has ended without a window. */
async function hasWindow(process: number): Promise<void> {
  const { library } = nativeLibrary('kernel32.dll')
  const pid = library.func('uint32_t __stdcall GetProcessId(intptr_t process)')(process)
  const wait = library.func('uint32_t __stdcall WaitForSingleObject(intptr_t, uint32_t)')
  const { windowsOf } = openWin32Windows()
  while (windowsOf(pid).length === 0 && wait(process, 0) === WAIT_TIMEOUT)
    await pause(LOOK_EVERY_MS)
}
