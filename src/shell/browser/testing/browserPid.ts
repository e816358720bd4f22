import { readlinkSync } from 'node:fs'
import { join } from 'node:path'

/** The browser marks a profile in use with a link to "computer-process". */
export function browserPid(profileFolder: string): number {
  return Number(readlinkSync(join(profileFolder, 'SingletonLock')).split('-').at(-1))
}

export function isRunning(pid: number): boolean {
  try {
    process.kill(pid, 0)
    return true
  } catch {
    return false
  }
}
