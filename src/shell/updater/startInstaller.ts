import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { dirname } from 'node:path'
import { nativeLibrary } from '../native/nativeLibrary'

/** The installer asks nothing, shows its progress and starts the program again. */
const UPDATE_FLAG = '/UPDATE'
const SW_SHOWNORMAL = 1
/** Answers up to this one are error codes. */
const HIGHEST_FAILURE = 32

/** Settles when the installer runs. It outlives this process. */
export async function startInstaller(path: string): Promise<void> {
  if (process.platform === 'win32') return startAsAdministrator(path)
  const installer = spawn(path, [UPDATE_FLAG], { detached: true, stdio: 'ignore' })
  await once(installer, 'spawn')
  installer.unref()
}

/** Node cannot start a program that needs more rights: only the desktop asks the user for them. */
function startAsAdministrator(path: string): void {
  const open = nativeLibrary('shell32.dll').library.func(
    'intptr_t __stdcall ShellExecuteW(void *owner, str16 verb, str16 file, str16 arguments, str16 folder, int show)',
  )
  const answer = Number(open(null, 'open', path, UPDATE_FLAG, dirname(path), SW_SHOWNORMAL))
  if (answer <= HIGHEST_FAILURE) throw new Error(`ShellExecuteW 失败：${answer}`)
}
