import { readFileSync } from 'node:fs'
import { homedir, tmpdir } from 'node:os'
import { join } from 'node:path'
import type { ShellApp } from '../desktopShell'
import { nativeLibrary } from '../native/nativeLibrary'

/** Each is looked up when it is read: some cost a system call that a start should not pay for. */
export const systemFolders: ShellApp['folders'] = {
  get applicationData() {
    if (process.platform === 'win32') {
      return process.env.APPDATA || join(homedir(), 'AppData', 'Roaming')
    }
    if (process.platform === 'darwin') return join(homedir(), 'Library', 'Application Support')
    return process.env.XDG_CONFIG_HOME || join(homedir(), '.config')
  },
  get temporary() {
    return tmpdir()
  },
  get desktop() {
    if (process.platform === 'win32') return windowsDesktop()
    const ownChoice = process.platform === 'linux' ? linuxDesktop() : null
    return ownChoice ?? join(homedir(), 'Desktop')
  },
}

/** The folder has other names in other languages; users and desktops move it. */
function linuxDesktop(): string | null {
  const configFile = join(systemFolders.applicationData, 'user-dirs.dirs')
  try {
    const line = /^XDG_DESKTOP_DIR="(.+)"$/m.exec(readFileSync(configFile, 'utf8'))
    return line?.[1]?.replace('$HOME', homedir()) ?? null
  } catch {
    return null
  }
}

const CSIDL_DESKTOPDIRECTORY = 0x10
const LONGEST_PATH = 260

/** Only the system knows it: online storage moves the desktop out of the user's folder. */
function windowsDesktop(): string {
  const { library } = nativeLibrary('shell32.dll')
  const getFolderPath = library.func(
    'int __stdcall SHGetFolderPathW(void *owner, int folder, void *token, uint32_t flags, void *path)',
  )
  const path = Buffer.alloc(2 * LONGEST_PATH)
  const failure = getFolderPath(null, CSIDL_DESKTOPDIRECTORY, null, 0, path)
  if (failure !== 0) return join(homedir(), 'Desktop')
  return path.toString('utf16le').split('\0')[0] ?? ''
}
